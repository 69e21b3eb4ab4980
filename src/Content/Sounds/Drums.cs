using static System.Math;

namespace Tesmira.Content;

/// <summary>Percussion instruments: the sound pressure at each moment since the stroke.</summary>
internal static class Drums
{
    public static double Kick(double tone, double time) => 1.3 * Sine(50 * time + 3.4 * (1 - Exp(-time / .028))) * Exp(-time / .11);

    public static double Snare(double tone, double time) =>
        .45 * Hiss(tone, time) * Exp(-time / .075) + .6 * Sine(190 * time + .5 * (1 - Exp(-time / .01))) * Exp(-time / .05);

    /// <summary>Several hands, never quite together.</summary>
    public static double Clap(double tone, double time) => .7 * Hiss(tone, time) * (time < .03 ? Exp(-time % .01 / .004) : Exp(-(time - .03) / .06));

    public static double Hat(double tone, double time) => .6 * Sizzle(tone, time) * Exp(-time / .028);

    public static double Cymbal(double tone, double time) => .5 * Sizzle(tone, time) * Exp(-time / .45);

    public static double Shaker(double tone, double time) => .8 * Sizzle(tone, time) * time / .018 * Exp(1 - time / .018);

    public static double Conga(double tone, double time) =>
        Sine(tone * (time + .003 * (1 - Exp(-time / .012)))) * Exp(-time / .13) + .2 * Hiss(tone, time) * Exp(-time / .006);

    /// <summary>Noise with little bass.</summary>
    public static double Hiss(double tone, double time) => .6 * (Noise(tone, time, 0) - Noise(tone, time, 1));

    /// <summary>Noise of the highest frequencies only.</summary>
    private static double Sizzle(double tone, double time) => .4 * (Noise(tone, time, 0) - 2 * Noise(tone, time, 1) + Noise(tone, time, 2));

    /// <summary>From -1 to 1, always the same for the same sample of the same tone.</summary>
    private static double Noise(double tone, double time, int samplesAgo)
    {
        var seed = (uint)((int)Round(time * Recording.SampleRate) - samplesAgo + (int)(tone * 1000) * 31);
        seed = (seed ^ (seed >> 16)) * 0x7feb352d;
        seed = (seed ^ (seed >> 15)) * 0x846ca68b;
        seed ^= seed >> 16;
        return seed / (double)uint.MaxValue * 2 - 1;
    }

    private static double Sine(double turns) => Sin(2 * PI * turns);
}
