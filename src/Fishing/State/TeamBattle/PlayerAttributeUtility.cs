/*
 * Translates a player attribute between enum value, server key and text key, and derives it from
 * the status points. The enum number is the index into both arrays, so all three must keep the
 * same order.
 */
namespace Tesmira.Fishing;

public enum PlayerAttributeType
{
    None,
    Str,
    Dex,
    Agi,
    Luc,
}

/// <summary>An attribute's key on the servers, and the text key of its name.</summary>
public static class PlayerAttributeUtility
{
    private static readonly string[] Keys = ["", "ATTRIBUTE_1", "ATTRIBUTE_2", "ATTRIBUTE_3", "ATTRIBUTE_4"];
    private static readonly string[] Labels =
    [
        "",
        "common_fish_killer_scads",
        "common_fish_killer_marlin",
        "common_fish_killer_eel",
        "common_fish_killer_octopus",
    ];

    public static string ConvertPlayerAttributeTypeToKey(PlayerAttributeType type) => Keys.ElementAtOrDefault((int)type) ?? "";

    public static string CalcCurrentAttributeKeyDirect(PlayerAttributeType type) => ConvertPlayerAttributeTypeToKey(type);

    /// <summary>
    /// An unknown or null key is not found, and Max turns the resulting -1 into 0, which is None.
    /// </summary>
    public static PlayerAttributeType TryGetAttributeType(string? key) => (PlayerAttributeType)Math.Max(0, Array.IndexOf(Keys, key));

    /// <summary>The attribute with the most points; the first one if several have equally many.</summary>
    public static PlayerAttributeType CalcCurrentAttribute(PlayerStatusEntity entity)
    {
        // Must follow the enum's order from Str on. Points of 10, 30, 30 and 5 have their maximum
        // first at index 1, so Str + 1 gives Dex; all zeros give Str, not None.
        int[] points = [entity.StrPoint, entity.DexPoint, entity.AgiPoint, entity.LucPoint];
        return PlayerAttributeType.Str + Array.IndexOf(points, points.Max());
    }

    public static string CalcCurrentAttributeKey(PlayerStatusEntity entity) => ConvertPlayerAttributeTypeToKey(CalcCurrentAttribute(entity));

    public static string GetAttributeLocalizeLabel(PlayerAttributeType type) => Labels.ElementAtOrDefault((int)type) ?? "";
}
