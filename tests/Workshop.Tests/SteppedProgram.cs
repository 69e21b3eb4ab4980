/*
 * Runs one program frame by frame on a background thread, in step with the others on a shared
 * clock. The constructor starts Run, which boots the app, hands out its frame and journey through
 * _begun, and repeats frames until _hasQuit is set or the first scene fails. Callers on other
 * threads pass work in by posting it to that frame and get a string back, null meaning success.
 * _ended completes last, with the trouble that stopped the program, or null.
 */
namespace Tesmira.Workshop;

/// <summary>A user's program in this process, on a thread of its own and without a window.</summary>
internal sealed class SteppedProgram : IDrivenProgram
{
    /// <summary>Steps give up by themselves. This ends the wait for a program that has run no frame for so long.</summary>
    private static readonly TimeSpan HangTimeout = TimeSpan.FromMinutes(6);

    /// <summary>Ends a program that would go on for ever. A piece with all its steps takes fewer frames, even on a busy machine.</summary>
    private const int MaxFrames = 20_000;

    private readonly ProgramOptions _options;
    private readonly SharedClock _clock;
    private readonly Action<string> _errorLogged;
    /// <summary>
    /// Continuations run elsewhere: inline they would run inside SetResult on the program's thread
    /// and hold up its frames.
    /// </summary>
    private readonly TaskCompletionSource<(Frame Frame, Journey Journey)> _begun = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly TaskCompletionSource<string?> _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private volatile bool _hasQuit;
    private volatile int _frames;

    public SteppedProgram(IReadOnlyList<string> arguments, SharedClock clock, Action<string> errorLogged)
    {
        _options = ProgramOptions.Read(arguments);
        _clock = clock;
        _errorLogged = errorLogged;
        new Thread(Run) { IsBackground = true }.Start();
    }

    public Task<string?> TryAsync(string step) => DoAsync(journey => journey.TryAsync(step));

    /// <summary>Does this on the program's thread; completes with why it failed, or with null.</summary>
    public Task<string?> DoAsync(Func<Journey, Task<string?>> act) => _clock.GoUntilAsync(PassAsync(act));

    public Task<string?> QuitAsync()
    {
        return _clock.GoUntilAsync(QuitInOrderAsync());

        async Task<string?> QuitInOrderAsync()
        {
            var failure = await PassAsync(static async _ =>
            {
                await HostApp.FinishAsync();
                return null;
            });
            // Set only after finishing, which needs the loop in Run to go on giving it frames. A
            // failure to finish is returned at once, without waiting for the thread to end.
            _hasQuit = true;
            return failure ?? await WaitAsync(_ended.Task);
        }
    }

    public Task<string?> QuitByAsync(string step) => throw new NotSupportedException("Only a process ends by itself.");

    public void Dispose()
    {
        _hasQuit = true;
        // The wait counts as a step, because the clock stands still without one: EndFrame would
        // not return and Run would not see _hasQuit.
        _clock.GoUntilAsync(_ended.Task).Wait(HangTimeout);
    }

    private async Task<string?> PassAsync(Func<Journey, Task<string?>> act)
    {
        var done = new TaskCompletionSource<string?>(TaskCreationOptions.RunContinuationsAsynchronously);
        try
        {
            // If the start fails, _begun stays incomplete and only _ended completes, so both are
            // awaited.
            if (await WaitAsync(Task.WhenAny(_begun.Task, _ended.Task)) == _ended.Task)
                return await _ended.Task ?? "The program has ended.";
            var (frame, journey) = await _begun.Task;
            frame.Post(() => ActAsync(journey).Forget());
            return await (await WaitAsync(Task.WhenAny(done.Task, _ended.Task)));
        }
        catch (TimeoutException)
        {
            return "The program hangs.";
        }

        async Task ActAsync(Journey journey)
        {
            try
            {
                done.SetResult(await act(journey));
            }
            catch (Exception error)
            {
                // An exception becomes the answer, so done completes either way and the caller is
                // not left waiting.
                done.SetResult(error.ToString());
            }
        }
    }

    private async Task<T> WaitAsync<T>(Task<T> task)
    {
        // Looked at only when a timeout strikes. A wait begun at frame 500 goes on while frames
        // still come and the count is below 20,500; otherwise the TimeoutException gets out.
        var last = _frames + MaxFrames;
        while (true)
        {
            var before = _frames;
            try
            {
                return await task.WaitAsync(HangTimeout);
            }
            catch (TimeoutException) when (_frames != before && _frames < last) { }
        }
    }

    private void Run()
    {
        string? trouble = null;
        // Joined before the slow start, so the others wait for this program's first frame instead
        // of running ahead.
        _clock.Join();
        try
        {
            using var app = TestApp.Start(Bench.WithTools(_options.ForApp()));
            HostApp.Start(_options.Host);
            App.Log.Written.Where(static entry => entry.Level == LogLevel.Error).Subscribe(entry => _errorLogged(entry.ToString()));
            _begun.SetResult((App.Frame, new Journey(_options.Pictures ?? _options.Host.DataFolder)));
            // Not awaited, since this thread has to go on running frames. A fault ends the loop
            // and is rethrown below to become the trouble.
            var firstScene = App.Scene.LoadAsync(ProgramOptions.BootScene);
            while (!_hasQuit && !firstScene.IsFaulted)
            {
                app.Frames();
                _frames++;
                _clock.EndFrame();
            }
            if (firstScene.IsFaulted)
                firstScene.GetAwaiter().GetResult();
            // These errors were reported already. Those that are logged from here on are thrown.
            app.TakeErrors();
        }
        catch (Exception error) when (_hasQuit)
        {
            _errorLogged(error.ToString());
        }
        catch (Exception error)
        {
            trouble = error.ToString();
        }
        // By now the app is disposed. The others stop waiting for this program first, and only
        // then do its callers learn that it ended.
        _clock.Leave();
        FreedMemory.GiveBack();
        _ended.SetResult(trouble);
    }
}
