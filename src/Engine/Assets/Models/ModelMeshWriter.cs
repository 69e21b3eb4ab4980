/*
 * Adds meshes to the JSON of a model and packs their numbers through the packer. The public
 * Describe returns an index for a pair of mesh and materials, adding an entry when the pair is
 * new. The numbers are packed once per mesh by the private Describe and kept in _data; each entry
 * then refers to the same accessors with its own materials.
 */
namespace Engine;

/// <summary>Describes meshes for the file. A mesh that is used again with other materials shares its data.</summary>
internal sealed class ModelMeshWriter(ModelJson json, ModelPacker packer)
{
    /// <summary>
    /// Descriptions without materials, used as templates for the entries in the JSON.
    /// </summary>
    private readonly Dictionary<Mesh, ModelMesh> _data = [];
    /// <summary>
    /// Grows in step with json.Meshes, so a position here is the index in the file.
    /// </summary>
    private readonly List<(Mesh Mesh, int[] Materials)> _known = [];

    /// <summary>The meshes in the order of their indices in the file.</summary>
    public IReadOnlyList<Mesh> Meshes => _known.ConvertAll(known => known.Mesh);

    /// <summary>
    /// The array of materials is kept for later comparisons, so the caller must not change it
    /// afterwards.
    /// </summary>
    public int Describe(Mesh mesh, int[] materials)
    {
        // Compares the materials by content, so an equal array made anew still finds the entry.
        var index = _known.FindIndex(known => known.Mesh == mesh && known.Materials.AsSpan().SequenceEqual(materials));
        if (index >= 0)
            return index;
        if (!_data.TryGetValue(mesh, out var data))
        {
            data = Describe(mesh);
            _data.Add(mesh, data);
        }
        _known.Add((mesh, materials));
        // Makes new primitives, since the material differs between entries, but shares their
        // dictionaries. With 3 parts and the materials 4 and 2, the third part gets none.
        json.Meshes.Add(
            new ModelMesh
            {
                Name = data.Name,
                Extras = data.Extras,
                Primitives =
                [
                    .. data.Primitives.Select(
                        (part, i) =>
                            new ModelPrimitive
                            {
                                Attributes = part.Attributes,
                                Indices = part.Indices,
                                Targets = part.Targets,
                                Material = i < materials.Length ? materials[i] : null,
                            }
                    ),
                ],
            }
        );
        return _known.Count - 1;
    }

    private ModelMesh Describe(Mesh mesh)
    {
        // One dictionary serves all parts, so they name the same accessors and ModelMeshReader
        // finds a single set of points again.
        var attributes = new Dictionary<string, int> { ["POSITION"] = packer.AddPoints(mesh.Positions) };
        Add("NORMAL", "VEC3", mesh.Normals, Mirror.Point);
        Add("TANGENT", "VEC4", mesh.Tangents, Mirror.Tangent);
        Add("TEXCOORD_0", "VEC2", mesh.Uvs, Mirror.Uv);
        Add("TEXCOORD_1", "VEC2", mesh.Uvs2, Mirror.Uv);
        Add("COLOR_0", "VEC4", mesh.Colors);
        // Weights and joints are written just for meshes with bind poses.
        if (mesh.BindPoses.Length > 0)
        {
            Add("WEIGHTS_0", "VEC4", Array.ConvertAll(mesh.Weights, weight => weight.Weights));
            Add(
                "JOINTS_0",
                "VEC4",
                Array.ConvertAll(mesh.Weights, weight => ((ushort)weight.Bone0, (ushort)weight.Bone1, (ushort)weight.Bone2, (ushort)weight.Bone3)),
                null,
                ComponentType.UnsignedShort
            );
        }

        // Packed once, before the parts, which all refer to the same shapes.
        var targets = mesh.BlendShapes.ConvertAll(Describe);
        return new ModelMesh
        {
            Name = mesh.Name,
            Extras = targets.Count > 0 ? new ModelMeshExtras { TargetNames = [.. mesh.BlendShapes.Select(shape => shape.Name)] } : null,
            Primitives = mesh.Parts.ConvertAll(part => new ModelPrimitive
            {
                Attributes = attributes,
                Indices = packer.Add("SCALAR", ComponentType.UnsignedInt, Mirror.Triangles(part)),
                Targets = targets.Count > 0 ? targets : null,
            }),
        };

        void Add<T>(string name, string type, T[] values, Func<T, T>? convert = null, int componentType = ComponentType.Float)
            where T : unmanaged
        {
            // Leaves out an attribute that does not have one value per point, such as the empty
            // array of a mesh without tangents.
            if (values.Length == mesh.Positions.Length)
                attributes[name] = packer.Add(type, componentType, values, convert);
        }
    }

    /// <summary>
    /// Describes a shape by its differences from the mesh; normals are left out unless there is one
    /// for each position.
    /// </summary>
    private Dictionary<string, int> Describe(Mesh.BlendShape shape)
    {
        var target = new Dictionary<string, int> { ["POSITION"] = packer.AddDifferences(shape.Positions) };
        if (shape.Normals.Length == shape.Positions.Length)
            target["NORMAL"] = packer.AddDifferences(shape.Normals);
        return target;
    }
}
