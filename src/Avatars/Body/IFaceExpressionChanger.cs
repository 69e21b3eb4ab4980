namespace Tesmira.Avatars;

/// <summary>Shows expressions on a face.</summary>
public interface IFaceExpressionChanger
{
    /// <summary>Weights from 0 to 1 by their names. The curves say how far eyelids and jaw move for a value.</summary>
    void SetExpressionBlendShapes(IReadOnlyDictionary<string, float> blendShapes, Curve eyeBlinkCurve, Curve jawOpenCurve);

    void ResetExpressionBlendShapes();
}
