namespace Tesmira.Avatars;

/// <summary>Shows expressions on a face.</summary>
public interface IFaceExpressionChanger
{
    /// <summary>Takes weights from 0 to 1 by the names of the blend shapes. The curves say how far eyelids and jaw move for a value.</summary>
    void SetExpressionBlendShapes(IReadOnlyDictionary<string, float> blendShapes, Curve eyeBlinkCurve, Curve jawOpenCurve);

    void ResetExpressionBlendShapes();
}
