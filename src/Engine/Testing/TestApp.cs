using System.Diagnostics;
using System.Runtime.ExceptionServices;

namespace Engine;

/// <summary>An app without a display, for tests that step the clock and act like a user.</summary>
public sealed partial class TestApp : IDisposable
{
    private const float FrameSeconds = 1f / 60f;

    /// <summary>So long that only tasks and calls that hang exceed it, however busy the machine is.</summary>
    private static readonly TimeSpan HangTimeout = TimeSpan.FromMinutes(1);

    /// <summary>Tests start hundreds of apps in one process.</summary>
    private static readonly SharedContent Shared = new();

    private readonly AppHost _host;
    private readonly List<LogEntry> _errors = [];

    private TestApp(AppOptions options)
    {
        _host = AppHost.Start(options);
        _host.Log.Output = TextWriter.Null;
        _host.Log.Written.Where(entry => entry.Level == LogLevel.Error).Subscribe(_errors.Add);
    }

    /// <summary>
    /// Starts an empty scene. Use it with <c>using</c> at the top of the test. Calls to a busy server time out only after a minute of silence,
    /// unless the options say otherwise.
    /// </summary>
    public static TestApp Start(AppOptions? options = null)
    {
        options ??= new AppOptions();
        return new(options with { Offscreen = true, NetworkTimeout = options.NetworkTimeout ?? HangTimeout, Shared = Shared });
    }

    /// <summary>Runs frames of a sixtieth of a second.</summary>
    public void Frames(int count = 1)
    {
        for (var i = 0; i < count; i++)
            _host.Step(FrameSeconds);
    }

    /// <summary>Runs as many frames as this time needs.</summary>
    public void Seconds(float seconds) => Frames((int)MathF.Ceiling(seconds / FrameSeconds - 0.001f));

    /// <summary>
    /// Runs frames until the task ends, and returns its result. The given time is run through quickly; after it, the clocks go no faster than
    /// real ones, until it is certain that the task hangs.
    /// </summary>
    public T Finish<T>(Task<T> task, float withinSeconds = 10)
    {
        Finish((Task)task, withinSeconds);
        return task.Result;
    }

    /// <inheritdoc cref="Finish{T}"/>
    public void Finish(Task task, float withinSeconds = 10)
    {
        var started = Stopwatch.GetTimestamp();
        for (var stepped = 0f; !task.IsCompleted; stepped += FrameSeconds)
        {
            // Work on other threads needs real time: after a second it gets some between the frames.
            if (stepped > 1)
            {
                Thread.Sleep(stepped < withinSeconds ? 1 : (int)MathF.Ceiling(FrameSeconds * 1000));
                YieldToServers();
            }
            if (stepped >= withinSeconds && Stopwatch.GetElapsedTime(started) > HangTimeout)
                throw new TimeoutException($"The task did not end within {stepped:0} seconds.", _errors.FirstOrDefault().Error);
            _host.Step(FrameSeconds);
        }
        task.GetAwaiter().GetResult();
    }

    /// <summary>
    /// Waits until the thread pool has run a work item. Otherwise the test's fast clock would run ahead of servers in this process, and their
    /// answers would come too late on a busy machine. The thread sleeps meanwhile: waiting for a task would spin, in each frame.
    /// </summary>
    public static void YieldToServers()
    {
        var turn = new ManualResetEventSlim(false, spinCount: 0);
        ThreadPool.UnsafeQueueUserWorkItem(static turn => turn.Set(), turn, preferLocal: false);
        turn.Wait();
    }

    /// <summary>Completes when the thread pool has got to the work that was queued before.</summary>
    internal static Task YieldToThreadPoolAsync() =>
        Task.Factory.StartNew(static () => { }, default, TaskCreationOptions.PreferFairness, TaskScheduler.Default);

    /// <summary>Accepts an error that the test expects; fails when none was logged with this text in its message.</summary>
    public void ExpectError(string part)
    {
        var index = _errors.FindIndex(entry => entry.Message.Contains(part, StringComparison.Ordinal));
        if (index < 0)
            throw new InvalidOperationException($"No error with '{part}' was logged. Logged were: [{string.Join("; ", _errors)}]");
        _errors.RemoveAt(index);
    }

    /// <summary>The errors that were logged since the last call. They no longer make the test fail.</summary>
    public IReadOnlyList<string> TakeErrors()
    {
        string[] errors = [.. _errors.Select(static entry => entry.ToString()!)];
        _errors.Clear();
        return errors;
    }

    /// <summary>Acts like a user who drags the window's edge.</summary>
    public void Resize(int width, int height) => _host.Screen.Follow(new Vector2(width, height));

    /// <summary>The image of the last frame.</summary>
    public ImageTexture Picture() => ImageTexture.CopyOf(_host.Graphics.Picture);

    /// <summary>Ends the app; throws the first error that nobody expected.</summary>
    public void Dispose()
    {
        _host.Dispose();
        if (_errors is [{ Error: { } error }, ..])
            ExceptionDispatchInfo.Throw(error);
        if (_errors is [var entry, ..])
            throw new InvalidOperationException(entry.Message);
    }
}
