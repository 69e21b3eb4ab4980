namespace Tesmira.Features;

/// <summary>
/// Takes every error that is thrown to the user: one is shown at a time, in their order. Several calls often fail for one reason, and
/// who has read it once need not read it again.
/// </summary>
public sealed class AppErrorHandler
{
    private readonly Queue<ErrorHandleEntry> _entries = [];
    private readonly CommonErrorViewHelper _view;
    private readonly LoadingCover _loadingCover;
    private readonly EventTracker _tracker;
    private bool _isRunning;

    public AppErrorHandler(ErrorHandler errorHandler, CommonErrorViewHelper view, LoadingCover loadingCover, EventTracker tracker)
    {
        (_view, _loadingCover, _tracker) = (view, loadingCover, tracker);
        errorHandler.OnErrorHandleEntry.Subscribe(Enqueue);
        MyResources.SetEventTracker(tracker);
    }

    private void Enqueue(ErrorHandleEntry entry)
    {
        _tracker.LogError(entry.Error.Code, entry.Error.Message ?? "");
        _entries.Enqueue(entry);
        if (!_isRunning)
            RunAsync().Forget();
    }

    private async Task RunAsync()
    {
        _isRunning = true;
        // A cover would lie over the dialogs.
        _loadingCover.Suspend();
        try
        {
            while (_entries.TryDequeue(out var entry))
            {
                var result = await HandleAsync(entry);
                while (_entries.TryPeek(out var next) && (result == ErrorHandleResult.FatalError || SaysTheSame(next.Error, entry.Error)))
                    _entries.Dequeue().Resolve(result);
            }
        }
        finally
        {
            _isRunning = false;
            _loadingCover.Resume();
        }
    }

    private static bool SaysTheSame(PumloError one, PumloError other) => (one.Code, one.Message) == (other.Code, other.Message);

    /// <summary>Whatever happens, whoever waits for the entry learns of its end.</summary>
    private async Task<ErrorHandleResult> HandleAsync(ErrorHandleEntry entry)
    {
        var result = ErrorHandleResult.Cancel;
        using var end = new CancellationTokenSource();
        try
        {
            var reading = _view.HandleCommonErrorAsync(entry.Error, end.Token);
            // Who threw the error may see it mended first: then there is nothing left to read.
            await Task.WhenAny(reading, entry.WaitAsync(end.Token));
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
        entry.Resolve(result);
        return result;
    }
}
