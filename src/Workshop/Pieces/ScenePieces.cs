namespace Tesmira.Workshop;

/// <summary>Scenes that need nothing of the program.</summary>
internal static class ScenePieces
{
    /// <summary>The pieces of Look/ at work, by day and over video.</summary>
    [Piece("Look/Kit")]
    private static async Task Kit(Bench bench)
    {
        await bench.ClearSceneAsync("Look/Kit");
        bench.Step("tap Shoes", "tap NameField", "type Summer", "text NameField Summer", "tap ShareRow");
    }

    /// <summary>A timeline with every kind of track, particles, bloom and bokeh.</summary>
    [Piece("Look/Show")]
    private static async Task Show(Bench bench)
    {
        await bench.ClearSceneAsync("Show");
        bench.Step("see SkipButton", "tap 196 519", "text Value 3", "see Shout", "tap FireworksRow", "tap BokehRow", "tap SkipButton", "gone Shout");
    }
}
