/*
 * Keeps the times of each user's latest allowed calls in a queue, and locks that queue so that
 * checking and recording are one step.
 */
using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>A rate limit for each user.</summary>
internal sealed class Pace(int most, TimeSpan within, TimeProvider clock)
{
    private readonly ConcurrentDictionary<string, Queue<long>> _times = [];

    public bool Allows(User user)
    {
        var times = _times.GetOrAdd(user.Id, static _ => []);
        lock (times)
        {
            // With most at 3, a fourth call waits until the first is as old as within.
            if (times.Count == most && clock.GetElapsedTime(times.Peek()) < within)
                return false;
            if (times.Count == most)
                times.Dequeue();
            times.Enqueue(clock.GetTimestamp());
            return true;
        }
    }
}
