namespace Engine;

/// <summary>Messages for developers, and the one place where errors end that nobody awaited.</summary>
public sealed class Log
{
    /// <summary>Every entry at the moment when it is written.</summary>
    public Observable<LogEntry> Written => throw null!;

    public void Info(string message, EngineObject? about = null) => throw null!;

    public void Warning(string message, EngineObject? about = null) => throw null!;

    public void Error(string message, EngineObject? about = null) => throw null!;

    /// <summary>Writes the error with its trace. Cancellation is silent.</summary>
    public void Error(Exception error, EngineObject? about = null) => throw null!;
}

public readonly record struct LogEntry(LogLevel Level, string Message, Exception? Error, EngineObject? About);

public enum LogLevel
{
    Info,
    Warning,
    Error,
}
