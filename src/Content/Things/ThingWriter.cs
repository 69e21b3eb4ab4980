/*
 * Turns a tree of shape groups into the bytes of a GLB file and of the XML files that go with it.
 * Write hangs everything under one part called Body, and Add walks down the tree, making a node
 * for each part, bones for a spine, and mesh nodes for the pieces. On the way the fields collect
 * nodes, clips, materials and template entries, which Write puts together only after the walk.
 * Because that state is not reset, one instance writes one model. Positions stay in the
 * coordinates of the whole model until a node or mesh is written, when they become relative and
 * are mirrored in X.
 */
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>
/// Writes a model as a GLB file with one mesh for each part and material, and the template that gives it its materials and clips.
/// </summary>
internal sealed class ThingWriter(string assetPath)
{
    /// <summary>By how much of a period each bone of a spine follows the one before.</summary>
    private const float SpineLag = .16f;

    /// <summary>Model files are right-handed.</summary>
    private static readonly Matrix4x4 ToFile = Matrix4x4.CreateScale(-1, 1, 1);

    private readonly GlbWriter _glb = new();
    private readonly WaveClips _clips = new();
    /// <summary>
    /// Named by the file name up to its first dot: "Chair.model" gives "Chair".
    /// </summary>
    private readonly XElement _template = Xml.Element("Use", ("template", assetPath + ".glb"), ("name", Path.GetFileName(assetPath).Split('.')[0]));
    /// <summary>
    /// Root elements by path without ".xml", which Write appends. A path set twice keeps the later
    /// element.
    /// </summary>
    private readonly Dictionary<string, XElement> _files = [];
    /// <summary>
    /// How often each name has been asked for. Parts, bones and mesh nodes share this count, since
    /// clips and the template refer to nodes by name.
    /// </summary>
    private readonly Dictionary<string, int> _names = [];

    /// <summary>An object of the file, and where it rests in the model.</summary>
    private sealed record Node(int Number, string Name, Vector3 Position, Vector3 Local);

    /// <summary>
    /// Cuts off as many characters as ".model" has, without a check, so the path must end in it.
    /// </summary>
    private string Stem => assetPath[..^".model".Length];

    public IEnumerable<(string Path, byte[] Bytes)> Write(ShapeGroup shapes)
    {
        // Body has no node above it: its parent has the number -1 and lies at the origin, so
        // Body's local place equals its own.
        Add(new NamedPart("Body", Matrix4x4.Identity, shapes), new Node(-1, "", default, default));
        // Must follow Add, which fills the clips. The player goes in front of the objects already
        // in the template, and is left out when nothing moves.
        var clips = _clips.Clips().Select(clip => (Path: $"{Stem}.{clip.Name}.anim", clip.Clip)).ToList();
        clips.ForEach(clip => _files[clip.Path] = clip.Clip);
        if (clips.Count > 0)
            _template.AddFirst(Xml.Element("ClipPlayer", ("clips", string.Join(' ', clips.Select(clip => clip.Path))), ("playOnEnable", true)));
        _files[assetPath] = _template;
        return
        [
            (assetPath + ".glb", _glb.Finish()),
            .. _files.Select(file => (file.Key + ".xml", System.Text.Encoding.UTF8.GetBytes(Xml.Text(file.Value)))),
        ];
    }

    private void Add(NamedPart part, Node parent)
    {
        var shapes = part.Shapes;
        // Also for inner parts this is relative to the whole model, not to the parent. Only its
        // translation is used, except for a locator, whose directions come from the Z and Y rows
        // with any scale normalized away.
        var transform = part.Transform;
        // A part has no rotation at rest, so that clips rotate it from zero. A locator keeps its direction.
        var turn =
            shapes.AllPieces.Any() || shapes.Parts.Count > 0
                ? default(Matrix4x4?)
                : Matrix4x4.CreateWorld(default, -transform.Z.AsVector3(), transform.Y.AsVector3());
        var node = AddNode(part.Name, parent, transform.Translation, turn);
        // With a spine, the bones take over the angles of the waves and the part's node keeps only
        // the shift. Leaving the angles on both would turn the part twice.
        var bones = shapes.Spine is { } spine ? AddSpine(spine, node, shapes.Waves) : null;
        if (bones == null)
            _clips.Add(node.Name, node.Local, shapes.Waves);
        else
            _clips.Add(node.Name, node.Local, shapes.Waves.Select(wave => wave with { Angles = default }));
        // Pieces without triangles are left out, so no empty mesh reaches AddMeshNode. Each group
        // takes the material of its first piece.
        foreach (var pieces in shapes.Pieces.Where(piece => piece.Mesh.Triangles > 0).GroupBy(piece => piece.Material.Name))
        foreach (var mesh in Merged(pieces))
            AddMeshNode(mesh, pieces.First().Material, node, shapes.Spine, bones);
        // An inner part hangs from the bone beside which it lies, so that it follows the bending.
        // With four bones, 2.7 along the chain is bone 2; points beyond either end go to the first
        // or last bone.
        foreach (var inner in shapes.Parts)
            Add(inner, bones?[Math.Clamp((int)shapes.Spine!.Along(inner.Transform.Translation), 0, bones.Count - 1)] ?? node);
    }

    /// <summary>Repeated names are numbered from the second on: Seat, Seat2, Seat3.</summary>
    private Node AddNode(string name, Node parent, Vector3 position, Matrix4x4? turn = null)
    {
        var times = _names.GetValueOrDefault(name) + 1;
        _names[name] = times;
        name += times > 1 ? times.ToString() : "";
        // A difference of positions is enough, because a part that holds pieces or inner parts is
        // not turned.
        var local = (turn ?? Matrix4x4.Identity) * Matrix4x4.CreateTranslation(position - parent.Position);
        // Mirroring before and after carries the transform over to the file's axes: a shift of (1,
        // 2, 3) becomes (-1, 2, 3). The Node keeps the unmirrored values, from which the clips and
        // children are worked out.
        return new Node(_glb.AddNode(name, parent.Number, ToFile * local * ToFile), name, position, local.Translation);
    }

    /// <summary>A wave runs along the bones and grows towards their end.</summary>
    private List<Node> AddSpine(Spine spine, Node part, List<Wave> waves)
    {
        var bones = new List<Node>();
        for (var i = 0; i < spine.Bones; i++)
        {
            // The first bone hangs from the part and each later one from the bone before it, so
            // their turns add up along the chain.
            bones.Add(AddNode("Spine", bones.LastOrDefault(part), spine.Joint(i)));
            // Four bones get 1/4, 1/2, 3/4 and all of the angle. The third starts 2 * 0.16 = 0.32
            // of a period behind the first.
            var share = (i + 1f) / spine.Bones;
            _clips.Add(
                bones[i].Name,
                bones[i].Local,
                waves.Select(wave => wave with { Angles = wave.Angles * share, Move = default, Phase = wave.Phase - i * SpineLag })
            );
        }
        return bones;
    }

    /// <summary>As few meshes as their 16-bit indices allow.</summary>
    private static List<Mesh> Merged(IEnumerable<Piece> pieces)
    {
        // Only the last mesh is tried, in the order of the pieces: 40,000 and 20,000 vertices
        // share a mesh, and 10,000 more start a second.
        List<Mesh> meshes = [new()];
        foreach (var piece in pieces)
        {
            // Ensures that a piece fits into a new mesh, as pieces are not split.
            if (piece.Mesh.Vertices.Count >= ushort.MaxValue)
                throw new ContentException("One shape has more than 65,534 vertices: choose a larger detail, or make it of several.");
            if (meshes[^1].Vertices.Count + piece.Mesh.Vertices.Count >= ushort.MaxValue)
                meshes.Add(new());
            meshes[^1].Add(piece.Mesh);
        }
        return meshes;
    }

    private void AddMeshNode(Mesh mesh, PieceMaterial material, Node part, Spine? spine, List<Node>? bones)
    {
        // Needs the mesh before it is moved, since the spine is given in the model's coordinates.
        // Joints and weights belong to vertices by index, so the steps below must keep the order
        // of the vertices.
        var attributes = spine == null ? [] : Weights(mesh, spine);
        var file = mesh.Each(vertex => vertex with { Position = vertex.Position - part.Position }).Mirror();
        attributes["POSITION"] = _glb.AddAttribute(Each(vertex => vertex.Position), "VEC3", ComponentKind.Float, bounds: true);
        attributes["NORMAL"] = _glb.AddAttribute(Each(vertex => Vector3.Normalize(vertex.Normal)), "VEC3", ComponentKind.Float);
        attributes["COLOR_0"] = _glb.AddAttribute(Each(ColorOf), "VEC4", ComponentKind.UnsignedByte, normalized: true);
        attributes["TEXCOORD_0"] = _glb.AddAttribute(Each(vertex => vertex.Uv), "VEC2", ComponentKind.Float);
        // The engine flips V when it reads the file.
        attributes["TEXCOORD_1"] = _glb.AddAttribute(Each(vertex => new Vector2(vertex.Shadow, 1 - vertex.Group)), "VEC2", ComponentKind.Float);

        int[] indices = [.. file.Indices];
        // The node lies exactly at its part, as the vertices are already relative to it. Part Seat
        // with material "Prop" gives "SeatMesh", and a further mesh "SeatMesh2".
        var node = AddNode(part.Name + (material.Name == "Prop" ? "Mesh" : Path.GetFileNameWithoutExtension(material.Name)), part, part.Position);
        // Takes a vertex from the part's space into that of the resting bone. A translation is
        // enough, because bones have no rotation at rest.
        var joints = bones?.Select(bone => (bone.Number, ToFile * Matrix4x4.CreateTranslation(part.Position - bone.Position) * ToFile));
        _glb.SetMesh(
            node.Number,
            _glb.AddMesh(node.Name, attributes, [(indices, CoarseTriangles.Of(file.Vertices, indices, SizeOf(file), _ => false))], []),
            joints == null ? null : _glb.AddSkin(node.Name, joints)
        );
        // Uses the name that AddNode returned, with its number, or the template would point to
        // another object.
        var renderer = Xml.Element(spine == null ? "MeshRenderer" : "SkinnedRenderer", ("sharedMaterials", MaterialPath(material)));
        _template.Add(new XElement("Object", new XAttribute("name", node.Name), renderer));

        T[] Each<T>(Func<Vertex, T> value) => [.. file.Vertices.Select(value)];
    }

    /// <summary>
    /// The diagonal of the bounding box. Aggregate throws on an empty list, so the mesh needs at
    /// least one vertex.
    /// </summary>
    private static float SizeOf(Mesh mesh)
    {
        var points = mesh.Vertices.ConvertAll(vertex => vertex.Position);
        return (points.Aggregate(Vector3.Max) - points.Aggregate(Vector3.Min)).Length();
    }

    private Dictionary<string, int> Weights(Mesh mesh, Spine spine)
    {
        // Each vertex is shared by the two bones between whose middles it lies.
        var along = mesh.Vertices.Select(vertex => Math.Clamp(spine.Along(vertex.Position) - .5f, 0, spine.Bones - 1)).ToList();
        // Packs two bone numbers into the low bytes. With four bones, a vertex at 2.2 becomes 1.7:
        // bone 1 with weight 0.3 and bone 2 with 0.7. At a whole number there is no second bone,
        // so the last bone never refers to one after it.
        uint[] joints = [.. along.Select(at => (uint)at | (at % 1 > 0 ? ((uint)at + 1) << 8 : 0))];
        return new()
        {
            ["JOINTS_0"] = _glb.AddAttribute(joints, "VEC4", ComponentKind.UnsignedByte),
            ["WEIGHTS_0"] = _glb.AddAttribute([.. along.Select(at => new Vector4(1 - at % 1, at % 1, 0, 0))], "VEC4", ComponentKind.Float),
        };
    }

    /// <summary>The alpha is the width of the outline.</summary>
    private static uint ColorOf(Vertex vertex) =>
        Byte(vertex.Tint.X) | Byte(vertex.Tint.Y) << 8 | Byte(vertex.Tint.Z) << 16 | Byte(vertex.Outline) << 24;

    /// <summary>
    /// Values outside 0 to 1 are clamped, so that none spills into the neighbouring channel; 0.5
    /// becomes 128.
    /// </summary>
    private static uint Byte(float value) => (uint)MathF.Round(Clamp01(value) * 255);

    /// <summary>
    /// A material without a picture is only referred to by its path. One with a picture gets a file
    /// of its own beside the model: Chair with "leaf.png" gives "Chair.leaf.mat", which Write then
    /// returns with the rest.
    /// </summary>
    private string MaterialPath(PieceMaterial material)
    {
        if (material.Picture == null)
            return $"{ModelSource.Materials}{material.Name}.mat";
        var path = $"{Stem}.{Path.GetFileNameWithoutExtension(material.Picture)}.mat";
        _files[path] = Xml.Element("Material", ("shader", "Things/CutOut"), ("_MainTex", material.Picture));
        return path;
    }
}
