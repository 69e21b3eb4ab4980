namespace Engine;

/// <summary>Messages for developers, and the errors that no caller catches: of components, stream subscribers and tasks that nobody awaits.</summary>
public sealed class Log
{
    private readonly AppHost _host;
    private readonly Subject<LogEntry> _written = new();
    private readonly Dictionary<string, int> _lastFrames = [];

    internal Log(AppHost host) => _host = host;

    /// <summary>Every entry at the moment when it is written; those of other threads at the next Begin stage.</summary>
    public Observable<LogEntry> Written => _written;

    /// <summary>Where entries are also printed; tests print none.</summary>
    internal TextWriter Output { get; set; } = Console.Error;

    public void Info(string message, EngineObject? about = null) => Write(new LogEntry(LogLevel.Info, message, null, about));

    public void Warning(string message, EngineObject? about = null) => Write(new LogEntry(LogLevel.Warning, message, null, about));

    public void Error(string message, EngineObject? about = null) => Write(new LogEntry(LogLevel.Error, message, null, about));

    /// <summary>Writes the error with its trace. Cancellation is silent.</summary>
    public void Error(Exception error, EngineObject? about = null)
    {
        if (error is not OperationCanceledException)
            Write(new LogEntry(LogLevel.Error, error.Message, error, about));
    }

    /// <summary>Writes an error of code that runs every frame. While the same error repeats in each frame, it is written only once.</summary>
    internal void StepError(Exception error, EngineObject? about = null) =>
        _host.Frame.RunOrPost(() =>
        {
            var key = $"{error.Message}\n{error.StackTrace}";
            var frame = _host.Time.FrameCount;
            if (!_lastFrames.TryGetValue(key, out var last) || last < frame - 1)
                Error(error, about);
            // Errors whose texts always differ must not fill the memory.
            if (_lastFrames.Count > 100)
                _lastFrames.Clear();
            _lastFrames[key] = frame;
        });

    /// <summary>Writes an error that reaches no caller to the log of the current app.</summary>
    internal static void Report(Exception error)
    {
        if (AppHost.Running is { } host)
            host.Log.StepError(error);
        else
            Console.Error.WriteLine(error);
    }

    private void Write(LogEntry entry) =>
        _host.Frame.RunOrPost(() =>
        {
            Output.WriteLine(entry);
            _written.OnNext(entry);
        });
}

public readonly record struct LogEntry(LogLevel Level, string Message, Exception? Error, EngineObject? About)
{
    /// <summary>One line; an error is followed by its trace.</summary>
    public override string ToString()
    {
        var about = About == null ? "" : $" ({About.Name})";
        return Error == null ? $"{Level}: {Message}{about}" : $"{Level}: {Message}{about}\n{Error}";
    }
}

public enum LogLevel
{
    Info,
    Warning,
    Error,
}
