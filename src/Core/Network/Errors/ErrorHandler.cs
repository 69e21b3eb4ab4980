namespace Tesmira.Core;

/// <summary>How the handling of an error ended.</summary>
public enum ErrorHandleResult
{
    /// <summary>The user has been told, and the program can go on.</summary>
    CanRecover,

    /// <summary>The program is on its way to another screen or its end.</summary>
    FatalError,

    /// <summary>The user wasn't told: nobody handles errors, the view is closed, or the message was removed.</summary>
    Cancel,
}

/// <summary>An error and the promise of its outcome. Its handler must resolve it once; anybody may wait for it.</summary>
public readonly struct ErrorHandleEntry(PumloError error)
{
    private readonly TaskCompletionSource<ErrorHandleResult> _promise = new();

    public PumloError Error { get; } = error;

    public bool IsResolved => _promise.Task.IsCompleted;

    public void Resolve(ErrorHandleResult result) => _promise.TrySetResult(result);

    public Task<ErrorHandleResult> WaitAsync(CancellationToken cancellationToken) => _promise.Task.WaitAsync(cancellationToken);
}

public interface IErrorHandler
{
    /// <summary>Passes the error to the subscribers that show errors. Wait for the entry to learn the outcome.</summary>
    ErrorHandleEntry ThrowError(PumloError error);

    /// <summary>The same without showing the error. What it forces, such as an update, still happens.</summary>
    void LogError(PumloError error);
}

/// <summary>The central place for errors that aren't handled where they occur.</summary>
public sealed partial class ErrorHandler : IErrorHandler
{
    private readonly Subject<ErrorHandleEntry> _entries = new();
    private int _handlers;

    /// <summary>Whoever subscribes here must resolve the entries.</summary>
    public Observable<ErrorHandleEntry> OnErrorHandleEntry => _entries.Do(onSubscribe: () => _handlers++, onDispose: () => _handlers--);

    /// <summary>For subscribers that wait for an entry's outcome but don't resolve it.</summary>
    public Observable<ErrorHandleEntry> OnEntry => _entries;

    /// <summary>For subscribers that don't need the outcome.</summary>
    public Observable<PumloError> OnError => _entries.Select(static entry => entry.Error);

    public ErrorHandleEntry ThrowError(PumloError error)
    {
        var entry = new ErrorHandleEntry(error);
        if (_handlers == 0)
            entry.Resolve(ErrorHandleResult.Cancel);
        _entries.OnNext(entry);
        return entry;
    }

    /// <summary>Passes on the error of a failed call. For a successful one, the entry is resolved at once.</summary>
    public ErrorHandleEntry ThrowError(APIResponse response)
    {
        if (!response.Ok)
            return ThrowError(response.Error);
        var entry = new ErrorHandleEntry(response.Error);
        entry.Resolve(ErrorHandleResult.CanRecover);
        return entry;
    }

    /// <summary>Whether the call has succeeded. If not, the user is told why.</summary>
    public bool Accepts(APIResponse response)
    {
        ThrowError(response);
        return response.Ok;
    }

    /// <summary>The same for a caller that goes on only after the user has closed the message.</summary>
    public async Task<bool> AcceptsAsync(APIResponse response, CancellationToken cancellationToken)
    {
        await ThrowError(response).WaitAsync(cancellationToken);
        return response.Ok;
    }

    public void LogError(PumloError error) => ThrowError(error with { ShowType = ShowType.LogOnly });

    /// <summary>Logs the error of a failed call.</summary>
    public void LogError(APIResponse response)
    {
        if (!response.Ok)
            LogError(response.Error);
    }

    public void ThrowClientError(uint code, string message = "", string debugLog = "", ShowType showType = ShowType.Code) =>
        ThrowError(MakePumloError(code, message, debugLog, showType));
}
