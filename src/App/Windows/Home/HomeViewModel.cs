namespace Tesmira.Features;

/// <summary>The calls that Home makes around a live. It shows nothing itself, and opens no windows.</summary>
public sealed class HomeViewModel(
    AppDataHolder appDataHolder,
    ErrorHandler errorHandler,
    ProfileService profileService,
    MediaRepository mediaRepository,
    LiveService liveService,
    LivePlayController livePlayController,
    RoomService roomService,
    WorldLobbyService worldLobbyService
)
{
    /// <summary>Enough for a second attempt.</summary>
    private const float PlacesTimeoutSeconds = 7;

    /// <summary>Whether a call is running that the user waits for.</summary>
    public ReactiveProperty<bool> Loading { get; } = new();

    public Observable<ErrorHandleEntry> Error => errorHandler.OnEntry;

    public ReadOnlyReactiveProperty<bool> OnAir => livePlayController.OnAir;

    /// <summary>The live that the user still has on air; null when there is none, or when this was checked before.</summary>
    public async Task<APIResponse<Media?>> CheckPendingLiveAsync(CancellationToken cancellationToken) =>
        liveService.ShouldCheckPendingLive
            ? await LoadAsync(mediaRepository.CheckOnAirLiveAsync(appDataHolder.PumloId, cancellationToken))
            : new APIResponse<Media?>(result: null);

    public void MarkAsPendingLiveChecked() => liveService.MarkAsPendingLiveChecked();

    /// <summary>Asks the servers whether the user may go live, and with which options. Also refreshes the profile.</summary>
    /// <param name="isDirectStart">Such a live has no choice of places, so these are not fetched.</param>
    public Task<APIResponse> PrepareLiveAsync(bool isDirectStart, CancellationToken cancellationToken) =>
        LoadAsync(PrepareAsync(isDirectStart, cancellationToken));

    /// <summary><see cref="Loading"/> stays true until the next window opens or an error is shown.</summary>
    public async Task<APIResponse> StartLiveAsync(
        MediaCreatePost postData,
        string liveFrom,
        LiveGameForPrepare? liveGame,
        CancellationToken cancellationToken
    )
    {
        Loading.Value = true;
        await livePlayController.StartLiveAsync(postData, autoTweet: false, liveFrom, enableRoom: true, liveGame, cancellationToken);
        return APIResponse.Success;
    }

    public Task<bool> CheckRecordPermissionAsync(CancellationToken cancellationToken) =>
        livePlayController.CheckRecordAudioPermissionAsync(cancellationToken);

    public void ResetCollabSettings()
    {
        liveService.CollabAvailable.Value = false;
        liveService.CollabUsers = [];
        liveService.CollabSettingNum.Value = 0;
    }

    /// <summary>Resumes the game that a live on air was playing.</summary>
    public async Task<APIResponse> ResumeGameAsync(int mediaId, int gameId, CancellationToken cancellationToken)
    {
        var status = await LoadAsync(mediaRepository.LiveGameStatusGetAsync(mediaId, gameId, cancellationToken));
        if (status.Ok)
            liveService.SetPlayingLiveGame(status.Result.LiveGame);
        return status;
    }

    /// <summary>Continues a live that is already on air.</summary>
    public void ResumeLive(Media media)
    {
        if (media.IsCustomRtmp)
            livePlayController.SetPCLiveMedia(media);
        livePlayController.ChangeToOnAirState(media);
    }

    /// <summary>Ends a live that the user does not want to continue.</summary>
    public async Task<APIResponse> StopLiveAsync(int mediaId, CancellationToken cancellationToken)
    {
        var response = await LoadAsync(mediaRepository.FinishMediaAsync(mediaId, cancellationToken));
        liveService.SetOnAirMedia(null);
        return response;
    }

    private async Task<APIResponse> PrepareAsync(bool isDirectStart, CancellationToken cancellationToken)
    {
        // All calls run at once, and the user waits only for the slowest.
        var profileCall = profileService.FetchSelfProfileAsync(cancellationToken);
        var prepareCall = mediaRepository.PrepareLiveAsync(cancellationToken);
        if (!isDirectStart)
            await FetchPlacesAsync(cancellationToken);
        var profile = await profileCall;
        var prepared = await prepareCall;
        if (!profile.Ok)
            return profile;
        if (prepared.Ok)
        {
            liveService.IsAvailableLiveGame.Value = prepared.Result.IsAvailableLiveGame;
            liveService.IsAvailableAprilFool.Value = prepared.Result.IsAvailableAprilFool;
            liveService.IsAvailableCrRtmpSwitch.Value = prepared.Result.IsAvailableCrRtmpSwitch;
        }
        return prepared;
    }

    /// <summary>Fetches the places where a live can begin. If that takes too long, the live begins without a choice.</summary>
    private async Task FetchPlacesAsync(CancellationToken cancellationToken)
    {
        try
        {
            await Timeouts.WaitAsync(
                cancel =>
                    Task.WhenAll(
                        roomService.FetchRoomLiveGameAsync(refresh: true, cancel),
                        worldLobbyService.FetchWorldLobbyLiveGameAsync(refresh: true, cancel)
                    ),
                PlacesTimeoutSeconds,
                cancellationToken
            );
        }
        catch (TimeoutException timeout)
        {
            App.Log.Info($"The live begins without a choice of places. {timeout.Message}");
        }
    }

    private async Task<T> LoadAsync<T>(Task<T> call)
    {
        Loading.Value = true;
        try
        {
            return await call;
        }
        finally
        {
            Loading.Value = false;
        }
    }
}
