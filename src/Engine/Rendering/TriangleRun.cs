namespace Engine;

/// <summary>Some triangles of a mesh that follow each other, and so lie close together. A line that misses their box misses them all.</summary>
/// <param name="Corners">Three indices for each triangle.</param>
/// <param name="Box">In the mesh's space.</param>
internal readonly record struct TriangleRun(ArraySegment<int> Corners, Bounds Box)
{
    /// <summary>Of the mesh's levels of detail. Its triangles are few, and still where they seem to be.</summary>
    private const int Level = 1;

    private const int MaxCorners = 3 * 24;

    /// <summary>No box is flat, or a line along its side could miss it.</summary>
    private static readonly Vector3 Margin = new(1e-4f);

    public static TriangleRun[] Split(Mesh mesh)
    {
        var runs = new List<TriangleRun>();
        foreach (var corners in mesh.CoarseLevels.Count > Level ? mesh.CoarseLevels[Level] : mesh.Parts)
            for (var first = 0; first < corners.Length; first += MaxCorners)
                runs.Add(Of(mesh, new ArraySegment<int>(corners, first, Math.Min(MaxCorners, corners.Length - first))));
        return [.. runs];
    }

    private static TriangleRun Of(Mesh mesh, ArraySegment<int> corners)
    {
        var min = new Vector3(float.PositiveInfinity);
        var max = new Vector3(float.NegativeInfinity);
        foreach (var corner in corners)
        {
            min = Vector3.Min(min, mesh.Positions[corner]);
            max = Vector3.Max(max, mesh.Positions[corner]);
        }
        return new TriangleRun(corners, new Bounds(min - Margin, max + Margin));
    }
}
