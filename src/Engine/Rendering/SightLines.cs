namespace Engine;

/// <summary>Finds the still meshes that stand between an eye and what it looks at, by their triangles: a sight line may pass below a tree's crown.</summary>
internal static class SightLines
{
    /// <summary>Whether it stands before at least so many of the goals.</summary>
    public static bool Hides(MeshRenderer renderer, Vector3 eye, ReadOnlySpan<Vector3> goals, int minHidden)
    {
        var mesh = renderer.Mesh;
        if (mesh == null || !Matrix4x4.Invert(renderer.Owner.LocalToWorld, out var toMesh))
            return false;
        var from = Vector3.Transform(eye, toMesh);
        // A mesh that misses one goal too many is left at once: most stand before none.
        var mayMiss = goals.Length - minHidden;
        var hidden = 0;
        foreach (var goal in goals)
        {
            var way = Vector3.Transform(goal, toMesh) - from;
            if (CrossesBox(mesh.Bounds, from, way) && CrossesTriangle(mesh, from, way))
            {
                if (++hidden == minHidden)
                    return true;
            }
            else if (--mayMiss < 0)
                return false;
        }
        return false;
    }

    public static bool CrossesBox(Bounds box, Vector3 from, Vector3 way)
    {
        var toMin = (box.Min - from) / way;
        var toMax = (box.Max - from) / way;
        var enter = Vector3.Min(toMin, toMax);
        var leave = Vector3.Max(toMin, toMax);
        return MathF.Max(MathF.Max(enter.X, enter.Y), MathF.Max(enter.Z, 0)) <= MathF.Min(MathF.Min(leave.X, leave.Y), MathF.Min(leave.Z, 1));
    }

    private static bool CrossesTriangle(Mesh mesh, Vector3 from, Vector3 way)
    {
        foreach (var run in mesh.TriangleRuns)
        {
            if (!CrossesBox(run.Box, from, way))
                continue;
            var corners = run.Corners.AsSpan();
            for (var i = 0; i < corners.Length; i += 3)
                if (Crosses(mesh.Positions[corners[i]], mesh.Positions[corners[i + 1]], mesh.Positions[corners[i + 2]], from, way))
                    return true;
        }
        return false;
    }

    /// <summary>From either side. Solves from + t * way = a + u * ab + v * ac.</summary>
    private static bool Crosses(Vector3 a, Vector3 b, Vector3 c, Vector3 from, Vector3 way)
    {
        var ab = b - a;
        var ac = c - a;
        var normal = Vector3.Cross(way, ac);
        var size = Vector3.Dot(ab, normal);
        if (size == 0)
            return false;
        var u = Vector3.Dot(from - a, normal) / size;
        if (u is < 0 or > 1)
            return false;
        var across = Vector3.Cross(from - a, ab);
        var v = Vector3.Dot(way, across) / size;
        return v >= 0 && u + v <= 1 && Vector3.Dot(ac, across) / size is >= 0 and <= 1;
    }
}
