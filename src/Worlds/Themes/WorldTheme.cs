namespace Tesmira.Worlds;

/// <summary>One of the looks of a world. Its objects are below the <see cref="WorldThemeObject"/> with its key.</summary>
public sealed class WorldTheme : DataAsset
{
    [Authored]
    public string Key { get; private set; } = "";

    [Authored]
    public Material? Skybox { get; private set; }

    [Authored]
    public Material? Ground { get; private set; }

    /// <summary>The colour of the light, which suits the sky in every area of the world.</summary>
    [Authored]
    public Color Light { get; private set; } = Color.White;

    /// <summary>The gifts that the world's panels offer during this theme; <see cref="WorldPropIds"/> are the props.</summary>
    [Authored]
    public List<int> EquipGiftIds { get; private set; } = [];

    [Authored]
    public List<int> WorldPropIds { get; private set; } = [];
}

public sealed class WorldThemeSet : DataAsset
{
    [Authored]
    public List<WorldTheme> Themes { get; private set; } = [];
}

/// <summary>The stage shows this object, which stands on the ground at Y 0, during the theme with its key.</summary>
public sealed class WorldThemeObject : Component
{
    [Authored]
    public string ThemeKey { get; private set; } = "";
}
