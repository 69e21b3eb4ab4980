using static System.Math;

namespace Tesmira.Content;

/// <summary>What a note sounds like: the air's pressure at each moment since it began, and how it begins and ends.</summary>
/// <param name="Attack">Seconds until it has its full volume.</param>
/// <param name="Release">Seconds in which it fades when its time is over.</param>
/// <param name="Pan">Where it stands: -1 is left, 1 is right.</param>
internal sealed record Instrument(float Attack, float Release, float Pan, Func<double, double, double> Waveform)
{
    private static readonly Dictionary<string, Instrument> All = new()
    {
        ["Keys"] = new(.004f, .35f, -.25f, Keys) { Low = "G3" },
        ["Pad"] = new(.9f, 1.4f, 0, Pad) { Low = "D3", Width = .7f },
        ["Bass"] = new(.012f, .12f, 0, Bass) { Low = "D2" },
        ["Bell"] = new(.002f, 2, .2f, Bell) { Low = "G5" },
        ["Wood"] = new(.001f, .1f, .25f, Wood) { Low = "A5" },
        ["Marimba"] = new(.002f, .25f, .35f, Marimba) { Low = "G4" },
        ["Guitar"] = new(.003f, .2f, 0, Guitar) { Low = "A3", Width = .65f },
        ["Flute"] = new(.05f, .14f, -.1f, Flute) { Low = "G4" },
        ["Strings"] = new(.09f, .3f, 0, Strings) { Low = "G3", Width = .8f },
        ["Brass"] = new(.02f, .1f, .1f, Brass) { Low = "G3", Width = .3f },
        ["Surf"] = new(.7f, 1.4f, 0, Surf),
        ["Splash"] = new(.008f, .3f, 0, (tone, time) => Surf(tone, time) * Exp(-time / .16)),
        ["Rise"] = new(.012f, .12f, 0, (tone, time) => Glide(tone, time, 2, .09)),
        ["Fall"] = new(.006f, .12f, 0, (tone, time) => Glide(tone, time, .5, .07)),
        ["Kick"] = new(.002f, .3f, 0, Drums.Kick) { IsDrum = true },
        ["Snare"] = new(.001f, .25f, .1f, Drums.Snare) { IsDrum = true },
        ["Clap"] = new(.001f, .25f, -.2f, Drums.Clap) { IsDrum = true },
        ["Hat"] = new(.001f, .1f, .45f, Drums.Hat) { IsDrum = true },
        ["Cymbal"] = new(.002f, 1.5f, -.4f, Drums.Cymbal) { IsDrum = true },
        ["Shaker"] = new(.004f, .1f, -.5f, Drums.Shaker) { IsDrum = true },
        ["Conga"] = new(.001f, .3f, -.35f, Drums.Conga) { Low = "G3" },
    };

    /// <summary>Two players stand this far to either side and are never quite in tune, which makes the sound wide.</summary>
    public float Width { get; private init; }

    /// <summary>Chords are played from this tone upwards.</summary>
    public int Lowest { get; private init; } = Pitch.Read("C4")!.Value;

    /// <summary>It has one tone of its own, "x".</summary>
    public bool IsDrum { get; private init; }

    private string Low
    {
        init => Lowest = Pitch.Read(value)!.Value;
    }

    public static Instrument? Find(string name) => All.GetValueOrDefault(name);

    /// <summary>A soft electric piano: bright when it is struck, then round.</summary>
    private static double Keys(double tone, double time) =>
        (Sine(tone * time + 0.14 * Exp(-time / .35) * Sine(tone * time)) + .04 * Exp(-time / .05) * Sine(tone * 7 * time)) * Exp(-time / 1.5);

    private static double Pad(double tone, double time) =>
        .7
        * (Sine(tone * time) + .25 * Sine(tone * 2 * time) + .14 * Sine(tone * 3 * time) + .08 * Sine(tone * 4 * time) + .04 * Sine(tone * 6 * time));

    private static double Bass(double tone, double time) =>
        (Sine(tone * time) + .3 * Exp(-time / .4) * Sine(tone * 2 * time) + .12 * Exp(-time / .15) * Sine(tone * 3 * time)) * Exp(-time / 2.2);

    /// <summary>The comb of a music box.</summary>
    private static double Bell(double tone, double time) =>
        Sine(tone * time) * Exp(-time / .8) + .22 * Exp(-time / .2) * Sine(tone * 3.01 * time) + .08 * Exp(-time / .05) * Sine(tone * 6.2 * time);

    /// <summary>A knock: the tone falls at once to where it stays.</summary>
    private static double Wood(double tone, double time) => Sine(tone * (time + .012 * (1 - Exp(-time / .009)))) * Exp(-time / .05);

    private static double Marimba(double tone, double time) =>
        Sine(tone * time) * Exp(-time / .32) + .3 * Exp(-time / .07) * Sine(tone * 3.93 * time) + .1 * Exp(-time / .02) * Sine(tone * 9.2 * time);

    /// <summary>A plucked string: the higher the overtone, the sooner it is gone.</summary>
    private static double Guitar(double tone, double time) =>
        Overtones(tone, 9, (n, overtone) => Exp(-time * (.9 + .9 * n)) / Pow(n, 1.1) * Sine(overtone * time));

    private static double Flute(double tone, double time)
    {
        var turns = tone * time + .0035 * tone * Min(time, .4) * Sine(5.2 * time) / 5.2;
        return .8 * (Sine(turns) + .28 * Sine(2 * turns) + .12 * Sine(3 * turns) + .03 * Sine(4 * turns)) + .02 * Drums.Hiss(tone, time);
    }

    private static double Strings(double tone, double time)
    {
        var sway = .0015 * Sine(5.6 * time + tone) / 5.6;
        return .5 * Overtones(tone, 10, (n, overtone) => Sine(overtone * (time + sway)) / n);
    }

    /// <summary>Its overtones come after it, which makes each note open up.</summary>
    private static double Brass(double tone, double time) =>
        .5 * Overtones(tone, 10, (n, overtone) => (1 - Exp(-time * 60 / n)) * (.6 + .4 * Exp(-time / .2)) / n * Sine(overtone * time));

    /// <summary>Water: so many tones around the note, none in tune with another, that they rush.</summary>
    private static double Surf(double tone, double time)
    {
        const int Tones = 48;
        var pressure = 0.0;
        for (var i = 0; i < Tones; i++)
            pressure += Sine(tone * Pow(2, 3.0 * i / Tones - 1.5 + .02 * Sin(i * i)) * time + .37 * i * i);
        return pressure / Sqrt(2 * Tones);
    }

    /// <summary>A tone that glides to so many times its frequency.</summary>
    private static double Glide(double tone, double time, double times, double seconds) =>
        Sine(tone * (times * time + (1 - times) * seconds * (1 - Exp(-time / seconds)))) * Exp(-time / (2 * seconds));

    /// <summary>Adds up the tone and those above it, as far as a recording can hold them.</summary>
    private static double Overtones(double tone, int count, Func<int, double, double> pressure)
    {
        var sum = 0.0;
        for (var n = 1; n <= count && n * tone < Recording.SampleRate * .45; n++)
            sum += pressure(n, n * tone);
        return sum;
    }

    private static double Sine(double turns) => Sin(2 * PI * turns);
}
