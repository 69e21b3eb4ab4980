namespace Tesmira.Avatars;

/// <summary>
/// Where a part is worn. A slot that begins with "ACC_" is named after the point of the character that carries the
/// accessory.
/// </summary>
public static class Slot
{
    public const string PrefixAcc = "ACC_";

    /// <summary>What an accessory point of the body is called while headgear brings its own.</summary>
    public const string PrefixDcc = "DCC_";
    public const string PrefixDecal = "Decal";

    public const string Accessory = nameof(Accessory);
    public const string AccessoryMask = nameof(AccessoryMask);
    public const string Arms = nameof(Arms);
    public const string AvatarEmote = nameof(AvatarEmote);
    public const string Background = nameof(Background);
    public const string BeardDecal = nameof(BeardDecal);
    public const string BeardMesh = nameof(BeardMesh);
    public const string Breast = nameof(Breast);
    public const string ColorContact = nameof(ColorContact);
    public const string DecalCheek = nameof(DecalCheek);
    public const string DecalMole = nameof(DecalMole);
    public const string DecalTattoo = nameof(DecalTattoo);
    public const string Ears = nameof(Ears);
    public const string Eyebrows = nameof(Eyebrows);
    public const string EyeHighlights = nameof(EyeHighlights);
    public const string FaceEyes = nameof(FaceEyes);
    public const string FaceMouth = nameof(FaceMouth);
    public const string Floor = nameof(Floor);
    public const string Hair = nameof(Hair);
    public const string Headgear = nameof(Headgear);
    public const string HeelSole = nameof(HeelSole);
    public const string LeftArm = nameof(LeftArm);
    public const string LeftHand = nameof(LeftHand);
    public const string LeftNails = nameof(LeftNails);
    public const string Legs = nameof(Legs);
    public const string MonoContact = nameof(MonoContact);
    public const string Nails = nameof(Nails);
    public const string Rearhead = nameof(Rearhead);
    public const string RightArm = nameof(RightArm);
    public const string RightHand = nameof(RightHand);
    public const string RightNails = nameof(RightNails);
    public const string Shared = nameof(Shared);
    public const string Shoes = nameof(Shoes);
    public const string Skeleton = nameof(Skeleton);
    public const string SkinColor = nameof(SkinColor);
    public const string Trunk = nameof(Trunk);
    public const string Tshirt = nameof(Tshirt);
    public const string Waist = nameof(Waist);
    public const string Wig = nameof(Wig);

    /// <summary>The slots that make up the body.</summary>
    public static readonly IReadOnlyList<string> BoneSlots =
    [
        Hair,
        FaceEyes,
        FaceMouth,
        Eyebrows,
        Ears,
        Rearhead,
        Trunk,
        LeftArm,
        RightArm,
        LeftHand,
        RightHand,
        Waist,
        Legs,
        Shoes,
        LeftNails,
        RightNails,
    ];

    private static readonly (string Slot, int Id)[] DefaultsOfF001 =
    [
        (Ears, 2),
        (Eyebrows, 3),
        (FaceEyes, 5),
        (FaceMouth, 6),
        (LeftHand, 8),
        (Rearhead, 10),
        (RightHand, 12),
        (Hair, 111),
        (Trunk, 124),
        (LeftArm, 125),
        (RightArm, 126),
        (Waist, 408),
        (Legs, 409),
        (Background, 179),
    ];

    private static readonly (string Slot, int Id)[] DefaultsOfM001 =
    [
        (Ears, 245),
        (Eyebrows, 276),
        (FaceEyes, 255),
        (FaceMouth, 246),
        (LeftHand, 248),
        (Rearhead, 250),
        (RightHand, 252),
        (Hair, 1075),
        (Trunk, 304),
        (LeftArm, 305),
        (RightArm, 306),
        (Waist, 426),
        (Legs, 427),
        (Background, 179),
    ];

    /// <summary>The part that fills a slot in which nothing is worn, for each slot that may not be empty.</summary>
    public static OrderedDictionary<string, int> DefaultPartsIdDictionary(Original original) =>
        new((original == Original.M001 ? DefaultsOfM001 : DefaultsOfF001).Select(usual => KeyValuePair.Create(usual.Slot, usual.Id)));

    /// <summary>The bone from which a part of the slot hangs.</summary>
    public static string GetBoneNameToAttach(string slot) =>
        slot.StartsWith(PrefixAcc, StringComparison.Ordinal) ? slot
        : slot is Hair or FaceEyes or Eyebrows or EyeHighlights or Ears or Headgear or Wig ? Bone.HeadPivot
        : Bone.Root;

    /// <summary>What arms, trunk and legs need for a line where they sink into each other: see <see cref="Renderer.Limb"/>.</summary>
    public static int? LimbOf(string slot) =>
        slot is Trunk or Waist or Legs ? 0
        : slot is LeftArm or LeftHand or LeftNails or Bone.AccLeftWrist ? 1
        : slot is RightArm or RightHand or RightNails or Bone.AccRightWrist ? 2
        : null;

    public static bool IsBoneSlotName(string name) => BoneSlots.Contains(name);

    /// <summary>A copy of an object with all below it, in the same place, under another name; null without the object or the name.</summary>
    public static SceneObject? CloneTransform(SceneObject? from, string? nameToCopy)
    {
        if (from == null || string.IsNullOrEmpty(nameToCopy))
            return null;
        var copy = from.Copy(from.Parent);
        copy.Name = nameToCopy;
        return copy;
    }

    /// <summary>Whether the slot's parts are textures, shapes of another mesh, or motions.</summary>
    public static bool IsWithoutMesh(string slot) =>
        ((string[])[PrefixDecal, BeardDecal, BeardMesh, ColorContact, MonoContact, FaceMouth, AvatarEmote]).Any(prefix =>
            slot.StartsWith(prefix, StringComparison.Ordinal)
        );

    /// <summary>The folder in which files of the slot's parts lie.</summary>
    public static string FolderOf(string slot) => slot.StartsWith(PrefixAcc, StringComparison.Ordinal) ? Accessory : slot;
}
