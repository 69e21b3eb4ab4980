using System.Collections.Frozen;

namespace Tesmira.Avatars;

/// <summary>The palettes from which colours are chosen.</summary>
public static class ColorUtil
{
    public const string SkinColorParamMasterPath = "Tesmira/Avatar/SkinColor/SkinColorParamMaster";

    /// <summary>The colour of the reflection in every eye. As the third colour of a part, it means that nobody has chosen its colours yet.</summary>
    public const string ReflectIrisColor = "#A1CFCC";

    /// <summary>What palettes show, in their order. Items without colours of their own show these too.</summary>
    public static readonly IReadOnlyList<string> Default10Colors =
    [
        "#525252",
        "#EEE419",
        "#E9A135",
        "#E92928",
        "#E9448F",
        "#992BDC",
        "#1B32DE",
        "#1FB6CF",
        "#20C220",
        "#C4C4C4",
    ];

    public static readonly IReadOnlyList<string> Gray1Colors = ["#666666"];

    public static readonly IReadOnlyList<SelectColor> HairColors = Palette(
        "#3D3B3E#09021A#6A6A6A",
        "#FFE490#372819#43423A",
        "#977469#140C0A#A37E69",
        "#B13D3D#330002#A4775C",
        "#FFA1C2#481527#A66079",
        "#7B68A4#14103A#8E72D6",
        "#3962C0#000333#7A8AB0",
        "#77C4FF#243059#757C82",
        "#59A144#0F2B0B#747672",
        "#F4F0FF#3A3646#66626F"
    );

    public static readonly IReadOnlyList<SelectColor> EyebrowsColors = [.. HairColors.Select(color => color with { HexColor3 = "#000000" })];

    public static readonly IReadOnlyList<SelectColor> IrisColors = Palette(
        "#6F6468#000000#807B74",
        "#FFDB39#000000#464435",
        "#FFB479#000000#504C44",
        "#FF252E#000000#FFA37E",
        "#FF64AE#000000#FF6187",
        "#A76DFF#000000#8C8396",
        "#5376FF#000000#669FFF",
        "#53AEFF#000000#65767E",
        "#7AE05C#000000#68804A",
        "#EBE1FF#000000#EAE4FF"
    );

    /// <summary>By the name of a skin: the colour that is laid over hair, so that its shadows suit the skin.</summary>
    public static readonly FrozenDictionary<string, string> ExportedSkinTextureHairMultiplyAndOverlayColorMap = new Dictionary<string, string>
    {
        ["0001"] = "#e4bab7",
        ["0002"] = "#ffc3b9",
        ["0003"] = "#e7a095",
        ["0004"] = "#c97c6f",
        ["0005"] = "#ba6f62",
        ["0006"] = "#8f564d",
        ["0007"] = "#a5756d",
        ["0008"] = "#81605b",
        ["0009"] = "#b3a0ad",
        ["0010"] = "#9199d3",
    }.ToFrozenDictionary();

    public static readonly Color PellowLightBlue = Parse("#4DC0EB");
    public static readonly Color GriskGray = Parse("#BAB6B6");
    public static readonly Color QuildaBlack = Parse("#262626");
    public static readonly Color FenwyRed = Parse("#F73D59");
    public static readonly Color TamselGreen = Parse("#00DB33");

    private static readonly AppLocal<IReadOnlyList<SelectColor>> SkinColors = new(LoadSkinColorParameter);

    /// <summary>The skins to choose from.</summary>
    public static IReadOnlyList<SelectColor> OriginalColors => SkinColors.Value;

    /// <summary>The palette of a category.</summary>
    public static IReadOnlyList<SelectColor> FetchColors(PartsSetCategory category) =>
        category switch
        {
            PartsSetCategory.Original => OriginalColors,
            PartsSetCategory.Hair => HairColors,
            PartsSetCategory.Eyebrows => EyebrowsColors,
            _ => IrisColors,
        };

    /// <summary>Gives hair, eyebrows and eyes that have no colours yet those of the chosen entry in their palette.</summary>
    public static Part FillDefaultColorIfNeeds(Part part)
    {
        if (part is { Color1: not "", Color2: not "", Color3: not ("" or ReflectIrisColor) })
            return part;
        var palette = part.Slot switch
        {
            Slot.Hair => HairColors,
            Slot.Eyebrows => EyebrowsColors,
            Slot.FaceEyes => IrisColors,
            _ => [],
        };
        if (palette.Count == 0)
            return part;
        var chosen = Math.Max(0, palette.Index().FirstOrDefault(color => color.Item.TextureName == part.Texture).Index);
        return part.Colored(palette[chosen]) with { Texture = part.Texture };
    }

    /// <summary>Looks name an entry of a palette without its colours. Returns the choice with them, since only they can be mixed further.</summary>
    public static SelectColor FillPaletteColors(SelectColor choice, PartsSetCategory category) =>
        choice.HexColor1 is "" && ClosetCategoryUtil.IsAvailableHsvSlider(category)
            ? FetchColors(category).FirstOrDefault(entry => entry.TextureName == choice.TextureName, choice)
            : choice;

    /// <summary>The colour as "#RRGGBB".</summary>
    public static string ToHex(Color color) => $"#{Channel(color.R):X2}{Channel(color.G):X2}{Channel(color.B):X2}";

    public static string GetRgbString(double h, double s, double v) => ToHex(HsvUtil.ConvertHsvToRgb(h, s, v, 1));

    /// <summary>The hue of a colour with another saturation and value. A text that is no colour counts as black.</summary>
    public static string GetRgbString(string rgbStringForH, double s, double v) =>
        GetRgbString(Color.TryParse(rgbStringForH, out var color) ? HsvUtil.ConvertRgbToHsv(color).H : 0, s, v);

    /// <summary>Reads up to two colours from "#RRGGBB#RRGGBB" and returns how many there are. A missing one is black.</summary>
    public static int TryParseCombinedHexColors(string? text, out Color color1, out Color color2)
    {
        color1 = Color.Black;
        color2 = Color.Black;
        if (text is not { Length: >= 7 } || !Color.TryParse(text[..7], out var first))
            return 0;
        color1 = first;
        if (text.Length < 14 || !Color.TryParse(text[7..14], out var second))
            return 1;
        color2 = second;
        return 2;
    }

    public static IReadOnlyList<SelectColor> LoadSkinColorParameter() =>
        [
            .. (App.Assets.Load<SkinColorParamMaster>(SkinColorParamMasterPath)?.SkinColorParameters ?? [])
                .Index()
                .Select(skin => new SelectColor(
                    ToHex(skin.Item.BarColor),
                    skin.Index < 10 ? $"{skin.Index + 1:0000}" : "0000",
                    ToHex(skin.Item.SkinColor1),
                    ToHex(skin.Item.SkinColor2),
                    ToHex(skin.Item.SkinColor3)
                )),
        ];

    private static IReadOnlyList<SelectColor> Palette(params string[] colors) =>
        [
            .. colors
                .Index()
                .Select(color =>
                    new SelectColor(Default10Colors[color.Index], $"{color.Index + 1:0000}", "", "", "").CopyWithCombinedHexColors(color.Item)
                ),
        ];

    private static int Channel(float value) => (int)MathF.Round(Math.Clamp(value, 0, 1) * 255);

    private static Color Parse(string text) => Color.TryParse(text, out var color) ? color : throw new FormatException($"'{text}' is no colour.");
}
