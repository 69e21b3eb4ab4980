/*
 * Builds each basic shape as a pair: a mesh, and a function that gives the distance to the same
 * surface. Ball, Torus and Lathe turn rows of points and normals about the Y axis through
 * Revolved, and Cylinder is a Lathe with a ready outline; Box, Plate, Tube and Sheet place their
 * own vertices. Vertices are added row by row before AddGrid joins them, so the counts passed to
 * it must match the loops. Rows that close on themselves repeat their first vertex at the end.
 */
namespace Tesmira.Content;

/// <summary>
/// The basic shapes, around the origin, each as a mesh within an error of the true surface and as a solid. No edge is sharp: toys have
/// none, and the outline would tear there.
/// </summary>
internal static class Primitives
{
    public static (Mesh, Solid) Box(Vector3 size, float round, float error)
    {
        var half = size / 2;
        // The upper limit is half the shortest side, beyond which inner would turn negative. The
        // lower one keeps a little rounding even when 0 is asked for.
        round = Math.Clamp(round, error * .1f, new Bounds(default, half).Shortest);
        var inner = half - new Vector3(round);
        var steps = Contour.Steps(round, MathF.PI / 4, error);
        var mesh = new Mesh();
        for (var face = 0; face < 6; face++)
        {
            // Faces 0 to 5 are the low and high sides of X, Y and Z: face 5 gives axis 2 and side
            // 1. As u and v follow the axis cyclically, only the side decides the winding.
            var axis = face / 2;
            var side = face % 2 * 2 - 1;
            var u = (axis + 1) % 3;
            var v = (axis + 2) % 3;
            var first = mesh.Vertices.Count;
            // With 2 steps the leans are -1, -.41, 0, 0, .41 and 1. The tangent makes the angles
            // even, and at 1 the normal leans 45 degrees, where the next face takes over. The flat
            // middle lies between the two zeros.
            foreach (var (rowSide, rowLean) in Lines())
            foreach (var (columnSide, columnLean) in Lines())
            {
                var corner = Vector3.Zero;
                var lean = Vector3.Zero;
                corner[axis] = side;
                corner[u] = columnSide;
                corner[v] = rowSide;
                lean[axis] = side;
                lean[u] = columnLean;
                lean[v] = rowLean;
                var normal = Vector3.Normalize(lean);
                mesh.Vertices.Add(new Vertex(corner * inner + normal * round) { Normal = normal });
            }
            mesh.AddGrid(first, 2 * steps + 1, 2 * steps + 1, flipped: side > 0);
        }
        return (mesh, point => Solids.Box(point, default, half, round));

        // Each face reaches halfway around its edges.
        IEnumerable<(int Side, float Lean)> Lines() =>
            Enumerable
                .Range(0, 2 * steps + 2)
                .Select(i =>
                    i <= steps ? (-1, -MathF.Tan((steps - i) * MathF.PI / 4 / steps)) : (1, MathF.Tan((i - steps - 1) * MathF.PI / 4 / steps))
                );
    }

    public static (Mesh, Solid) Ball(Vector3 size, float error)
    {
        var radius = size / 2;
        var rows = Math.Max(3, Contour.Steps(new Bounds(default, radius).Longest, MathF.PI, error));
        var arc = Enumerable.Range(0, rows + 1).Select(row => new Vector2(MathF.Sin(row * MathF.PI / rows), -MathF.Cos(row * MathF.PI / rows)));
        // Dividing the normals by the radii keeps them square to an uneven ball; scaling them like
        // the positions would tilt them.
        var mesh = Revolved([.. arc.Select(point => (point, point))], 2 * rows)
            .Each(vertex => vertex with { Position = vertex.Position * radius, Normal = Vector3.Normalize(vertex.Normal / radius) });
        return (mesh, point => Solids.Ellipsoid(point, default, radius));
    }

    public static (Mesh, Solid) Cylinder(float width, float top, float height, float round, float error)
    {
        var half = height / 2;
        // With a top of 0 the side runs straight to the last point on the axis, which a top corner
        // would only repeat.
        Vector2[] side = top > 0 ? [new(width / 2, -half), new(top / 2, half)] : [new(width / 2, -half)];
        return Lathe([new(0, -half), .. side, new(0, half)], round, error);
    }

    public static (Mesh, Solid) Torus(float width, float thick, float error)
    {
        // The width is measured over the outside: .1 wide and .02 thick puts the middle of the
        // ring .04 from the axis.
        var radius = (width - thick) / 2;
        var rows = Math.Max(6, Contour.Steps(thick / 2, MathF.Tau, error));
        var circle = Enumerable.Range(0, rows + 1).Select(row => new Vector2(MathF.Cos(row * MathF.Tau / rows), MathF.Sin(row * MathF.Tau / rows)));
        var mesh = Revolved([.. circle.Select(direction => (new Vector2(radius, 0) + direction * thick / 2, direction))], Around(width / 2, error));
        return (mesh, point => new Vector2(FromAxis(point) - radius, point.Y).Length() - thick / 2);
    }

    /// <summary>An outline turned about the Y axis; its X is the distance from the axis.</summary>
    public static (Mesh, Solid) Lathe(Vector2[] outline, float round, float error)
    {
        var corners = Contour.Rounded(outline, round, error, keeps: OnAxis);
        var rows = Enumerable.Range(0, corners.Length + 1).Select(i => i % corners.Length).Select(i => (corners[i], Normal(i)));
        var mesh = Revolved([.. rows], Around(corners.Max(corner => corner.X), error));
        // The solid's outline reaches across the axis, which is no surface.
        Vector2[] across = [.. corners.SelectMany(Across)];
        return (mesh, point => Solids.Polygon(new(FromAxis(point), point.Y), across));

        static bool OnAxis(Vector2 corner) => corner.X < 1e-6f;

        Vector2 Next(int i, int step) => corners[(i + step + corners.Length) % corners.Length];

        // On the axis the normal points straight up or down. An outline that runs from the bottom
        // outwards to the top has its first corner after the top one, so there the next corner is
        // on the axis too.
        Vector2 Normal(int i) => OnAxis(corners[i]) ? new(0, OnAxis(Next(i, 1)) ? 1 : -1) : Contour.Normal(corners, i);

        // Corners on the axis get a partner far beyond it, so the polygon has no edge along the
        // axis. The centre of a cylinder .1 wide and .2 high is then .05 from the surface, not 0.
        // The order within each pair keeps the outline from crossing itself.
        Vector2[] Across(Vector2 corner, int i) =>
            !OnAxis(corner) ? [corner]
            : OnAxis(Next(i, 1)) ? [corner, corner with { X = -100 }]
            : [corner with { X = -100 }, corner];
    }

    /// <summary>An outline in the XY plane with a thickness. The rounded rim is added around the outline.</summary>
    public static (Mesh, Solid) Plate(Vector2[] outline, float thick, float round, float error)
    {
        round = Math.Clamp(round, error * .1f, thick / 2);
        var corners = Contour.Rounded(outline, MathF.Max(round, 2 * error), error);
        var steps = Contour.Steps(round, MathF.PI / 2, error);
        var mesh = new Mesh();
        for (var row = 0; row < 2 * steps + 2; row++)
        {
            // The angle runs from -90 degrees at the back to 90 at the front. Rows steps and steps
            // + 1 are both at 0, one behind the middle and one before it, with the straight wall
            // between them. The 1f also keeps the division from being a whole-number one.
            var (depth, outward) = MathF.SinCos(((row <= steps ? row : row - 1f) / steps - 1) * MathF.PI / 2);
            for (var i = 0; i <= corners.Length; i++)
            {
                var normal = new Vector3(Contour.Normal(corners, i % corners.Length) * outward, depth);
                var core = new Vector3(corners[i % corners.Length], (row <= steps ? -1 : 1) * (thick / 2 - round));
                mesh.Vertices.Add(new Vertex(core + normal * round) { Normal = normal });
            }
        }
        mesh.AddGrid(0, 2 * steps + 1, corners.Length, flipped: true);
        var face = Contour.Triangles(corners);
        // The flat faces reuse the first and last rows, whose normals point straight along Z. The
        // back is reversed to face the other way; the front's indices skip the 2 * steps + 1 rows
        // before it.
        mesh.Indices.AddRange([.. Enumerable.Reverse(face), .. face.Select(corner => corner + (2 * steps + 1) * (corners.Length + 1))]);
        return (mesh, point => Solids.Plate(Solids.Polygon(new(point.X, point.Y), corners) - round, MathF.Abs(point.Z) - thick / 2, round));
    }

    /// <summary>A smooth path through the points, with round ends. The thicknesses are spread evenly along it.</summary>
    public static (Mesh, Solid) Tube(Vector3[] points, float[] thick, float error)
    {
        Vector2[] radii = [.. (thick is [var only] ? [only, only] : thick).Select(value => new Vector2(value / 2))];
        // Each path point holds its radius in W, so Follow also adds points where only the
        // thickness changes.
        List<Vector4> path = [At(0)];
        Follow(0, 1);
        var mesh = new Mesh();
        var around = Math.Max(6, Contour.Steps(thick.Max() / 2, MathF.Tau, error));
        // Where the rings begin. Any direction works unless the path runs along it, and no author writes this one.
        var side = Vector3.Normalize(new(.53f, .11f, .84f));
        var cap = Math.Max(2, around / 4);
        foreach (var (i, ring) in path.Index())
        {
            var direction = Vector3.Normalize((path[Math.Min(i + 1, path.Count - 1)] - path[Math.Max(i - 1, 0)]).AsVector3());
            // Carries the last ring's side over and removes only the part along the path, which
            // keeps the rings from twisting against each other.
            side = Vector3.Normalize(side - direction * Vector3.Dot(side, direction));
            // The first and last rings grow into half balls, and those between stay single. With
            // 12 around, cap is 3, so each end has 4 rings.
            for (var lean = i == 0 ? -cap : 0; lean <= (i == path.Count - 1 ? cap : 0); lean++)
            for (var column = 0; column <= around; column++)
            {
                var (ahead, outward) = MathF.SinCos(lean * MathF.PI / 2 / cap);
                var (sin, cos) = MathF.SinCos(column * MathF.Tau / around);
                var normal = (side * cos + Vector3.Cross(direction, side) * sin) * outward + direction * ahead;
                mesh.Vertices.Add(new Vertex(ring.AsVector3() + normal * ring.W) { Normal = normal });
            }
        }
        mesh.AddGrid(0, mesh.Vertices.Count / (around + 1) - 1, around, flipped: true);
        return (mesh, Distance);

        Vector4 At(float along) => new(SplineAt(points, along), MathF.Max(SplineAt(radii, along).X, error * .2f));

        void Follow(float from, float to)
        {
            // Three places are tested, since an S-shaped stretch may cross its chord in the
            // middle. The first half is followed before the second, which keeps the path in order.
            var deviation = ((float[])[.25f, .5f, .75f]).Max(t => Vector4.Distance(At(Lerp(from, to, t)), Vector4.Lerp(At(from), At(to), t)));
            if (deviation < error * 1.5f)
                path.Add(At(to));
            else
            {
                Follow(from, (from + to) / 2);
                Follow((from + to) / 2, to);
            }
        }

        float Distance(Vector3 point)
        {
            var nearest = float.MaxValue;
            for (var i = 1; i < path.Count; i++)
                nearest = MathF.Min(nearest, Solids.Capsule(point, path[i - 1].AsVector3(), path[i].AsVector3(), path[i - 1].W, path[i].W));
            return nearest;
        }
    }

    /// <summary>A rectangle without thickness that faces +Z. Its texture is the right way round as seen from there.</summary>
    public static (Mesh, Solid) Sheet(Vector2 size)
    {
        var mesh = new Mesh();
        foreach (var corner in (Vector2[])[new(0, 0), new(1, 0), new(0, 1), new(1, 1)])
            mesh.Vertices.Add(new Vertex(new((corner - new Vector2(.5f)) * size, 0)) { Uv = Vector2.One - corner });
        mesh.AddGrid(0, 1, 1, flipped: true);
        return (mesh, point => Solids.Box(point, default, new(size / 2, 0), 0));
    }

    private static int Around(float radius, float error) => Math.Max(8, Contour.Steps(radius, MathF.Tau, error));

    private static float FromAxis(Vector3 point) => MathF.Sqrt(point.X * point.X + point.Z * point.Z);

    private static Mesh Revolved(IReadOnlyList<(Vector2 Point, Vector2 Normal)> rows, int columns)
    {
        var mesh = new Mesh();
        foreach (var (point, normal) in rows)
            for (var column = 0; column <= columns; column++)
            {
                // The remainder brings the last column back to angle 0, so both sides of the seam
                // have exactly the same positions.
                var (sin, cos) = MathF.SinCos(column % columns * MathF.Tau / columns);
                mesh.Vertices.Add(new Vertex(new(point.X * cos, point.Y, point.X * sin)) { Normal = new(normal.X * cos, normal.Y, normal.X * sin) });
            }
        mesh.AddGrid(0, rows.Count - 1, columns);
        return mesh;
    }
}
