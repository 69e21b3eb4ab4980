namespace Tesmira.Fishing;

/// <summary>Plays the server's events one after another, each once, however often it is sent.</summary>
public sealed class GameEventQueue
{
    public const int GameEventQueueCapacity = 99;

    private readonly Queue<GameEvent> _accepted = [];
    private readonly Queue<GameEvent> _waiting = [];
    private Func<GameEvent, Task>? _play;
    private CancellationToken _end;

    /// <summary>Identifies the PlayAll() that is running; null while none is.</summary>
    private object? _currentRun;

    /// <returns>Null for a new event, or else the same one as it was accepted before.</returns>
    public GameEvent? Accept(GameEvent gameEvent)
    {
        if (_accepted.FirstOrDefault(known => known.EventId == gameEvent.EventId) is { } accepted)
            return accepted;
        _accepted.Enqueue(gameEvent);
        if (_accepted.Count > GameEventQueueCapacity)
            _accepted.Dequeue();
        _waiting.Enqueue(gameEvent);
        PlayAll().Forget();
        return null;
    }

    /// <summary>Plays the events that came before this call first.</summary>
    public void Start(Func<GameEvent, Task> play, CancellationToken end)
    {
        _play = play;
        _end = end;
        PlayAll().Forget();
    }

    /// <summary>Drops all events, even one whose playback never ends, and plays nothing until the next start.</summary>
    public void Clear()
    {
        _play = null;
        _currentRun = null;
        _accepted.Clear();
        _waiting.Clear();
    }

    private async Task PlayAll()
    {
        if (_currentRun is not null)
            return;
        var run = new object();
        _currentRun = run;
        while (_currentRun == run && _play is not null && !_end.IsCancellationRequested && _waiting.TryDequeue(out var next))
            try
            {
                await _play(next);
            }
            catch (Exception error)
            {
                if (error is not OperationCanceledException)
                    App.Log.Error(error);
            }
        if (_currentRun == run)
            _currentRun = null;
    }
}
