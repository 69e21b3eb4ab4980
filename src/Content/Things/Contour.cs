/*
 * Turns SVG paths into polygons, rounds their corners, and gives their normals and triangles. Read
 * flattens curves so that they stay near the given error, and makes the outline run
 * counter-clockwise; Normal and Triangles rely on that direction for what is outside and which
 * corners are convex. Conic and Cubic both estimate how far a curve bulges and leave the sampling
 * to Curve. Outlines are closed without repeating the first corner, so neighbours are found by
 * wrapping the index.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Closed outlines as polygons that run counter-clockwise, with Y up.</summary>
internal static class Contour
{
    /// <summary>Corners that turn less belong to a curve.</summary>
    private const float SharpTurn = .6f;

    /// <summary>How many straight segments an arc needs to stay within the error.</summary>
    // The root is the angle whose arc rises above its chord by the error.
    public static int Steps(float radius, float angle, float error) => Math.Max(1, (int)MathF.Ceiling(angle / MathF.Sqrt(8 * error / radius)));

    /// <summary>The path of an element's attribute "path", in the notation of SVG.</summary>
    public static Vector2[] Read(ModelElement element, float error)
    {
        using var path = SKPath.ParseSvgPathData(element.Required("path")) ?? throw element.Fault("\"path\" is no SVG path.");
        using var verbs = path.CreateRawIterator();
        var points = new List<Vector2>();
        var verbPoints = new SKPoint[4];
        while (verbs.Next(verbPoints) is not SKPathVerb.Done and var verb)
        {
            var p = Array.ConvertAll(verbPoints, point => new Vector2(point.X, point.Y));
            if (verb == SKPathVerb.Move && points.Count > 0)
                throw element.Fault("\"path\" is one outline; make holes with Cut.");
            if (verb is SKPathVerb.Move or SKPathVerb.Line)
                points.Add(p[verb == SKPathVerb.Move ? 0 : 1]);
            else if (verb is SKPathVerb.Quad or SKPathVerb.Conic)
                points.AddRange(Conic(p[0], p[1], p[2], verb == SKPathVerb.Conic ? verbs.ConicWeight() : 1, error));
            else if (verb == SKPathVerb.Cubic)
                points.AddRange(Cubic(p[0], p[1], p[2], p[3], error));
        }
        var corners = WithoutDuplicates(points, error);
        // Twice the signed area: 2 for a counter-clockwise unit square, -2 for a clockwise one,
        // which is then reversed. With no corners left the sum is 0, and the path is refused.
        var area = corners.Select((corner, i) => Cross(corner, corners[(i + 1) % corners.Length])).Sum();
        return MathF.Abs(area) > error * error
            ? [.. area > 0 ? corners : Enumerable.Reverse(corners)]
            : throw element.Fault("\"path\" encloses nothing.");
    }

    /// <summary>Rounds the sharp corners, except those for which <paramref name="keeps"/> returns true.</summary>
    public static Vector2[] Rounded(Vector2[] corners, float radius, float error, Func<Vector2, bool>? keeps = null)
    {
        var points = new List<Vector2>();
        foreach (var (i, corner) in corners.Index())
        {
            var before = corners[(i + corners.Length - 1) % corners.Length] - corner;
            var after = corners[(i + 1) % corners.Length] - corner;
            // Measures the change of direction in radians: 1.57 at a square's corner, which is
            // rounded, but .52 in a regular polygon of 12 sides, which is kept.
            if (radius <= 0 || keeps?.Invoke(corner) == true || Turn(-before, after) < SharpTurn)
            {
                points.Add(corner);
                continue;
            }
            // Takes at most .48 of an edge, so that the roundings at its two ends cannot meet.
            var from = corner + before * MathF.Min(radius / before.Length(), .48f);
            points.AddRange([from, .. Conic(from, corner, corner + after * MathF.Min(radius / after.Length(), .48f), .8f, error)]);
        }
        return WithoutDuplicates(points, error);
    }

    /// <summary>Points outwards. The longer edge counts more, so that a flat side stays flat beside a rounded corner.</summary>
    public static Vector2 Normal(Vector2[] corners, int i)
    {
        var tangent = corners[(i + 1) % corners.Length] - corners[(i + corners.Length - 1) % corners.Length];
        // A quarter turn clockwise points outwards only because the outline runs
        // counter-clockwise.
        return Vector2.Normalize(new(tangent.Y, -tangent.X));
    }

    /// <summary>Fills the outline by cutting off ears, the smallest first. Returns three corner indices for each triangle.</summary>
    public static List<int> Triangles(Vector2[] corners)
    {
        var left = Enumerable.Range(0, corners.Length).ToList();
        var triangles = new List<int>();
        while (left.Count > 2)
        {
            // If no corner passes as an ear, the default 0 is cut off all the same, so the loop
            // ends: n corners give n - 2 triangles.
            var ear = Enumerable.Range(0, left.Count).OrderBy(i => Vector2.DistanceSquared(At(i - 1), At(i + 1))).FirstOrDefault(IsEar);
            triangles.AddRange([Number(ear - 1), Number(ear), Number(ear + 1)]);
            left.RemoveAt(ear);
        }
        return triangles;

        int Number(int i) => left[(i + left.Count) % left.Count];

        Vector2 At(int i) => corners[Number(i)];

        // An ear turns left and has no other corner inside or on its border. Corners at the same
        // place as one of its own do not count.
        bool IsEar(int i)
        {
            var a = At(i - 1);
            var b = At(i);
            var c = At(i + 1);
            return Cross(b - a, c - b) > 0
                && !left.Select(other => corners[other])
                    .Any(p => p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0);
        }
    }

    /// <summary>
    /// A parabola stands off its chord by a quarter of this length. With weight 1 the divisor is 1,
    /// which leaves a plain quadratic curve.
    /// </summary>
    private static IEnumerable<Vector2> Conic(Vector2 from, Vector2 control, Vector2 to, float weight, float error) =>
        Curve(
            (from - 2 * control + to).Length() / 4,
            error,
            (s, t) => (s * s * from + 2 * s * t * weight * control + t * t * to) / (s * s + 2 * s * t * weight + t * t)
        );

    /// <summary>
    /// The second derivative is at most 6 times the longer difference, and a chord strays by up to
    /// an eighth of that, hence .75.
    /// </summary>
    private static IEnumerable<Vector2> Cubic(Vector2 a, Vector2 b, Vector2 c, Vector2 d, float error) =>
        Curve(
            MathF.Max((a - 2 * b + c).Length(), (b - 2 * c + d).Length()) * .75f,
            error,
            (s, t) => s * s * s * a + 3 * s * t * (s * b + t * c) + t * t * t * d
        );

    /// <summary>
    /// Splitting a curve into n steps divides its bulge by n squared, hence the root: a bulge of .5
    /// with an error of .005 takes 10 steps. The start is left out, since callers have added it
    /// already.
    /// </summary>
    private static IEnumerable<Vector2> Curve(float bulge, float error, Func<float, float, Vector2> at)
    {
        var steps = Math.Max(2, (int)MathF.Ceiling(MathF.Sqrt(bulge / error)));
        return Enumerable.Range(1, steps).Select(step => at(1 - (float)step / steps, (float)step / steps));
    }

    /// <summary>
    /// Of neighbours that nearly coincide, the later one stays. The last point is compared with the
    /// first, so a path that returns to its start does not hold it twice.
    /// </summary>
    private static Vector2[] WithoutDuplicates(List<Vector2> points, float error) =>
        [.. points.Where((point, i) => Vector2.Distance(point, points[(i + 1) % points.Count]) > error * .05f)];

    private static float Turn(Vector2 from, Vector2 to) => MathF.Abs(MathF.Atan2(Cross(from, to), Vector2.Dot(from, to)));

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
