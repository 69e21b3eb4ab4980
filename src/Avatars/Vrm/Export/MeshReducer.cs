namespace Tesmira.Avatars;

/// <summary>Gives every renderer below the root a new mesh with fewer triangles. The old meshes are left as they are.</summary>
/// <param name="quality">The share of triangles to keep.</param>
/// <param name="minimalFaceQuality">The minimum share for meshes with blend shapes.</param>
public sealed class MeshReducer(SceneObject root, float quality, float minimalFaceQuality)
{
    /// <summary>Vertices are not merged if a blend shape moves them further apart than this, in metres.</summary>
    private const float ShapeTolerance = 0.001f;

    public async Task ExecuteAsync(CancellationToken cancellationToken)
    {
        var renderers = root.GetAllBelow<Renderer>(inactiveToo: true).Where(renderer => renderer.Enabled && renderer.GetMesh() != null).ToList();
        var meshes = renderers.ConvertAll(renderer => renderer.GetMesh()!);
        var simplified = await Task.WhenAll(meshes.Select(mesh => Task.Run(() => Simplify(mesh), cancellationToken)));
        foreach (var (renderer, mesh, parts) in renderers.Zip(meshes, simplified))
        {
            var usedVertices = parts.SelectMany(indices => indices).Distinct().ToList();
            var newIndices = usedVertices.Index().ToDictionary(vertex => vertex.Item, vertex => vertex.Index);
            renderer.SetMesh(mesh.Pick(usedVertices, parts.Select(indices => Array.ConvertAll(indices, vertex => newIndices[vertex]))));
        }
    }

    private List<int[]> Simplify(Mesh mesh)
    {
        var share = mesh.BlendShapes.Count > 0 ? Math.Max(quality, minimalFaceQuality) : quality;
        return mesh.Normals.Length == 0
            ? mesh.Parts
            : mesh.Parts.ConvertAll(indices => MeshSimplifier.ToShare(mesh.Positions, mesh.Normals, indices, share, MoveAlike));

        bool MoveAlike(int from, int to) =>
            mesh.BlendShapes.TrueForAll(shape => Vector3.Distance(shape.Positions[from], shape.Positions[to]) < ShapeTolerance);
    }
}
