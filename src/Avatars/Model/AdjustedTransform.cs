using System.Text.Json.Serialization;

namespace Tesmira.Avatars;

/// <summary>How a user has resized, moved and turned a worn item: slider values from -100 to 100, 0 leaving it as it was designed.</summary>
public sealed record AdjustedTransform
{
    public int PartsSetId { get; init; }
    public float Scale { get; init; }
    public float PositionX { get; init; }
    public float PositionY { get; init; }
    public float PositionZ { get; init; }
    public float RotationX { get; init; }
    public float RotationY { get; init; }
    public float RotationZ { get; init; }

    [JsonIgnore]
    public bool IsDefault => this == new AdjustedTransform { PartsSetId = PartsSetId };
}
