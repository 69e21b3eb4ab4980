using static System.Math;

namespace Tesmira.Content;

/// <summary>What a note sounds like: the air's pressure at each moment since it began, and how it begins and ends.</summary>
/// <param name="Attack">Seconds until it has its full volume.</param>
/// <param name="Release">Seconds in which it fades when its time is over.</param>
/// <param name="Side">Where it stands: -1 is left, 1 is right.</param>
internal sealed record Instrument(float Attack, float Release, float Side, Func<double, double, double> Pressure)
{
    private static readonly Dictionary<string, Instrument> All = new()
    {
        ["Keys"] = new(.004f, .35f, -.25f, Keys),
        ["Pad"] = new(.9f, 1.4f, .2f, Pad),
        ["Bass"] = new(.012f, .12f, 0, Bass),
        ["Bell"] = new(.002f, 2, .3f, Bell),
        ["Wood"] = new(.001f, .1f, 0, Wood),
        ["Surf"] = new(.7f, 1.4f, 0, Surf),
        ["Splash"] = new(.008f, .3f, 0, (tone, time) => Surf(tone, time) * Exp(-time / .16)),
        ["Rise"] = new(.012f, .12f, 0, (tone, time) => Glide(tone, time, 2, .09)),
        ["Fall"] = new(.006f, .12f, 0, (tone, time) => Glide(tone, time, .5, .07)),
    };

    public static Instrument? Find(string name) => All.GetValueOrDefault(name);

    /// <summary>A soft electric piano: bright when it is struck, then round.</summary>
    private static double Keys(double tone, double time) =>
        (Sine(tone * time + 0.14 * Exp(-time / .35) * Sine(tone * time)) + .04 * Exp(-time / .05) * Sine(tone * 7 * time)) * Exp(-time / 1.5);

    /// <summary>Two players who are never quite in tune, which makes the sound float.</summary>
    private static double Pad(double tone, double time) => Hum(tone * .9985, time) + Hum(tone * 1.0015, time);

    private static double Hum(double tone, double time) =>
        .5 * (Sine(tone * time) + .25 * Sine(tone * 2 * time) + .1 * Sine(tone * 3 * time) + .04 * Sine(tone * 4 * time));

    private static double Bass(double tone, double time) => (Sine(tone * time) + .25 * Exp(-time / .4) * Sine(tone * 2 * time)) * Exp(-time / 2.2);

    /// <summary>The comb of a music box.</summary>
    private static double Bell(double tone, double time) =>
        Sine(tone * time) * Exp(-time / .8) + .22 * Exp(-time / .2) * Sine(tone * 3.01 * time) + .08 * Exp(-time / .05) * Sine(tone * 6.2 * time);

    /// <summary>A knock: the tone falls at once to where it stays.</summary>
    private static double Wood(double tone, double time) => Sine(tone * (time + .012 * (1 - Exp(-time / .009)))) * Exp(-time / .05);

    /// <summary>Water: so many tones around the note, none in tune with another, that they rush.</summary>
    private static double Surf(double tone, double time)
    {
        const int Tones = 48;
        var pressure = 0.0;
        for (var i = 0; i < Tones; i++)
            pressure += Sine(tone * Pow(2, 3.0 * i / Tones - 1.5 + .02 * Sin(i * i)) * time + .37 * i * i);
        return pressure / Sqrt(2 * Tones);
    }

    /// <summary>Ends so many times as high as it began.</summary>
    private static double Glide(double tone, double time, double times, double seconds) =>
        Sine(tone * (times * time + (1 - times) * seconds * (1 - Exp(-time / seconds)))) * Exp(-time / (2 * seconds));

    private static double Sine(double turns) => Sin(2 * PI * turns);
}
