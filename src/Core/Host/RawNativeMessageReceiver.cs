namespace Tesmira.Core;

/// <summary>
/// Receives the host app's messages: the host calls these methods by name, each with one text. Until the router starts,
/// messages are queued here, so that none is lost before its listeners are there.
/// </summary>
public sealed class RawNativeMessageReceiver : Component
{
    private static readonly AppLocal<ReceiverHolder> Current = new(() => new ReceiverHolder());
    private readonly RawNativeMessageBroadcaster _broadcaster;

    /// <summary>Null once publishing has begun.</summary>
    private Queue<(Subject<string> Stream, string Message)>? _queue = [];

    public RawNativeMessageReceiver() => _broadcaster = new RawNativeMessageBroadcaster(this);

    /// <summary>The one receiver of this app, or null.</summary>
    public static RawNativeMessageReceiver? Instance => Current.Value.Receiver == null ? null : Current.Value.Receiver;

    public IRawNativeMessageBroadcaster Broadcaster => _broadcaster;

    protected override void OnCreate()
    {
        if (Instance != null)
        {
            Owner.Destroy();
            return;
        }
        Current.Value.Receiver = this;
        Owner.KeepOnSceneChange();
    }

    /// <summary>A native event as JSON text.</summary>
    public void SendEventFromNativeContext(string inputString) => Deliver(_broadcaster.SendContextFromNative, inputString);

    /// <summary>A permission's name, a space, and "1" when it was granted.</summary>
    public void OnPermissionResult(string result) => Deliver(_broadcaster.PermissionResult, result);

    public void OnConnectionSuccessRtmp(string value) => Deliver(_broadcaster.ConnectionSuccessRtmp, value);

    public void OnConnectionFailedRtmp(string value) => Deliver(_broadcaster.ConnectionFailedRtmp, value);

    public void OnDisconnectRtmp(string value) => Deliver(_broadcaster.DisconnectRtmp, value);

    public void OnLiveGameWebViewEnter(string value) => Deliver(_broadcaster.LiveGameWebViewEnter, value);

    public void OnLiveGameWebViewExit(string value) => Deliver(_broadcaster.LiveGameWebViewExit, value);

    public void OnLiveGameWebViewNotSupported(string value) => Deliver(_broadcaster.LiveGameWebViewNotSupported, value);

    /// <summary>Delivers the queued messages in their order. From now on, messages are delivered at once.</summary>
    internal void StartPublishing()
    {
        if (_queue is not { } waiting)
            return;
        _queue = null;
        foreach (var (stream, message) in waiting)
            stream.OnNext(message);
    }

    private void Deliver(Subject<string> stream, string message)
    {
        if (_queue is null)
            stream.OnNext(message);
        else
            _queue.Enqueue((stream, message));
    }

    private sealed class ReceiverHolder
    {
        public RawNativeMessageReceiver? Receiver;
    }
}
