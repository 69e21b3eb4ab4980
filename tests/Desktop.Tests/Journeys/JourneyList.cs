using Tesmira.Core;
using Tesmira.Desktop;

/// <summary>The journeys that "./test" takes; "./test FEATURE" narrows them to those whose path holds the word.</summary>
internal static class JourneyList
{
    public static readonly string Root = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../.."));
    public static readonly string Folder = Path.Combine(Root, "tests/Desktop.Tests/Journeys");

    private static readonly string Word = Environment.GetEnvironmentVariable("TESMIRA_FEATURE") ?? "";

    /// <param name="needProcesses">Those that need a process for each user, or all others.</param>
    public static TheoryData<string> Find(bool needProcesses) =>
        [
            .. Directory
                .GetFiles(Folder, "*.journey", SearchOption.AllDirectories)
                .Where(file => (JourneyFile.NeedsProcesses(JourneyFile.Read(file, "me")) || OptionalPrograms(file) != null) == needProcesses)
                .Select(static file => Path.GetRelativePath(Folder, file))
                .Where(static file => $"Desktop.Tests/Journeys/{file}".Contains(Word, StringComparison.OrdinalIgnoreCase))
                .Order(),
        ];

    /// <summary>The line of the journey that names programs which not every machine has, or null.</summary>
    public static string? OptionalPrograms(string file) => File.ReadLines(file).FirstOrDefault(static line => line.StartsWith("# Needs "));

    /// <summary>Where the journey's pictures stay.</summary>
    public static string PicturesOf(string journey) => Path.Combine(Root, "build/journeys", journey[..^8]);
}
