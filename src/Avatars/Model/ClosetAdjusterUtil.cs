namespace Tesmira.Avatars;

/// <summary>The sliders with which worn items are adjusted.</summary>
public static class ClosetAdjusterUtil
{
    public const float Min = -100;
    public const float Center = 0;
    public const float Max = 100;

    /// <summary>What a slider value means between the values for its ends and its middle.</summary>
    public static float TransformRemap(float adjustedValue, float parameterMin, float parameterCenter, float parameterMax) =>
        float.Lerp(parameterCenter, adjustedValue < Center ? parameterMin : parameterMax, Math.Min(1, Math.Abs(adjustedValue) / Max));
}
