/*
 * Gives the names by which objects are found in a character's hierarchy, as BodySizeChanger does
 * with Owner.Find. Accessory points have their strings written out, while bones use nameof, so
 * that constant and string are the same. Two arrays group the bones for code that goes through
 * them: Names for the body, and BreastNames for those kept apart from it.
 */
namespace Tesmira.Avatars;

/// <summary>Names of the skeleton's bones and of the points that carry accessories.</summary>
public static class Bone
{
    /// <summary>
    /// The strings have underscores that the constants lack, so renaming a constant here leaves the
    /// searched name as it was. Constants are compiled into the assemblies that use them, so these
    /// must be rebuilt after a value changes.
    /// </summary>
    public const string AccCenterBreast = "ACC_CenterBreast";
    public const string AccFrontCenterHair = "ACC_FrontCenterHair";
    /// <summary>
    /// A point of its own beside ACC_FrontCenterHair: the suffix names a variant, and a search for
    /// one name doesn't stand for the other.
    /// </summary>
    public const string AccFrontCenterHairFakeEars = "ACC_FrontCenterHair_FakeEars";
    public const string AccFrontLeftHair = "ACC_FrontLeftHair";
    public const string AccFrontRightHair = "ACC_FrontRightHair";
    public const string AccFrontCenterHairTemples = "ACC_FrontCenterHair_Temples";
    public const string AccFrontCenterHairTempleWings = "ACC_FrontCenterHair_TempleWings";
    public const string AccCenterEye = "ACC_CenterEye";
    public const string AccCenterEyeGlasses = "ACC_CenterEye_Glasses";
    public const string AccCenterEyeMask = "ACC_CenterEye_Mask";
    /// <summary>
    /// BodySizeChanger moves this point along its local X to suit the height, and leaves Y and Z
    /// alone.
    /// </summary>
    public const string AccMouth = "ACC_Mouth";
    public const string AccHips = "ACC_Hips";
    public const string AccBackCenterHair = "ACC_BackCenterHair";
    public const string AccBack = "ACC_Back";
    public const string AccBackWeapon = "ACC_Back_Weapon";
    public const string AccBackWeapon2 = "ACC_Back_Weapon2";
    public const string AccNecklace = "ACC_Necklace";
    public const string AccLeftWrist = "ACC_LeftWrist";
    public const string AccRightWrist = "ACC_RightWrist";
    /// <summary>
    /// The palm has a point on the right only, unlike the wrists.
    /// </summary>
    public const string AccRightPalm = "ACC_RightPalm";

    /// <summary>
    /// With nameof the identifier is the searched name, hence the underscore; renaming it changes
    /// the search. It is in neither array.
    /// </summary>
    public const string Base_Skeleton = nameof(Base_Skeleton);
    /// <summary>
    /// BodySizeChanger scales this object to make the whole character taller or shorter.
    /// </summary>
    public const string Root = nameof(Root);
    public const string Hips = nameof(Hips);
    public const string Spine = nameof(Spine);
    public const string Spine1 = nameof(Spine1);
    /// <summary>
    /// Scaled against the body's height, so that short characters get a larger head. Its local X is
    /// set again after animations.
    /// </summary>
    public const string Head = nameof(Head);
    /// <summary>
    /// Comes after Head here and in Names, so don't take the order of the list as running from
    /// parent to child.
    /// </summary>
    public const string Neck = nameof(Neck);
    public const string HeadPivot = nameof(HeadPivot);
    /// <summary>
    /// Each left bone has a right one whose name differs only in the prefix, such as RightUpLeg for
    /// this one.
    /// </summary>
    public const string LeftUpLeg = nameof(LeftUpLeg);
    public const string LeftLeg = nameof(LeftLeg);
    public const string LeftFoot = nameof(LeftFoot);
    public const string LeftToeBase = nameof(LeftToeBase);
    public const string RightUpLeg = nameof(RightUpLeg);
    public const string RightLeg = nameof(RightLeg);
    public const string RightFoot = nameof(RightFoot);
    public const string RightToeBase = nameof(RightToeBase);
    public const string LeftShoulder = nameof(LeftShoulder);
    public const string LeftArm = nameof(LeftArm);
    public const string LeftForeArm = nameof(LeftForeArm);
    public const string LeftHand = nameof(LeftHand);
    /// <summary>
    /// Each of the five fingers has three numbered bones, which makes 15 per hand.
    /// </summary>
    public const string LeftHandThumb1 = nameof(LeftHandThumb1);
    public const string LeftHandThumb2 = nameof(LeftHandThumb2);
    public const string LeftHandThumb3 = nameof(LeftHandThumb3);
    public const string LeftHandIndex1 = nameof(LeftHandIndex1);
    public const string LeftHandIndex2 = nameof(LeftHandIndex2);
    public const string LeftHandIndex3 = nameof(LeftHandIndex3);
    public const string LeftHandMiddle1 = nameof(LeftHandMiddle1);
    public const string LeftHandMiddle2 = nameof(LeftHandMiddle2);
    public const string LeftHandMiddle3 = nameof(LeftHandMiddle3);
    public const string LeftHandRing1 = nameof(LeftHandRing1);
    public const string LeftHandRing2 = nameof(LeftHandRing2);
    public const string LeftHandRing3 = nameof(LeftHandRing3);
    public const string LeftHandPinky1 = nameof(LeftHandPinky1);
    public const string LeftHandPinky2 = nameof(LeftHandPinky2);
    public const string LeftHandPinky3 = nameof(LeftHandPinky3);
    public const string RightShoulder = nameof(RightShoulder);
    public const string RightArm = nameof(RightArm);
    public const string RightForeArm = nameof(RightForeArm);
    public const string RightHand = nameof(RightHand);
    public const string RightHandThumb1 = nameof(RightHandThumb1);
    public const string RightHandThumb2 = nameof(RightHandThumb2);
    public const string RightHandThumb3 = nameof(RightHandThumb3);
    public const string RightHandIndex1 = nameof(RightHandIndex1);
    public const string RightHandIndex2 = nameof(RightHandIndex2);
    public const string RightHandIndex3 = nameof(RightHandIndex3);
    public const string RightHandMiddle1 = nameof(RightHandMiddle1);
    public const string RightHandMiddle2 = nameof(RightHandMiddle2);
    public const string RightHandMiddle3 = nameof(RightHandMiddle3);
    public const string RightHandRing1 = nameof(RightHandRing1);
    public const string RightHandRing2 = nameof(RightHandRing2);
    public const string RightHandRing3 = nameof(RightHandRing3);
    public const string RightHandPinky1 = nameof(RightHandPinky1);
    public const string RightHandPinky2 = nameof(RightHandPinky2);
    public const string RightHandPinky3 = nameof(RightHandPinky3);
    /// <summary>
    /// These four are left out of Names, so code that goes through the body's bones passes them by
    /// unless it also reads BreastNames.
    /// </summary>
    public const string LeftBreast1 = nameof(LeftBreast1);
    public const string LeftBreast2 = nameof(LeftBreast2);
    public const string RightBreast1 = nameof(RightBreast1);
    public const string RightBreast2 = nameof(RightBreast2);

    /// <summary>The bones of the body.</summary>
    public static readonly string[] Names =
    [
        Root,
        Hips,
        Spine,
        Spine1,
        Head,
        Neck,
        HeadPivot,
        LeftUpLeg,
        LeftLeg,
        LeftFoot,
        LeftToeBase,
        RightUpLeg,
        RightLeg,
        RightFoot,
        RightToeBase,
        LeftShoulder,
        LeftArm,
        LeftForeArm,
        LeftHand,
        LeftHandThumb1,
        LeftHandThumb2,
        LeftHandThumb3,
        LeftHandIndex1,
        LeftHandIndex2,
        LeftHandIndex3,
        LeftHandMiddle1,
        LeftHandMiddle2,
        LeftHandMiddle3,
        LeftHandRing1,
        LeftHandRing2,
        LeftHandRing3,
        LeftHandPinky1,
        LeftHandPinky2,
        LeftHandPinky3,
        RightShoulder,
        RightArm,
        RightForeArm,
        RightHand,
        RightHandThumb1,
        RightHandThumb2,
        RightHandThumb3,
        RightHandIndex1,
        RightHandIndex2,
        RightHandIndex3,
        RightHandMiddle1,
        RightHandMiddle2,
        RightHandMiddle3,
        RightHandRing1,
        RightHandRing2,
        RightHandRing3,
        RightHandPinky1,
        RightHandPinky2,
        RightHandPinky3,
    ];

    /// <summary>
    /// As with Names, readonly protects the reference but not the elements. The array is shared by
    /// its users, so a caller that needs a changed list must make a copy.
    /// </summary>
    public static readonly string[] BreastNames = [LeftBreast1, LeftBreast2, RightBreast1, RightBreast2];
}
