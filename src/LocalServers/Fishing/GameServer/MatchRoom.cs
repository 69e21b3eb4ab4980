namespace Tesmira.LocalServers;

/// <summary>A running match behind a lock: requests, sockets and the clock use it one at a time. The two sides of a battle share a lock.</summary>
/// <param name="id">The id by which programs refer to it.</param>
/// <param name="live">The id of the live that it is played in.</param>
/// <param name="match">Its rules and state.</param>
/// <param name="liveEnded">Is cancelled when the live is over.</param>
/// <param name="sharedLock">The lock that the two sides of a battle share.</param>
internal sealed class MatchRoom(string id, int live, FishingMatch match, CancellationToken liveEnded, Lock? sharedLock = null)
{
    private readonly Lock _lock = sharedLock ?? new();

    public string Id => id;
    public int Live => live;
    public string Host => match.Host;
    public bool HasLiveEnded => liveEnded.IsCancellationRequested;

    public T Use<T>(Func<FishingMatch, T> use)
    {
        lock (_lock)
            return use(match);
    }

    public void Use(Action<FishingMatch> use)
    {
        lock (_lock)
            use(match);
    }
}
