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
            .Where(static file => JourneyFile.IsPiece(JourneyFile.Read(file, "me")))
            .Select(static file => Path.GetRelativePath(Folder, file));
}
