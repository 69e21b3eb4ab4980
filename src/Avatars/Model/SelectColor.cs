namespace Tesmira.Avatars;

/// <summary>One choice of colour for an item.</summary>
/// <param name="BarColor">What the palette shows.</param>
/// <param name="TextureName">"0001" to "0010" for the colours of a palette.</param>
/// <param name="HexColor1">This and the next two are the colours that the part gets.</param>
public readonly record struct SelectColor(string BarColor, string TextureName, string HexColor1, string HexColor2, string HexColor3)
{
    public const string DefaultAvatarEmoteTextureName = "0001";
    public const string DefaultCustomColorTextureName = "0001";

    private const int Length = 7;

    /// <summary>A choice with one colour for all three.</summary>
    public static SelectColor OriginalSelection(string barColor, string textureName) => new(barColor, textureName, barColor, barColor, barColor);

    /// <summary>Whether the colours were mixed freely, not chosen from the category's palette.</summary>
    public bool IsFromHsv(PartsSetCategory category) => !ColorUtil.FetchColors(category).Any(IsSameHexColors);

    public bool IsSameHexColors(SelectColor other) => (HexColor1, HexColor2, HexColor3) == (other.HexColor1, other.HexColor2, other.HexColor3);

    /// <param name="colorNumber">0 to 2.</param>
    public SelectColor CopyWithOneColorChange(string hexColor, int colorNumber) =>
        colorNumber switch
        {
            0 => this with { HexColor1 = hexColor },
            1 => this with { HexColor2 = hexColor },
            2 => this with { HexColor3 = hexColor },
            _ => this,
        };

    /// <summary>The three colours as one text, to be copied.</summary>
    public string GetCombinedHexColors() => HexColor1 + HexColor2 + HexColor3;

    public static bool IsValidCombinedHexColors(string? text) =>
        text is { Length: 3 * Length } && text.Chunk(Length).All(color => color[0] == '#' && color.Skip(1).All(char.IsAsciiHexDigit));

    /// <summary>Returns the choice with the three colours of a copied text, or unchanged if the text is not valid.</summary>
    public SelectColor CopyWithCombinedHexColors(string? text) =>
        IsValidCombinedHexColors(text)
            ? this with
            {
                HexColor1 = text![..Length],
                HexColor2 = text[Length..(2 * Length)],
                HexColor3 = text[(2 * Length)..],
            }
            : this;
}
