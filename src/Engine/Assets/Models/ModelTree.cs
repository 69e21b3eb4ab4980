/*
 * Turns the node list of a parsed model into scene objects below a given root. Make runs the
 * private constructor, which creates and places the objects level by level, then adds renderers in
 * a second pass, and last a clip player on the root if the model has clips. The steps share
 * _nodes, whose positions are the file's node indices, so children, joints and skeletons are found
 * by number. A node tree that is malformed or too deep ends the work with an InvalidDataException.
 */
namespace Engine;

/// <summary>Makes the scene objects of a model: one for each node, with its renderer.</summary>
internal sealed class ModelTree
{
    /// <summary>Far more than any body has. Each new object asks all those above it, so a deeper tree takes minutes.</summary>
    private const int MaxLevels = 500;

    private readonly Model _model;
    private readonly SceneObject[] _nodes;

    private ModelTree(Model model, SceneObject root)
    {
        _model = model;
        _nodes = new SceneObject[model.Json.Nodes.Count];
        // Has to come before the renderers: a skin may name joints anywhere in the tree, and Bind
        // looks them up in _nodes.
        MakeNodes(root);
        for (var i = 0; i < _nodes.Length; i++)
            if (model.Json.Nodes[i].Mesh is { } mesh)
                AddRenderer(_nodes[i], model.Json.Nodes[i], mesh);
        if (model.Clips.Count > 0)
            root.Add<ClipPlayer>().Clips = model.Clips;
    }

    /// <summary>Puts the model below the root and returns its objects, by the file's node indices.</summary>
    public static IReadOnlyList<SceneObject> Make(Model model, SceneObject root) => new ModelTree(model, root)._nodes;

    /// <summary>
    /// Only a missing name is replaced, so an unnamed node 7 becomes "Node7", while an empty name
    /// stays empty.
    /// </summary>
    public static string NameOf(ModelJson json, int node) => json.Nodes.At(node, "node").Name ?? $"Node{node}";

    private void MakeNodes(SceneObject root)
    {
        var json = _model.Json;
        // Null when the file has no scene or the scene lists no nodes. The test for Active below
        // then compares null with false, so every parentless node is active.
        var sceneNodes = json.Scenes.Count > 0 ? json.Scenes.At(json.Scene ?? 0, "scene").Nodes : null;
        var hasParent = new bool[_nodes.Length];
        // Finds the nodes without a parent, where the walk below starts, and makes sure that no
        // node is reached twice. A child listed twice by the same node counts as having two
        // parents as well.
        foreach (var child in json.Nodes.SelectMany(node => node.Children ?? []))
        {
            // Throws if the file has no node with that index.
            _ = json.Nodes.At(child, "node");
            if (hasParent[child])
                throw new InvalidDataException($"Node {child} has two parents.");
            hasParent[child] = true;
        }

        var waiting = new Queue<(int Node, SceneObject Parent, int Level)>();
        for (var i = 0; i < _nodes.Length; i++)
            if (!hasParent[i])
                waiting.Enqueue((i, root, 1));
        // Breadth first, so a parent's object exists before its children need it. Parentless nodes
        // are level 1, so the first level refused is 501.
        while (waiting.TryDequeue(out var next))
        {
            var (index, parent, level) = next;
            if (level > MaxLevels)
                throw new InvalidDataException($"Node {index} is nested too deeply.");
            var node = new SceneObject(NameOf(json, index), parent);
            _nodes[index] = node;
            Place(node, json.Nodes[index]);
            // Nodes that the file's scene leaves out are created too, but inactive.
            node.Active = hasParent[index] || sceneNodes?.Contains(index) != false;
            foreach (var child in json.Nodes[index].Children ?? [])
                waiting.Enqueue((child, node, level + 1));
        }
        // Nodes in a circle all have parents, so the walk never gets to them. If 1 and 2 are each
        // other's child, neither is queued, both entries stay null, and the error names node 1.
        if (Array.IndexOf(_nodes, null) is >= 0 and var lost)
            throw new InvalidDataException($"Node {lost} is below itself.");
    }

    private static void Place(SceneObject target, ModelNode node)
    {
        var position = Vector3.Zero;
        var rotation = Quaternion.Identity;
        var scale = Vector3.One;
        // The matrix gives the starting values, and each separate property that is present
        // replaces its share. A property that is missing or has the wrong number of elements
        // matches no pattern and changes nothing.
        if (node.Matrix is { Length: 16 } m)
        {
            // The order stays as in the file: elements 12 to 14 are the translation and land in
            // the fourth row, where Matrix4x4 keeps it.
            var matrix = new Matrix4x4(m[0], m[1], m[2], m[3], m[4], m[5], m[6], m[7], m[8], m[9], m[10], m[11], m[12], m[13], m[14], m[15]);
            Matrix4x4.Decompose(matrix, out scale, out rotation, out position);
        }
        if (node.Translation is [var x, var y, var z])
            position = new Vector3(x, y, z);
        if (node.Rotation is [var rx, var ry, var rz, var rw])
            rotation = new Quaternion(rx, ry, rz, rw);
        if (node.Scale is [var sx, var sy, var sz])
            scale = new Vector3(sx, sy, sz);
        // Position and rotation change sides with the mirrored X axis. Scale stays, since
        // mirroring an axis does not change the stretch along it.
        target.LocalPosition = Mirror.Point(position);
        target.LocalRotation = Mirror.Rotation(rotation);
        target.LocalScale = scale;
    }

    private void AddRenderer(SceneObject target, ModelNode node, int index)
    {
        var mesh = _model.MeshAt(index);
        var materials = _model
            .Json.Meshes[index]
            .Primitives.ConvertAll(part => part.Material is { } material ? _model.MaterialAt(material) : _model.PlainMaterial);
        // Blend shapes need the skinned renderer even without a skin; it then gets no bones.
        if (node.Skin == null && mesh.BlendShapes.Count == 0)
        {
            var still = target.Add<MeshRenderer>();
            still.Mesh = mesh;
            still.SharedMaterials = materials;
            return;
        }

        var skinned = target.Add<SkinnedRenderer>();
        skinned.Mesh = mesh;
        skinned.SharedMaterials = materials;
        if (node.Skin is { } skin)
            Bind(skinned, skin, mesh);
        // The node's own weights go before those of the mesh. The file counts in fractions and the
        // renderer in hundredths, so 0.5 becomes 50. Surplus weights or shapes are ignored.
        var weights = node.Weights ?? _model.Json.Meshes[index].Weights ?? [];
        for (var i = 0; i < Math.Min(weights.Length, mesh.BlendShapes.Count); i++)
            if (weights[i] != 0)
                skinned.SetBlendShape(mesh.BlendShapes[i].Name, weights[i] * 100);
    }

    private void Bind(SkinnedRenderer renderer, int index, Mesh mesh)
    {
        var skin = _model.Json.Skins.At(index, "skin");
        var poses = _model.BindPosesOf(index);
        if (!poses.AsSpan().SequenceEqual(mesh.BindPoses))
        {
            // Another skin with other bind poses already uses this mesh, so this one gets a copy.
            mesh = mesh.Copy();
            renderer.Mesh = mesh;
            mesh.BindPoses = poses;
            mesh.Apply();
        }
        // Bone numbers index the bind poses, so with 20 poses the highest allowed is 19. All four
        // of a vertex are checked, whatever their weights.
        if (mesh.Weights.Any(weight => Math.Max(Math.Max(weight.Bone0, weight.Bone1), Math.Max(weight.Bone2, weight.Bone3)) >= poses.Length))
            throw new InvalidDataException($"The mesh '{mesh.Name}' names a bone that skin {index} does not have.");
        // Keeps the order of the joints, because the bone numbers in the vertices are positions in
        // this list.
        renderer.Bones = Array.ConvertAll(skin.Joints, joint => _nodes.At(joint, "node"));
        renderer.RootBone = skin.Skeleton is { } skeleton ? _nodes.At(skeleton, "node") : renderer.Bones.FirstOrDefault();
    }
}
