namespace Tesmira.DevTools;

/// <summary>What the menu's tools share, so that only one of them talks to a server at a time.</summary>
public interface IDebugView
{
    bool IsConnectingServer { get; set; }
    CancellationToken TokenOnDestroy { get; }

    ConnectionAutoScope ConnectScope(int delayMs = ConnectionAutoScope.DefaultDelayMs) => new(this, delayMs);
}

/// <summary>Marks the menu as busy, until a moment after it is disposed.</summary>
public readonly struct ConnectionAutoScope : IDisposable
{
    public const int DefaultDelayMs = 500;

    private readonly IDebugView _debugView;
    private readonly int _delayMs;

    public ConnectionAutoScope(IDebugView debugView, int delayMs)
    {
        _debugView = debugView;
        _delayMs = delayMs;
        debugView.IsConnectingServer = true;
    }

    public void Dispose() => ReleaseAsync(_debugView, _delayMs).Forget();

    private static async Task ReleaseAsync(IDebugView debugView, int delayMs)
    {
        await App.Frame.Delay(delayMs / 1000f, debugView.TokenOnDestroy);
        debugView.IsConnectingServer = false;
    }
}
