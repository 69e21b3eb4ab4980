namespace Tesmira.Features;

/// <summary>The live that is on air here: keeps it going, follows its status, and ends it when the user, the server or an error says so.</summary>
public sealed class LiveSession(
    LiveService liveService,
    MediaRepository mediaRepository,
    LikeGift likeGift,
    LiveCollab liveCollab,
    LiveClientRendering liveClientRendering,
    LiveClientRenderingViewer liveClientRenderingViewer,
    SarnetMotionSyncService stream,
    SendStream sendStream,
    MultiGameService multiGameService,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    AppDataHolder appDataHolder,
    Preference preference,
    IDeviceUtil deviceUtil,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    private const float MinKeyFrameRate = 0.5f;

    /// <summary>If the request to end the live gets no response for this long, it is sent again.</summary>
    private const float FinishTimeoutSeconds = 5;

    private readonly ReactiveProperty<bool> _onAir = new();
    private readonly CompositeDisposable _liveSubscriptions = [];
    private ErrorHandleEntry? _pollingError;

    /// <summary>The user was told that the live could not be ended.</summary>
    private bool _hasFailedToEnd;

    /// <summary>The session in which viewers and likes were counted. Servers that were restored from a backup count fewer, in a new one.</summary>
    private string _countedIn = "";

    public ReadOnlyReactiveProperty<bool> OnAir => _onAir;

    /// <summary>A PC live that is created and waits for its start.</summary>
    public ReactiveProperty<Media?> PCLiveMedia { get; } = new();

    /// <summary>Puts a live on air that the server has begun, now or in an earlier run of the program.</summary>
    public void ChangeToOnAirState(Media media)
    {
        if (media.StreamingServer.KeyFrameRate < MinKeyFrameRate)
            media = media with { StreamingServer = media.StreamingServer with { KeyFrameRate = StreamingServer.DefaultKeyFrameRate } };
        // Must come before the like count is published: the likes of a resumed live have been shown on stage already.
        likeGift.InitializeLastLikeGiftCount(media);
        liveService.SetMediaForLiveStart(media);
        WatchForTrouble();
        appDataHolder.State.MicMuted = false;
        // The host answers at once: without the user's permission the microphone stays off.
        sendStream.MicMuteEnabled(false);
        StartPolling(media.MediaId);
        liveCollab.Init(media);
        liveClientRendering.Start(media);
        liveService.IsUnavailableCollab.Value = false;
        InitMicBoost();
        _hasFailedToEnd = false;
        _onAir.Value = true;
    }

    /// <summary>Starts following a live that the user watches as a viewer.</summary>
    public void Watch(LiveStatus status)
    {
        liveClientRenderingViewer.StartLive(status);
        WatchForTrouble();
        liveService.StartMediaPolling(isViewer: true, status.Media.MediaId, UpdateMediaData, UpdateViewerStatus, errorCallback: null);
        UpdateMediaData(status.Media);
        liveService.IsModerator.Value = status.IsModerator;
        InitMicBoost();
        _onAir.Value = true;
        UpdatePlayingLiveGame(status.LiveGame);
    }

    /// <summary>Ends the live in the background.</summary>
    public void StopLive(Action? endCallback = null)
    {
        StopAsync().Forget();

        async Task StopAsync()
        {
            await StopLiveAsync(CancellationToken.None);
            endCallback?.Invoke();
        }
    }

    /// <summary>
    /// Ends the live. If the server can't be reached, the user sees an error and the live goes on. A second attempt then ends it here in any case,
    /// and the request to the server is repeated in the background until it is answered.
    /// </summary>
    public async Task<StopLiveResult> StopLiveAsync(CancellationToken cancellationToken)
    {
        liveService.WillStopLive.Value = true;
        try
        {
            liveService.StopMediaPolling();
            if (!liveClientRenderingViewer.Active)
                return await FinishAsync(liveService.MediaId.Value, cancellationToken);
            liveClientRenderingViewer.StopLive();
            GoOffAir();
            return default;
        }
        finally
        {
            liveService.WillStopLive.Value = false;
        }
    }

    private async Task<StopLiveResult> FinishAsync(int mediaId, CancellationToken cancellationToken)
    {
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeYouTubeViewCloseEvent());
        try
        {
            var finished = await Timeouts.AskAsync(
                cancel => mediaRepository.FinishMediaAsync(mediaId, cancel),
                FinishTimeoutSeconds,
                cancellationToken
            );
            // The servers may have ended the live and only their response was lost. A second request finds out.
            var isLost = !finished.Ok && finished.Error.Code == ClientErrorCode.NetworkError;
            if (isLost)
                finished = await mediaRepository.FinishMediaAsync(mediaId, cancellationToken);
            if (finished.Ok || LivePlayUtil.IsShouldStopLive(finished.Error))
                ChangeToLiveStopState();
            else if (_hasFailedToEnd)
                EndWithoutServer(mediaId, finished.Error);
            else
            {
                _hasFailedToEnd = true;
                errorHandler.ThrowError(finished.Error);
            }
            return finished.Ok || (isLost && finished.Error.Code == ServerErrorCode.MediaNotOpen)
                ? new StopLiveResult(true, mediaId, finished.Result?.ResultPoseId ?? 0)
                : default;
        }
        finally
        {
            if (liveService.IsOnAir)
                StartPolling(mediaId);
        }
    }

    private void EndWithoutServer(int mediaId, PumloError error)
    {
        errorHandler.LogError(error);
        mediaRepository.FinishUntilAnsweredAsync(mediaId).Forget();
        deviceUtil.ShowToast(Localizer.GetString(Label.LiveWatchEnded), ToastStyle.blue);
        ChangeToLiveStopState();
    }

    private void ChangeToLiveStopState()
    {
        // The game stops only once the server has ended the live: if that fails, both go on.
        multiGameService.StopMultiGame(forceQuit: false);
        liveService.StopMediaPolling();
        PCLiveMedia.Value = null;
        liveCollab.StopCollab();
        liveService.SetMediaForLiveStart(null);
        liveService.SetPlayingLiveGame(null);
        liveClientRendering.StopClientRenderingStreamer();
        GoOffAir();
    }

    private void GoOffAir()
    {
        _liveSubscriptions.Clear();
        _onAir.Value = false;
    }

    /// <summary>Ends the live if a gift can't be loaded, and shows the loading cover while the motion stream is disconnected.</summary>
    private void WatchForTrouble()
    {
        _liveSubscriptions.Clear();
        liveService
            .LoadFailedGiftId.Where(static giftId => giftId != 0)
            .Subscribe(giftId => StopLive(() => ShowError(ClientErrorCode.LiveGiftLoad, Label.GiftLoadError, $"errorGiftId={giftId}")))
            .AddTo(_liveSubscriptions);
        stream
            .WebSocketConnected.CombineLatest(stream.SarnetActive, static (isConnected, isActive) => isActive && !isConnected)
            .HoldWhile(loadingManager.Hold)
            .AddTo(_liveSubscriptions);
    }

    private void InitMicBoost()
    {
        var rate = liveService.IsClientRendering.Value ? Math.Max(preference.GetInt(PreferenceKey.LiveSettingMicBoost, 1), 1) : 1;
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeMicSetBoostRate(rate));
        nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeStreamSettingsMicBoost(rate, isInitial: true));
    }

    private void StartPolling(int mediaId) =>
        liveService.StartMediaPolling(isViewer: false, mediaId, UpdateMediaData, UpdateStatus, HandlePollingError);

    /// <summary>Returns whether the data is current. Data older than what is shown is ignored, except for the live's end time.</summary>
    private bool UpdateMediaData(Media media)
    {
        if (liveService.MediaId.Value < 1)
        {
            StopLive();
            return false;
        }
        if (stream.IsViewer && media.MediaId != ClientRenderingViewerLaunchOption.GetMediaId(appDataHolder.LaunchOption))
            return false;
        var isOlder = media.WatchCount < liveService.ViewCount.Value || media.Likes < liveService.LikeCount.Value;
        var isFresh = !string.IsNullOrEmpty(media.Title) && (!isOlder || appDataHolder.SessionId != _countedIn);
        if (isFresh)
        {
            _countedIn = appDataHolder.SessionId;
            liveService.ViewCount.Value = media.WatchCount;
            liveService.LikeCount.Value = media.Likes;
            liveService.Title.Value = media.Title;
            liveCollab.ChangeCollabStatus(media.Collab, checkRequest: true);
            liveService.CollabAcceptanceType.Value = media.CollabAcceptanceType;
            liveClientRenderingViewer.ChangeClientRenderingStatus(media);
        }
        if (media.GetCloseTime() >= DateTimeOffset.UtcNow)
            return isFresh;
        if (!stream.IsViewer)
            StopLive(() => ShowError(ClientErrorCode.LiveOverEndTime, Label.LiveNetworkDisconnectError));
        return false;
    }

    private void UpdateStatus(LiveStatus status)
    {
        _pollingError?.Resolve(ErrorHandleResult.CanRecover);
        liveService.IsAvailableLiveGame.OnNext(status.IsAvailableLiveGame);
        liveService.BroadcasterEvent.Value = status.BroadcasterEvent;
        liveService.BroadcasterEventResult.Value = status.BroadcasterEventResult;
        liveService.IsUnavailableCollab.Value = status.IsUnavailableCollab;
        liveService.IsAvailableAprilFool.Value = status.IsAvailableAprilFool;
        UpdatePlayingLiveGame(status.LiveGame);
        liveService.Share.Value = status.Share;
        liveService.MissionGroup.Value = status.MissionGroup;
        liveService.IsModerator.Value = status.IsModerator;
        liveService.UserRank.Value = status.UserRank;
    }

    private void UpdateViewerStatus(LiveStatus status)
    {
        UpdatePlayingLiveGame(status.LiveGame);
        liveService.IsModerator.Value = status.IsModerator;
    }

    private void UpdatePlayingLiveGame(LiveGame game)
    {
        if (liveService.ShouldIgnoreSetPlayingLiveGame && game.GameId != liveService.PlayingLiveGameId)
            liveService.ClearIgnoreSetPlayingLiveGame();
        else
            liveService.SetPlayingLiveGame(game);
    }

    /// <summary>Without a network every poll fails, so no second dialog opens while one for the same error is still open.</summary>
    private void HandlePollingError(PumloError error)
    {
        if (error.Code is ServerErrorCode.MediaIdEmpty or ServerErrorCode.MediaNotOpen)
        {
            // A toast, because a dialog would cover the next window.
            deviceUtil.ShowToast(Localizer.GetString(Label.LiveWatchEnded), ToastStyle.blue);
            StopLive();
        }
        else if (_pollingError is not { } shown || shown.Error.Code != error.Code || shown.WaitAsync(CancellationToken.None).IsCompleted)
            _pollingError = errorHandler.ThrowError(error);
    }

    private void ShowError(uint code, string label, string debugLog = "") =>
        errorHandler.ThrowClientError(code, Localizer.GetString(label), debugLog, ShowType.Message);
}

/// <summary>How a live ended.</summary>
/// <param name="ShouldOpenLiveResults">Whether the server has ended it, so that there are results.</param>
/// <param name="MediaId">The live; 0 without results.</param>
/// <param name="ResultPoseId">The id of the avatar's pose in the results photo.</param>
public readonly record struct StopLiveResult(bool ShouldOpenLiveResults, int MediaId, int ResultPoseId);

public static class LivePlayUtil
{
    /// <summary>Whether this error means that the live is over.</summary>
    public static bool IsShouldStopLive(PumloError error) =>
        error.Code is ServerErrorCode.MediaIdEmpty or ServerErrorCode.MediaNotOpen or ServerErrorCode.NoSessionData
        || error.ActionType == ActionType.Maintenance;
}
