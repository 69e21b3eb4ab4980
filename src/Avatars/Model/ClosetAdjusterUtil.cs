namespace Tesmira.Avatars;

/// <summary>The sliders with which worn items are adjusted.</summary>
public static class ClosetAdjusterUtil
{
    public const float Min = -100;
    public const float Center = 0;
    public const float Max = 100;

    /// <summary>Converts a slider value into the range of its parameter, which need not be symmetric.</summary>
    public static float TransformRemap(float adjustedValue, float parameterMin, float parameterCenter, float parameterMax) =>
        float.Lerp(parameterCenter, adjustedValue < Center ? parameterMin : parameterMax, Math.Min(1, Math.Abs(adjustedValue) / Max));
}
