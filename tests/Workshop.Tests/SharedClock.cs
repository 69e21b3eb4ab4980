using System.Diagnostics;

namespace Tesmira.Workshop;

/// <summary>
/// Lets the programs of a journey run frame by frame together, faster than the real clock where the machine can. None falls behind the others,
/// however busy the machine is: whoever has ten seconds for an answer gets them. It stands still while nobody takes a step.
/// </summary>
internal sealed class SharedClock : IDisposable
{
    /// <summary>Seconds that pass in one. Others wait for what comes through the servers, which takes real time.</summary>
    public const int Meeting = 4;

    /// <summary>The same for who only has servers to wait for.</summary>
    public const int Alone = 16;

    private readonly double _shortestFrame;
    private readonly Barrier _frame;
    private readonly object _steps = new();
    private int _stepsUnderWay;
    private long _frameStart = Stopwatch.GetTimestamp();

    /// <param name="speed">At most so much faster than the real clock.</param>
    public SharedClock(int speed)
    {
        _shortestFrame = 1 / 60.0 / speed;
        _frame = new Barrier(0, _ => Rest());
    }

    /// <summary>From now on the others wait for this thread at the end of each frame.</summary>
    public void Join() => _frame.AddParticipant();

    /// <summary>Waits until the next frame may begin.</summary>
    public void EndFrame() => _frame.SignalAndWait();

    public void Leave() => _frame.RemoveParticipant();

    /// <summary>The clock goes until the task ends.</summary>
    public async Task<T> GoUntilAsync<T>(Task<T> step)
    {
        lock (_steps)
        {
            _stepsUnderWay++;
            Monitor.PulseAll(_steps);
        }
        try
        {
            return await step;
        }
        finally
        {
            lock (_steps)
                _stepsUnderWay--;
        }
    }

    public void Dispose() => _frame.Dispose();

    private void Rest()
    {
        var left = _shortestFrame - Stopwatch.GetElapsedTime(_frameStart).TotalSeconds;
        if (left > 0)
            Thread.Sleep(TimeSpan.FromSeconds(left));
        TestApp.LetServersWork();
        lock (_steps)
            while (_stepsUnderWay == 0)
                Monitor.Wait(_steps);
        _frameStart = Stopwatch.GetTimestamp();
    }
}
