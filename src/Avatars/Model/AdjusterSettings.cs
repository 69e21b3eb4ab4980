namespace Tesmira.Avatars;

/// <summary>Which adjustments the closet offers for an item.</summary>
public sealed record AdjusterSettings
{
    [Authored]
    public string PartsSetCodeName { get; init; } = "";

    /// <summary>False for an item that the table of adjustable items lacks.</summary>
    public bool IsAdjustable { get; init; }

    [Authored]
    public bool IsScaleAdjustable { get; init; } = true;

    [Authored]
    public bool IsPositionXAdjustable { get; init; } = true;

    [Authored]
    public bool IsPositionYAdjustable { get; init; } = true;

    [Authored]
    public bool IsPositionZAdjustable { get; init; } = true;

    [Authored]
    public bool IsRotationXAdjustable { get; init; } = true;

    [Authored]
    public bool IsRotationYAdjustable { get; init; } = true;

    [Authored]
    public bool IsRotationZAdjustable { get; init; } = true;
}

/// <summary>The adjustable items.</summary>
public sealed class AdjustTransformMaster : DataAsset
{
    [Authored("closetAdjusterItemList")]
    private readonly List<AdjusterSettings> _closetAdjusterItemList = [];

    public IReadOnlyList<AdjusterSettings> GetClosetAdjusterItemList() => _closetAdjusterItemList;
}
