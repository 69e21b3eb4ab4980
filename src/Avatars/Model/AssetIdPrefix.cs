/*
 * Recognises avatar assets by the start of their name alone. IsStartWithAvatarAssetId checks the
 * shape of a name with Numbered, then looks up its first two letters in AllPrefixes. IsCreatorBase
 * builds on that check and reads the letter after the kind. Upper and lower case are told apart
 * throughout.
 */
using System.Text.RegularExpressions;

namespace Tesmira.Avatars;

/// <summary>Names of avatar assets begin with two letters for their kind, perhaps one for their origin, and a number: "HaB0012_…".</summary>
public static partial class AssetIdPrefix
{
    /// <summary>
    /// A new kind must be added to AllPrefixes too, or names that begin with it are not recognised.
    /// </summary>
    public const string AccessoryArms = "AA";
    public const string AccessoryBody = "AB";
    public const string AccessoryEars = "AE";
    public const string AccessoryGlasses = "AG";
    public const string AccessoryHair = "AH";
    public const string AccessoryLips = "AL";
    public const string AccessoryMask = "AM";
    public const string AccessoryNecklace = "AN";
    public const string BeardDecal = "BD";
    public const string Background = "Bg";
    public const string BeardMesh = "BM";
    public const string Bottoms = "Bo";
    public const string ColorContact = "CC";
    public const string DecalCheek = "DC";
    public const string DecalMole = "DM";
    public const string DecalTattoo = "DT";
    public const string Ears = "Ea";
    public const string Eyebrows = "Eb";
    public const string FaceEyes = "FE";
    public const string Floor = "Fl";
    public const string FaceMouth = "FM";
    public const string GestureEmote = "GE";
    public const string Hair = "Ha";
    public const string Headgear = "He";
    public const string Nail = "Na";
    public const string SetClothes = "SC";
    public const string Shoes = "Sh";
    public const string Tops = "To";
    public const string WholeEmote = "WE";
    public const string Wig = "Wi";
    public const string Animation = "An";
    public const string Pose = "Po";
    public const string PoseCopy = "PC";
    public const string PoseStamp = "PS";

    /// <summary>
    /// The origin stands at index 2, before the number; "Ha0012" has none.
    /// </summary>
    public const string UnitShop = "S";
    public const string UnitCreatorBase = "B";
    public const string UnitGame = "G";
    public const string UnitXRc = "X";

    public const string HeadgearMeshNamePattern = "^He[A-Z]?[0-9]+.*_[Mm]esh$";

    /// <summary>Accessories for arms are left out: the closet and old looks rely on that.</summary>
    public static readonly IReadOnlyList<string> AllPrefixes =
        "AB AE AG AH AL AM AN BD Bg BM Bo CC DC DM DT Ea Eb FE Fl FM GE Ha He Na SC Sh To Wi WE An Po PC PS".Split(' ');

    /// <summary>
    /// At least four digits are needed, then an underscore or the end: "HaB0012_x" and "Ha0012"
    /// match, "Ha012" and "Ha0012x" don't.
    /// </summary>
    [GeneratedRegex("^..[A-Z]?[0-9]{4,}(_|$)")]
    private static partial Regex Numbered { get; }

    /// <summary>
    /// The pattern is tested before the name is cut, so null and short names give false instead of
    /// throwing. "AA0001" fits the pattern but gives false, because its prefix is not in the list.
    /// </summary>
    public static bool IsStartWithAvatarAssetId(string? name) => name is not null && Numbered.IsMatch(name) && AllPrefixes.Contains(name[..2]);

    /// <summary>Whether the item serves only as the base of items that users make.</summary>
    public static bool IsCreatorBase(string? name) => IsStartWithAvatarAssetId(name) && name![2..3] == UnitCreatorBase;
}
