/*
 * Bakes the current pose of an avatar copy into its meshes, then straightens the tree of objects.
 * The meshes come first, because both Pose methods read the turned and scaled objects that the
 * next step resets; Transform does the vertex work for both. Objects then return to their old
 * world positions, half turned, and skinned renderers move under the root and are bound again to
 * the straightened bones.
 */
namespace Tesmira.Avatars;

/// <summary>
/// Brings a copy into the form that VRM 0.x asks for: it faces -Z, no object is turned or scaled, and height, bust, heels and the form of
/// the face are baked into the vertices.
/// </summary>
internal static class VrmBoneNormalizer
{
    /// <summary>
    /// A half turn about Y, not a mirror: (1, 2, 3) becomes (-1, 2, -3). As two axes flip,
    /// triangles keep their winding.
    /// </summary>
    private static readonly Matrix4x4 TurnAround = Matrix4x4.CreateScale(-1, 1, -1);

    public static async Task NormalizeAsync(AvatarCopy avatar, CancellationToken cancellationToken)
    {
        foreach (var renderer in avatar.Renderers)
        {
            await App.Frame.WaitForBudget(cancellationToken);
            renderer.SetMesh(renderer is SkinnedRenderer skinned ? Pose(skinned) : Pose(renderer));
        }
        // World positions are read in full before the first object changes, since moving a parent
        // carries its children along.
        var positions = avatar.Root.SelfAndBelow().Skip(1).Select(part => (part, Vector3.Transform(part.Position, TurnAround))).ToList();
        foreach (var (part, position) in positions)
        {
            part.LocalRotation = Quaternion.Identity;
            part.LocalScale = Vector3.One;
            // Relies on parents coming before their children in the list, so that the parent is
            // already at its new place, unturned and unscaled.
            part.LocalPosition = position - part.Parent!.Position;
        }
        foreach (var renderer in avatar.Skinned)
        {
            renderer.Owner.SetParent(avatar.Root, Keep.Local);
            renderer.Owner.LocalPosition = Vector3.Zero;
            renderer.Rebind([.. renderer.Bones.Select(bone => bone!)]);
        }
    }

    private static Mesh Pose(Renderer rigid)
    {
        var mesh = rigid.GetMesh()!.Copy();
        // The translation is dropped because the owner keeps its position and loses only turn and
        // scale.
        var matrix = rigid.Owner.LocalToWorld with { Translation = default } * TurnAround;
        Transform(mesh, _ => matrix);
        return mesh;
    }

    private static Mesh Pose(SkinnedRenderer renderer)
    {
        var mesh = renderer.Mesh!.Copy();
        BakeBlendShapes(renderer, mesh);
        if (mesh.Weights.Length == 0 || mesh.BindPoses.Length == 0)
        {
            mesh.Weights = [.. mesh.Positions.Select(_ => new BoneWeight(0, 0, 0, 0, Vector4.UnitX))];
            mesh.BindPoses = [Matrix4x4.Identity];
            renderer.Bones = [null];
        }
        // Vertices without a bone stay where their object is.
        var bones = mesh.BindPoses.Select((_, i) => renderer.Bones.ElementAtOrDefault(i)).ToArray();
        var matrices = bones
            .Select((bone, i) => (bone != null ? mesh.BindPoses[i] * bone.LocalToWorld : renderer.Owner.LocalToWorld) * TurnAround)
            .ToArray();
        // Rebind needs an object in each place. The parent stands in for a missing bone, as the
        // owner itself is about to move under the root.
        renderer.Bones = [.. bones.Select(bone => bone != null ? bone : renderer.Owner.Parent)];
        Transform(
            mesh,
            vertex =>
            {
                var (a, b, c, d, weights) = mesh.Weights[vertex];
                // The weights are not normalised here and have to add up to 1: a total of 0.5
                // would pull the vertex halfway to the origin.
                return matrices[a] * weights.X + matrices[b] * weights.Y + matrices[c] * weights.Z + matrices[d] * weights.W;
            }
        );
        return mesh;
    }

    /// <summary>Adds what each blend shape shows now to the mesh itself. The shape keeps the rest of its movement.</summary>
    private static void BakeBlendShapes(SkinnedRenderer renderer, Mesh mesh)
    {
        foreach (var (index, shape) in mesh.BlendShapes.ToArray().Index())
        {
            var weight = renderer.GetBlendShape(shape.Name) / 100;
            if (weight == 0)
                continue;
            for (var i = 0; i < mesh.Positions.Length; i++)
                mesh.Positions[i] += shape.Positions[i] * weight;
            // At 70 the mesh takes 0.7 of the move and the shape keeps 0.3, so setting it to 100
            // still ends at the full shape.
            mesh.BlendShapes[index] = shape with { Positions = Array.ConvertAll(shape.Positions, move => move * (1 - weight)) };
            renderer.SetBlendShape(shape.Name, 0);
        }
    }

    private static void Transform(Mesh mesh, Func<int, Matrix4x4> matrixOf)
    {
        var matrices = Enumerable.Range(0, mesh.Positions.Length).Select(matrixOf).ToArray();
        mesh.Positions = [.. mesh.Positions.Select((position, i) => Vector3.Transform(position, matrices[i]))];
        // Normalizing a zero vector would give NaN, so such normals point up instead.
        mesh.Normals = [.. Turned(mesh.Normals).Select(normal => normal == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(normal))];
        mesh.Tangents = [];
        foreach (var (index, shape) in mesh.BlendShapes.ToArray().Index())
            mesh.BlendShapes[index] = new Mesh.BlendShape(shape.Name, Turned(shape.Positions), Turned(shape.Normals));
        mesh.Apply();

        Vector3[] Turned(Vector3[] directions) => [.. directions.Select((direction, i) => Vector3.TransformNormal(direction, matrices[i]))];
    }
}
