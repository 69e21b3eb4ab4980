namespace Tesmira.Avatars;

/// <summary>Colours for tips and strands that hair can have beside its own.</summary>
public sealed class HairToneColors
{
    private static readonly NameHash Switch = "_HairTone";
    private static readonly NameHash[] Properties = ["_BaseHairToneColor", "_ShadowHairToneColor", "_HighlightHairToneColor"];

    private readonly ColorTable _table;

    private HairToneColors(string text) => _table = new ColorTable(text, Properties);

    public static HairToneColors? Parse(string? text) => string.IsNullOrEmpty(text) ? null : new HairToneColors(text);

    /// <summary>Gives the material the colours of an id such as "0001", if it shows a second tone.</summary>
    public void SetColor(Material material, string colorId)
    {
        if (material.Has(Switch) && material.GetFloat(Switch) > 0.5f)
            _table.SetColor(material, colorId);
    }
}
