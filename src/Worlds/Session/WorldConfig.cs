namespace Tesmira.Worlds;

/// <summary>What a world is made of: "WorldConfig.asset" in its bundle.</summary>
public sealed class WorldConfig : DataAsset
{
    [Authored]
    public WorldGiftMasterSet? GiftMasterSet { get; private set; }

    [Authored]
    public WorldPropMasterSet? PropMasterSet { get; private set; }

    [Authored]
    public WorldThemeSet? ThemeSet { get; private set; }

    /// <summary>With a <see cref="WorldStage"/> on its root.</summary>
    [Authored]
    public ObjectTemplate StagePrefab { get; private set; }

    /// <summary>With a <see cref="WorldPlayer"/> on its root.</summary>
    [Authored]
    public ObjectTemplate PlayerPrefab { get; private set; }

    [Authored]
    public ObjectTemplate? NameplatePrefab { get; private set; }

    [Authored]
    public ObjectTemplate? CommentDialogPrefab { get; private set; }

    /// <summary>Lets viewers in, as visitors.</summary>
    [Authored]
    public bool AllowVisitor { get; private set; }

    [Authored]
    public int MaxVisitorCount { get; private set; }

    [Authored]
    public bool EnableCameraCollision { get; private set; }

    /// <summary>A camera nearer than this is pulled in front of every obstacle.</summary>
    [Authored]
    public float CameraCollisionThreashold { get; private set; } = 5;

    [Authored]
    public float MaxTpsRadius { get; private set; } = float.PositiveInfinity;

    [Authored]
    public WorldScreenImplementType WorldScreenImplementType { get; private set; }

    /// <summary>Empty for a world without screens.</summary>
    [Authored]
    public string ScreenSettingJsonFileName { get; private set; } = "";

    /// <summary>Null for the one that all worlds share.</summary>
    [Authored]
    public WorldAnimatorController? AnimatorController { get; private set; }

    [Authored]
    public bool EnabledWebView { get; private set; }

    [Authored]
    public bool EnabledRemoteControl { get; private set; }

    [Authored]
    public bool EnableCommentDialog { get; private set; }

    [Authored]
    public bool UseUrlTextureApiSever { get; private set; }

    /// <summary>The live's gifts behave as in a room.</summary>
    [Authored]
    public bool EnableGiftRoomMode { get; private set; }
}

public enum WorldScreenImplementType
{
    None,
    WorldScreen,
    WorldLiteScreen,
}
