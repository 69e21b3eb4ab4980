/*
 * Collects a model piece by piece and turns it into the bytes of one GLB file. The Add methods
 * append JSON entries to lists and raw values to one shared binary stream, and return the index by
 * which later calls refer to the entry. So accessors come before the mesh that uses them, and a
 * parent before its children. Arrays pass through AddAccessor and AddView, while blend shapes
 * build their own sparse accessor. Finish comes last and joins lists and stream into the document.
 */
using System.Runtime.InteropServices;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Content;

/// <summary>Writes standard binary glTF: nodes, meshes with blend shapes, skins and animations. The same input gives the same bytes.</summary>
internal sealed class GlbWriter
{
    // What a buffer view holds, as a code of glTF.
    private const int VertexData = 34962;
    private const int IndexData = 34963;
    private static readonly JsonSerializerOptions Format = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>
    /// Entries refer to each other by their position in these lists, and views by their offset in
    /// this stream, so both may only grow: removing or reordering anything breaks earlier
    /// references.
    /// </summary>
    private readonly MemoryStream _data = new();
    private readonly JsonArray _views = [];
    private readonly JsonArray _accessors = [];
    private readonly JsonArray _nodes = [];
    private readonly JsonArray _meshes = [];
    private readonly JsonArray _skins = [];
    private readonly JsonArray _roots = [];

    /// <summary>Levels of detail may share their triangles.</summary>
    private readonly Dictionary<int[], int> _indices = [];

    /// <summary>Adds a node below the parent, or to the scene for -1, and returns its index.</summary>
    public int AddNode(string name, int parent, Matrix4x4 local)
    {
        var node = new JsonObject { ["name"] = name };
        // Only rotation and translation are kept; the scale is discarded, so the matrix should
        // have none.
        Matrix4x4.Decompose(local, out _, out var rotation, out var translation);
        if (translation != default)
            node["translation"] = new JsonArray(translation.X, translation.Y, translation.Z);
        // W is the cosine of half the angle, so near 1 or -1 there is no turn worth storing, and
        // glTF assumes none when the entry is absent. The limit is about a twentieth of a degree.
        if (MathF.Abs(rotation.W) < .9999999f)
            node["rotation"] = new JsonArray(rotation.X, rotation.Y, rotation.Z, rotation.W);
        _nodes.Add(node);
        var index = _nodes.Count - 1;
        // The children list is made with the first child, because glTF forbids an empty one.
        if (parent < 0)
            _roots.Add(index);
        else if (_nodes[parent]!["children"] is JsonArray children)
            children.Add(index);
        else
            _nodes[parent]!["children"] = new JsonArray(index);
        return index;
    }

    /// <summary>Lets a node show a mesh, moved by bones when there is a skin.</summary>
    public void SetMesh(int node, int mesh, int? skin)
    {
        _nodes[node]!["mesh"] = mesh;
        if (skin != null)
            _nodes[node]!["skin"] = skin;
    }

    /// <summary>
    /// The order of the joints matters: the joint numbers stored with the vertices count positions
    /// in this list, not nodes, and the inverse matrices follow the same order.
    /// </summary>
    public int AddSkin(string name, IEnumerable<(int Node, Matrix4x4 Inverse)> joints)
    {
        var list = joints.ToList();
        // The matrices need no transposing: the rows of Matrix4x4 lie in memory just as the
        // columns of glTF do.
        var inverse = AddAccessor<Matrix4x4>([.. list.Select(joint => joint.Inverse)], "MAT4", ComponentKind.Float, null);
        _skins.Add(
            new JsonObject
            {
                ["name"] = name,
                ["joints"] = new JsonArray([.. list.Select(joint => JsonValue.Create(joint.Node))]),
                ["inverseBindMatrices"] = inverse,
            }
        );
        return _skins.Count - 1;
    }

    /// <summary>All parts share the attributes; each part has its own triangles, and lists of fewer for when it is small on the screen.</summary>
    public int AddMesh(
        string name,
        Dictionary<string, int> attributes,
        IEnumerable<(int[] Fine, IReadOnlyList<int[]> Coarse)> parts,
        IReadOnlyList<(string Name, int Positions, int? Normals)> shapes
    )
    {
        var mesh = new JsonObject { ["name"] = name };
        mesh["primitives"] = new JsonArray([
            .. parts.Select(triangles =>
            {
                // Each part gets JSON objects of its own, because a JsonNode can have only one
                // parent. The accessor numbers inside are the same, so the vertex data is stored
                // once.
                var part = new JsonObject
                {
                    ["attributes"] = new JsonObject(attributes.Select(attribute => KeyValuePair.Create(attribute.Key, (JsonNode?)attribute.Value))),
                    ["indices"] = AddIndices(triangles.Fine),
                };
                // Each coarse level is the number of an index accessor, in the order given.
                // Standard readers ignore extras and show the fine triangles.
                if (triangles.Coarse.Count > 0)
                    part["extras"] = new JsonObject
                    {
                        ["coarseLevels"] = new JsonArray([.. triangles.Coarse.Select(indices => JsonValue.Create(AddIndices(indices)))]),
                    };
                if (shapes.Count > 0)
                    part["targets"] = new JsonArray([.. shapes.Select(Target)]);
                return part;
            }),
        ]);
        if (shapes.Count > 0)
        {
            // One weight for each shape, 0 so that the mesh starts undeformed. Targets, weights
            // and names belong together by position alone, so all three must follow the order of
            // the shapes.
            mesh["weights"] = new JsonArray([.. shapes.Select(_ => JsonValue.Create(0))]);
            // glTF has no names for blend shapes. This is where programs look for them.
            mesh["extras"] = new JsonObject { ["targetNames"] = new JsonArray([.. shapes.Select(shape => JsonValue.Create(shape.Name))]) };
        }
        _meshes.Add(mesh);
        return _meshes.Count - 1;

        static JsonObject Target((string Name, int Positions, int? Normals) shape)
        {
            var target = new JsonObject { ["POSITION"] = shape.Positions };
            if (shape.Normals is { } normals)
                target["NORMAL"] = normals;
            return target;
        }
    }

    /// <summary>Adds one value for each vertex. Positions need their bounds.</summary>
    public int AddAttribute<T>(T[] values, string type, ComponentKind kind, bool normalized = false, bool bounds = false)
        where T : unmanaged
    {
        var accessor = AddAccessor(values, type, kind, VertexData);
        // Makes readers turn integers into fractions: an unsigned byte of 255 becomes 1.
        if (normalized)
            _accessors[accessor]!["normalized"] = true;
        // Reads the same memory as Vector3, so bounds only make sense for values of three floats,
        // and there must be at least one.
        if (bounds)
            AddBounds(accessor, MemoryMarshal.Cast<T, Vector3>(values));
        return accessor;
    }

    /// <summary>How far each vertex moves, or its normal; only those that do are stored.</summary>
    public int AddBlendShape(Vector3[] moves)
    {
        // Moves of up to a millionth of a unit count as none. With moves of 0, .01 and 0, only
        // index 1 and its value are stored, while the accessor's count stays 3. Indices are 16
        // bits wide, so vertices beyond 65535 cannot be named.
        var moving = Enumerable.Range(0, moves.Length).Where(i => moves[i].LengthSquared() > 1e-12f).Select(i => (ushort)i).ToArray();
        if (moving.Length == 0)
            moving = [0]; // a sparse list must not be empty
        // The test is repeated for the placeholder index 0, whose tiny move is then stored as
        // exactly zero.
        Vector3[] values = [.. moving.Select(i => moves[i].LengthSquared() > 1e-12f ? moves[i] : default)];
        _accessors.Add(
            new JsonObject
            {
                ["componentType"] = (int)ComponentKind.Float,
                ["count"] = moves.Length,
                ["type"] = "VEC3",
                ["sparse"] = new JsonObject
                {
                    ["count"] = moving.Length,
                    ["indices"] = new JsonObject
                    {
                        ["bufferView"] = AddView<ushort>(moving, null),
                        ["componentType"] = (int)ComponentKind.UnsignedShort,
                    },
                    ["values"] = new JsonObject { ["bufferView"] = AddView<Vector3>(values, null) },
                },
            }
        );
        // Vertices left out of the sparse list count as zero, so zero must be within the bounds.
        // If one of many vertices moves by .5 along X, the range is 0 to .5, not .5 to .5.
        AddBounds(_accessors.Count - 1, [.. values, .. moving.Length < moves.Length ? [default(Vector3)] : (Vector3[])[]]);
        return _accessors.Count - 1;
    }

    /// <summary>
    /// Call it once, after everything is added: the lists become children of this document, and a
    /// JsonNode that has a parent cannot be put into a second one.
    /// </summary>
    public byte[] Finish()
    {
        // Pads the end before the length is written below, as the binary chunk of a GLB file must
        // be a multiple of four bytes long.
        Align();
        var document = new JsonObject
        {
            ["asset"] = new JsonObject { ["version"] = "2.0" },
            ["scene"] = 0,
            ["scenes"] = new JsonArray(new JsonObject { ["nodes"] = _roots }),
            ["nodes"] = _nodes,
        };
        // Empty lists are left out, since glTF does not allow them.
        foreach (
            var (name, list) in (ReadOnlySpan<(string, JsonArray)>)
                [("meshes", _meshes), ("skins", _skins), ("accessors", _accessors), ("bufferViews", _views)]
        )
            if (list.Count > 0)
                document[name] = list;
        if (_data.Length > 0)
            document["buffers"] = new JsonArray(new JsonObject { ["byteLength"] = _data.Length });
        return new Engine.GlbFile(JsonSerializer.SerializeToUtf8Bytes(document, Format), _data.ToArray()).Write();
    }

    /// <summary>
    /// Finds arrays by reference, not by content: levels share an accessor only when they pass the
    /// same array, which must not change afterwards. Indices are cut to 16 bits, so they must stay
    /// below 65536.
    /// </summary>
    private int AddIndices(int[] indices)
    {
        if (!_indices.TryGetValue(indices, out var accessor))
        {
            accessor = AddAccessor(Array.ConvertAll(indices, index => (ushort)index), "SCALAR", ComponentKind.UnsignedShort, IndexData);
            _indices[indices] = accessor;
        }
        return accessor;
    }

    /// <summary>
    /// Type and kind must describe T, as nothing compares them. The count is in whole elements: a
    /// matrix counts as one, not as 16 floats.
    /// </summary>
    private int AddAccessor<T>(T[] values, string type, ComponentKind kind, int? target)
        where T : unmanaged
    {
        _accessors.Add(
            new JsonObject
            {
                ["bufferView"] = AddView<T>(values, target),
                ["componentType"] = (int)kind,
                ["count"] = values.Length,
                ["type"] = type,
            }
        );
        return _accessors.Count - 1;
    }

    /// <summary>
    /// Copies the values as they lie in memory, without gaps. Aligning comes first because the
    /// offset is taken from the stream's length: after three 16-bit indices, 6 bytes, the next view
    /// starts at 8.
    /// </summary>
    private int AddView<T>(ReadOnlySpan<T> values, int? target)
        where T : unmanaged
    {
        Align();
        var bytes = MemoryMarshal.AsBytes(values);
        var view = new JsonObject
        {
            ["buffer"] = 0,
            ["byteOffset"] = _data.Length,
            ["byteLength"] = bytes.Length,
        };
        // Only vertex and index data have a target; inverse matrices and sparse lists go without.
        if (target != null)
            view["target"] = target;
        _data.Write(bytes);
        _views.Add(view);
        return _views.Count - 1;
    }

    /// <summary>
    /// Starts from the first value, because starting from zero would stretch the bounds to the
    /// origin. An empty list therefore fails.
    /// </summary>
    private void AddBounds(int accessor, ReadOnlySpan<Vector3> values)
    {
        var min = values[0];
        var max = values[0];
        foreach (var value in values)
        {
            min = Vector3.Min(min, value);
            max = Vector3.Max(max, value);
        }
        _accessors[accessor]!["min"] = new JsonArray(min.X, min.Y, min.Z);
        _accessors[accessor]!["max"] = new JsonArray(max.X, max.Y, max.Z);
    }

    private void Align()
    {
        while (_data.Length % 4 != 0)
            _data.WriteByte(0);
    }
}

/// <summary>The component types of glTF, by their codes in the file.</summary>
internal enum ComponentKind
{
    /// <summary>
    /// These numbers are written to the file as they are, so they must not change.
    /// </summary>
    UnsignedByte = 5121,
    UnsignedShort = 5123,
    Float = 5126,
}
