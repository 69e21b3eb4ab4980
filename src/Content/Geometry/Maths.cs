namespace Tesmira.Content;

/// <summary>The few functions from which all shapes are made. Imported everywhere in this project.</summary>
internal static class Maths
{
    public static float Lerp(float from, float to, float amount) => from + (to - from) * amount;

    public static float Clamp01(float value) => Math.Clamp(value, 0, 1);

    /// <summary>A smoothstep: 0 before the first position, 1 after the second. The second may also be the smaller one.</summary>
    public static float SmoothStep(float from, float to, float at)
    {
        at = Clamp01((at - from) / (to - from));
        return at * at * (3 - 2 * at);
    }

    /// <summary>1 in the middle, falling softly to both sides.</summary>
    public static float Gaussian(float distance, float width) => MathF.Exp(-distance * distance / (2 * width * width));

    /// <summary>Joins two solids like clay: a smooth minimum, whose corner is rounded with the radius.</summary>
    public static float SmoothUnion(float a, float b, float radius)
    {
        var near = MathF.Max(radius - MathF.Abs(a - b), 0) / radius;
        return MathF.Min(a, b) - near * near * radius * .25f;
    }

    /// <summary>What two solids have in common, with a rounded edge.</summary>
    public static float SmoothIntersection(float a, float b, float radius) => -SmoothUnion(-a, -b, radius);

    /// <summary>The same point on the character's left side. All bodies are symmetric.</summary>
    public static Vector3 OnLeftSide(Vector3 p) => new(MathF.Abs(p.X), p.Y, p.Z);

    /// <summary>A Catmull-Rom spline through the points; 0 is the first, 1 the last.</summary>
    public static Vector2 SplineAt(ReadOnlySpan<Vector2> points, float at)
    {
        var (i, t) = Segment(points.Length, at);
        var before = i > 0 ? points[i - 1] : 2 * points[0] - points[1];
        var after = i + 2 < points.Length ? points[i + 2] : 2 * points[^1] - points[^2];
        return CatmullRom(before, points[i], points[i + 1], after, t);
    }

    /// <inheritdoc cref="SplineAt(ReadOnlySpan{Vector2}, float)"/>
    public static Vector3 SplineAt(ReadOnlySpan<Vector3> points, float at)
    {
        var (i, t) = Segment(points.Length, at);
        var before = i > 0 ? points[i - 1] : 2 * points[0] - points[1];
        var after = i + 2 < points.Length ? points[i + 2] : 2 * points[^1] - points[^2];
        return .5f
            * (
                2 * points[i]
                + (points[i + 1] - before) * t
                + (2 * before - 5 * points[i] + 4 * points[i + 1] - after) * t * t
                + (3 * points[i] - before - 3 * points[i + 1] + after) * t * t * t
            );
    }

    private static (int Index, float Past) Segment(int count, float at)
    {
        var position = Clamp01(at) * (count - 1);
        var index = Math.Min((int)position, count - 2);
        return (index, position - index);
    }

    private static Vector2 CatmullRom(Vector2 a, Vector2 b, Vector2 c, Vector2 d, float t) =>
        .5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
}
