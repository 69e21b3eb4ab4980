/*
 * Holds the JSON of a model as plain objects, which ModelJsonFormat maps to camel-case names with
 * generated code. Properties missing in a file keep their initial values, so a missing list is
 * empty and a missing optional value is null. When writing, nulls are left out, while plain
 * numbers and booleans are written even when 0 or false unless a property says otherwise. Nothing
 * is checked here: indices and ranges are checked where they are used, as by At and ModelBuffers.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Engine;

/// <summary>The JSON part of a GLB file, as far as the engine reads and writes it. Its objects refer to each other by index in these lists.</summary>
internal sealed class ModelJson
{
    public ModelAsset Asset { get; set; } = new();
    public int? Scene { get; set; }
    public List<ModelScene> Scenes { get; set; } = [];
    public List<ModelNode> Nodes { get; set; } = [];
    public List<ModelMesh> Meshes { get; set; } = [];
    public List<ModelSkin> Skins { get; set; } = [];
    public List<ModelMaterial> Materials { get; set; } = [];
    public List<ModelTexture> Textures { get; set; } = [];
    public List<ModelImage> Images { get; set; } = [];
    public List<ModelSampler> Samplers { get; set; } = [];
    public List<ModelAnimation> Animations { get; set; } = [];
    /// <summary>
    /// Meshes, skins and animations refer to their numbers through this list, and its items refer
    /// to BufferViews in turn.
    /// </summary>
    public List<ModelAccessor> Accessors { get; set; } = [];
    public List<ModelBufferView> BufferViews { get; set; } = [];
    public List<ModelBuffer> Buffers { get; set; } = [];
}

internal sealed class ModelAsset
{
    public string Version { get; set; } = "2.0";
}

internal sealed class ModelScene
{
    public string? Name { get; set; }
    /// <summary>
    /// Indices into ModelJson.Nodes, as are a node's Children and a skin's Joints.
    /// </summary>
    public int[] Nodes { get; set; } = [];
}

internal sealed class ModelNode
{
    public string? Name { get; set; }
    public int[]? Children { get; set; }
    public int? Mesh { get; set; }
    /// <summary>
    /// The reader of meshes takes bind poses from the first node that has both the mesh and a skin.
    /// </summary>
    public int? Skin { get; set; }
    public float[]? Matrix { get; set; }
    public float[]? Translation { get; set; }
    public float[]? Rotation { get; set; }
    public float[]? Scale { get; set; }
    public float[]? Weights { get; set; }
}

internal sealed class ModelMesh
{
    public string? Name { get; set; }
    public List<ModelPrimitive> Primitives { get; set; } = [];
    public float[]? Weights { get; set; }
    public ModelMeshExtras? Extras { get; set; }
}

internal sealed class ModelMeshExtras
{
    /// <summary>Names of the blend shapes; the format has no other place for them.</summary>
    public string[]? TargetNames { get; set; }
}

internal sealed class ModelPrimitive
{
    /// <summary>
    /// Accessor index by attribute name, such as POSITION. Parts with equal attributes and targets
    /// share their points when read.
    /// </summary>
    public Dictionary<string, int> Attributes { get; set; } = [];
    /// <summary>
    /// Null means that the points are used in their own order.
    /// </summary>
    public int? Indices { get; set; }
    public int? Material { get; set; }
    /// <summary>
    /// Null is read as separate triangles.
    /// </summary>
    public int? Mode { get; set; }
    /// <summary>
    /// One entry for each blend shape, giving accessors by attribute name like Attributes does.
    /// </summary>
    public List<Dictionary<string, int>>? Targets { get; set; }
    public ModelPrimitiveExtras? Extras { get; set; }
}

internal sealed class ModelPrimitiveExtras
{
    /// <summary>Accessors of the indices for coarser levels of detail, each with fewer triangles between the same vertices.</summary>
    public int[] CoarseLevels { get; set; } = [];
}

internal sealed class ModelSkin
{
    public string? Name { get; set; }
    /// <summary>
    /// An accessor index, not the matrices themselves.
    /// </summary>
    public int? InverseBindMatrices { get; set; }
    public int? Skeleton { get; set; }
    public int[] Joints { get; set; } = [];
}

internal sealed class ModelMaterial
{
    public string? Name { get; set; }
    public ModelSurface? PbrMetallicRoughness { get; set; }
    public string? AlphaMode { get; set; }
    public bool? DoubleSided { get; set; }
}

internal sealed class ModelSurface
{
    /// <summary>
    /// Red, green, blue and alpha, with linear colours. The reader ignores it unless it has exactly
    /// 4 numbers.
    /// </summary>
    public float[]? BaseColorFactor { get; set; }
    public ModelTextureUse? BaseColorTexture { get; set; }
    public float? MetallicFactor { get; set; }
}

internal sealed class ModelTextureUse
{
    public int Index { get; set; }
}

internal sealed class ModelTexture
{
    public string? Name { get; set; }
    public int? Source { get; set; }
    /// <summary>
    /// Null is read like an empty sampler, which gives a smooth, repeating texture.
    /// </summary>
    public int? Sampler { get; set; }
}

internal sealed class ModelImage
{
    public string? Name { get; set; }
    public string? MimeType { get; set; }
    public int? BufferView { get; set; }
}

internal sealed class ModelSampler
{
    public const int Nearest = 9728;
    public const int Linear = 9729;
    public const int Clamp = 33071;
    public const int Repeat = 10497;

    public int? MagFilter { get; set; }
    /// <summary>
    /// The reader goes by this direction alone, and anything but Clamp repeats; the writer gives
    /// both directions the same value.
    /// </summary>
    public int? WrapS { get; set; }
    public int? WrapT { get; set; }
}

internal sealed class ModelAnimation
{
    public string? Name { get; set; }
    public List<ModelChannel> Channels { get; set; } = [];
    public List<ModelAnimationSampler> Samplers { get; set; } = [];
}

internal sealed class ModelChannel
{
    /// <summary>
    /// An index into the Samplers of the same animation, not into ModelJson.Samplers, which are for
    /// textures.
    /// </summary>
    public int Sampler { get; set; }
    public ModelChannelTarget Target { get; set; } = new();
}

internal sealed class ModelChannelTarget
{
    public int? Node { get; set; }
    public string Path { get; set; } = "";
}

internal sealed class ModelAnimationSampler
{
    /// <summary>
    /// The accessor of the key times; Output is that of the values.
    /// </summary>
    public int Input { get; set; }
    public int Output { get; set; }
    public string? Interpolation { get; set; }
}

internal sealed class ModelAccessor
{
    /// <summary>
    /// Null leaves the elements at zero, apart from those that Sparse replaces.
    /// </summary>
    public int? BufferView { get; set; }

    /// <summary>Left out when it is 0, since the format forbids it without a buffer view.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingDefault)]
    public long ByteOffset { get; set; }
    public int ComponentType { get; set; }
    public bool Normalized { get; set; }
    /// <summary>
    /// Counts elements, not single numbers: 10 elements of VEC3 are 30 numbers.
    /// </summary>
    public int Count { get; set; }
    public string Type { get; set; } = "";
    public float[]? Min { get; set; }
    public float[]? Max { get; set; }
    public ModelSparse? Sparse { get; set; }
}

internal sealed class ModelSparse
{
    /// <summary>
    /// How many elements are replaced; it may not exceed the accessor's own count.
    /// </summary>
    public int Count { get; set; }
    public ModelSparsePart Indices { get; set; } = new();
    public ModelSparsePart Values { get; set; } = new();
}

internal sealed class ModelSparsePart
{
    public int BufferView { get; set; }
    public long ByteOffset { get; set; }
    /// <summary>
    /// Used for the indices; the values are read with the component type of the accessor.
    /// </summary>
    public int ComponentType { get; set; }
}

internal sealed class ModelBufferView
{
    /// <summary>
    /// Reading accepts 0 alone, the binary part of the file itself.
    /// </summary>
    public int Buffer { get; set; }
    public long ByteOffset { get; set; }
    public long ByteLength { get; set; }
    /// <summary>
    /// Bytes from the start of one element to the next, or null when they are packed.
    /// </summary>
    public int? ByteStride { get; set; }
}

internal sealed class ModelBuffer
{
    public long ByteLength { get; set; }
    public string? Uri { get; set; }
}

[JsonSourceGenerationOptions(PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull)]
[JsonSerializable(typeof(ModelJson))]
internal sealed partial class ModelJsonFormat : JsonSerializerContext;
