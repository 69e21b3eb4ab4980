using System.Globalization;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>
/// One piece of an avatar, worn in one slot, with the colours and sizes that a look gives it. A change is a new record.
/// </summary>
public sealed record Part
{
    public const int ID_Bg0001_Mono0001_Background = 179;
    public const int ID_Fl0001_Mono0001_Floor = 1264;
    public const int ID_Bg9999_PartyParrot_Background = 1658;

    /// <summary>The name of a part that stands for wearing nothing.</summary>
    public const string Blank = "BLANK";

    public int Id { get; init; }

    /// <summary>The name of the asset.</summary>
    public string Name { get; init; } = "";

    /// <summary>The item that the part belongs to.</summary>
    public int PartsSetId { get; init; }
    public string Slot { get; init; } = "";

    /// <summary>The chosen colour of the item, "0001" for the first. On the back of the head it is the skin's.</summary>
    public string Texture { get; init; } = "";

    /// <summary>Colours of hair, eyebrows and eyes as "#RRGGBB"; on the back of the head those of the skin, or none.</summary>
    public string Color1 { get; init; } = "";
    public string Color2 { get; init; } = "";
    public string Color3 { get; init; } = "";

    /// <summary>From 0 to 1; only that of the trunk is used.</summary>
    public float BustSize { get; init; } = 0.5f;

    /// <summary>The body's height from 0 to 1, 0.7 being usual; only that of the back of the head is used.</summary>
    public float Tall { get; init; } = BodySizeChanger.DefaultTall;

    /// <summary>How the user has moved, turned and resized the item.</summary>
    public AdjustedTransform? AdjustedTransform { get; init; } = new();

    /// <summary>Whether a user has made the item.</summary>
    public bool IsCreator { get; init; }
    public IReadOnlyList<AvatarCreatorVariantParam> VariantParams { get; init; } = [];

    /// <summary>The chosen colour as a number from 1, or 0 when the text is not a number.</summary>
    public int ColorIndex => int.TryParse(Texture, NumberStyles.None, CultureInfo.InvariantCulture, out var index) ? index : 0;

    /// <summary>Whether the user has mixed the colours of the skin. White is what parts have before anyone has chosen.</summary>
    public bool HasCustomSkinColor => Slot == Avatars.Slot.Rearhead && SkinColor.IsCustom(Color1, Color2, Color3);

    public static Part? GetPartBySlot(string slot, IEnumerable<Part> parts) => parts.FirstOrDefault(part => part.Slot == slot);

    /// <summary>
    /// Whether an avatar that wears the first parts can be made to wear the second by colours and sizes alone.
    /// </summary>
    public static bool IsSameIdAndResource(IReadOnlyList<Part> first, IReadOnlyList<Part> second) =>
        first.Count == second.Count
        && first.All(part => second.FirstOrDefault(other => other.Id == part.Id) is { } other && part.LooksSameWithoutReload(other));

    /// <summary>Gives the parts the skin and the sizes of a look.</summary>
    public static IReadOnlyList<Part> FillSkinColorAndBodyShape(IEnumerable<Part> parts, SelectColor skin, float bustSize, float tall) =>
        [
            .. parts.Select(part =>
                part.Slot switch
                {
                    Avatars.Slot.Rearhead => part.Colored(skin) with { Tall = tall },
                    Avatars.Slot.Trunk => part with { BustSize = bustSize },
                    _ => part,
                }
            ),
        ];

    /// <summary>Another item in its first colour in the place of this one.</summary>
    internal Part Plain(string name) => this with { Name = name, Texture = "0001", IsCreator = false, VariantParams = [] };

    public Part Colored(SelectColor color) =>
        this with
        {
            Texture = color.TextureName,
            Color1 = color.HexColor1,
            Color2 = color.HexColor2,
            Color3 = color.HexColor3,
        };

    /// <summary>The parameter of an item that a user has made, or null.</summary>
    public AvatarCreatorVariantParam? GetParam(string type) => IsCreator ? VariantParams.FirstOrDefault(param => param.Type == type) : null;

    public int GetParamValue(string type) => GetParam(type)?.GetValue(ColorIndex) ?? 0;

    /// <summary>The URL of a parameter's image, or an empty text.</summary>
    public string GetParamUrlValue(string type, IConfiguration configuration) => GetParam(type)?.GetImageUrl(ColorIndex, configuration) ?? "";

    /// <summary>Whether two parts have the same parameters from their makers for the colours that are worn, and at least one.</summary>
    public static bool IsSameCreatorVariantParams(Part part1, Part part2) =>
        ValuesOf(part1) is [_, ..] values && values.SequenceEqual(ValuesOf(part2));

    /// <summary>Whether a part shows a logo from the web, which makes the look slow to load.</summary>
    public static bool IsIncludeWebLogo(IEnumerable<Part>? parts) =>
        parts?.Any(part => part.Name.Contains("TestTshirtShader_Trunk") || part.Name.Contains("WebLogo")) == true;

    public static string ListToDebugString(IEnumerable<Part>? parts) => string.Concat(parts?.Select(part => $"{part.Id} {part.Name}\n") ?? []);

    private bool LooksSameWithoutReload(Part other) =>
        Slot switch
        {
            Avatars.Slot.Hair => true,
            Avatars.Slot.Rearhead => HasCustomSkinColor == other.HasCustomSkinColor && (HasCustomSkinColor || Texture == other.Texture),
            _ => Texture == other.Texture && IsCreator == other.IsCreator && (!IsCreator || IsSameCreatorVariantParams(this, other)),
        };

    private static List<(string, string)> ValuesOf(Part part) =>
        [.. part.VariantParams.Select(param => (param.Type, param.GetRawValue(part.ColorIndex))).Where(param => param.Item2 != "").Order()];
}
