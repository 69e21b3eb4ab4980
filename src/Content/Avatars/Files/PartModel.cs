namespace Tesmira.Content;

/// <summary>Turns a draft into its model file: fits it to the body, joins pieces of the same surface, and binds it to bones.</summary>
internal sealed class PartModel
{
    /// <summary>
    /// All parts change their level of detail by the height of the whole avatar on screen, not by their own. The avatars' shaders give 3 m for it.
    /// A third of that allows only a third of the error: people are looked at first, and close layers of hair and cloth must not show through.
    /// </summary>
    private const float FigureHeight = 1;

    private readonly PartDraft _part;
    private readonly List<(Surface Surface, Mesh Mesh)> _meshParts;

    /// <summary>The bone of the body below which all bones stand in the file.</summary>
    private int _root;

    public PartModel(PartDraft part)
    {
        _part = part;
        var mask = new ClothMask();
        var pieces = part
            .Pieces.SelectMany(piece => piece.Surface == Surface.Cloth ? mask.Add(piece.Copy()) : [piece.Copy()])
            .Where(piece => piece.Triangles > 0)
            .ToList();
        if (mask.IsNeeded)
            (Mask, Creases) = mask.Finish();
        ChestPlace = mask.ChestPlace;
        var weights = new BoneWeights(part.Body.Shape, part.Skeleton);
        foreach (var piece in pieces)
            Fit(piece, weights);
        _meshParts = [.. pieces.GroupBy(piece => piece.Surface).OrderBy(group => group.Key).Select(group => (group.Key, Join(group)))];
        // The first own bone always hangs on one of the body.
        _root = part.Skeleton.Bones.Skip(part.Body.Skeleton.Bones.Count).FirstOrDefault()?.Parent ?? -1;
        if (_meshParts.Sum(piece => piece.Mesh.Vertices.Count) > ushort.MaxValue)
            throw new ContentException($"{part.Name} has more points than a part may have.");
    }

    /// <summary>The texture that says where the colours of the cloth go, or null.</summary>
    public byte[]? Mask { get; }

    /// <inheritdoc cref="ClothMask.ChestPlace"/>
    public Vector4 ChestPlace { get; }

    /// <summary>The texture of painted folds, or null.</summary>
    public byte[]? Creases { get; }

    /// <summary>The surface of each part of the mesh, in the mesh's order.</summary>
    public IEnumerable<Surface> Surfaces => _meshParts.Select(part => part.Surface);

    /// <summary>Names of the bones in the mesh's order; none for an accessory.</summary>
    public IReadOnlyList<string> BoneNames { get; private set; } = [];

    /// <summary>The VRM export sorts meshes into its atlases by these names.</summary>
    public string MeshName =>
        _part.Slot switch
        {
            "FaceEyes" or "Eyebrows" => _part.Slot + "_Mesh",
            "Wig" => _part.Name + "Hair_Mesh",
            _ => _part.Name + "_Mesh",
        };

    public byte[] Write()
    {
        var writer = new GlbWriter();
        var nodes = new Dictionary<int, int>();
        foreach (var locator in _part.Locators)
            Node(_part.Skeleton[locator]);
        var all = new Mesh();
        var triangles = new List<int[]>();
        foreach (var (_, mesh) in _meshParts)
        {
            triangles.Add([.. mesh.Indices.Select(index => index + all.Vertices.Count)]);
            all.Add(mesh);
        }
        var attributes = Attributes(writer, all.Vertices);
        int? skin = _part.IsAccessory ? null : AddSkin();
        var shapes = _part
            .BlendShapes.Select(name =>
                (
                    name,
                    writer.AddBlendShape(all.BlendShapes.GetValueOrDefault(name) ?? new Vector3[all.Vertices.Count]),
                    all.BlendNormals.TryGetValue(name, out var normals) ? writer.AddBlendShape(normals) : (int?)null
                )
            )
            .ToList();
        writer.SetMesh(
            _part.IsAccessory ? AddOnPivot() : writer.AddNode(MeshName, -1, Matrix4x4.Identity),
            writer.AddMesh(
                MeshName,
                attributes,
                triangles.Select(fine => (fine, CoarseTriangles.Of(all.Vertices, fine, FigureHeight, Moves))),
                shapes
            ),
            skin
        );
        return writer.Finish();

        bool Moves(int vertex) => all.BlendShapes.Values.Any(moves => moves[vertex] != default);

        // The user resizes and turns an accessory about its middle.
        int AddOnPivot()
        {
            var points = all.Vertices.ConvertAll(vertex => vertex.Position);
            var middle = (points.Aggregate(Vector3.Min) + points.Aggregate(Vector3.Max)) / 2;
            var pivot = writer.AddNode(_part.Name + "_Pivot", -1, Matrix4x4.CreateTranslation(middle));
            return writer.AddNode(MeshName, pivot, Matrix4x4.CreateTranslation(-middle));
        }

        // The bones of a model must form one tree, so the bones of the body hang on one of them, wherever they belong. The program
        // moves what is the part's own to the real bones, and drops these copies.
        int Node(int bone)
        {
            if (nodes.TryGetValue(bone, out var node))
                return node;
            var (name, parent, rest) = _part.Skeleton.Bones[bone];
            if (IsOwn(bone))
                return nodes[bone] = writer.AddNode(name, Node(parent), _part.Skeleton.Local(bone));
            if (bone == _root)
                return nodes[bone] = writer.AddNode(name, -1, rest);
            return nodes[bone] = writer.AddNode(name, Node(_root), rest * _part.Skeleton.Inverse(_root));
        }

        int AddSkin()
        {
            var used = new SortedSet<int>(_part.Chains.SelectMany(chain => chain.Bones.Append(chain.Tip)).Select(name => _part.Skeleton[name]));
            foreach (var mix in all.Bones)
                used.UnionWith(BonesOf(mix));
            if (_root < 0)
                _root = used.Min;
            var jointIndices = used.Index().ToDictionary(bone => bone.Item, bone => (byte)bone.Index);
            BoneNames = [.. used.Select(bone => _part.Skeleton.Bones[bone].Name)];
            var joints = new (byte, byte, byte, byte)[all.Bones.Count];
            var weights = new (byte, byte, byte, byte)[all.Bones.Count];
            for (var i = 0; i < joints.Length; i++)
                (joints[i], weights[i]) = Quantise(all.Bones[i], jointIndices);
            attributes["JOINTS_0"] = writer.AddAttribute(joints, "VEC4", ComponentKind.UnsignedByte);
            attributes["WEIGHTS_0"] = writer.AddAttribute(weights, "VEC4", ComponentKind.UnsignedByte, normalized: true);
            return writer.AddSkin(_part.Name, used.Select(bone => (Node(bone), _part.Skeleton.Inverse(bone))));
        }
    }

    private bool IsOwn(int bone) => bone >= _part.Body.Skeleton.Bones.Count;

    private void Fit(Mesh piece, BoneWeights weights)
    {
        var shape = _part.Body.Shape;
        if (!_part.IsAccessory && piece.Bones.Count == 0)
            piece.Bones.AddRange(piece.Vertices.Select(vertex => _part.IsOnHead ? weights.Rigid("Head") : weights.At(vertex.Position)));
        foreach (var moves in piece.BlendShapes.Values)
            for (var i = 0; i < moves.Length; i++)
                moves[i] = Fitted(piece.Vertices[i].Position + moves[i]) - Fitted(piece.Vertices[i].Position);
        var origin =
            _part.HangsOnPart ? HeadLocators.PositionOf(_part.Slot, shape)
            : _part.IsAccessory ? _part.Skeleton.PositionOf(_part.Slot)
            : default;
        piece.Each(vertex => vertex with { Position = Fitted(vertex.Position) - origin });

        Vector3 Fitted(Vector3 p) => _part.IsOnHead ? shape.FitHead(p) : shape.Fit(p);
    }

    private static Mesh Join(IEnumerable<Mesh> pieces) => pieces.Aggregate(new Mesh(), (joined, piece) => joined.Add(piece));

    private Dictionary<string, int> Attributes(GlbWriter writer, List<Vertex> vertices)
    {
        if (vertices.Any(vertex => !float.IsFinite(vertex.Position.LengthSquared() + vertex.Normal.LengthSquared() + vertex.Uv.LengthSquared())))
            throw new ContentException($"A point of {_part.Name} is not a number.");
        return new()
        {
            ["POSITION"] = writer.AddAttribute<Vector3>([.. vertices.Select(vertex => vertex.Position)], "VEC3", ComponentKind.Float, bounds: true),
            ["NORMAL"] = writer.AddAttribute<Vector3>([.. vertices.Select(vertex => Vector3.Normalize(vertex.Normal))], "VEC3", ComponentKind.Float),
            ["TEXCOORD_0"] = writer.AddAttribute<Vector2>([.. vertices.Select(vertex => vertex.Uv)], "VEC2", ComponentKind.Float),
            ["TEXCOORD_1"] = writer.AddAttribute<Vector2>(
                [.. vertices.Select(vertex => new Vector2(vertex.Shadow, vertex.Group))],
                "VEC2",
                ComponentKind.Float
            ),
            ["COLOR_0"] = writer.AddAttribute<(byte, byte, byte, byte)>(
                [.. vertices.Select(vertex => (ToByte(vertex.Tint.X), ToByte(vertex.Tint.Y), ToByte(vertex.Tint.Z), ToByte(vertex.Outline * .995f)))],
                "VEC4",
                ComponentKind.UnsignedByte,
                normalized: true
            ),
        };
    }

    private static byte ToByte(float share) => (byte)MathF.Round(Clamp01(share) * 255);

    private static IEnumerable<int> BonesOf(BoneMix mix)
    {
        yield return mix.A;
        if (mix.Weights.Y > 0)
            yield return mix.B;
        if (mix.Weights.Z > 0)
            yield return mix.C;
        if (mix.Weights.W > 0)
            yield return mix.D;
    }

    /// <summary>Weights in whole steps that add up to exactly one; rounding excess comes off the largest.</summary>
    private static ((byte, byte, byte, byte) Joints, (byte, byte, byte, byte) Weights) Quantise(BoneMix mix, Dictionary<int, byte> jointIndices)
    {
        Span<int> steps = [0, ToByte(mix.Weights.Y), ToByte(mix.Weights.Z), ToByte(mix.Weights.W)];
        steps[0] = 255 - steps[1] - steps[2] - steps[3];
        if (steps[0] < 0)
        {
            var largest =
                steps[1] >= steps[2] && steps[1] >= steps[3] ? 1
                : steps[2] >= steps[3] ? 2
                : 3;
            steps[largest] += steps[0];
            steps[0] = 0;
        }
        var joints = (JointIndexOf(mix.A, steps[0]), JointIndexOf(mix.B, steps[1]), JointIndexOf(mix.C, steps[2]), JointIndexOf(mix.D, steps[3]));
        return (joints, ((byte)steps[0], (byte)steps[1], (byte)steps[2], (byte)steps[3]));

        byte JointIndexOf(int bone, int step) => step > 0 ? jointIndices[bone] : (byte)0;
    }
}
