namespace Tesmira.Avatars;

/// <summary>Colours for tips and strands that hair can have in addition to its own.</summary>
public sealed class HairToneColors
{
    private static readonly NameHash Switch = "_HairTone";
    private static readonly NameHash[] Properties = ["_BaseHairToneColor", "_ShadowHairToneColor", "_HighlightHairToneColor"];

    private readonly ColorTable _table;

    private HairToneColors(string name, string text)
    {
        Name = name;
        _table = new ColorTable(text, Properties);
    }

    public string Name { get; }

    public static HairToneColors? Parse(string? csvName, string? csvText) =>
        string.IsNullOrEmpty(csvName) || string.IsNullOrEmpty(csvText) ? null : new HairToneColors(csvName, csvText);

    public static bool IsHairToneAvailable(Material material) => material.Has(Switch) && material.GetFloat(Switch) > 0.5f;

    /// <summary>The colours of an id such as "0001", or null.</summary>
    public HairToneColor? GetColorByTexture(string? colorId) => _table.RowOf(colorId) is { } row ? new(row[0], row[1], row[2]) : null;

    /// <summary>Gives the material the colours of an id such as "0001", if it shows a second tone.</summary>
    public void SetColor(Material material, string colorId)
    {
        if (IsHairToneAvailable(material))
            _table.SetColor(material, colorId);
    }
}

public sealed record HairToneColor(Color Color1, Color Color2, Color Color3);
