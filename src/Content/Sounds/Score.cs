using System.Globalization;

namespace Tesmira.Content;

/// <summary>
/// A sound as it is written down. The first line tells the seconds of a step and the volume; then come the instruments, each with a
/// volume of its own, and what they play, one symbol a step. "G5" begins a note, "+" joins several, "." lets them sound on, "-" is
/// silence, "|" only helps the eye.
/// </summary>
internal sealed record Score(float Volume, bool Loops, float Length, IReadOnlyList<Note> Notes)
{
    private const string HalfTones = "C D EF G A B";

    public static Score Read(ProjectFolder project, string source)
    {
        var lines = project
            .Text(source)
            .Split('\n')
            .Select(line => line.Trim())
            .Index()
            .Where(line => line.Item != "" && !line.Item.StartsWith("//"));
        var settings = new Dictionary<string, float>();
        var voices = new List<(Instrument Instrument, float Volume, List<string> Symbols)>();
        foreach (var (index, line) in lines)
            try
            {
                if (settings.Count == 0)
                    settings = Settings(line);
                else
                    ReadLine([.. line.Split(' ', StringSplitOptions.RemoveEmptyEntries).Where(word => word != "|")]);
            }
            catch (FormatException error)
            {
                throw ContentException.At(source, index + 1, error.Message);
            }
        if (voices.Sum(voice => voice.Symbols.Count) == 0)
            throw ContentException.At(source, 1, "No instrument plays anything.");
        var step = settings["step"];
        return new Score(
            settings["volume"],
            settings.ContainsKey("loops"),
            voices.Max(voice => voice.Symbols.Count) * step,
            [.. Enumerable.Reverse(voices).SelectMany(voice => Play(voice.Instrument, voice.Volume, voice.Symbols, step))]
        );

        void ReadLine(List<string> words)
        {
            if (Instrument.Find(words.FirstOrDefault("")) is { } instrument)
                voices.Add((instrument, Number(words.ElementAtOrDefault(1) ?? ""), []));
            else if (voices.Count == 0)
                throw new FormatException("An instrument and its volume must come first.");
            else
            {
                foreach (var name in words.Where(word => word is not ("." or "-")).SelectMany(word => word.Split('+')))
                    Frequency(name);
                voices[^1].Symbols.AddRange(words);
            }
        }
    }

    private static Dictionary<string, float> Settings(string line)
    {
        var settings = line.Split(", ")
            .Select(setting => setting.Split(' '))
            .ToDictionary(words => words[0], words => words.Length > 1 ? Number(words[^1]) : 0);
        return settings.ContainsKey("step") && settings.ContainsKey("volume")
            ? settings
            : throw new FormatException("The first line reads like: step 0.1, volume 0.3, loops");
    }

    private static IEnumerable<Note> Play(Instrument instrument, float volume, List<string> symbols, float step)
    {
        foreach (var (place, symbol) in symbols.Index().Where(symbol => symbol.Item is not ("." or "-")))
        {
            var length = 1 + symbols.Skip(place + 1).TakeWhile(next => next == ".").Count();
            foreach (var name in symbol.Split('+'))
                yield return new Note(instrument, Frequency(name), place * step, length * step, volume);
        }
    }

    /// <summary>Of "A4" it is 440; "b" lowers a tone by half.</summary>
    private static float Frequency(string name)
    {
        var tone = HalfTones.IndexOf(name.FirstOrDefault()) - (name.Contains('b') ? 1 : 0);
        return name is [>= 'A' and <= 'G', ..] && char.IsDigit(name[^1])
            // A is nine half tones above C, where each octave begins.
            ? 440 * MathF.Pow(2, (tone - 9) / 12f + name[^1] - '4')
            : throw new FormatException($"{name} is neither a note nor an instrument.");
    }

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}

internal sealed record Note(Instrument Instrument, float Frequency, float Start, float Length, float Volume);
