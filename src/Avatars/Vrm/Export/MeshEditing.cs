namespace Tesmira.Avatars;

/// <summary>Changes to meshes that several steps of an export need.</summary>
internal static class MeshEditing
{
    public static Mesh? GetMesh(this Renderer renderer) =>
        renderer is SkinnedRenderer skinned ? skinned.Mesh
        : renderer is MeshRenderer rigid ? rigid.Mesh
        : null;

    public static void SetMesh(this Renderer renderer, Mesh mesh)
    {
        if (renderer is SkinnedRenderer skinned)
            skinned.Mesh = mesh;
        else
            ((MeshRenderer)renderer).Mesh = mesh;
    }

    /// <summary>A new mesh of these vertices, in this order, with all their data. The parts are indices of the new vertices.</summary>
    public static Mesh Pick(this Mesh source, IReadOnlyList<int> vertices, IEnumerable<int[]> parts)
    {
        var mesh = new Mesh
        {
            Name = source.Name,
            Positions = Pick(source.Positions),
            Normals = Pick(source.Normals),
            Tangents = Pick(source.Tangents),
            Uvs = Pick(source.Uvs),
            Uvs2 = Pick(source.Uvs2),
            Colors = Pick(source.Colors),
            Weights = Pick(source.Weights),
            BindPoses = source.BindPoses,
        };
        mesh.Parts.AddRange(parts);
        mesh.BlendShapes.AddRange(source.BlendShapes.Select(shape => new Mesh.BlendShape(shape.Name, Pick(shape.Positions), Pick(shape.Normals))));
        mesh.Apply();
        return mesh;

        T[] Pick<T>(T[] values) => values.Length == 0 ? [] : [.. vertices.Select(vertex => values[vertex])];
    }

    /// <summary>Assigns the weights to other bones. Files allow no bone twice in a vertex, and weights must add up to one.</summary>
    public static BoneWeight Remap(this BoneWeight weight, int[] newBones)
    {
        ReadOnlySpan<int> old = [weight.Bone0, weight.Bone1, weight.Bone2, weight.Bone3];
        Span<int> bones = [0, 0, 0, 0];
        var weights = Vector4.Zero;
        var count = 0;
        for (var i = 0; i < 4; i++)
        {
            if (weight.Weights[i] <= 0)
                continue;
            var slot = bones[..count].IndexOf(newBones[old[i]]);
            if (slot < 0)
            {
                slot = count++;
                bones[slot] = newBones[old[i]];
            }
            weights[slot] += weight.Weights[i];
        }
        return new BoneWeight(bones[0], bones[1], bones[2], bones[3], count == 0 ? Vector4.UnitX : weights / Vector4.Sum(weights));
    }

    /// <summary>Binds a mesh in the model's own space to other bones at their current positions. Each of its old bones has one target.</summary>
    public static void Rebind(this SkinnedRenderer renderer, IReadOnlyList<SceneObject> targets)
    {
        var bones = targets.Distinct().ToList();
        int[] indices = [.. targets.Select(bone => bones.IndexOf(bone))];
        var mesh = renderer.Mesh!;
        mesh.Weights = Array.ConvertAll(mesh.Weights, weight => weight.Remap(indices));
        mesh.BindPoses = [.. bones.Select(bone => Matrix4x4.CreateTranslation(-bone.Position))];
        renderer.Bones = bones;
    }
}
