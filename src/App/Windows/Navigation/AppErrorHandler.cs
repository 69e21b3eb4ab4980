namespace Tesmira.Features;

/// <summary>
/// Shows thrown errors to the user, one at a time and in their order. Calls that fail together for the same reason share one dialog and its result.
/// While the view is closed, no errors are shown.
/// </summary>
public sealed class AppErrorHandler : IDisposable
{
    private readonly Queue<ErrorHandleEntry> _entries = [];
    private readonly CommonErrorViewHelper _view;
    private readonly EventTracker _tracker;
    private readonly IDisposable _subscriptions;
    private CancellationTokenSource _cts = new();
    private bool _isRunning;
    private bool _isDisposed;

    public AppErrorHandler(ErrorHandler errorHandler, CommonErrorViewHelper view, EventTracker tracker, AppLifecycleService appLifecycleService)
    {
        _view = view;
        _tracker = tracker;
        _subscriptions = Disposable.Combine(
            errorHandler.OnErrorHandleEntry.Subscribe(Enqueue),
            appLifecycleService.OnClosing.Subscribe(_ => DropAllOnClosing())
        );
        MyResources.SetEventTracker(tracker);
    }

    /// <summary>Closes the shown error and drops the waiting ones. All of them are resolved with <see cref="ErrorHandleResult.Cancel"/>.</summary>
    public void Reset()
    {
        var (waiting, shown) = TakeAll();
        Resolve(waiting, ErrorHandleResult.Cancel);
        shown.Cancel();
    }

    /// <summary>The dialogs are destroyed next. That must neither show a waiting error nor let callers continue in an ended program.</summary>
    public void Dispose()
    {
        _isDisposed = true;
        _subscriptions.Dispose();
        _entries.Clear();
    }

    private void Enqueue(ErrorHandleEntry entry)
    {
        _tracker.LogError(entry.Error.Code, entry.Error.Message ?? "");
        if (RootNavigator.GetRouter().IsCloseState)
        {
            entry.Resolve(ErrorHandleResult.Cancel);
            return;
        }
        _entries.Enqueue(entry);
        if (!_isRunning)
            RunAsync().Forget();
    }

    private async Task RunAsync()
    {
        _isRunning = true;
        try
        {
            while (_entries.TryDequeue(out var entry))
            {
                if (entry.IsResolved)
                    continue;
                var result = await HandleAsync(entry);
                if (result == ErrorHandleResult.FatalError)
                    Resolve(TakeWaiting(), result);
                else if (result == ErrorHandleResult.CanRecover)
                    Resolve(TakeDuplicates(entry.Error), result);
            }
        }
        finally
        {
            _isRunning = false;
        }
    }

    /// <summary>
    /// Drops all errors, because none may appear over the host's screens. They are resolved a frame later, when the windows that threw them have
    /// gone: those could otherwise close the view again.
    /// </summary>
    private void DropAllOnClosing()
    {
        var (waiting, shown) = TakeAll();
        App.Frame.Post(() =>
        {
            Resolve(waiting, ErrorHandleResult.FatalError);
            shown.Cancel();
        });
    }

    private (ErrorHandleEntry[] Waiting, CancellationTokenSource Shown) TakeAll()
    {
        var shown = _cts;
        _cts = new CancellationTokenSource();
        return (TakeWaiting(), shown);
    }

    /// <summary>Empties the queue before its errors are resolved: their callers may throw new ones at once, which must stay in it.</summary>
    private ErrorHandleEntry[] TakeWaiting()
    {
        var waiting = _entries.ToArray();
        _entries.Clear();
        return waiting;
    }

    /// <summary>Removes the errors that would show the user the same message again.</summary>
    private ErrorHandleEntry[] TakeDuplicates(PumloError shownError)
    {
        var alike = _entries.ToLookup(entry => IsDuplicate(entry.Error, shownError));
        _entries.Clear();
        foreach (var other in alike[false])
            _entries.Enqueue(other);
        return [.. alike[true]];
    }

    private static bool IsDuplicate(PumloError one, PumloError other) =>
        one.Code == other.Code && one.Message == other.Message && one.ShowType == other.ShowType && one.ActionType == other.ActionType;

    private static void Resolve(ErrorHandleEntry[] entries, ErrorHandleResult result)
    {
        foreach (var entry in entries)
            entry.Resolve(result);
    }

    /// <summary>Shows the error, and resolves its entry however that ends.</summary>
    private async Task<ErrorHandleResult> HandleAsync(ErrorHandleEntry entry)
    {
        var result = ErrorHandleResult.Cancel;

        var end = CancellationTokenSource.CreateLinkedTokenSource(_cts.Token);
        try
        {
            var dialog = _view.HandleCommonErrorAsync(entry.Error, end.Token);
            // The caller may resolve the entry first, because the cause is gone. Then the dialog closes.
            if (await Task.WhenAny(dialog, entry.WaitAsync(CancellationToken.None)) != dialog)
                end.Cancel();
            result = await dialog;
        }
        catch (OperationCanceledException)
        {
            // The dialog was cancelled.
        }
        catch (Exception error)
        {
            App.Log.Error(error);
        }
        // Kept for a fatal error: its dialog outlives this call, and a reset must still be able to cancel it.
        if (result != ErrorHandleResult.FatalError)
            end.Dispose();
        if (!_isDisposed)
            entry.Resolve(result);
        return result;
    }
}
