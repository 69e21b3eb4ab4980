namespace Tesmira.Worlds;

/// <summary>How a world uses a gift of the live's catalogue: as an accessory, as an emote, or as a single object in the world.</summary>
public sealed class WorldGiftMaster : DataAsset
{
    [Authored]
    public int GiftId { get; private set; }

    [Authored]
    public string DebugName { get; private set; } = "";

    [Authored]
    public Sprite? Icon { get; private set; }

    /// <summary>The ending of the name of the bone to which the gift is attached.</summary>
    [Authored]
    public string MobileType { get; private set; } = "";

    /// <summary>The avatar that holds the gift plays its animation.</summary>
    [Authored]
    public bool IsEmote { get; private set; }

    [Authored]
    public bool IsAccessory { get; private set; }

    [Authored]
    public List<WorldGiftMasterTransformOption> TransformOptions { get; private set; } = [];

    /// <summary>For the gift's first animator; null leaves it as it is.</summary>
    [Authored]
    public bool? AnimatorApplyRootMotion { get; private set; }
}

/// <summary>Shows a part of a gift, and places it.</summary>
public sealed class WorldGiftMasterTransformOption : WorldPropMasterTransformOption
{
    /// <summary>Empty for the gift itself.</summary>
    [Authored]
    public string Path { get; set; } = "";
}

public sealed class WorldGiftMasterSet : DataAsset
{
    [Authored]
    public List<WorldGiftMaster> GiftMasters { get; private set; } = [];
}
