namespace Tesmira.Avatars;

/// <summary>
/// Shapes the face: eyes, brows and mouth follow a tracked face, within what the worn mouth can do; the chin follows the
/// body's height.
/// </summary>
public sealed class FaceShapeChanger : Component, IFaceShapeChanger
{
    private static readonly string[] EyeShapes =
    [
        "eyeLookDown_L",
        "eyeLookDown_R",
        "eyeLookUp_L",
        "eyeLookUp_R",
        "eyeLookIn_L",
        "eyeLookIn_R",
        "eyeLookOut_L",
        "eyeLookOut_R",
        "eyeWide_L",
        "eyeWide_R",
    ];
    private static readonly string[] BlinkShapes = ["eyeBlink_L", "eyeBlink_R"];

    private readonly List<string> _mouthForm = [];
    private SkinnedRenderer? _eyes;
    private SkinnedRenderer? _mouth;
    private SkinnedRenderer? _eyebrows;
    private SkinnedRenderer? _mask;

    public float JawOpenLimit { get; private set; }
    public float MouthSmileLeftLimit { get; private set; }
    public float MouthSmileRightLimit { get; private set; }
    public float MouthFunnelLimit { get; private set; }

    /// <summary>Finds the parts of the face. Runs once all of them are worn.</summary>
    public void Initialize()
    {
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
        foreach (var shape in _mouthForm)
            SetMouth(shape, 0);
        _mouthForm.Clear();
        foreach (var (shape, weight) in parameters)
        {
            SetMouth(shape, weight);
            _mouthForm.Add(shape);
        }
        (JawOpenLimit, MouthSmileLeftLimit, MouthSmileRightLimit, MouthFunnelLimit) = (
            jawOpenLimit,
            mouthSmileLeftLimit,
            mouthSmileRightLimit,
            mouthFunnelLimit
        );
    }

    public void SetChinParameter(float chinContraction, float chinExpansion)
    {
        SetMouth("chinContraction", chinContraction);
        SetMouth("chinExpansion", chinExpansion);
        SetMask("chinContraction", chinContraction);
        SetMask("chinExpansion", chinExpansion);
    }

    public void SetExpressionBlendShapes(IReadOnlyDictionary<string, float> blendShapes, Curve eyeBlinkCurve, Curve jawOpenCurve)
    {
        foreach (var shape in EyeShapes)
            SetEyes(shape, blendShapes[shape] * 100);
        foreach (var shape in BlinkShapes)
            SetEyes(shape, eyeBlinkCurve.At(blendShapes[shape]) * 100);
        SetEyebrows(blendShapes["eyeWide_L"] * 100, blendShapes["eyeWide_R"] * 100);

        var jaw = jawOpenCurve.At(blendShapes["jawOpen"]) * JawOpenLimit;
        SetMouth("jawOpen", jaw);
        SetMouth("mouthSmile_L", blendShapes["mouthSmile_L"] * MouthSmileLeftLimit);
        SetMouth("mouthSmile_R", blendShapes["mouthSmile_R"] * MouthSmileRightLimit);
        // A closed mouth does not pout.
        SetMouth("mouthFunnel", jaw == 0 ? 0 : blendShapes["mouthFunnel"] * MouthFunnelLimit);
        SetMouth("mouthClose", blendShapes["mouthClose"] * 100);
        SetMask("jawOpen", jaw);
    }

    public void ResetExpressionBlendShapes()
    {
        foreach (var shape in EyeShapes.Concat(BlinkShapes))
            SetEyes(shape, 0);
        SetEyebrows(0, 0);
        foreach (var shape in new[] { "jawOpen", "mouthSmile_L", "mouthSmile_R", "mouthFunnel", "mouthClose" })
            SetMouth(shape, 0);
        SetMask("jawOpen", 0);
    }

    private void SetEyebrows(float left, float right)
    {
        Set(_eyebrows, "Eyebrows.EyebrowsUpper_L", left);
        Set(_eyebrows, "Eyebrows.EyebrowsUpper_R", right);
    }

    private void SetEyes(string shape, float weight) => Set(_eyes, "FaceEyes." + shape, weight);

    private void SetMouth(string shape, float weight) => Set(_mouth, "FaceMouth." + shape, weight);

    private void SetMask(string shape, float weight) => Set(_mask, "AccessoryMask." + shape, weight);

    private static void Set(SkinnedRenderer? renderer, string shape, float weight)
    {
        if (renderer != null)
            renderer.SetBlendShape(shape, weight);
    }
}
