namespace Tesmira.Workshop;

internal static class LookPieces
{
    /// <summary>The interface parts of the folder Look in use, on a light background and over video.</summary>
    [Piece("Look/Kit")]
    private static async Task Kit(Bench bench)
    {
        await bench.ClearSceneAsync("Look/Kit");
        bench.Step("tap Shoes", "tap NameField", "type Summer", "text NameField Summer", "tap ShareRow");
    }
}
