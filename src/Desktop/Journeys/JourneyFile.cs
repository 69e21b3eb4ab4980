using System.Text.RegularExpressions;

namespace Tesmira.Desktop;

/// <summary>One step of a journey, and the users who take it at the same time.</summary>
internal sealed record JourneyLine(IReadOnlyList<string> Users, string Step, string Place)
{
    public string Word => Step.Split(' ')[0];

    public string Rest => Step[Word.Length..].Trim();
}

/// <summary>
/// Reads a journey: one step a line, "#" begins a comment, "ann, ben: " names who takes the step. A line without names goes to
/// those who were named last.
/// </summary>
internal static partial class JourneyFile
{
    private const int MaxIncludeDepth = 8;

    /// <summary>Steps that need a process for each program: they act on it from outside, or on what all programs of a process share.</summary>
    private static readonly string[] ProcessSteps = ["quit-by", "die", "kill-servers", "close-window", "speaks", "hears"];

    public static List<JourneyLine> Read(string file, string firstUser) => [.. Read(file, [firstUser], 0)];

    /// <summary>Whether its programs need a process each.</summary>
    public static bool NeedsProcesses(IReadOnlyList<JourneyLine> lines) =>
        lines.Any(static line => ProcessSteps.Any(line.Step.StartsWith) || line.Step.Contains("--camera"));

    /// <summary>Whether the programs' clocks must stay close to real time, since they wait for each other or measure timeouts.</summary>
    public static bool NeedsRealTime(IReadOnlyList<JourneyLine> lines) =>
        lines.Any(line => !line.Users.SequenceEqual(lines[0].Users) || line.Users.Count > 1 || line.Step.StartsWith("start --patience"));

    private static IEnumerable<JourneyLine> Read(string file, string[] users, int depth)
    {
        foreach (var (index, text) in File.ReadLines(file).Index())
        {
            var step = text.TrimStart().StartsWith('#') ? "" : text.Split(" # ")[0].Trim();
            if (Names().Match(step) is { Success: true } names)
            {
                users = names.Groups[1].Value.Split(',', StringSplitOptions.TrimEntries);
                step = step[names.Length..];
            }
            var line = new JourneyLine(users, step, $"{Path.GetFileName(file)}:{index + 1}");
            if (line.Word == "include")
                foreach (var included in Read(Find(line, file, depth), users, depth + 1))
                    yield return included;
            else if (step != "")
                yield return line;
        }
    }

    private static string Find(JourneyLine include, string from, int depth)
    {
        var file = Path.GetFullPath(include.Rest, Path.GetDirectoryName(from)!);
        if (depth == MaxIncludeDepth)
            throw new FormatException($"{include.Place}: {include.Rest} includes itself.");
        return File.Exists(file) ? file : throw new FormatException($"{include.Place}: there is no file {include.Rest}.");
    }

    [GeneratedRegex(@"^([\w-]+(?:, *[\w-]+)*):\s*")]
    private static partial Regex Names();
}
