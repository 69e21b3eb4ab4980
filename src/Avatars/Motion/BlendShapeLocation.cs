namespace Tesmira.Avatars;

/// <summary>The names of what a face can do, as trackers, streams and avatars know them.</summary>
public static class BlendShapeLocation
{
    public static readonly IReadOnlyList<string> SupportedNameList =
    [
        "eyeBlink_L",
        "eyeBlink_R",
        "eyeLookDown_L",
        "eyeLookDown_R",
        "eyeLookIn_L",
        "eyeLookIn_R",
        "eyeLookOut_L",
        "eyeLookOut_R",
        "eyeLookUp_L",
        "eyeLookUp_R",
        "eyeWide_L",
        "eyeWide_R",
        "jawOpen",
        "mouthClose",
        "mouthFunnel",
        "mouthSmile_L",
        "mouthSmile_R",
    ];

    /// <summary>A face at rest, to be filled.</summary>
    public static Dictionary<string, float> DictionaryZero() => SupportedNameList.ToDictionary(name => name, _ => 0f);
}
