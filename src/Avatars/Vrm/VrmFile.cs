using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Avatars;

/// <summary>
/// What a VRM 0 file says beyond the model: which nodes are the bones of a body, what its face can do, what swings and how
/// surfaces look. Every part may be missing. Indexes are those of the model file.
/// </summary>
internal sealed record VrmFile
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web)
    {
        AllowOutOfOrderMetadataProperties = true,
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
    };

    public VrmHumanoid Humanoid { get; init; } = new();
    public VrmFace BlendShapeMaster { get; init; } = new();
    public VrmSprings SecondaryAnimation { get; init; } = new();
    public IReadOnlyList<VrmMaterial> MaterialProperties { get; init; } = [];

    /// <summary>Throws when the model carries no such description.</summary>
    public static VrmFile Of(JsonObject model) =>
        model["extensions"]?["VRM"]?.Deserialize<VrmFile>(Format) ?? throw new InvalidDataException("This is no VRM 0 file.");

    /// <summary>This description, or a part of one, as it stands in a file.</summary>
    public static JsonNode ToJson<T>(T part) => JsonSerializer.SerializeToNode(part, Format)!;
}

internal sealed record VrmHumanoid
{
    public IReadOnlyList<VrmBone> HumanBones { get; init; } = [];
}

/// <param name="Bone">As <see cref="HumanBone"/>, with a lower-case first letter.</param>
internal sealed record VrmBone(string Bone, int Node);

internal sealed record VrmFace
{
    public IReadOnlyList<VrmExpression> BlendShapeGroups { get; init; } = [];
}

/// <param name="PresetName">What it is for; "unknown" when only its name tells.</param>
/// <param name="IsBinary">Whether it shows in full or not at all.</param>
internal sealed record VrmExpression(string? Name, string? PresetName, IReadOnlyList<VrmShape>? Binds, bool IsBinary)
{
    [JsonIgnore]
    public string Kind => (PresetName is null or "" or "unknown" ? Name ?? "" : PresetName).ToLowerInvariant();
}

/// <param name="Weight">From 0 to 100.</param>
internal sealed record VrmShape(int Mesh, int Index, float Weight);

internal sealed record VrmSprings
{
    public IReadOnlyList<VrmSpringGroup> BoneGroups { get; init; } = [];
    public IReadOnlyList<VrmColliderGroup> ColliderGroups { get; init; } = [];
}

internal sealed record VrmSpringGroup
{
    /// <summary>The format spells it so.</summary>
    [JsonPropertyName("stiffiness")]
    public float Stiffness { get; init; }
    public float GravityPower { get; init; }
    public VrmVector GravityDir { get; init; } = new(0, -1, 0);
    public float DragForce { get; init; }
    public float HitRadius { get; init; }

    /// <summary>The node whose own movement does not make the chains swing, or -1.</summary>
    public int Center { get; init; } = -1;

    /// <summary>Where chains begin; everything below swings too.</summary>
    public IReadOnlyList<int> Bones { get; init; } = [];
    public IReadOnlyList<int> ColliderGroups { get; init; } = [];
}

internal sealed record VrmColliderGroup(int Node, IReadOnlyList<VrmCollider>? Colliders);

internal sealed record VrmCollider(VrmVector Offset, float Radius);

internal sealed record VrmVector(float X, float Y, float Z);

internal sealed record VrmMaterial
{
    public string? Name { get; init; }
    public string? Shader { get; init; }
    public int? RenderQueue { get; init; }
    public IReadOnlyDictionary<string, float> FloatProperties { get; init; } = new Dictionary<string, float>();
    public IReadOnlyDictionary<string, float[]> VectorProperties { get; init; } = new Dictionary<string, float[]>();
    public IReadOnlyDictionary<string, int> TextureProperties { get; init; } = new Dictionary<string, int>();
    public IReadOnlyDictionary<string, bool> KeywordMap { get; init; } = new Dictionary<string, bool>();
    public IReadOnlyDictionary<string, string> TagMap { get; init; } = new Dictionary<string, string>();
}
