/*
 * Looks up what to show for a guarantee type in a single table. Types count from 1 and rows from
 * 0, so each getter reads row type - 1, after IsKnown has ruled out an index outside the table.
 * Unknown types give null for images and an empty string for texts.
 */
namespace Tesmira.Features;

/// <summary>The images and texts of the three guarantees; any other type has none.</summary>
public static class GachaRarityGuaranteeResourceGet
{
    /// <summary>
    /// The position of a row is its type, so rows must not be reordered, and a new type goes at the
    /// end. The last three columns hold label keys that are localized at each call, not finished
    /// texts.
    /// </summary>
    private static readonly (string Frame, string Icon, string Text, string Next, string Listed)[] Types =
    [
        (
            "Gacha/FrameGachaGuaranteeRare3",
            "Gacha/IconGachaGuaranteeRare3",
            Label.GachaGuaranteeRare3Result,
            Label.GachaGuaranteeRare3Next,
            Label.GachaGuaranteeRare3
        ),
        (
            "Gacha/FrameGachaGuaranteeRare3Rare4up",
            "Gacha/IconGachaGuaranteeRare3Rare4up",
            Label.GachaGuaranteeRare3Result,
            Label.GachaGuaranteeRare3Rare4UpNext,
            Label.GachaGuaranteeRare3Rare4Up
        ),
        (
            "Gacha/FrameGachaGuaranteeRare4",
            "Gacha/IconGachaGuaranteeRare4",
            Label.GachaGuaranteeRare4Result,
            Label.GachaGuaranteeRare4Next,
            Label.GachaGuaranteeRare4
        ),
    ];

    public static Sprite? GetFrameImage(int type) => IsKnown(type) ? MyResources.LoadResourcesSprite(Types[type - 1].Frame) : null;

    public static Texture? GetIconImage(GachaRarityGuaranteeItem item) =>
        IsKnown(item.Type) ? MyResources.LoadResourcesTexture2D(Types[item.Type - 1].Icon) : null;

    public static string GetText(int type) => IsKnown(type) ? Localizer.GetString(Types[type - 1].Text) : "";

    /// <summary>
    /// The only text with a number in it: leftCount is formatted into the label.
    /// </summary>
    public static string GetNextText(int type, int leftCount) => IsKnown(type) ? Localizer.GetFormattedString(Types[type - 1].Next, leftCount) : "";

    public static string GetListText(int type) => IsKnown(type) ? Localizer.GetString(Types[type - 1].Listed) : "";

    /// <summary>
    /// Follows the table's length: with three rows, 1 to 3 pass while 0 and 4 do not. A new row
    /// needs no change here.
    /// </summary>
    private static bool IsKnown(int type) => type >= 1 && type <= Types.Length;
}
