using Tesmira.Core;
using Tesmira.Desktop;

/// <summary>The journeys that "./test" takes; "./test FEATURE" narrows them to those whose path holds the word.</summary>
internal static class JourneyList
{
    public static readonly string Root = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../.."));
    public static readonly string Folder = Path.Combine(Root, "tests/Desktop.Tests/Journeys");

    private static readonly string Word = Environment.GetEnvironmentVariable("TESMIRA_FEATURE") ?? "";

    /// <param name="alone">Those of one user, or those in which several meet or a program does not end in order.</param>
    public static TheoryData<string> Find(bool alone) =>
        [
            .. Directory
                .GetFiles(Folder, "*.journey", SearchOption.AllDirectories)
                .Where(file => JourneyFile.IsAlone(JourneyFile.Read(file, "me")) == alone)
                .Select(static file => Path.GetRelativePath(Folder, file))
                .Where(static file => $"Desktop.Tests/Journeys/{file}".Contains(Word, StringComparison.OrdinalIgnoreCase))
                .Order(),
        ];

    /// <summary>Where the journey's pictures stay.</summary>
    public static string PicturesOf(string journey) => Path.Combine(Root, "build/journeys", journey[..^8]);
}
