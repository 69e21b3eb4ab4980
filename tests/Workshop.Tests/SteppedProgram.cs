using System.Collections.Concurrent;

namespace Tesmira.Workshop;

/// <summary>
/// A user's program in this process, on a thread of its own. It has no window, its clock runs as fast as the processor lets it, and it
/// stands still while it has nothing to do.
/// </summary>
internal sealed class SteppedProgram : IDrivenProgram
{
    /// <summary>In seconds of its own clock. Steps give up by themselves; this ends what hangs.</summary>
    private const float Patience = 300;

    private readonly ProgramOptions _options;
    private readonly Action<string> _errorLogged;
    private readonly BlockingCollection<(Func<Task<string?>> Act, TaskCompletionSource<string?> Failure)> _work = [];
    private readonly Thread _thread;
    private Journey _journey = null!;

    public SteppedProgram(IReadOnlyList<string> arguments, Action<string> errorLogged)
    {
        _options = ProgramOptions.Read(arguments);
        _errorLogged = errorLogged;
        _thread = new Thread(Run) { IsBackground = true };
        _thread.Start();
    }

    public Task<string?> TryAsync(string step) => DoAsync(() => _journey.TryAsync(step));

    /// <summary>Runs frames until this ends, which may give a failure.</summary>
    public Task<string?> DoAsync(Func<Task<string?>> act)
    {
        var failure = new TaskCompletionSource<string?>(TaskCreationOptions.RunContinuationsAsynchronously);
        _work.Add((act, failure));
        return failure.Task;
    }

    public async Task<string?> QuitAsync()
    {
        var failure = await DoAsync(static async () =>
        {
            await HostApp.SaveRoomAsync();
            return null;
        });
        Dispose();
        return failure;
    }

    public Task<string?> QuitByAsync(string step) => throw new NotSupportedException("Only a process ends by itself.");

    public void Dispose()
    {
        _work.CompleteAdding();
        _thread.Join();
    }

    private void Run()
    {
        var app = TestApp.Start(Bench.WithTools(_options.ForApp()));
        HostApp.Start(_options.Host);
        _journey = new Journey(_options.Pictures ?? _options.Host.DataFolder);
        var trouble = Try(app, () => App.Scene.LoadAsync(ProgramOptions.BootScene));
        foreach (var (act, failure) in _work.GetConsumingEnumerable())
        {
            string? why = null;
            trouble ??= Try(app, async () => why = await act());
            foreach (var error in app.TakeErrors())
                _errorLogged(error);
            failure.SetResult(trouble ?? why);
        }
        try
        {
            app.Dispose();
        }
        catch (Exception error)
        {
            _errorLogged(error.Message);
        }
    }

    /// <summary>Gives why it failed, or null.</summary>
    private static string? Try(TestApp app, Func<Task> act)
    {
        try
        {
            app.Finish(act(), Patience);
            return null;
        }
        catch (Exception error)
        {
            return error.ToString();
        }
    }
}
