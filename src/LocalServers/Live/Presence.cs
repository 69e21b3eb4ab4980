namespace Tesmira.LocalServers;

/// <summary>
/// Tracks who is present in a live, by their sockets and calls. A program that crashes doesn't say that it leaves: then its guest leaves the stage
/// after a minute, and its live ends after some minutes, in which its owner can come back.
/// </summary>
internal sealed class Presence(Lives lives, Guests guests, TimeProvider clock) : RepeatedWork(TimeSpan.FromSeconds(1), clock)
{
    private static readonly TimeSpan GuestTimeout = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan OwnerTimeout = TimeSpan.FromMinutes(5);

    /// <summary>Nobody is told of a shorter network fault.</summary>
    private static readonly TimeSpan AwayTimeout = TimeSpan.FromSeconds(5);
    private readonly Lock _lock = new();

    /// <summary><c>Seen</c> is a monotonic timestamp, so it stays right when the clock is set back.</summary>
    private readonly Dictionary<(int Live, string User), (int Sockets, long Seen)> _people = [];

    /// <summary>Whether the live goes on without its owner, who can still come back.</summary>
    public bool IsOwnerAway(Live live) => live.IsOnAir && IsAway(live.Id, live.Owner);

    public bool IsAway(int live, string user) => AbsenceOf(live, user) > AwayTimeout;

    public void MarkSeen(int live, string user) => Change(live, user, 0);

    /// <summary>Counts the user as present until the task completes.</summary>
    public async Task TrackAsync(int live, string user, Task connection)
    {
        Change(live, user, +1);
        try
        {
            await connection;
        }
        finally
        {
            Change(live, user, -1);
        }
    }

    /// <summary>Ends the lives of absent owners, and takes absent guests off the stage.</summary>
    protected override void Work()
    {
        var onAir = lives.OnAir();
        foreach (var live in onAir)
        {
            if (AbsenceOf(live.Id, live.Owner) > OwnerTimeout)
                lives.Finish(live.Id, live.Owner);
            foreach (var guest in guests.Of(live.Id))
                if (guest is { State: not GuestState.Left, IsForced: false } && AbsenceOf(live.Id, guest.User) > GuestTimeout)
                    guests.Remove(live.Id, guest.User);
        }
        lock (_lock)
            foreach (var (key, person) in _people)
                if (person.Sockets == 0 && !onAir.Any(live => live.Id == key.Live))
                    _people.Remove(key);
    }

    /// <summary>For somebody who hasn't been seen since the servers started, the time counts from the first check.</summary>
    private TimeSpan AbsenceOf(int live, string user)
    {
        lock (_lock)
        {
            _people.TryAdd((live, user), (0, Clock.GetTimestamp()));
            var (sockets, seen) = _people[(live, user)];
            return sockets > 0 ? TimeSpan.Zero : Clock.GetElapsedTime(seen);
        }
    }

    private void Change(int live, string user, int sockets)
    {
        lock (_lock)
            _people[(live, user)] = (_people.GetValueOrDefault((live, user)).Sockets + sockets, Clock.GetTimestamp());
    }
}
