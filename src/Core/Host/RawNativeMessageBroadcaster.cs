/*
 * Separates sending the host's messages from listening to them. RawNativeMessageReceiver owns a
 * broadcaster and pushes each text into the subject of its entry point, while listeners reach the
 * same subjects through the interface as observables, which offer no OnNext. Until StartPublishing
 * is called the receiver queues the texts, so listeners have to subscribe before that call to get
 * them.
 */
namespace Tesmira.Core;

/// <summary>The host's messages, one stream for each of its entry points. Late subscribers get only later messages.</summary>
public interface IRawNativeMessageBroadcaster
{
    /// <summary>Delivers the messages that were queued until now; the router calls it when all listeners have subscribed.</summary>
    void StartPublishing();

    Observable<string> OnSendContextFromNative { get; }
    Observable<string> OnPermissionResult { get; }
    Observable<string> OnConnectionSuccessRtmp { get; }
    Observable<string> OnConnectionFailedRtmp { get; }
    Observable<string> OnDisconnectRtmp { get; }
    Observable<string> OnLiveGameWebViewEnter { get; }
    Observable<string> OnLiveGameWebViewExit { get; }
    Observable<string> OnLiveGameWebViewNotSupported { get; }
}

internal sealed class RawNativeMessageBroadcaster(RawNativeMessageReceiver parent) : IRawNativeMessageBroadcaster
{
    /// <summary>
    /// The fields are public so that the receiver can hand a subject to its Deliver method, which
    /// emits at once or queues the text together with that subject.
    /// </summary>
    public readonly Subject<string> SendContextFromNative = new();
    public readonly Subject<string> PermissionResult = new();
    public readonly Subject<string> ConnectionSuccessRtmp = new();
    public readonly Subject<string> ConnectionFailedRtmp = new();
    public readonly Subject<string> DisconnectRtmp = new();
    public readonly Subject<string> LiveGameWebViewEnter = new();
    public readonly Subject<string> LiveGameWebViewExit = new();
    public readonly Subject<string> LiveGameWebViewNotSupported = new();

    public Observable<string> OnSendContextFromNative => SendContextFromNative;
    public Observable<string> OnPermissionResult => PermissionResult;
    public Observable<string> OnConnectionSuccessRtmp => ConnectionSuccessRtmp;
    public Observable<string> OnConnectionFailedRtmp => ConnectionFailedRtmp;
    public Observable<string> OnDisconnectRtmp => DisconnectRtmp;
    public Observable<string> OnLiveGameWebViewEnter => LiveGameWebViewEnter;
    public Observable<string> OnLiveGameWebViewExit => LiveGameWebViewExit;
    public Observable<string> OnLiveGameWebViewNotSupported => LiveGameWebViewNotSupported;

    /// <summary>
    /// The queue belongs to the receiver. A second call does nothing, because the receiver has
    /// dropped its queue by then.
    /// </summary>
    public void StartPublishing() => parent.StartPublishing();
}
