namespace Tesmira.Workshop;

/// <summary>
/// No lost answer locks a window: whichever call fails, the window works or says what to do, one can leave it, and it works the next time.
/// "./test faults" tries every call in every way, other runs a choice of them.
/// </summary>
public sealed class FaultTests(FaultPrograms programs) : IClassFixture<FaultPrograms>
{
    /// <summary>The groups of pieces that call the servers. Gifts are left out, since all make the same calls.</summary>
    private static readonly string[] Groups = ["Windows", "Live", "Fishing", "Games", "Worlds", "Host", "Rooms"];

    private static readonly bool IsWhole = Environment.GetEnvironmentVariable("TESMIRA_FEATURE") is { Length: > 0 };

    /// <summary>Narrows the table while one works at a piece.</summary>
    private static readonly string Word = Environment.GetEnvironmentVariable("TESMIRA_PIECE") ?? "";

    public static TheoryData<string> Pieces =>
        [
            .. Piece
                .FindAll()
                .Where(static piece => Groups.Contains(piece.Group) && (IsWhole || piece.Group == "Windows") && piece.Matches(Word))
                .Select(static piece => piece.Name),
        ];

    [Theory]
    [MemberData(nameof(Pieces))]
    public async Task The_piece_works_or_can_be_left_when_any_call_fails(string name)
    {
        var piece = Piece.FindAll().First(piece => piece.Name == name);
        var failures = await programs.TryAsync(piece, static fault => IsWhole || fault.IsChosen);
        Assert.True(failures.Count == 0, string.Join('\n', failures));
    }
}
