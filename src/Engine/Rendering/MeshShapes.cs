/*
 * Builds a unit of geometry for each shape on first request and hands the same mesh out again
 * later, so a change to it reaches everyone who uses that shape. Flat shapes go through Quads,
 * round ones through Revolve, which turns an outline made of Arc and Flat points. Both gather
 * vertices and triangles in lists that Make turns into a mesh. Triangles are wound so that the
 * cross product of their edges points the way the surface faces.
 */
namespace Engine;

/// <summary>Makes the simple meshes, each once.</summary>
internal sealed class MeshShapes
{
    private const int Segments = 32;
    private const int Rings = 16;

    /// <summary>
    /// Indexed by the enum's numeric value, so those values must run from zero without gaps.
    /// </summary>
    private readonly Mesh?[] _shapes = new Mesh?[Enum.GetValues<MeshShape>().Length];

    /// <summary>
    /// Outlines run from bottom to top, as Revolve's winding needs. The capsule's straight side is
    /// just the strip between its two arcs, from y = -0.5 to 0.5. The cylinder repeats its rim
    /// points with a sideways normal, which keeps the edges sharp.
    /// </summary>
    public Mesh Of(MeshShape shape) =>
        _shapes[(int)shape] ??= shape switch
        {
            MeshShape.Cube => Cube(),
            MeshShape.Sphere => Revolve([.. Arc(-90, 90, 0)]),
            MeshShape.Capsule => Revolve([.. Arc(-90, 0, -0.5f), .. Arc(0, 90, 0.5f)]),
            MeshShape.Cylinder => Revolve([
                .. Flat(0, 0.5f, -1),
                new(new(0.5f, -1), Vector2.UnitX),
                new(new(0.5f, 1), Vector2.UnitX),
                .. Flat(0.5f, 0, 1),
            ]),
            MeshShape.Plane => Quads(new Quad(Vector3.UnitX, Vector3.UnitZ, 0)),
            _ => Quads(new Quad(Vector3.UnitX, Vector3.UnitY, 0)),
        };

    private static Mesh Cube() =>
        Quads(
            new Quad(Vector3.UnitX, Vector3.UnitY, 0.5f),
            new Quad(-Vector3.UnitX, Vector3.UnitY, 0.5f),
            new Quad(Vector3.UnitZ, Vector3.UnitY, 0.5f),
            new Quad(-Vector3.UnitZ, Vector3.UnitY, 0.5f),
            new Quad(Vector3.UnitX, Vector3.UnitZ, 0.5f),
            new Quad(Vector3.UnitX, -Vector3.UnitZ, 0.5f)
        );

    private static Mesh Quads(params ReadOnlySpan<Quad> quads)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var uvs = new List<Vector2>();
        var triangles = new List<int>();
        foreach (var (right, up, offset) in quads)
        {
            // Somebody who looks at the quad's front sees "right" on the right and "up" above, so its normal is up × right.
            var front = Vector3.Cross(up, right);
            // Read before the corners are added, so Count is the index of this quad's first
            // corner: the second quad gets 4, 5, 6, 4, 6, 7.
            triangles.AddRange([.. new[] { 0, 1, 2, 0, 2, 3 }.Select(corner => positions.Count + corner)]);
            foreach (var corner in (Vector2[])[new(0, 0), new(0, 1), new(1, 1), new(1, 0)])
            {
                positions.Add(front * offset + right * (corner.X - 0.5f) + up * (corner.Y - 0.5f));
                normals.Add(front);
                uvs.Add(corner);
            }
        }
        return Make(positions, normals, uvs, triangles);
    }

    /// <summary>Makes a mesh by turning an outline around the Y axis; x is the distance from the axis.</summary>
    private static Mesh Revolve(params ReadOnlySpan<ProfilePoint> outline)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var uvs = new List<Vector2>();
        var triangles = new List<int>();
        for (var index = 0; index < outline.Length; index++)
        for (var segment = 0; segment <= Segments; segment++)
        {
            var (sine, cosine) = MathF.SinCos(segment * MathF.Tau / Segments);
            var (point, facing) = outline[index];
            positions.Add(new(point.X * sine, point.Y, -point.X * cosine));
            normals.Add(new(facing.X * sine, facing.Y, -facing.X * cosine));
            uvs.Add(new((float)segment / Segments, (float)index / (outline.Length - 1)));
            // The last point and the last column only end strips; nothing lies beyond them to
            // connect to.
            if (index == outline.Length - 1 || segment == Segments)
                continue;
            var low = positions.Count - 1;
            // The same column at the next outline point, Segments + 1 vertices after low: the
            // first vertex has low 0 and high 33.
            var high = positions.Count + Segments;
            triangles.AddRange([low, high, high + 1, low, high + 1, low + 1]);
        }
        return Make(positions, normals, uvs, triangles);
    }

    private static IEnumerable<ProfilePoint> Arc(int fromDegrees, int toDegrees, float height)
    {
        for (var ring = 0; ring <= Rings; ring++)
        {
            // The float division keeps fractions of a degree: from 0 to 90, ring 1 is at 5.625.
            var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(fromDegrees + (toDegrees - fromDegrees) * ring / (float)Rings));
            yield return new(new(cosine / 2, height + sine / 2), new(cosine, sine));
        }
    }

    /// <summary>The bottom or top of a cylinder.</summary>
    private static IEnumerable<ProfilePoint> Flat(float from, float to, float height) =>
        [new(new(from, height), new(0, MathF.Sign(height))), new(new(to, height), new(0, MathF.Sign(height)))];

    private static Mesh Make(List<Vector3> positions, List<Vector3> normals, List<Vector2> uvs, List<int> triangles)
    {
        var mesh = new Mesh
        {
            Positions = [.. positions],
            Normals = [.. normals],
            Uvs = [.. uvs],
        };
        mesh.Parts.Add([.. triangles]);
        mesh.Apply();
        return mesh;
    }

    private readonly record struct Quad(Vector3 Right, Vector3 Up, float Offset);

    private readonly record struct ProfilePoint(Vector2 Point, Vector2 Normal);
}
