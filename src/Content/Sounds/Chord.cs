namespace Tesmira.Content;

/// <summary>A chord as guitarists write it: "F#m7", or "C/E" with another tone in the bass.</summary>
internal sealed record Chord(int Root, int Bass, int[] Intervals)
{
    private static readonly Dictionary<string, int[]> Kinds = new()
    {
        [""] = [0, 4, 7],
        ["m"] = [0, 3, 7],
        ["7"] = [0, 4, 7, 10],
        ["maj7"] = [0, 4, 7, 11],
        ["m7"] = [0, 3, 7, 10],
        ["6"] = [0, 4, 7, 9],
        ["m6"] = [0, 3, 7, 9],
        ["add9"] = [0, 4, 7, 14],
        ["madd9"] = [0, 3, 7, 14],
        ["sus4"] = [0, 5, 7],
        ["sus2"] = [0, 2, 7],
        ["dim"] = [0, 3, 6],
        ["m7b5"] = [0, 3, 6, 10],
    };

    public static Chord Read(string name)
    {
        var (upper, bass) = name.Split('/') is [var above, var below] ? (above, below) : (name, null);
        var length = upper is [_, '#' or 'b', ..] ? 2 : 1;
        if (upper != "" && Pitch.ReadClass(upper[..length]) is { } root && Kinds.TryGetValue(upper[length..], out var intervals))
            return new Chord(root, bass is null ? root : Pitch.ReadClass(bass) ?? throw Unknown(name), intervals);
        throw Unknown(name);
    }

    /// <summary>
    /// "x" is all of it, "a" to "f" its tones from below; both lie in the octave above the lowest tone, so that one chord moves to the
    /// next by the shortest way. "1" is the bass; "3", "5", "7" and "8" are counted from the root.
    /// </summary>
    public IReadOnlyList<int>? Find(string name, int lowest)
    {
        var tones = Intervals.Select(interval => Pitch.Fold(Root + interval, lowest)).Order().ToArray();
        var root = Pitch.Fold(Root, lowest);
        return name switch
        {
            "x" => tones,
            [>= 'a' and <= 'f'] => [tones[(name[0] - 'a') % tones.Length] + (name[0] - 'a') / tones.Length * Pitch.Octave],
            "1" => [Pitch.Fold(Bass, lowest)],
            "3" => [root + Intervals[1]],
            "5" => [root + Intervals[2]],
            "7" => [root + Intervals[^1]],
            "8" => [root + Pitch.Octave],
            _ => null,
        };
    }

    private static FormatException Unknown(string name) => new($"{name} is no chord that is known here.");
}
