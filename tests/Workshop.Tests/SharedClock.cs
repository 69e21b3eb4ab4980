using System.Diagnostics;

namespace Tesmira.Workshop;

/// <summary>
/// Lets the programs of a journey run frame by frame together, faster than the real clock where the machine can. None falls behind the others,
/// however busy the machine is: whoever has ten seconds for an answer gets them. It stands still while nobody takes a step.
/// </summary>
internal sealed class SharedClock
{
    /// <summary>Simulated seconds in a real one, for programs that wait for each other: what they send through the servers takes real time.</summary>
    public const int MeetingSpeed = 4;

    /// <summary>The same for a single program, which only waits for its servers.</summary>
    public const int SingleSpeed = 16;

    private readonly double _shortestFrame;

    /// <summary>Whoever waits here sleeps. A <see cref="Barrier"/> would keep the processors busy with waiting, of which there is much.</summary>
    private readonly object _frame = new();
    private readonly object _steps = new();
    private int _programs;
    private int _programsAtEnd;
    private long _frameCount;
    private int _stepsUnderWay;
    private long _frameStart = Stopwatch.GetTimestamp();

    /// <param name="speed">At most so much faster than the real clock.</param>
    public SharedClock(int speed) => _shortestFrame = 1 / 60.0 / speed;

    /// <summary>From now on the others wait for this thread at the end of each frame.</summary>
    public void Join()
    {
        lock (_frame)
            _programs++;
    }

    /// <summary>Waits until the next frame may begin.</summary>
    public void EndFrame()
    {
        lock (_frame)
        {
            var frame = _frameCount;
            _programsAtEnd++;
            BeginNextFrame();
            while (frame == _frameCount)
                Monitor.Wait(_frame);
        }
    }

    public void Leave()
    {
        lock (_frame)
        {
            _programs--;
            BeginNextFrame();
        }
    }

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

    /// <summary>The last one to end its frame begins the next for all.</summary>
    private void BeginNextFrame()
    {
        if (_programsAtEnd == 0 || _programsAtEnd < _programs)
            return;
        WaitForFrameTime();
        _programsAtEnd = 0;
        _frameCount++;
        Monitor.PulseAll(_frame);
    }

    private void WaitForFrameTime()
    {
        var left = _shortestFrame - Stopwatch.GetElapsedTime(_frameStart).TotalSeconds;
        if (left > 0)
            Thread.Sleep(TimeSpan.FromSeconds(left));
        TestApp.YieldToServers();
        lock (_steps)
            while (_stepsUnderWay == 0)
                Monitor.Wait(_steps);
        _frameStart = Stopwatch.GetTimestamp();
    }
}
