namespace Tesmira.Avatars;

/// <summary>Shows expressions on a face.</summary>
public interface IFaceExpressionChanger
{
    /// <summary>Weights from 0 to 1 by their names. The curves say how far eyelids and jaw move for a value.</summary>
    void SetExpressionBlendShapes(IReadOnlyDictionary<string, float> blendShapes, Curve eyeBlinkCurve, Curve jawOpenCurve);

    void ResetExpressionBlendShapes();
}

/// <summary>Gives a face its own shape.</summary>
public interface IFaceShapeChanger : IFaceExpressionChanger
{
    float JawOpenLimit { get; }
    float MouthSmileLeftLimit { get; }
    float MouthSmileRightLimit { get; }
    float MouthFunnelLimit { get; }

    void SetFaceMouthParameter(
        IReadOnlyDictionary<string, float> parameters,
        float jawOpenLimit,
        float mouthSmileLeftLimit,
        float mouthSmileRightLimit,
        float mouthFunnelLimit
    );

    /// <summary>Weights from 0 to 100.</summary>
    void SetChinParameter(float chinContraction, float chinExpansion);
}
