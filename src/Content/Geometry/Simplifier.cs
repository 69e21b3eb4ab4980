/*
 * Passes a mesh's positions, normals and triangles to the engine's simplifier and builds a new
 * mesh from the indices it returns; the source stays unchanged.
 */
namespace Tesmira.Content;

/// <summary>The engine's <see cref="Engine.MeshSimplifier"/>, for meshes that are being made.</summary>
internal static class Simplifier
{
    /// <inheritdoc cref="Engine.MeshSimplifier.ToError"/>
    public static Mesh Run(Mesh mesh, float error, Func<Vector3, float> longestEdge, Func<Vector3, float> importance)
    {
        Vector3[] points = [.. mesh.Vertices.Select(vertex => vertex.Position)];
        Vector3[] normals = [.. mesh.Vertices.Select(vertex => vertex.Normal)];
        // Bones and blend shapes are not carried over.
        var result = new Mesh(mesh.Surface) { Print = mesh.Print };
        var newIndices = new int[points.Length];
        // -1 marks a vertex not copied yet, because 0 is a valid new index.
        Array.Fill(newIndices, -1);
        foreach (var index in Engine.MeshSimplifier.ToError(points, normals, [.. mesh.Indices], error, longestEdge, importance))
        {
            if (newIndices[index] < 0)
            {
                // Taken before the vertex is added, so the count is its index.
                newIndices[index] = result.Vertices.Count;
                result.Vertices.Add(mesh.Vertices[index]);
            }
            result.Indices.Add(newIndices[index]);
        }
        return result;
    }
}
