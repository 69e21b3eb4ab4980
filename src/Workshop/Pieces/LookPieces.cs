namespace Tesmira.Workshop;

internal static class LookPieces
{
    /// <summary>Shows the interface parts of the folder Look on a light background and over video, with steps that use some.</summary>
    [Piece("Look/Kit")]
    private static async Task Kit(Bench bench)
    {
        await bench.ClearSceneAsync("Look/Kit");
        bench.Step("tap Shoes", "tap NameField", "type Summer", "text NameField Summer", "tap ShareRow");
    }
}
