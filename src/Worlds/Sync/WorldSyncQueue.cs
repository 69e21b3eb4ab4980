namespace Tesmira.Worlds;

public interface IWorldSyncQueueData
{
    /// <summary>The sender's clock in milliseconds.</summary>
    int Timestamp { get; }
}

/// <summary>Plays received states back a little behind their sender's clock, so that there are two to interpolate between.</summary>
public sealed class WorldSyncQueue<TSyncData>
    where TSyncData : class, IWorldSyncQueueData
{
    /// <summary>States come every 100 milliseconds, so the next one has usually arrived when it is needed.</summary>
    private const int DelayMilliseconds = 150;
    private const int MaxWaiting = 15;

    private readonly Queue<TSyncData> _waiting = [];
    private TSyncData? _current;
    private int _clockOffset;

    /// <summary>On a sender, its own clock; on a receiver, the moment that is being played.</summary>
    public int SyncTime => LocalTime + _clockOffset;

    /// <summary>Increases when playback restarts, which drops the waiting states.</summary>
    public int SyncVersion { get; private set; }

    /// <summary>In milliseconds. It wraps around after 25 days instead of failing.</summary>
    private static int LocalTime => unchecked((int)(long)(App.Time.Real * 1000));

    public void Enqueue(TSyncData syncData)
    {
        if (_current is not null && syncData.Timestamp - SyncTime is >= 0 and < 2 * DelayMilliseconds && _waiting.Count < MaxWaiting)
        {
            _waiting.Enqueue(syncData);
            return;
        }
        _waiting.Clear();
        _current = syncData;
        _clockOffset = syncData.Timestamp - DelayMilliseconds - LocalTime;
        SyncVersion++;
    }

    /// <summary>The states before and after the current time; false before the first one.</summary>
    public bool TryDequeue(out DequeueResult result)
    {
        var now = SyncTime;
        TSyncData? next;
        while (_waiting.TryPeek(out next) && next.Timestamp < now)
            _current = _waiting.Dequeue();
        result = _current is null ? default : new(now, _current, next);
        return _current is not null;
    }

    /// <param name="SyncData2">The next state, if it has arrived.</param>
    public readonly record struct DequeueResult(int SyncTime, TSyncData SyncData1, TSyncData? SyncData2);
}
