namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

/// <summary>A player's word: in the discussion, in the vote with its button or its count, and in the ranking.</summary>
public sealed class WordRow : Component
{
    private const float Height = 44;
    private const float LowHeight = 32;

    /// <summary>That of the author's name below the word.</summary>
    private const float AuthorHeight = 14;

    [Authored]
    private readonly SceneObject _face;

    [Authored]
    private readonly TextGraphic _word;

    [Authored]
    private readonly TextGraphic _author;

    /// <summary>In a low row, beside the word.</summary>
    [Authored]
    private readonly TextGraphic _authorBeside;

    [Authored]
    private readonly TextGraphic _count;

    public PlayerChoice Choice => Owner.Require<PlayerChoice>();

    /// <param name="isLow">Whether the row leaves room for the chat. Then it has none for a button or a count.</param>
    public void Show(Person? player, string? word, string author = "", string? action = null, string count = "", int place = 0, bool isLow = false)
    {
        Choice.Show(word is null ? null : player, action, place);
        _word.Text = word is "" ? "—" : word ?? "";
        _author.Text = isLow ? "" : author;
        _authorBeside.Text = isLow ? author : "";
        var height = isLow ? LowHeight : Height;
        Owner.Rect.SizeDelta = Owner.Rect.SizeDelta with { Y = height };
        _face.LocalScale = new Vector3(height / Height);
        _word.Owner.Rect.OffsetMin = _word.Owner.Rect.OffsetMin with { Y = isLow ? 0 : AuthorHeight };
        _count.Text = count;
    }
}
