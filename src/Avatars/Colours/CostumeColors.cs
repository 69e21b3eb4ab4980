/*
 * Reads one clothing item's colours from CSV text into a ColorTable and hands them out by colour
 * id. Parse is the only way to get an instance; afterwards SetColor writes a row to a costume
 * material, while GetColorByTexture returns the same row as a record.
 */
namespace Tesmira.Avatars;

/// <summary>The colours that a piece of clothing can have.</summary>
public sealed class CostumeColors
{
    /// <summary>
    /// Entry i names the property for field i of a CSV line. The shadow colour comes seventh,
    /// before layer colour 7, and CostumeColor takes its arguments in this order, so change both
    /// together.
    /// </summary>
    private static readonly NameHash[] Properties =
    [
        "_CostumeLayerColor1",
        "_CostumeLayerColor2",
        "_CostumeLayerColor3",
        "_CostumeLayerColor4",
        "_CostumeLayerColor5",
        "_CostumeLayerColor6",
        "_CostumeShadowLayerColor",
        "_CostumeLayerColor7",
    ];

    private readonly ColorTable _table;

    private CostumeColors(string name, string text)
    {
        Name = name;
        _table = new ColorTable(text, Properties);
    }

    public string Name { get; }

    public static CostumeColors? Parse(string? csvName, string? csvText) =>
        string.IsNullOrEmpty(csvName) || string.IsNullOrEmpty(csvText) ? null : new CostumeColors(csvName, csvText);

    /// <summary>
    /// The first layer colour alone decides; ColorTable skips other properties that the material
    /// lacks.
    /// </summary>
    public static bool IsCostumeShader(Material material) => material.Has(Properties[0]);

    /// <summary>The colours of an id such as "0001", or null.</summary>
    public CostumeColor? GetColorByTexture(string? colorId) =>
        _table.RowOf(colorId) is { } row ? new(row[0], row[1], row[2], row[3], row[4], row[5], row[6], row[7]) : null;

    /// <summary>Gives the material the colours of an id such as "0001".</summary>
    public void SetColor(Material material, string colorId)
    {
        if (IsCostumeShader(material))
            _table.SetColor(material, colorId);
    }
}

public sealed record CostumeColor(
    Color Color1,
    Color Color2,
    Color Color3,
    Color Color4,
    Color Color5,
    Color Color6,
    Color ShadowColor,
    Color Color7
);
