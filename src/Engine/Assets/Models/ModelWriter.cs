/*
 * Builds the JSON description of a root object and what is below it, while a packer collects the
 * binary pieces. The constructor picks the objects, numbers them all, and then describes each,
 * which also registers the meshes, materials and skins it uses. MakeJson turns the finished
 * description into a JSON tree, and Packer.Pack needs such a tree to write offsets and lengths
 * into. Pieces announced after MakeJson are missing from the tree it returned.
 */
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>Describes a tree of objects as a model file, in which they get new indices.</summary>
internal sealed class ModelWriter
{
    /// <summary>
    /// The packer puts everything into one buffer and writes its length to the first entry, so that
    /// entry must exist. Scene 0 is the one added by the constructor.
    /// </summary>
    private readonly ModelJson _json = new() { Scene = 0, Buffers = [new ModelBuffer()] };
    private readonly Dictionary<SceneObject, int> _indices = [];
    private readonly ModelMeshWriter _meshes;
    private readonly ModelMaterialWriter _materials;
    /// <summary>
    /// Runs parallel to the skins in the JSON, so a position here is also the skin's index there.
    /// </summary>
    private readonly List<(int[] Joints, Matrix4x4[] Poses)> _skins = [];

    public ModelWriter(SceneObject root)
    {
        Packer = new ModelPacker(_json);
        _meshes = new ModelMeshWriter(_json, Packer);
        _materials = new ModelMaterialWriter(_json, Packer);
        Nodes = [.. ObjectsOf(root)];
        // All objects get their number before any is described, since a node names children, and a
        // skin joints, that may come later in the list.
        foreach (var node in Nodes)
            _indices.Add(node, _indices.Count);
        foreach (var node in Nodes)
            _json.Nodes.Add(Describe(node));
        // The top nodes are those whose parent is not written: the root itself, or its children
        // when it was left out. The root is tested first because its own parent may be null, which
        // the dictionary does not accept.
        _json.Scenes.Add(
            new ModelScene
            {
                Name = root.Name,
                Nodes = [.. Nodes.Where(node => node == root || !_indices.ContainsKey(node.Parent!)).Select(node => _indices[node])],
            }
        );
    }

    public ModelPacker Packer { get; }
    public IReadOnlyList<SceneObject> Nodes { get; }
    public IReadOnlyList<Mesh> Meshes => _meshes.Meshes;
    public IReadOnlyList<Material> Materials => _materials.Materials;
    public IReadOnlyList<Texture> Textures => _materials.Textures;

    public JsonObject MakeJson()
    {
        var json = JsonSerializer.SerializeToNode(_json, ModelJsonFormat.Default.ModelJson)!.AsObject();
        RemoveEmptyLists(json);
        return json;
    }

    /// <summary>
    /// The active objects below the root, and bones in use wherever they are. The root stands for the file itself, unless it
    /// shows something.
    /// </summary>
    private static IEnumerable<SceneObject> ObjectsOf(SceneObject root)
    {
        var written = new HashSet<SceneObject>();
        // The root is taken even when inactive; below it, an inactive object leaves out its whole
        // branch.
        Take(root);
        // Works on a copy, because the loop adds to the set.
        foreach (var renderer in written.ToArray().SelectMany(part => part.GetAll<SkinnedRenderer>()))
        foreach (var bone in renderer.Bones)
        {
            var ancestor = bone;
            // Climbs from the bone so that its inactive ancestors are written too, without which
            // its place would be lost. It stops at the first object already in the set, whose
            // ancestors are there as well. Bones outside the root are not taken.
            while (ancestor != null && ancestor.IsBelow(root) && written.Add(ancestor))
                ancestor = ancestor.Parent;
        }
        if (root.Get<Renderer>() is null)
            written.Remove(root);
        // Goes through the tree again instead of the set, which promises no order.
        return root.SelfAndBelow().Where(written.Contains);

        void Take(SceneObject part)
        {
            written.Add(part);
            foreach (var child in part.Children)
                if (child.Active)
                    Take(child);
        }
    }

    private ModelNode Describe(SceneObject source)
    {
        var position = Mirror.Point(source.LocalPosition);
        var rotation = Mirror.Rotation(source.LocalRotation);
        var scale = source.LocalScale;
        int[] children = [.. source.Children.Where(_indices.ContainsKey).Select(child => _indices[child])];
        var node = new ModelNode
        {
            Name = source.Name,
            Children = children.Length > 0 ? children : null,
            Translation = [position.X, position.Y, position.Z],
            Rotation = [rotation.X, rotation.Y, rotation.Z, rotation.W],
            Scale = [scale.X, scale.Y, scale.Z],
        };
        // A node holds one mesh, so a usable skinned renderer wins over a plain one. Disabled
        // renderers and meshes that are missing, not alive or without parts leave the node without
        // a mesh.
        if (source.Get<SkinnedRenderer>() is { Enabled: true, Mesh: { Alive: true, Parts.Count: > 0 } skinMesh } skinned)
        {
            node.Mesh = _meshes.Describe(skinMesh, _materials.Describe(skinned.SharedMaterials));
            node.Skin = DescribeSkin(skinned, skinMesh);
            // The reverse of reading: a blend shape at 50 is written as 0.5.
            if (skinMesh.BlendShapes.Count > 0)
                node.Weights = [.. skinMesh.BlendShapes.Select(shape => skinned.GetBlendShape(shape.Name) / 100)];
        }
        else if (source.Get<MeshRenderer>() is { Enabled: true, Mesh: { Alive: true, Parts.Count: > 0 } mesh } meshRenderer)
            node.Mesh = _meshes.Describe(mesh, _materials.Describe(meshRenderer.SharedMaterials));
        return node;
    }

    /// <summary>Renderers whose bones are the same at rest share a skin.</summary>
    private int? DescribeSkin(SkinnedRenderer renderer, Mesh mesh)
    {
        if (mesh.BindPoses.Length == 0 || mesh.Weights.Length == 0)
            return null;
        var joints = new int[mesh.BindPoses.Length];
        // A copy, since fallback poses may be written into it and the mesh must keep its own.
        var poses = (Matrix4x4[])mesh.BindPoses.Clone();
        // One joint for each bind pose, so that the bone numbers in the vertices stay valid. A
        // bone that is missing, not alive or not written gets the fallback joint and pose; bones
        // beyond the poses are ignored.
        for (var i = 0; i < joints.Length; i++)
            if (i < renderer.Bones.Count && renderer.Bones[i] is { Alive: true } bone && _indices.TryGetValue(bone, out joints[i]))
                continue;
            else
                (joints[i], poses[i]) = FallbackJoint(renderer, mesh);

        // The poses must match exactly too, because the inverse bind matrices belong to the skin
        // and not to the node.
        var known = _skins.FindIndex(skin => skin.Joints.AsSpan().SequenceEqual(joints) && skin.Poses.AsSpan().SequenceEqual(poses));
        if (known >= 0)
            return known;
        _skins.Add((joints, poses));
        // The packer reads the poses only when it packs, so the array must not change after this.
        _json.Skins.Add(new ModelSkin { Joints = joints, InverseBindMatrices = Packer.Add("MAT4", ComponentType.Float, poses, Mirror.Matrix) });
        return _skins.Count - 1;
    }

    /// <summary>Vertices without a bone follow the root bone, else the renderer's own object.</summary>
    private (int Joint, Matrix4x4 Pose) FallbackJoint(SkinnedRenderer renderer, Mesh mesh)
    {
        // The root bone serves only if it is written and has a bind pose of its own, found by its
        // position among the bones.
        if (renderer.RootBone != null && _indices.TryGetValue(renderer.RootBone, out var joint))
            for (var i = 0; i < Math.Min(renderer.Bones.Count, mesh.BindPoses.Length); i++)
                if (renderer.Bones[i] == renderer.RootBone)
                    return (joint, mesh.BindPoses[i]);
        // With the identity as pose, the vertices keep their place relative to the renderer's
        // object and move rigidly with it.
        return (_indices[renderer.Owner], Matrix4x4.Identity);
    }

    /// <summary>The format forbids empty lists.</summary>
    private static void RemoveEmptyLists(JsonNode? node)
    {
        // Loops over a copy, as removing while enumerating would throw. Only lists that are
        // properties are removed: an empty list inside another list stays, so the indices of its
        // neighbours do not shift.
        if (node is JsonObject group)
            foreach (var (name, value) in group.ToArray())
                if (value is JsonArray { Count: 0 })
                    group.Remove(name);
                else
                    RemoveEmptyLists(value);
        else if (node is JsonArray list)
            foreach (var item in list)
                RemoveEmptyLists(item);
    }
}
