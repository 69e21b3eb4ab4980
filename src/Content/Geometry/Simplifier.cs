namespace Tesmira.Content;

/// <summary>The engine's <see cref="Engine.MeshSimplifier"/>, for meshes that are being made.</summary>
internal static class Simplifier
{
    /// <inheritdoc cref="Engine.MeshSimplifier.ToError"/>
    public static Mesh Run(Mesh mesh, float error, Func<Vector3, float> longestEdge, Func<Vector3, float> importance)
    {
        Vector3[] points = [.. mesh.Vertices.Select(vertex => vertex.Position)];
        Vector3[] normals = [.. mesh.Vertices.Select(vertex => vertex.Normal)];
        var result = new Mesh(mesh.Surface) { Print = mesh.Print };
        var places = new int[points.Length];
        Array.Fill(places, -1);
        foreach (var corner in Engine.MeshSimplifier.ToError(points, normals, [.. mesh.Indices], error, longestEdge, importance))
        {
            if (places[corner] < 0)
            {
                places[corner] = result.Vertices.Count;
                result.Vertices.Add(mesh.Vertices[corner]);
            }
            result.Indices.Add(places[corner]);
        }
        return result;
    }
}
