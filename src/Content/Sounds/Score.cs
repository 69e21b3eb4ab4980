using System.Globalization;

namespace Tesmira.Content;

/// <summary>
/// A sound as it is written down. The first line tells the seconds of a step and the volume; then come the instruments, each with a
/// volume of its own, and what they play, one sign a step. "G5" begins a note, "+" joins several, "." lets them sound on, "-" is
/// silence, "|" only helps the eye.
/// </summary>
internal sealed record Score(float Volume, bool Loops, float Length, IReadOnlyList<Note> Notes)
{
    private const string HalfTones = "C D EF G A B";

    public static Score Read(string file)
    {
        var lines = File.ReadLines(file).Select(line => line.Trim()).Where(line => line != "" && !line.StartsWith("//")).ToList();
        var settings = lines[0].Split(", ").Select(setting => setting.Split(' ')).ToDictionary(setting => setting[0], setting => setting[^1]);
        var step = Number(settings["step"]);
        var (notes, steps, signs) = (new List<Note>(), 0, new List<string>());
        foreach (var line in lines[1..].AsEnumerable().Reverse())
        {
            var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (Instrument.Find(words[0]) is not { } instrument)
            {
                signs.InsertRange(0, words.Where(word => word != "|"));
                continue;
            }
            notes.AddRange(Play(instrument, Number(words[1]), signs, step));
            steps = Math.Max(steps, signs.Count);
            signs.Clear();
        }
        return new Score(Number(settings["volume"]), settings.ContainsKey("loops"), steps * step, notes);
    }

    private static IEnumerable<Note> Play(Instrument instrument, float volume, List<string> signs, float step)
    {
        foreach (var (place, sign) in signs.Index().Where(sign => sign.Item is not ("." or "-")))
        {
            var length = 1 + signs.Skip(place + 1).TakeWhile(next => next == ".").Count();
            foreach (var name in sign.Split('+'))
                yield return new Note(instrument, Frequency(name), place * step, length * step, volume);
        }
    }

    /// <summary>Of "A4" it is 440; "b" lowers a tone by half.</summary>
    private static float Frequency(string name)
    {
        var tone = HalfTones.IndexOf(name[0]) - (name.Contains('b') ? 1 : 0);
        return tone >= -1 && char.IsDigit(name[^1])
            ? 440 * MathF.Pow(2, (tone - 9) / 12f + name[^1] - '4')
            : throw new ContentException($"{name} is neither a note nor an instrument.");
    }

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}

internal sealed record Note(Instrument Instrument, float Frequency, float Start, float Length, float Volume);
