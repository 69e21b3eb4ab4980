namespace Tesmira.Workshop;

public sealed class PieceTests(PiecePrograms programs) : IClassFixture<PiecePrograms>
{
    /// <summary>
    /// All but journeys, which take their own test. "./test FEATURE" narrows them to those whose name holds the word.
    /// </summary>
    public static TheoryData<string> Pieces =>
        [
            .. Piece
                .FindAll()
                .Where(static piece => !piece.NeedsNewUser)
                .Select(static piece => piece.Name)
                .Where(name => name.Contains(Word, StringComparison.OrdinalIgnoreCase)),
        ];

    private static string Word => Environment.GetEnvironmentVariable("TESMIRA_FEATURE") ?? "";

    [Fact]
    public void Every_window_has_a_piece()
    {
        // The avatar's window is always there, behind all others, and there is none for a maintenance.
        var windows = Enum.GetValues<WindowType>().Except([WindowType.None, WindowType.Avatar, WindowType.Maintenance]);
        Assert.Empty(windows.Except(Piece.FindAll().Select(static piece => piece.Window)));
    }

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Pieces))]
    public async Task The_piece_opens_and_takes_its_steps(string name)
    {
        var piece = Piece.FindAll().First(piece => piece.Name == name);
        var failure = await programs.TryAsync(name, program => program.TryAsync(piece));
        Assert.True(failure == null, failure);
    }
}
