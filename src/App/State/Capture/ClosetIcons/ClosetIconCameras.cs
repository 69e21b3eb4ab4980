/*
 * Picks the starting camera for an icon by the slot of the item's first part that isn't blank,
 * from a fixed table, with a view of its own for all other slots.
 */
namespace Tesmira.Features;

/// <summary>Where the camera of an icon's preview begins: its position on the stage, and its angles.</summary>
internal static class ClosetIconCameras
{
    /// <summary>
    /// Keys must equal the slot's full name: "ACC_CenterEye_Mask" has its own entry and never falls
    /// back to "ACC_CenterEye". A default angle means no rotation. Writing a key twice raises no
    /// error; the later entry replaces the earlier.
    /// </summary>
    private static readonly Dictionary<string, (Vector3 Position, Vector3 Angles)> BySlot = new()
    {
        ["Hair"] = (new(0.84f, 1.45f, -0.825f), new(5, -20, 0)),
        ["Wig"] = (new(0.84f, 1.45f, -0.825f), new(5, -20, 0)),
        ["Shoes"] = (new(0.82f, 0.5f, 0.21f), new(15, -35, 0)),
        ["ACC_FrontCenterHair_FakeEars"] = (new(0, 1.5f, -0.3f), default),
        ["ACC_FrontCenterHair"] = (new(0, 1.5f, -0.3f), default),
        ["ACC_FrontRightHair"] = (new(-0.9f, 1.45f, 0.925f), new(0, 60, 0)),
        ["ACC_FrontLeftHair"] = (new(0.9f, 1.45f, 0.925f), new(0, -60, 0)),
        ["ACC_CenterEye"] = (new(0, 1.4f, 0.1f), default),
        ["ACC_FrontCenterHair_Temples"] = (new(0, 1.5f, 0.35f), default),
        ["ACC_FrontCenterHair_TempleWings"] = (new(0, 1.5f, 0.35f), default),
        ["Headgear"] = (new(0, 1.25f, -0.85f), default),
        ["ACC_CenterEye_Mask"] = (new(0.4f, 1.65f, 0.54f), new(15, -25, 0)),
        ["ACC_CenterEye_Glasses"] = (new(0.33f, 1.655f, 0.52f), new(15, -20, 0)),
        ["ACC_Mouth"] = (new(0, 1.64f, 1.29f), new(85, 0, 0)),
        ["ACC_Hips"] = (new(2.5f, 1.15f, 1.7f), new(0, -90, 0)),
        ["ACC_Back"] = (new(0, 1.25f, -1.6f), default),
        ["ACC_Back_Weapon"] = (new(0, 1.15f, -2.1f), default),
        ["ACC_Necklace"] = (new(0, 1.3f, 0.8f), default),
        ["ACC_LeftWrist"] = (new(0.49f, 1.47f, 1.44f), new(90, 0, -4.45f)),
        ["ACC_RightWrist"] = (new(-0.71f, 1.33f, 1.2f), new(15, 45, 0)),
        ["ACC_LeftEar"] = (new(0, 1.27f, 1), default),
    };

    /// <summary>
    /// Parts that are [Blank, Shoes] give the camera at (0.82, 0.5, 0.21) with angles (15, -35, 0).
    /// If all parts are blank, or the slot isn't listed, the view is from (0, 0.7, -3.2) without
    /// rotation.
    /// </summary>
    public static (Vector3 Position, Vector3 Angles) DefaultFor(PartsSet partsSet) =>
        BySlot.GetValueOrDefault(partsSet.Parts.FirstOrDefault(static part => part.Name != Part.Blank)?.Slot ?? "", (new(0, 0.7f, -3.2f), default));
}
