/*
 * Limits each user to max calls in a sliding window, judged by the timestamps of the calls that
 * were let through.
 */
using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>A rate limit for each user.</summary>
internal sealed class RateLimit(int max, TimeSpan within, TimeProvider clock)
{
    private readonly ConcurrentDictionary<string, Queue<long>> _times = [];

    public bool Allows(User user)
    {
        var times = _times.GetOrAdd(user.Id, static _ => []);
        lock (times)
        {
            // Returns before the queue changes, so refused calls don't prolong the wait.
            if (times.Count == max && clock.GetElapsedTime(times.Peek()) < within)
                return false;
            if (times.Count == max)
                times.Dequeue();
            times.Enqueue(clock.GetTimestamp());
            return true;
        }
    }
}
