namespace Tesmira.Content;

/// <summary>Flat things with a rounded rim, cut along a drawn outline that goes around its middle.</summary>
internal static class Plates
{
    /// <summary>The outline runs counter-clockwise, seen from the front; "half" is half the thickness.</summary>
    public static void AddPlate(this Mesh mesh, ReadOnlySpan<Vector2> outline, Vector3 at, float half)
    {
        var middle = Vector2.Zero;
        foreach (var corner in outline)
            middle += corner / outline.Length;
        // From the middle of the front over the rim to the middle of the back.
        ReadOnlySpan<(float Out, float Inset, float Depth)> rows = [(0, 0, 1), (1, half, 1), (1, 0, .45f), (1, 0, -.45f), (1, half, -1), (0, 0, -1)];
        var first = mesh.Vertices.Count;
        foreach (var (reach, inset, depth) in rows)
            for (var i = 0; i <= outline.Length; i++)
            {
                var direction = outline[i % outline.Length] - middle;
                var out2 = Vector2.Normalize(direction);
                var point = middle + (direction - out2 * inset) * reach;
                var normal = reach > 0 && inset == 0 ? new Vector3(out2, depth * .6f) : new Vector3(out2 * reach * .4f, MathF.Sign(depth));
                mesh.Vertices.Add(new Vertex(at + new Vector3(point, depth * half)) { Normal = Vector3.Normalize(normal) });
            }
        mesh.AddGrid(first, rows.Length - 1, outline.Length);
    }
}
