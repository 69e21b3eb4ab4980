using System.Text.Json.Serialization;

namespace Tesmira.Avatars;

/// <summary>How a user has resized, moved and turned a worn item: slider values from -100 to 100, 0 leaving it as it was designed.</summary>
public sealed record AdjustedTransform
{
    [JsonPropertyName("partsSetId")]
    public int PartsSetId { get; init; }

    [JsonPropertyName("scale")]
    public float Scale { get; init; }

    [JsonPropertyName("positionX")]
    public float PositionX { get; init; }

    [JsonPropertyName("positionY")]
    public float PositionY { get; init; }

    [JsonPropertyName("positionZ")]
    public float PositionZ { get; init; }

    [JsonPropertyName("rotationX")]
    public float RotationX { get; init; }

    [JsonPropertyName("rotationY")]
    public float RotationY { get; init; }

    [JsonPropertyName("rotationZ")]
    public float RotationZ { get; init; }

    [JsonIgnore]
    public bool IsDefault =>
        new[] { Scale, PositionX, PositionY, PositionZ, RotationX, RotationY, RotationZ }.All(value => Math.Abs(value) < 8 * float.Epsilon);
}

/// <summary>A user's adjustments, as they are stored on the device.</summary>
public sealed record AdjustedTransformContainer(
    [property: JsonPropertyName("pumloId")] string PumloId,
    [property: JsonPropertyName("adjustedTransformList")] IReadOnlyList<AdjustedTransform> AdjustedTransformList
);
