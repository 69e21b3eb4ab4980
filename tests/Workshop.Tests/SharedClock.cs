using System.Diagnostics;

namespace Tesmira.Workshop;

/// <summary>
/// Lets the programs of a journey run frame by frame together, faster than the real clock where the machine can. None falls behind the others,
/// however busy the machine is: whoever has ten seconds for an answer gets them. It stands still while nobody takes a step.
/// </summary>
/// <param name="speed">At most so much faster than the real clock.</param>
internal sealed class SharedClock(int speed)
{
    /// <summary>Seconds that pass in one. Others wait for what comes through the servers, which takes real time.</summary>
    public const int Meeting = 4;

    /// <summary>The same for who only has servers to wait for.</summary>
    public const int Alone = 16;

    private readonly TimeSpan _shortestFrame = TimeSpan.FromSeconds(1 / 60.0 / speed);

    /// <summary>Whoever waits here sleeps. A <see cref="Barrier"/> would keep a processor busy for each program that waits.</summary>
    private readonly object _change = new();
    private int _programs;
    private int _waiting;
    private int _stepsUnderWay;
    private long _frame;
    private long _frameStart = Stopwatch.GetTimestamp();

    /// <summary>From now on the others wait for this thread at the end of each frame.</summary>
    public void Join()
    {
        lock (_change)
            _programs++;
    }

    /// <summary>Waits until the next frame may begin.</summary>
    public void EndFrame()
    {
        lock (_change)
        {
            var ended = _frame;
            _waiting++;
            while (ended == _frame)
                if (_waiting < _programs || _stepsUnderWay == 0)
                    Monitor.Wait(_change);
                else if (_shortestFrame - Stopwatch.GetElapsedTime(_frameStart) is { TotalMilliseconds: >= 1 } left)
                    Monitor.Wait(_change, left);
                else
                    BeginFrame();
        }
    }

    public void Leave()
    {
        lock (_change)
        {
            _programs--;
            Monitor.PulseAll(_change);
        }
    }

    /// <summary>The clock goes until the task ends.</summary>
    public async Task<T> GoUntilAsync<T>(Task<T> step)
    {
        lock (_change)
        {
            _stepsUnderWay++;
            Monitor.PulseAll(_change);
        }
        try
        {
            return await step;
        }
        finally
        {
            lock (_change)
                _stepsUnderWay--;
        }
    }

    private void BeginFrame()
    {
        _frame++;
        _waiting = 0;
        _frameStart = Stopwatch.GetTimestamp();
        Monitor.PulseAll(_change);
    }
}
