namespace Engine;

/// <summary>Computes the easing functions of <see cref="Ease"/>.</summary>
public static class Easing
{
    /// <summary>The progress after this fraction of the time. It is exact at both ends.</summary>
    public static float At(this Ease ease, float part)
    {
        if (part <= 0 || part >= 1 || ease == Ease.Linear)
            return Math.Clamp(part, 0, 1);
        // The enum lists each shape three times: as In, Out and InOut.
        var shape = ease - Ease.InSine;
        return (shape % 3) switch
        {
            0 => In(shape / 3, part),
            1 => 1 - In(shape / 3, 1 - part),
            _ => part < 0.5f ? In(shape / 3, 2 * part) / 2 : 1 - In(shape / 3, 2 - 2 * part) / 2,
        };
    }

    private static float In(int shape, float part) =>
        shape switch
        {
            0 => 1 - MathF.Cos(part * MathF.PI / 2),
            1 => part * part,
            2 => part * part * part,
            3 => part * part * part * part,
            4 => part * part * part * part * part,
            5 => MathF.Pow(2, 10 * part - 10),
            6 => 1 - MathF.Sqrt(1 - part * part),
            // With 1.70158 it first moves backwards by a tenth of the distance.
            7 => part * part * (2.70158f * part - 1.70158f),
            8 => -MathF.Pow(2, 10 * part - 10) * MathF.Sin((part - 1.075f) * MathF.Tau / 0.3f),
            _ => 1 - Bounce(1 - part),
        };

    /// <summary>Falls, and bounces three times lower and lower.</summary>
    private static float Bounce(float part)
    {
        // 2.75 squared, so that the first fall ends just at the ground.
        const float steepness = 7.5625f;
        var (middle, height) = part switch
        {
            < 1 / 2.75f => (0, 0),
            < 2 / 2.75f => (1.5f / 2.75f, 0.75f),
            < 2.5f / 2.75f => (2.25f / 2.75f, 0.9375f),
            _ => (2.625f / 2.75f, 0.984375f),
        };
        return steepness * (part - middle) * (part - middle) + height;
    }
}
