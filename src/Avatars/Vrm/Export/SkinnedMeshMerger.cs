/*
 * Joins the skinned meshes of an avatar into one mesh with blend shapes and one without, and
 * destroys the objects they came from. Vertices, weights and bones are appended renderer by
 * renderer, with indices shifted to match; Rebind then folds repeated bones together. The bones
 * must be normalised already, since the new bind poses hold only positions.
 */
namespace Tesmira.Avatars;

/// <summary>Merges all skinned meshes of a normalised copy into two: one with the blend shapes, one without. Each has a part per material.</summary>
internal static class SkinnedMeshMerger
{
    public static void MergeMeshFromRoot(AvatarCopy avatar)
    {
        // Sorting reads all renderers before the first group is handled, so adding and destroying
        // objects in the loop does not disturb it. True sorts first, so the face precedes the
        // body.
        foreach (var group in avatar.Skinned.GroupBy(renderer => renderer.Mesh!.BlendShapes.Count > 0).OrderByDescending(group => group.Key))
        {
            MergeSkinnedMeshes(avatar.Root, [.. group], group.Key ? "Face_FaceEyes_Eyebrows_FaceMouth" : "Body");
            foreach (var renderer in group)
                renderer.Owner.DestroyNow();
        }
    }

    private static void MergeSkinnedMeshes(SceneObject root, SkinnedRenderer[] renderers, string name)
    {
        var meshes = Array.ConvertAll(renderers, renderer => renderer.Mesh!);
        var bones = new List<SceneObject>();
        var weights = new List<BoneWeight>();
        var parts = new List<(Material Material, int[] Indices)>();
        foreach (var (renderer, source) in renderers.Zip(meshes))
        {
            // There is one weight per vertex, so this is the number of vertices so far. After a
            // mesh of 100 vertices, index 5 becomes 105. Both offsets must be taken before the
            // lists grow.
            var firstVertex = weights.Count;
            var boneIndices = Enumerable.Range(bones.Count, renderer.Bones.Count).ToArray();
            parts.AddRange(
                renderer.SharedMaterials.Zip(
                    source.Parts,
                    (material, indices) => (material, Array.ConvertAll(indices, vertex => vertex + firstVertex))
                )
            );
            weights.AddRange(source.Weights.Select(weight => weight.Remap(boneIndices)));
            bones.AddRange(renderer.Bones!);
        }
        var mesh = new Mesh
        {
            Name = name,
            Positions = [.. meshes.SelectMany(source => source.Positions)],
            Normals = [.. meshes.SelectMany(source => source.Normals)],
            Uvs = [.. meshes.SelectMany(source => source.Uvs)],
            Weights = [.. weights],
        };
        // Parts and materials are both written from this list, which keeps their indices paired.
        var byMaterial = parts.GroupBy(part => part.Material).ToList();
        mesh.Parts.AddRange(byMaterial.Select(same => same.SelectMany(part => part.Indices).ToArray()));
        foreach (var shape in meshes.SelectMany(source => source.BlendShapes).Select(shape => shape.Name).Distinct())
        {
            // Shapes of the same name become one. A mesh without it adds a zero offset per vertex,
            // so that later meshes stay aligned.
            var offsets = meshes.SelectMany(source =>
                source.BlendShapes.Find(own => own.Name == shape)?.Positions ?? new Vector3[source.Positions.Length]
            );
            mesh.BlendShapes.Add(new Mesh.BlendShape(shape, [.. offsets], []));
        }
        var merged = new SceneObject(name, root).Add<SkinnedRenderer>();
        merged.Mesh = mesh;
        merged.SharedMaterials = [.. byMaterial.Select(same => same.Key)];
        merged.Rebind(bones);
    }
}
