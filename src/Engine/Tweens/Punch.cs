namespace Engine;

/// <summary>The damped swinging after a blow: out, across to the other side, and so on, each swing smaller and slower.</summary>
internal sealed class Punch(int swings, float elasticity)
{
    private readonly int _count = Math.Max(swings, 2);

    /// <summary>How far out it is after this part of the time; it starts and ends at 0.</summary>
    public float At(float part)
    {
        // The first swing lasts one share of the time, the second two, and so on.
        var position = Math.Clamp(part, 0, 1) * _count * (_count + 1) / 2;
        var swing = 0;
        for (; swing < _count - 1 && position > swing + 1; swing++)
            position -= swing + 1;
        var from = PeakOf(swing - 1);
        var to = PeakOf(swing);
        return from + (to - from) * Ease.OutQuad.At(position / (swing + 1));
    }

    private float PeakOf(int swing)
    {
        if (swing < 0 || swing == _count - 1)
            return 0;
        var strength = 1 - swing / (float)_count;
        return swing % 2 == 0 ? strength : -strength * elasticity;
    }
}
