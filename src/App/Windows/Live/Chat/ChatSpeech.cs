namespace Tesmira.Features;

/// <summary>
/// What the player of a game has said whose turn it is. It stays readable until the next one's turn: the chat grows, and where only a few lines have
/// room, older ones of others are skipped.
/// </summary>
public sealed class ChatSpeech
{
    /// <summary>What a row of somebody else's takes beside a speech.</summary>
    private const float RowHeight = 20;

    private readonly List<ChatCell> _lines = [];
    private readonly List<ChatCell> _skipped = [];

    public ChatCell? First => _lines.FirstOrDefault();
    public ChatCell? Latest => _lines.LastOrDefault();

    /// <summary>With one row of others.</summary>
    public float Height => _lines.Sum(static line => line.Height) + RowHeight;

    public bool Contains(ChatCell line) => _lines.Contains(line);

    public void Add(ChatCell line)
    {
        _lines.Add(line);
        line.SetIsSpeech(true);
    }

    public void Remove(ChatCell line)
    {
        _lines.Remove(line);
        _skipped.Remove(line);
    }

    public void End()
    {
        foreach (var line in _lines)
            line.SetIsSpeech(false);
        _lines.Clear();
        ShowSkipped();
    }

    /// <summary>Skips the oldest line of others since the speech began, but not their latest. The next layout shows whether another has to go.</summary>
    public void SkipOldest(IEnumerable<ChatCell> all)
    {
        var others = all.Where(line => line.Height > 0 && line.Bottom > _lines[0].Bottom && !Contains(line)).Distinct().ToList();
        if (others.Count <= 1)
            return;
        var oldest = others.MinBy(static line => line.Bottom)!;
        oldest.SetIsSkipped(true);
        _skipped.Add(oldest);
    }

    public void ShowSkipped()
    {
        foreach (var line in _skipped)
            line.SetIsSkipped(false);
        _skipped.Clear();
    }
}
