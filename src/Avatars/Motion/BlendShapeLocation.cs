/*
 * Defines the blend shape names as constants and derives two tables from them when the class is
 * first used. One gives each constant the weight 0 and serves as the template for new faces; the
 * other maps the names that are sent to their place in the sending order. A new constant enters
 * the first table by itself, but is sent only if it is also added to SupportedNameList.
 */
namespace Tesmira.Avatars;

/// <summary>The names of a face's blend shapes, as trackers, streams and avatars know them.</summary>
public static class BlendShapeLocation
{
    /// <summary>
    /// These strings are keys shared with trackers, streams and avatars, so a changed spelling no
    /// longer matches theirs. As constants they are also compiled into the assemblies that use
    /// them, which must then be rebuilt.
    /// </summary>
    public const string BrowDownLeft = "browDown_L";
    public const string BrowDownRight = "browDown_R";
    public const string BrowInnerUp = "browInnerUp";
    public const string BrowOuterUpLeft = "browOuterUp_L";
    public const string BrowOuterUpRight = "browOuterUp_R";
    public const string CheekPuff = "cheekPuff";
    public const string CheekSquintLeft = "cheekSquint_L";
    public const string CheekSquintRight = "cheekSquint_R";
    public const string EyeBlinkLeft = "eyeBlink_L";
    public const string EyeBlinkRight = "eyeBlink_R";
    public const string EyeLookDownLeft = "eyeLookDown_L";
    public const string EyeLookDownRight = "eyeLookDown_R";
    /// <summary>
    /// In means towards the nose and Out away from it, so a glance to one side pairs opposite
    /// names: looking to the face's own left uses EyeLookOutLeft together with EyeLookInRight.
    /// </summary>
    public const string EyeLookInLeft = "eyeLookIn_L";
    public const string EyeLookInRight = "eyeLookIn_R";
    public const string EyeLookOutLeft = "eyeLookOut_L";
    public const string EyeLookOutRight = "eyeLookOut_R";
    public const string EyeLookUpLeft = "eyeLookUp_L";
    public const string EyeLookUpRight = "eyeLookUp_R";
    public const string EyeSquintLeft = "eyeSquint_L";
    public const string EyeSquintRight = "eyeSquint_R";
    public const string EyeWideLeft = "eyeWide_L";
    public const string EyeWideRight = "eyeWide_R";
    public const string JawForward = "jawForward";
    /// <summary>
    /// Left and right are directions here, as with the mouth's MouthLeft and MouthRight, and not
    /// halves of the face; hence no _L or _R.
    /// </summary>
    public const string JawLeft = "jawLeft";
    public const string JawOpen = "jawOpen";
    public const string JawRight = "jawRight";
    public const string MouthClose = "mouthClose";
    public const string MouthDimpleLeft = "mouthDimple_L";
    public const string MouthDimpleRight = "mouthDimple_R";
    public const string MouthFrownLeft = "mouthFrown_L";
    public const string MouthFrownRight = "mouthFrown_R";
    public const string MouthFunnel = "mouthFunnel";
    public const string MouthLeft = "mouthLeft";
    public const string MouthLowerDownLeft = "mouthLowerDown_L";
    public const string MouthLowerDownRight = "mouthLowerDown_R";
    public const string MouthPressLeft = "mouthPress_L";
    public const string MouthPressRight = "mouthPress_R";
    public const string MouthPucker = "mouthPucker";
    public const string MouthRight = "mouthRight";
    public const string MouthRollLower = "mouthRollLower";
    public const string MouthRollUpper = "mouthRollUpper";
    public const string MouthShrugLower = "mouthShrugLower";
    public const string MouthShrugUpper = "mouthShrugUpper";
    public const string MouthSmileLeft = "mouthSmile_L";
    public const string MouthSmileRight = "mouthSmile_R";
    public const string MouthStretchLeft = "mouthStretch_L";
    public const string MouthStretchRight = "mouthStretch_R";
    public const string MouthUpperUpLeft = "mouthUpperUp_L";
    public const string MouthUpperUpRight = "mouthUpperUp_R";
    public const string NoseSneerLeft = "noseSneer_L";
    public const string NoseSneerRight = "noseSneer_R";

    /// <summary>
    /// GetFields returns just the public fields, which keeps the private tables out. Each public
    /// field must therefore be a string constant with a value of its own: another kind of field or
    /// a duplicate would throw and make the whole class unusable. DictionaryZero hands out copies,
    /// so callers can fill theirs without changing this template.
    /// </summary>
    private static readonly Dictionary<string, float> Zero = typeof(BlendShapeLocation)
        .GetFields()
        .ToDictionary(constant => (string)constant.GetRawConstantValue()!, _ => 0f);

    /// <summary>The names whose weights are sent to viewers, in the order of sending.</summary>
    public static IReadOnlyList<string> SupportedNameList { get; } =
    [
        EyeBlinkLeft,
        EyeBlinkRight,
        EyeLookDownLeft,
        EyeLookDownRight,
        EyeLookInLeft,
        EyeLookInRight,
        EyeLookOutLeft,
        EyeLookOutRight,
        EyeLookUpLeft,
        EyeLookUpRight,
        EyeWideLeft,
        EyeWideRight,
        JawOpen,
        MouthClose,
        MouthFunnel,
        MouthSmileLeft,
        MouthSmileRight,
    ];

    /// <summary>
    /// Must stay below SupportedNameList, because static initializers run from top to bottom and
    /// the list would still be null. Positions count from 0: EyeBlinkLeft is 0, JawOpen 12 and
    /// MouthSmileRight 16. Inserting a name shifts all that follow. A name that isn't sent, such as
    /// CheekPuff, has no entry, and IndexOf throws a KeyNotFoundException for it.
    /// </summary>
    private static readonly Dictionary<string, int> Indices = SupportedNameList.Index().ToDictionary(entry => entry.Item, entry => entry.Index);

    /// <summary>The name's index in <see cref="SupportedNameList"/>.</summary>
    public static int IndexOf(string name) => Indices[name];

    /// <summary>A face at rest, with all names, to be filled.</summary>
    public static Dictionary<string, float> DictionaryZero() => new(Zero);
}
