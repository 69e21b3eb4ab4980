namespace Tesmira.Fishing;

/// <summary>Keeps the last few messages for a developer, and logs them.</summary>
public class DebugUIBase : Component
{
    [Authored]
    private readonly int _messageLength = 3;

    private readonly Queue<string> _messages = [];

    /// <summary>Oldest first.</summary>
    public IReadOnlyCollection<string> Messages => _messages;

    public void QueueMessage(string message)
    {
        var line = $"[{GameClock.Now:HH:mm:ss}]{message}";
        App.Log.Warning(line);
        _messages.Enqueue(line);
        if (_messages.Count > _messageLength)
            _messages.Dequeue();
    }
}
