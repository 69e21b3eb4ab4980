namespace Tesmira.Workshop;

internal static class LookPieces
{
    /// <summary>The pieces of Look/ at work, by day and over video.</summary>
    [Piece("Look/Kit")]
    private static async Task Kit(Bench bench)
    {
        await bench.ClearSceneAsync("Look/Kit");
        bench.Step("tap Shoes", "tap NameField", "type Summer", "text NameField Summer", "tap ShareRow");
    }
}
