using System.Globalization;

namespace Tesmira.Features;

/// <summary>Starts the user's live, sent by this program or by software on a PC. On air, <see cref="LiveSession"/> takes over.</summary>
public sealed class LivePlayController(
    LiveSession session,
    LiveWatching watching,
    LiveService liveService,
    LiveStartFlow liveStartFlow,
    LiveGameInviteCodeService inviteCodeService,
    SendStream sendStream,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    IAppPermission appPermission,
    NativePluginBroadcaster nativePluginBroadcaster,
    NativeEventInputBroadcaster nativeEventInputBroadcaster,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    [Inject]
    private readonly RoomService _roomService;

    public ReadOnlyReactiveProperty<bool> OnAir => session.OnAir;

    /// <summary>A PC live that has been created but not started.</summary>
    public ReadOnlyReactiveProperty<Media?> PCLiveMedia => session.PCLiveMedia;

    public void ChangeToOnAirState(Media media) => session.ChangeToOnAirState(media);

    public Task<StopLiveResult> StopLiveAsync(CancellationToken cancellationToken) => session.StopLiveAsync(cancellationToken);

    public void SetPrefetchedLiveStatus(LiveStatus status) => watching.SetPrefetchedLiveStatus(status);

    public void ClearPrefetchedLiveStatus() => watching.ClearPrefetchedLiveStatus();

    public void StartClientRenderingViewer(int mediaId) => watching.Start(mediaId);

    public void OpenLiveResultsView(int mediaId, bool fromDirectLiveList, Texture? texture) =>
        sendStream.OpenLiveResultsView(mediaId, fromDirectLiveList, texture);

    public void SendYouTubeViewCloseEvent() => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeYouTubeViewCloseEvent());

    /// <summary>Completes when the live is on air, or the user was told why it isn't. Doesn't start without microphone permission.</summary>
    /// <param name="postData">Forbidden words in its title are masked before it is sent.</param>
    /// <param name="autoTweet">Opens the host's share view, and waits until it is closed.</param>
    /// <param name="liveFrom">Where in the program the user began it, such as "avatar_home".</param>
    /// <param name="enableRoom">Whether the live may take place in the user's room.</param>
    /// <param name="cancellationToken">Cancels the start. If the server has already started the live, it is ended there.</param>
    public async Task StartLiveAsync(
        MediaCreatePost postData,
        bool autoTweet,
        string liveFrom,
        bool enableRoom,
        LiveGameForPrepare? autoStartLiveGame,
        CancellationToken cancellationToken
    )
    {
        if (!await CheckRecordAudioPermissionAsync(cancellationToken))
            return;
        if (postData.IsCollab && liveStartFlow.ValidateCollab(postData, liveService.IsAvailableAprilFool.Value) is { } fault)
        {
            // This code stands for every error in the user's input.
            errorHandler.ThrowClientError(ClientErrorCode.ContainsNgWord, Localizer.GetString(fault), showType: ShowType.Message);
            return;
        }
        if (await LoadAsync(liveStartFlow.StartLiveAsync(postData, liveFrom, cancellationToken)) is not { } started)
            return;
        liveService.IsFirstLive = started.IsFirstLive;
        liveService.AutoStartLiveGame = autoStartLiveGame;
        _roomService.PrepareLive(enableRoom);
        if (autoStartLiveGame?.InviteCode is { Length: > 0 } inviteCode)
            inviteCodeService.SetInviteCode(inviteCode);
        ChangeToOnAirState(started.Media);
        liveService.IsAvailableLiveGame.OnNext(started.IsAvailableLiveGame);
        var shared = autoTweet
            ? nativeEventInputBroadcaster.NativeEventInputShareView.FirstAsync(
                static input => input.EventAction == NativeEventInput.Action.Closed,
                cancellationToken
            )
            : Task.CompletedTask;
        Announce(started.Media, autoTweet);
        await shared;
    }

    /// <summary>Whether the microphone may be used. Asks the user for permission if it hasn't been granted.</summary>
    public async Task<bool> CheckRecordAudioPermissionAsync(CancellationToken cancellationToken)
    {
        if (appPermission.HasRecordAudioPermission())
            return true;
        var answer = nativePluginBroadcaster.RecordAudioPermission.FirstAsync(cancellationToken);
        appPermission.RequestRecordAudioPermission();
        return await answer;
    }

    /// <summary>Creates a live whose video will come from other software, and stores it in <see cref="PCLiveMedia"/>.</summary>
    public async Task PreparePCLiveAsync(MediaCreatePost postData, bool autoTweet, CancellationToken cancellationToken)
    {
        if (await LoadAsync(liveStartFlow.PreparePcLiveAsync(postData, cancellationToken)) is not { } media)
            return;
        if (media.IsCustomRtmp)
            SetPCLiveMedia(media);
        Announce(media, autoTweet);
    }

    /// <summary>If the start fails, the live goes back into <see cref="PCLiveMedia"/>: the user's software still sends to its key.</summary>
    public async Task StartPCLiveAsync(Media media, string liveFrom, CancellationToken cancellationToken)
    {
        SetPCLiveMedia(null);
        if (await LoadAsync(liveStartFlow.StartPcLiveAsync(media, liveFrom, cancellationToken)) is { } started)
        {
            // No room: viewers of a PC live see a video instead of the avatar.
            _roomService.PrepareLive(enableRoom: false);
            ChangeToOnAirState(started);
        }
        else
            SetPCLiveMedia(media);
    }

    /// <summary>Gives up a PC live that was prepared.</summary>
    public async Task FinishPCLiveMediaAsync(Media media)
    {
        SetPCLiveMedia(null);
        var finished = await liveStartFlow.GiveUpAsync(media);
        if (finished.Error.Code is not (ServerErrorCode.MediaIdEmpty or ServerErrorCode.MediaNotOpen))
            errorHandler.ThrowError(finished);
    }

    public void SetPCLiveMedia(Media? media) => session.PCLiveMedia.Value = media;

    /// <summary>Shows the loading cover during the call. Returns null if it failed, after the user has closed the error.</summary>
    private async Task<T?> LoadAsync<T>(Task<APIResponse<T>> call)
        where T : class
    {
        APIResponse<T> response;
        using (loadingManager.Hold())
            response = await call;
        return await errorHandler.AcceptsAsync(response, CancellationToken.None) ? response.Result : null;
    }

    private void Announce(Media media, bool autoTweet)
    {
        var mediaId = media.MediaId.ToString(CultureInfo.InvariantCulture);
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeMediaCreatedEvent(mediaId, autoTweet));
        if (autoTweet)
            nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeShareTweetEvent(mediaId));
    }
}
