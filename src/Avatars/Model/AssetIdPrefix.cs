namespace Tesmira.Avatars;

/// <summary>Names of avatar assets begin with two letters for their kind and four characters for their number.</summary>
public static class AssetIdPrefix
{
    public const string AccessoryArms = "AA";
    public const string AccessoryBody = "AB";
    public const string AccessoryEars = "AE";
    public const string AccessoryGlasses = "AG";
    public const string AccessoryHair = "AH";
    public const string AccessoryLips = "AL";
    public const string AccessoryMask = "AM";
    public const string AccessoryNecklace = "AN";
    public const string FaceEyes = "FE";
    public const string Nail = "Na";

    // Things for arms are no avatar assets to these tests: the closet and old looks rely on it.
    private static readonly HashSet<string> AllPrefixes =
    [
        .. "AB AE AG AH AL AM AN BD Bg BM Bo CC DC DM DT Ea Eb FE Fl FM GE Ha He Na SC Sh To Wi WE An Po PC PS".Split(' '),
    ];

    public static bool IsStartWithAvatarAssetId(string? name) => name is { Length: >= 6 } && AllPrefixes.Contains(name[..2]);

    /// <summary>Whether the item serves only as the pattern of items that users make.</summary>
    public static bool IsCreatorBase(string? name) => IsStartWithAvatarAssetId(name) && name![2] == 'B';
}
