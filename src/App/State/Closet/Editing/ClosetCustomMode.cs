namespace Tesmira.Features;

public enum ClosetMode
{
    Default,
    Gacha,
    AvatarShop,
}

/// <summary>What the closet is open for: the user's own items, or trying on those of a gacha or a shop.</summary>
public sealed record ClosetCustomMode(ClosetMode Mode = ClosetMode.Default, Gacha? GachaOne = null, AvatarShop? AvatarShopOne = null)
{
    /// <summary>Whether the gacha or the shop is still loading.</summary>
    public bool IsLoading => Mode != ClosetMode.Default && GachaOne is null && AvatarShopOne is null;
}

public sealed record SimplePartsSetIdAndColor(int PartsSetId, string ColorId) : IPartsSetIdAndColor;
