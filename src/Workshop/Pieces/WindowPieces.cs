namespace Tesmira.Workshop;

/// <summary>Every window that the program can go to from Home.</summary>
internal static class WindowPieces
{
    [Piece("Windows/Home")]
    private static void Home(Bench bench) => bench.Step("tap ButtonSettings", "window Settings 15");

    [Piece("Windows/Settings")]
    private static Task Settings(Bench bench) => bench.OpenAsync(WindowType.Settings);

    [Piece("Windows/Closet")]
    private static Task Closet(Bench bench) => bench.OpenAsync(WindowType.Closet);
}
