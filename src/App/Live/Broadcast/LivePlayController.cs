using System.Globalization;

namespace Tesmira.Features;

/// <summary>Runs the user's live: begins it, keeps it on air, and ends it when the user, the server or an error says so.</summary>
public sealed partial class LivePlayController
{
    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly LiveStartFlow _liveStartFlow;

    [Inject]
    private readonly MediaRepository _mediaRepository;

    [Inject]
    private readonly ModerationService _moderationService;

    [Inject]
    private readonly SendStream _sendStream;

    [Inject]
    private readonly LiveClientRendering _liveClientRendering;

    [Inject]
    private readonly LoadingManager _loadingManager;

    [Inject]
    private readonly IAppPermission _appPermission;

    [Inject]
    private readonly INativePluginBroadcaster _nativePluginBroadcaster;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    /// <summary>A network that is soon back is no news; the user sees that the live waits.</summary>
    private const int FailuresWorthAWord = 3;

    private readonly ReactiveProperty<bool> _onAir = new();
    private readonly SerialDisposable _connection = new();
    private int _failures;
    private ErrorHandleEntry? _toldFailure;

    public ReadOnlyReactiveProperty<bool> OnAir => _onAir;

    private bool IsCutOff => _sarnetMotionSyncService.SarnetActive.CurrentValue && !_sarnetMotionSyncService.WebSocketConnected.CurrentValue;

    /// <summary>Ends when the live is on air, or when the user knows why it is not. Nothing begins without the microphone's permission.</summary>
    /// <param name="postData">Bad words of its title are masked here.</param>
    /// <param name="liveFrom">Where in the program the user began it, as "avatar_home".</param>
    /// <param name="cancellationToken">Ends the wait; what the server has begun by then goes on there.</param>
    public async Task StartLiveAsync(MediaCreatePost postData, string liveFrom, CancellationToken cancellationToken)
    {
        if (!await CheckRecordAudioPermissionAsync(cancellationToken))
            return;
        var masked = postData with { Title = _moderationService.ReplaceNGWordImmediate(postData.Title) };
        _loadingManager.SetLoading(true);
        try
        {
            var started = await _liveStartFlow.StartLiveAsync(masked, liveFrom, cancellationToken);
            if (!started.Ok)
            {
                _errorHandler.ThrowError(started.Error);
                return;
            }
            ChangeToOnAirState(started.Result);
            var mediaId = started.Result.MediaId.ToString(CultureInfo.InvariantCulture);
            _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeMediaCreatedEvent(mediaId, autoTweet: false));
        }
        finally
        {
            _loadingManager.SetLoading(IsCutOff);
        }
    }

    /// <summary>Whether the microphone may be used; asks the user if nobody has.</summary>
    public async Task<bool> CheckRecordAudioPermissionAsync(CancellationToken cancellationToken)
    {
        if (_appPermission.HasRecordAudioPermission())
            return true;
        var answer = _nativePluginBroadcaster.RecordAudioPermission.FirstAsync(cancellationToken);
        _appPermission.RequestRecordAudioPermission();
        return await answer;
    }

    /// <summary>Puts a live on air that the server has begun, now or in an earlier run of the program.</summary>
    public void ChangeToOnAirState(Media media)
    {
        _liveService.SetMediaForLiveStart(media);
        _sendStream.MicMuteEnabled(false);
        StartPolling(media.MediaId);
        _liveClientRendering.Start(media);
        WaitWhileCutOff();
        _onAir.Value = true;
    }

    /// <summary>Ends the live without anybody waiting for it.</summary>
    public void StopLive(Action? endCallback = null) => StopLiveAndThenAsync(endCallback).Forget();

    /// <summary>Ends the live. When the server cannot be reached, the user hears of it and the live goes on.</summary>
    public async Task<StopLiveResult> StopLiveAsync(CancellationToken cancellationToken)
    {
        if (_liveClientRenderingViewer.Active)
        {
            ChangeToViewerStopState();
            return default;
        }
        var mediaId = _liveService.MediaId.Value;
        _liveService.StopMediaPolling();
        var finished = await _mediaRepository.FinishMediaAsync(mediaId, cancellationToken);
        if (finished.Ok || EndsLive(finished.Error))
        {
            ChangeToLiveStopState();
            return finished.Ok ? new StopLiveResult(true, mediaId, finished.Result.ResultPoseId) : default;
        }
        _errorHandler.ThrowError(finished.Error);
        StartPolling(mediaId);
        _failures = FailuresWorthAWord;
        return default;
    }

    public void OpenLiveResultsView(int mediaId, bool fromDirectLiveList, Texture? texture) =>
        _sendStream.OpenLiveResultsView(mediaId, fromDirectLiveList, texture);

    private async Task StopLiveAndThenAsync(Action? endCallback)
    {
        await StopLiveAsync(CancellationToken.None);
        endCallback?.Invoke();
    }

    private void ChangeToLiveStopState()
    {
        _connection.Disposable = null;
        _liveService.SetMediaForLiveStart(null);
        _liveClientRendering.StopClientRenderingStreamer();
        _onAir.Value = false;
    }

    /// <summary>
    /// As long as no motion can travel, the window of the live waits. Whoever is connected counts as a viewer, and a connection that was
    /// lost may mean that the live is over: both are asked for at once.
    /// </summary>
    private void WaitWhileCutOff()
    {
        var connected = _sarnetMotionSyncService.WebSocketConnected;
        _connection.Disposable = Disposable.Combine(
            connected.Subscribe(_ => _loadingManager.SetLoading(IsCutOff)),
            connected.Skip(1).Subscribe(_ => _liveService.AskForStatus())
        );
    }

    private void StartPolling(int mediaId)
    {
        _failures = 0;
        _liveService.StartMediaPolling(mediaId, UpdateMediaData, HandlePollingError);
    }

    /// <summary>Whether this is what the live is now. An answer that was overtaken by a newer one is not.</summary>
    private bool UpdateMediaData(Media media)
    {
        if (media.WatchCount < _liveService.ViewCount.Value || media.Likes < _liveService.LikeCount.Value || media.Title == "")
            return false;
        _failures = 0;
        _toldFailure?.Resolve(ErrorHandleResult.CanRecover);
        _liveService.ViewCount.Value = media.WatchCount;
        _liveService.LikeCount.Value = media.Likes;
        _liveService.Title.Value = media.Title;
        if (media.CloseTime >= DateTimeOffset.UtcNow)
            return true;
        StopLive(TellOfLostConnection);
        return false;
    }

    private void TellOfLostConnection() =>
        _errorHandler.ThrowClientError(
            ClientErrorCode.LiveOverEndTime,
            Localizer.GetString(Label.LiveNetworkDisconnectError),
            showType: ShowType.Message
        );

    /// <summary>A network that stays away fails every question, but the user hears of it once.</summary>
    private void HandlePollingError(PumloError error)
    {
        if (EndsLive(error))
        {
            _deviceUtil.ShowToast(Localizer.GetString(Label.LiveWatchEnded), ToastStyle.blue);
            StopLive();
        }
        else if (++_failures == FailuresWorthAWord)
            _toldFailure = _errorHandler.ThrowError(error);
    }

    /// <summary>Whether after this error there is no live any more.</summary>
    private static bool EndsLive(PumloError error) =>
        error.Code is ServerErrorCode.MediaIdEmpty or ServerErrorCode.MediaNotOpen or ServerErrorCode.NoSessionData
        || error.ActionType == ActionType.Maintenance;
}

/// <summary>How a live ended.</summary>
/// <param name="ShouldOpenLiveResults">Whether the server has ended it, so that there are results.</param>
/// <param name="MediaId">The live; 0 without results.</param>
/// <param name="ResultPoseId">How the avatar stands on the picture of the results.</param>
public readonly record struct StopLiveResult(bool ShouldOpenLiveResults, int MediaId, int ResultPoseId);
