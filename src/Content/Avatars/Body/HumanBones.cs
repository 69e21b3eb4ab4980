/*
 * Lists pairs of a human bone's name and the skeleton's bone for it, and writes them as one XML
 * element. The middle bones stand as they are; limbs and fingers are written once and get "Left"
 * or "Right" put before both names.
 */
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>Which bones of the skeletons are the bones of a human body.</summary>
internal static class HumanBones
{
    private static readonly (string Human, string Bone)[] Middle =
    [
        ("Hips", "Hips"),
        ("Spine", "Spine"),
        ("Chest", "Spine1"),
        ("Neck", "Neck"),
        ("Head", "Head"),
    ];

    private static readonly (string Human, string Bone)[] Limbs =
    [
        ("Shoulder", "Shoulder"),
        ("UpperArm", "Arm"),
        ("LowerArm", "ForeArm"),
        ("Hand", "Hand"),
        ("UpperLeg", "UpLeg"),
        ("LowerLeg", "Leg"),
        ("Foot", "Foot"),
        ("Toes", "ToeBase"),
    ];

    public static XElement Element()
    {
        // Each side gives 8 limb bones and 15 finger bones, which with the 5 middle ones makes 51
        // items.
        var sides =
            from side in (string[])["Left", "Right"]
            from bone in Limbs.Concat(Fingers())
            select (Human: side + bone.Human, Bone: side + bone.Bone);
        return new XElement(
            "HumanBody",
            new XElement(
                "Bones",
                Middle.Concat(sides).Select(bone => new XElement("Item", new XAttribute("bone", bone.Human), new XAttribute("name", bone.Bone)))
            )
        );
    }

    /// <summary>
    /// Joints count from 0 here but from 1 in the skeleton, so LeftLittleDistal becomes
    /// LeftHandPinky3. The fingertips, joint 4, get no entry.
    /// </summary>
    private static IEnumerable<(string Human, string Bone)> Fingers() =>
        from finger in (string[])["Thumb", "Index", "Middle", "Ring", "Pinky"]
        from joint in ((string[])["Proximal", "Intermediate", "Distal"]).Index()
        select ((finger == "Pinky" ? "Little" : finger) + joint.Item, $"Hand{finger}{joint.Index + 1}");
}
