/*
 * Turns the text of a score into notes timed in seconds, which Recording then plays. Read takes
 * the first line that is neither blank nor a comment as the settings and hands each later one to
 * the current ScorePart, so the order of lines matters. Once the parts to be played are checked,
 * Play lays them end to end and converts steps to seconds.
 */
using System.Globalization;

namespace Tesmira.Content;

/// <summary>
/// A sound as it is written down (docs/scores.md). The first line gives the seconds of a step and the loudness; then come the
/// instruments, each with a volume of its own, and what they play, one symbol a step. Longer music has parts, and "play" gives their order.
/// </summary>
internal sealed record Score(float Loudness, bool Loops, float Length, IReadOnlyList<Note> Notes)
{
    public static Score Read(ProjectFolder project, string source)
    {
        Dictionary<string, float>? settings = null;
        // Without a "play" line only the unnamed part is heard, which takes what stands before the
        // first "part".
        string[] order = [""];
        var part = new ScorePart();
        var parts = new Dictionary<string, ScorePart> { [""] = part };
        foreach (var (index, text) in project.Text(source).Split('\n').Index())
        {
            var line = text.Trim();
            if (line == "" || line.StartsWith("//"))
                continue;
            try
            {
                if (settings is null)
                    settings = Settings(line);
                else
                    ReadLine(line.Split(' ', StringSplitOptions.RemoveEmptyEntries));
            }
            catch (FormatException error)
            {
                // Blank lines and comments are counted too, so index + 1 is the line in the
                // source.
                throw ContentException.At(source, index + 1, error.Message);
            }
        }
        // Checked after the last line, so "play" may name parts that come below it. A file without
        // settings also stops here, as its unnamed part is empty.
        if (order.FirstOrDefault(name => !parts.TryGetValue(name, out var played) || played.Length == 0) is { } missing)
            throw ContentException.At(source, 1, missing == "" ? "No instrument plays anything." : $"There is no part {missing}.");
        return Play(settings!, [.. order.Select(name => parts[name])]);

        void ReadLine(string[] words)
        {
            if (words[0] == "play")
                order = words[1..];
            else if (words[0] == "part")
                parts[words[1]] = part = new ScorePart();
            else if (words[0] == "chords")
                part.AddChords(words[1..], (int)settings["bar"]);
            else if (Instrument.Find(words[0]) is { } instrument)
                part.Begin(instrument, Number(words.ElementAtOrDefault(1) ?? ""));
            else
                part.Add(words);
        }
    }

    private static Dictionary<string, float> Settings(string line)
    {
        // "step 0.1, loudness -20, loops" gives step = 0.1, loudness = -20 and loops = 0; for
        // "loops" only the key counts.
        var settings = line.Split(", ")
            .Select(setting => setting.Split(' '))
            .ToDictionary(words => words[0], words => words.Length > 1 ? Number(words[^1]) : 0);
        settings.TryAdd("bar", 8);
        settings.TryAdd("swing", 0);
        return settings.ContainsKey("step") && settings.ContainsKey("loudness")
            ? settings
            : throw new FormatException("The first line reads like: step 0.1, loudness -20, loops");
    }

    private static Score Play(Dictionary<string, float> settings, IReadOnlyList<ScorePart> parts)
    {
        var notes = new List<Note>();
        var begin = 0;
        foreach (var part in parts)
        {
            foreach (var note in part.Notes)
            {
                var start = TimeOf(begin + note.Step);
                // The end is swung as well: with step 0.1 and swing 0.2, a note of one step at
                // step 1 starts at 0.12 s and lasts 0.08 s, up to step 2.
                var length = TimeOf(begin + note.Step + note.Steps) - start;
                notes.Add(new Note(note.Instrument, note.Frequency, start, length, note.Volume));
            }
            begin += part.Length;
        }
        return new Score(settings["loudness"], settings.ContainsKey("loops"), begin * settings["step"], notes);

        // Swing holds back every other step.
        float TimeOf(int step) => (step + (step % 2 == 1 ? settings["swing"] : 0)) * settings["step"];
    }

    /// <summary>
    /// Empty text, as from an instrument without a volume, throws the FormatException that Read
    /// reports with its line.
    /// </summary>
    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}

internal sealed record Note(Instrument Instrument, float Frequency, float Start, float Length, float Volume);
