namespace Tesmira.Features;

/// <summary>All images of one product, such as the stamps or the mini avatar.</summary>
public sealed class AvatarImageParameterBundle : DataAsset
{
    [Authored]
    public IReadOnlyList<AvatarImageParameter> Parameters { get; set; } = [];

    [Authored]
    public IReadOnlyList<SupportedLanguageTexture> SupportedLanguageTextureList { get; set; } = [];

    public List<AvatarImageParameter> GetParameters(Original original) =>
        original is Original.F001 or Original.M001 ? [.. Parameters.Where(parameter => parameter.Name.Contains($"_{original}"))] : [];

    public AvatarImageParameter? GetParameter(Original original, int id) =>
        id < 0 ? null : GetParameters(original).Find(parameter => parameter.GetId() == id);

    /// <summary>In the order of the ids.</summary>
    public List<AvatarImageParameter> GetParametersOnlyExists(Original original, IEnumerable<int>? ids) =>
        [.. (ids ?? []).Select(id => GetParameter(original, id)).OfType<AvatarImageParameter>()];

    public Dictionary<int, IReadOnlyList<string>> GetSupportedTextureNamesByOriginal(Original original) =>
        SupportedLanguageTextureList.Where(entry => entry.Original == original).ToDictionary(entry => entry.Id, entry => entry.TextureNames);

    /// <summary>The lettering of one image, in each language that it has.</summary>
    public sealed class SupportedLanguageTexture
    {
        [Authored]
        public int Id { get; set; }

        [Authored]
        public Original Original { get; set; }

        [Authored]
        public IReadOnlyList<string> TextureNames { get; set; } = [];
    }
}

/// <summary>One image for one body. Its name contains the ids of both, such as "AS0012_Happy_F001".</summary>
public sealed class AvatarImageParameter : DataAsset
{
    /// <summary>The bone that the camera aims at.</summary>
    public enum FocusType
    {
        None,
        Head,
        Hips,
    }

    /// <summary>In pixels; zero for the usual size.</summary>
    [Authored]
    public Vector2 Resolution { get; set; }

    [Authored]
    public IReadOnlyList<AvatarImageLayer> AvatarImageLayerList { get; set; } = [];

    public bool HasMultipleLayer => AvatarImageLayerList.Count > 1;

    /// <summary>-1 when the name has none.</summary>
    public int GetId() =>
        Name.IndexOf('_') is >= 0 and var end && int.TryParse(string.Concat(Name[..end].Where(char.IsAsciiDigit)), out var id) ? id : -1;

    public Original GetOriginal() =>
        Name.Contains("F001") ? Original.F001
        : Name.Contains("M001") ? Original.M001
        : Original.Undefined;

    public AvatarImageLayer? GetAvatarImageLayer(AvatarImageLayer.LayerType type) => AvatarImageLayerList.FirstOrDefault(layer => layer.Type == type);

    public int GetTotalExportTextureCount(bool avatarLayerOnly) => AvatarImageLayerList.Count(layer => !avatarLayerOnly || layer.IsAvatarLayer);
}

/// <summary>The contents of one exported texture: backgrounds, the posed avatar through a mask, and foregrounds.</summary>
public sealed class AvatarImageLayer
{
    /// <summary>Servers know the types by these numbers.</summary>
    public enum LayerType
    {
        Unknown = 0,
        Owner = 1,
        Guest = 2,
        Background = 101,
        Foreground = 102,
    }

    [Authored]
    public int Order { get; set; }

    [Authored]
    public LayerType Type { get; set; }

    [Authored]
    public AvatarImageParameter.FocusType FocusType { get; set; }

    /// <summary>Offset from the bone, in the camera's coordinates.</summary>
    [Authored]
    public Vector3 FocusTargetOffset { get; set; }

    [Authored]
    public Vector3 CameraRotation { get; set; }

    [Authored]
    public float CameraDistance { get; set; }

    /// <summary>From back to front.</summary>
    [Authored]
    public IReadOnlyList<string> BackgroundTextureNameList { get; set; } = [];

    [Authored]
    public IReadOnlyList<string> ForegroundTextureNameList { get; set; } = [];

    [Authored]
    public string AvatarMaskTextureName { get; set; } = "";

    [Authored]
    public string PoseName { get; set; } = "";

    [Authored]
    public bool IsThickOutline { get; set; }

    public bool IsAvatarLayer => Type is LayerType.Owner or LayerType.Guest;

    public bool IsTextureOnly() => PoseName == "";
}

/// <param name="LocalizeLanguage">The language of the lettering. English if <paramref name="SupportedTextures"/> don't include it.</param>
/// <param name="FlipVertical">Turns the image upside down, as the WebP encoder wants it.</param>
/// <param name="AvatarLayerOnly">Of several layers, leaves out those without an avatar.</param>
public sealed record AvatarImageExportOptions(
    string LocalizeLanguage = "",
    IReadOnlyList<string>? SupportedTextures = null,
    bool FlipVertical = false,
    bool AvatarLayerOnly = false
);

/// <param name="Texture">The receiver must destroy it.</param>
public sealed record AvatarImageExportResult(ImageTexture Texture, AvatarImageLayer.LayerType LayerType, int Order);
