/*
 * Turns the blend shapes of the exported meshes into a list of VRM expressions. MakeClips first
 * numbers the shapes by mesh and position, then matches them by full name against the preset
 * table. If perfect sync is enabled, it also renames the shapes to the face tracking names and
 * appends an expression for each of those. An expression that finds no shape is still written,
 * with no binds, so the list has the same names in the same order for every avatar.
 */
namespace Tesmira.Avatars;

/// <summary>The expressions of a VRM file, as weights of our faces' blend shapes.</summary>
internal static class AvatarVrmBlendShape
{
    private const string Unknown = "unknown";
    /// <summary>
    /// Compared exactly, including case and the part before the dot, so these must equal the names
    /// in the meshes.
    /// </summary>
    private const string Jaw = "FaceMouth.jawOpen";
    private const string Funnel = "FaceMouth.mouthFunnel";
    private const string Flat = "FaceMouth.form_flat";

    /// <summary>
    /// These must be spelled as in the presets, because the switch for facial expressions finds
    /// them by name.
    /// </summary>
    private static readonly string[] Emotions = ["Joy", "Angry", "Sorrow", "Fun", "Surprised"];

    /// <summary>A shape without its side stands for both.</summary>
    private static readonly (string Name, (string Shape, float Weight)[] Shapes)[] Presets =
    [
        ("Neutral", []),
        ("A", [(Jaw, 100)]),
        ("I", [(Jaw, 40)]),
        ("U", [(Jaw, 30), (Funnel, 100)]),
        ("E", [(Jaw, 80)]),
        ("O", [(Jaw, 70), (Funnel, 80)]),
        ("Blink", [("FaceEyes.eyeBlink", 100)]),
        ("Joy", [(Jaw, 100), ("FaceEyes.eyeWide", 10), ("Eyebrows.EyebrowsUpper", 10)]),
        ("Angry", [(Flat, 100), ("FaceEyes.eyeBlink", 50)]),
        ("Sorrow", [(Flat, 80), ("FaceEyes.eyeBlink", 100)]),
        ("Fun", [("FaceMouth.mouthSmile", 50), ("FaceEyes.eyeBlink", 30)]),
        ("Surprised", [(Jaw, 50), (Funnel, 80), ("FaceEyes.eyeWide", 80), ("Eyebrows.EyebrowsUpper", 80)]),
        ("LookUp", [("FaceEyes.eyeLookUp", 100)]),
        ("LookDown", [("FaceEyes.eyeLookDown", 100)]),
        ("LookLeft", [("FaceEyes.eyeLookOut_L", 80), ("FaceEyes.eyeLookIn_R", 90)]),
        ("LookRight", [("FaceEyes.eyeLookIn_L", 90), ("FaceEyes.eyeLookOut_R", 80)]),
        ("Blink_L", [("FaceEyes.eyeBlink_L", 100)]),
        ("Blink_R", [("FaceEyes.eyeBlink_R", 100)]),
    ];

    /// <summary>
    /// Each name must equal a result of ToPerfectSyncBlendShapeName, or its expression stays empty.
    /// Splitting at \r as well keeps the names clean if this source has Windows line ends.
    /// </summary>
    private static readonly string[] PerfectSyncBlendShapeNames = """
        BrowInnerUp BrowDownLeft BrowDownRight BrowOuterUpLeft BrowOuterUpRight EyeLookUpLeft EyeLookUpRight EyeLookDownLeft EyeLookDownRight
        EyeLookInLeft EyeLookInRight EyeLookOutLeft EyeLookOutRight EyeBlinkLeft EyeBlinkRight EyeSquintRight EyeSquintLeft EyeWideLeft
        EyeWideRight CheekPuff CheekSquintLeft CheekSquintRight NoseSneerLeft NoseSneerRight JawOpen JawForward JawLeft JawRight MouthFunnel
        MouthPucker MouthLeft MouthRight MouthRollUpper MouthRollLower MouthShrugUpper MouthShrugLower MouthClose MouthSmileLeft
        MouthSmileRight MouthFrownLeft MouthFrownRight MouthDimpleLeft MouthDimpleRight MouthUpperUpLeft MouthUpperUpRight MouthLowerDownLeft
        MouthLowerDownRight MouthPressLeft MouthPressRight MouthStretchLeft MouthStretchRight TongueOut
        """.Split([' ', '\r', '\n'], StringSplitOptions.RemoveEmptyEntries);

    /// <param name="meshes">In the file's order.</param>
    public static List<VrmExpression> MakeClips(IReadOnlyList<Mesh> meshes, FaceShapeChanger? face, ExportOption option)
    {
        // A bind refers to its shape only by the two numbers, so meshes and their shapes must keep
        // this order until the file is written. The weight is filled in for each expression.
        var shapes = meshes
            .SelectMany((mesh, number) => mesh.BlendShapes.Select((shape, index) => (shape.Name, Bind: new VrmShape(number, index, 0))))
            .ToList();
        var clips = new List<VrmExpression>();
        foreach (var (name, wanted) in Presets)
        {
            // Blink asks for eyeBlink and gets both eyeBlink_L and eyeBlink_R, while Blink_L gets
            // only the left one. With facial expressions off, Joy keeps its entry but binds
            // nothing.
            var binds =
                from shape in shapes
                from row in wanted
                where option.FacialExpressionsEnabled || !Emotions.Contains(name)
                where shape.Name == row.Shape || shape.Name == row.Shape + "_L" || shape.Name == row.Shape + "_R"
                select shape.Bind with
                {
                    Weight = row.Weight,
                };
            // Version 0 of the format has no preset for surprise; programs find it by its name.
            clips.Add(new VrmExpression(name, name == "Surprised" ? Unknown : name.ToLowerInvariant(), [.. binds], IsBinary: false));
        }
        if (!option.PerfectSyncEnabled)
            return clips;
        // The limit is looked up by the mesh's own name, before renaming. Several shapes may share
        // a key, and a key without shapes gives an empty sequence instead of an error.
        var tracked = shapes
            .Select(shape => (Name: shape.Name.Split('.')[^1], shape.Bind))
            .ToLookup(shape => ToPerfectSyncBlendShapeName(shape.Name), shape => shape.Bind with { Weight = LimitOf(face, shape.Name) });
        return [.. clips, .. PerfectSyncBlendShapeNames.Select(name => new VrmExpression(name, Unknown, [.. tracked[name]], IsBinary: false))];
    }

    /// <summary>
    /// eyeBlink_L becomes EyeBlinkLeft. EyebrowsUpper_L becomes EyeWideLeft, so the brow rises
    /// along with the widening eye; that replacement needs the underscore and must come before
    /// those of the sides.
    /// </summary>
    private static string ToPerfectSyncBlendShapeName(string shape) =>
        shape.Length < 2
            ? ""
            : (char.ToUpperInvariant(shape[0]) + shape[1..]).Replace("EyebrowsUpper_", "EyeWide_").Replace("_L", "Left").Replace("_R", "Right");

    /// <summary>How far the mouth that the avatar wears may move.</summary>
    private static float LimitOf(FaceShapeChanger? face, string shape) =>
        face == null
            ? 100
            : shape switch
            {
                "jawOpen" => face.JawOpenLimit,
                "mouthSmile_L" => face.MouthSmileLeftLimit,
                "mouthSmile_R" => face.MouthSmileRightLimit,
                "mouthFunnel" => face.MouthFunnelLimit,
                _ => 100,
            };
}
