namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

/// <summary>A player's word: in the discussion, in the vote with its button or its count, and in the ranking.</summary>
public sealed class WordRow : Component
{
    [Authored]
    private readonly TextGraphic _word;

    [Authored]
    private readonly TextGraphic _author;

    [Authored]
    private readonly TextGraphic _count;

    public PlayerChoice Choice => Owner.Require<PlayerChoice>();

    public void Show(Person? player, string? word, string author = "", string? action = null, string count = "", int place = 0)
    {
        Choice.Show(word is null ? null : player, action, place);
        _word.Text = word is "" ? "—" : word ?? "";
        _author.Text = author;
        _count.Text = count;
    }
}
