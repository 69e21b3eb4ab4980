namespace Tesmira.Features;

/// <summary>
/// Takes every error that is thrown to the user and shows one at a time, in their order. Calls that fail together for the same reason get one
/// notice and one answer. While the view is closed nobody reads any.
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
            appLifecycleService.OnClosing.Subscribe(_ => LeaveWithView())
        );
        MyResources.SetEventTracker(tracker);
    }

    /// <summary>Takes away what is shown and what waits; all who threw those errors hear <see cref="ErrorHandleResult.Cancel"/>.</summary>
    public void Reset()
    {
        var (waiting, shown) = TakeAll();
        Resolve(waiting, ErrorHandleResult.Cancel);
        shown.Cancel();
    }

    /// <summary>The dialogs go next. Their end must not bring up what still waits, nor let anybody go on in a program that has ended.</summary>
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
                    Resolve(TakeAlike(entry.Error), result);
            }
        }
        finally
        {
            _isRunning = false;
        }
    }

    /// <summary>
    /// Nothing may come up over the host's screens. Those who threw the errors hear of it when their windows have gone: they might
    /// close the view once more.
    /// </summary>
    private void LeaveWithView()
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

    /// <summary>Those who hear of it may throw new errors at once; these stay in the queue.</summary>
    private ErrorHandleEntry[] TakeWaiting()
    {
        var waiting = _entries.ToArray();
        _entries.Clear();
        return waiting;
    }

    /// <summary>Takes out those that would show the user the same once more.</summary>
    private ErrorHandleEntry[] TakeAlike(PumloError read)
    {
        var alike = _entries.ToLookup(entry => IsAlike(entry.Error, read));
        _entries.Clear();
        foreach (var other in alike[false])
            _entries.Enqueue(other);
        return [.. alike[true]];
    }

    private static bool IsAlike(PumloError one, PumloError other) =>
        one.Code == other.Code && one.Message == other.Message && one.ShowType == other.ShowType && one.ActionType == other.ActionType;

    private static void Resolve(ErrorHandleEntry[] entries, ErrorHandleResult result)
    {
        foreach (var entry in entries)
            entry.Resolve(result);
    }

    /// <summary>Whatever happens, whoever waits for the entry learns of its end.</summary>
    private async Task<ErrorHandleResult> HandleAsync(ErrorHandleEntry entry)
    {
        var result = ErrorHandleResult.Cancel;

        var end = CancellationTokenSource.CreateLinkedTokenSource(_cts.Token);
        try
        {
            var reading = _view.HandleCommonErrorAsync(entry.Error, end.Token);
            // Who threw the error may see it mended first: then there is nothing left to read.
            if (await Task.WhenAny(reading, entry.WaitAsync(CancellationToken.None)) != reading)
                end.Cancel();
            result = await reading;
        }
        catch (OperationCanceledException)
        {
            // Somebody took the dialog away.
        }
        catch (Exception error)
        {
            App.Log.Error(error);
        }
        // The notice of a fatal error outlives this call, and still ends with a reset.
        if (result != ErrorHandleResult.FatalError)
            end.Dispose();
        if (!_isDisposed)
            entry.Resolve(result);
        return result;
    }
}
