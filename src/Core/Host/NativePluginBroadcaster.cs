namespace Tesmira.Core;

/// <summary>Reads the host's raw messages. A permission result is a name, a space, and "1" when it was granted.</summary>
public sealed class NativePluginBroadcaster : IDisposable
{
    private readonly Subject<bool> _liveGameWebView = new();
    private readonly IDisposable _subscriptions;

    public NativePluginBroadcaster(IRawNativeMessageBroadcaster broadcaster, ErrorHandler errorHandler)
    {
        CameraPermission = Permission("camera");
        RecordAudioPermission = Permission("recordAudio");
        _subscriptions = Disposable.Combine(
            broadcaster.OnConnectionSuccessRtmp.Subscribe(_ => Connected = true),
            broadcaster.OnConnectionFailedRtmp.Merge(broadcaster.OnDisconnectRtmp).Subscribe(_ => Connected = false),
            broadcaster.OnLiveGameWebViewEnter.Subscribe(_ => _liveGameWebView.OnNext(true)),
            broadcaster.OnLiveGameWebViewExit.Subscribe(_ => _liveGameWebView.OnNext(false)),
            broadcaster.OnLiveGameWebViewNotSupported.Subscribe(_ =>
            {
                var message = Localizer.GetString(Label.LiveGameAndroidVerError);
                errorHandler.ThrowClientError(ClientErrorCode.LiveGameNotSupportedError, message, "", ShowType.Message);
                _liveGameWebView.OnNext(false);
            })
        );

        Observable<bool> Permission(string name) =>
            broadcaster
                .OnPermissionResult.Select(static result => result.Split(' '))
                .Where(words => words.Length > 1 && words[0] == name)
                .Select(static words => words[1] == "1");
    }

    /// <summary>Emits whether the camera may be used.</summary>
    public Observable<bool> CameraPermission { get; }

    /// <summary>Emits whether the microphone may be used.</summary>
    public Observable<bool> RecordAudioPermission { get; }

    /// <summary>Emits true when the host's web view of a live game opens, false when it closes or cannot open.</summary>
    public Observable<bool> LiveGameWebView => _liveGameWebView;

    /// <summary>Whether the host's RTMP connection is up, as last reported.</summary>
    public bool Connected { get; set; }

    public void Dispose() => _subscriptions.Dispose();
}
