namespace Tesmira.DevTools;

/// <summary>Marks the menu as busy, until a moment after it is disposed.</summary>
public readonly struct ConnectionAutoScope : IDisposable
{
    public const int DefaultDelayMs = 500;

    private readonly DebugView _debugView;
    private readonly int _delayMs;

    public ConnectionAutoScope(DebugView debugView, int delayMs)
    {
        _debugView = debugView;
        _delayMs = delayMs;
        debugView.IsConnectingServer = true;
    }

    public void Dispose() => ReleaseAsync(_debugView, _delayMs).Forget();

    private static async Task ReleaseAsync(DebugView debugView, int delayMs)
    {
        await App.Frame.Delay(delayMs / 1000f, debugView.TokenOnDestroy);
        debugView.IsConnectingServer = false;
    }
}
