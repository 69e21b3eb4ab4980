namespace Tesmira.Core;

/// <summary>Tells features that the view is closing, so that they end their work. The view can be opened again afterwards.</summary>
public sealed class AppLifecycleService
{
    private readonly Subject<Unit> _onClosing = new();
    private CancellationTokenSource? _onClosingCts;

    public Observable<Unit> OnClosing => _onClosing;

    /// <summary>Returns a token that is cancelled when the view next closes.</summary>
    public CancellationToken GetCancellationTokenOnClosing()
    {
        _onClosingCts ??= new CancellationTokenSource();
        return _onClosingCts.Token;
    }

    /// <summary>Notifies the features. Their exceptions are only logged.</summary>
    public void Close()
    {
        try
        {
            _onClosing.OnNext(Unit.Default);
            CancellationTokenSourceHelper.SafeRelease(ref _onClosingCts);
        }
        catch (Exception error)
        {
            App.Log.Error(error);
        }
    }
}
