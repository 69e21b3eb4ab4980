namespace Tesmira.Features;

public enum ClosetMode
{
    Default,
    Gacha,
    AvatarShop,
}

/// <summary>What the closet is open for: the user's own items, or trying on those of a gacha or a shop.</summary>
public sealed record ClosetCustomMode(ClosetMode Mode = ClosetMode.Default);

/// <summary>An item in one of its colours.</summary>
public interface IPartsSetIdAndColor
{
    int PartsSetId { get; }

    /// <summary>"0001" for the first.</summary>
    string ColorId { get; }
}

public sealed record SimplePartsSetIdAndColor(int PartsSetId, string ColorId) : IPartsSetIdAndColor;
