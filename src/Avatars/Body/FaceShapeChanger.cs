/*
 * Drives blend shapes on the renderers of eyes, mouth, eyebrows and mask. Initialize finds these
 * by name and has to come first, because Set silently drops a weight whose renderer is null.
 * SetFaceMouthParameter then gives the mouth its resting form and the limits by which
 * SetExpressionBlendShapes scales tracked weights; until then jaw, smiles and funnel stay at 0.
 * Tracked weights come in as 0 to 1 and go out on a scale of 0 to 100.
 */
namespace Tesmira.Avatars;

/// <summary>
/// Shapes the face: eyes, brows and mouth follow a tracked face, within what the worn mouth can do; the chin follows the
/// body's height.
/// </summary>
public sealed class FaceShapeChanger : Component, IFaceExpressionChanger
{
    private static readonly (string Weight, string Shape)[] EyeShapes = ShapesOf(
        Slot.FaceEyes,
        "eyeLookDown_L eyeLookDown_R eyeLookUp_L eyeLookUp_R eyeLookIn_L eyeLookIn_R eyeLookOut_L eyeLookOut_R eyeWide_L eyeWide_R"
    );
    private static readonly Lid[] Lids =
    [
        new("eyeBlink_L", "FaceEyes.eyeBlink_L", "mouthSmile_L", "FaceEyes.eyeSmile_L"),
        new("eyeBlink_R", "FaceEyes.eyeBlink_R", "mouthSmile_R", "FaceEyes.eyeSmile_R"),
    ];

    /// <summary>From this smile or kiss on, eyes close upwards.</summary>
    private const float SmileOfEyes = 0.85f;

    /// <summary>
    /// Full names of the shapes that the last SetFaceMouthParameter set, kept so that the next call
    /// can clear them.
    /// </summary>
    private readonly List<string> _mouthForm = [];
    private SkinnedRenderer? _eyes;
    private SkinnedRenderer? _mouth;
    private SkinnedRenderer? _eyebrows;
    private SkinnedRenderer? _mask;

    public float JawOpenLimit { get; private set; }
    public float MouthSmileLeftLimit { get; private set; }
    public float MouthSmileRightLimit { get; private set; }
    public float MouthFunnelLimit { get; private set; }

    /// <summary>Finds the parts of the face. Call it when all of them are worn.</summary>
    public void Initialize()
    {
        // Parts that are switched off count too, so they have the right shape when they are shown.
        // If several names match the same branch, the last renderer found wins.
        foreach (var renderer in Owner.GetAllBelow<SkinnedRenderer>(inactiveToo: true))
        {
            var name = renderer.Owner.Name;
            if (name.Contains(Slot.FaceEyes))
                _eyes = renderer;
            else if (name.Contains(Slot.FaceMouth))
                _mouth = renderer;
            else if (name.Contains(Slot.Eyebrows))
                _eyebrows = renderer;
            else if (AssetIdPrefix.IsStartWithAvatarAssetId(name) && name.StartsWith(AssetIdPrefix.AccessoryMask, StringComparison.Ordinal))
                _mask = renderer;
        }
    }

    public void SetFaceMouthParameter(
        IReadOnlyDictionary<string, float> parameters,
        float jawOpenLimit,
        float mouthSmileLeftLimit,
        float mouthSmileRightLimit,
        float mouthFunnelLimit
    )
    {
        // Clears the former mouth first: a shape that the new one does not list would otherwise
        // keep its old weight.
        foreach (var shape in _mouthForm)
            Set(_mouth, shape, 0);
        _mouthForm.Clear();
        foreach (var (name, weight) in parameters)
        {
            var shape = $"{Slot.FaceMouth}.{name}";
            Set(_mouth, shape, weight);
            _mouthForm.Add(shape);
        }
        // The limits only take effect at the next SetExpressionBlendShapes; an expression already
        // showing is not rescaled here.
        JawOpenLimit = jawOpenLimit;
        MouthSmileLeftLimit = mouthSmileLeftLimit;
        MouthSmileRightLimit = mouthSmileRightLimit;
        MouthFunnelLimit = mouthFunnelLimit;
    }

    /// <summary>Weights from 0 to 100.</summary>
    public void SetChinParameter(float chinContraction, float chinExpansion)
    {
        // Mouth and mask get equal weights, so that the mask keeps to the chin below it.
        Set(_mouth, "FaceMouth.chinContraction", chinContraction);
        Set(_mouth, "FaceMouth.chinExpansion", chinExpansion);
        Set(_mask, "AccessoryMask.chinContraction", chinContraction);
        Set(_mask, "AccessoryMask.chinExpansion", chinExpansion);
    }

    public void SetExpressionBlendShapes(IReadOnlyDictionary<string, float> blendShapes, Curve eyeBlinkCurve, Curve jawOpenCurve)
    {
        // The weights are read by indexer, so the dictionary must contain every name used in this
        // method; a missing one throws in an ordinary Dictionary.
        foreach (var (weight, shape) in EyeShapes)
            Set(_eyes, shape, blendShapes[weight] * 100);
        foreach (var lid in Lids)
        {
            // The stronger of this side's smile and the kiss counts, and the range from 0.85 to 1
            // is stretched to 0 to 1: 0.85 or less gives 0, 0.925 gives 0.5 and 1 gives 1.
            var mouth = Math.Max(blendShapes[lid.Smile], blendShapes["mouthFunnel"]);
            var smile = Math.Clamp((mouth - SmileOfEyes) / (1 - SmileOfEyes), 0, 1);
            SetLid(lid, eyeBlinkCurve.At(blendShapes[lid.Blink]) * 100, smile);
        }
        SetEyebrows(blendShapes["eyeWide_L"] * 100, blendShapes["eyeWide_R"] * 100);

        // A limit is the weight at full movement: if the curve returns 0.5 and JawOpenLimit is 60,
        // the jaw gets 30. Closing has no limit and uses the full 100.
        SetMouth(
            jawOpenCurve.At(blendShapes["jawOpen"]) * JawOpenLimit,
            blendShapes["mouthSmile_L"] * MouthSmileLeftLimit,
            blendShapes["mouthSmile_R"] * MouthSmileRightLimit,
            blendShapes["mouthFunnel"] * MouthFunnelLimit,
            blendShapes["mouthClose"] * 100
        );
    }

    /// <summary>
    /// Zeroes what SetExpressionBlendShapes writes. The chin keeps its weights, and so does the
    /// mouth's form, except for shapes that SetMouth writes as well.
    /// </summary>
    public void ResetExpressionBlendShapes()
    {
        foreach (var (_, shape) in EyeShapes)
            Set(_eyes, shape, 0);
        foreach (var lid in Lids)
            SetLid(lid, 0, 0);
        SetEyebrows(0, 0);
        SetMouth(0, 0, 0, 0, 0);
    }

    private void SetLid(Lid lid, float closed, float smile)
    {
        Set(_eyes, lid.BlinkShape, closed);
        // Scaled by the closing, so an open eye is not bent: closed 80 with smile 0.5 gives 40,
        // closed 0 gives 0.
        Set(_eyes, lid.SmileShape, closed * smile);
    }

    private void SetMouth(float jaw, float smileLeft, float smileRight, float funnel, float close)
    {
        Set(_mouth, "FaceMouth.jawOpen", jaw);
        Set(_mouth, "FaceMouth.mouthSmile_L", smileLeft);
        Set(_mouth, "FaceMouth.mouthSmile_R", smileRight);
        // A closed mouth does not pout.
        Set(_mouth, "FaceMouth.mouthFunnel", jaw == 0 ? 0 : funnel);
        Set(_mouth, "FaceMouth.mouthClose", close);
        Set(_mask, "AccessoryMask.jawOpen", jaw);
    }

    private void SetEyebrows(float left, float right)
    {
        Set(_eyebrows, "Eyebrows.EyebrowsUpper_L", left);
        Set(_eyebrows, "Eyebrows.EyebrowsUpper_R", right);
    }

    private static void Set(SkinnedRenderer? renderer, string shape, float weight)
    {
        if (renderer != null)
            renderer.SetBlendShape(shape, weight);
    }

    /// <summary>
    /// Pairs each tracked name with its shape on the mesh, which is the same name after the slot
    /// and a dot.
    /// </summary>
    private static (string, string)[] ShapesOf(string slot, string weights) => [.. weights.Split(' ').Select(weight => (weight, $"{slot}.{weight}"))];

    /// <summary>The tracked weights of one eye's lid and mouth corner, the shape that closes it, and the one that bends the closed lid upwards.</summary>
    private sealed record Lid(string Blink, string BlinkShape, string Smile, string SmileShape);
}
