namespace Tesmira.Content;

/// <summary>Tones as numbers: semitones above C0.</summary>
internal static class Pitch
{
    public const int Octave = 12;
    private const string HalfTones = "C D EF G A B";

    /// <summary>A4, whose frequency is 440 Hz.</summary>
    private const int ConcertPitch = 57;

    /// <summary>The tone of a note: 57 for "A4". "#" raises it by a semitone, "b" lowers it. Null if the name is no note.</summary>
    public static int? Read(string name) =>
        name.Length > 1 && char.IsAsciiDigit(name[^1]) && ReadClass(name[..^1]) is { } tone ? tone + (name[^1] - '0') * Octave : null;

    /// <summary>The tone of a note without its octave: 0 for "C", 10 for "Bb".</summary>
    public static int? ReadClass(string name) =>
        name switch
        {
            [>= 'A' and <= 'G'] => HalfTones.IndexOf(name[0]),
            [>= 'A' and <= 'G', '#'] => HalfTones.IndexOf(name[0]) + 1,
            [>= 'A' and <= 'G', 'b'] => HalfTones.IndexOf(name[0]) - 1,
            _ => null,
        };

    public static float Frequency(int tone) => 440 * MathF.Pow(2, (tone - ConcertPitch) / (float)Octave);

    /// <summary>Moves the tone by whole octaves into the one that begins at the lowest tone.</summary>
    public static int Fold(int tone, int lowest) => lowest + ((tone - lowest) % Octave + Octave) % Octave;
}
