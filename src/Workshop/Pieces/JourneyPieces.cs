/*
 * Turns journey files into pieces: those that pass the filter are listed by their path below the
 * folder, and that path leads back to the file when its lines are played as one step.
 */
namespace Tesmira.Workshop;

/// <summary>Journeys that one user takes without leaving the program, to be played step by step.</summary>
internal static class JourneyPieces
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../../tests/Desktop.Tests/Journeys"));

    [Piece("Journeys/*", Each = nameof(All), NeedsNewUser = true)]
    private static void Take(Bench bench, string journey) =>
        bench.Step([.. JourneyFile.Read(Path.Combine(Folder, journey), "me").Select(static line => line.Step)]);

    private static IEnumerable<string> All =>
        Directory
            .EnumerateFiles(Folder, "*.journey", SearchOption.AllDirectories)
            .Where(static file => IsPiece(JourneyFile.Read(file, "me")))
            .Select(static file => Path.GetRelativePath(Folder, file));

    /// <summary>
    /// Reads the first line unchecked, so a journey needs at least one. Any other opening step,
    /// even another number after Home, leaves it out.
    /// </summary>
    private static bool IsPiece(IReadOnlyList<JourneyLine> lines) =>
        lines[0].Step == "window Home 60"
        && !JourneyFile.NeedsProcesses(lines)
        && !JourneyFile.NeedsRealTime(lines)
        && !lines.Any(static line => line.Word is "start" or "quit" or "expect-error");
}
