namespace Tesmira.Features;

/// <summary>Keeps the overlay's information about the running live up to date.</summary>
public sealed partial class LiveControlPresenter(
    LiveService liveService,
    AppDataHolder appDataHolder,
    SarnetMotionSyncService stream,
    SendStream sendStream,
    LiveShare liveShare,
    PcLiveSetup pcLiveSetup,
    MultiGameService multiGameService,
    LiveWindowWorldUIService worldUIService,
    CollabSyncService collabSyncService,
    YouTubeService youTubeService,
    CollabRequestDialogPresenter collabRequestDialogPresenter,
    LiveWindowRankScoreUIService rankScoreUIService,
    AvatarGesture avatarGesture,
    LiveClosetEntry closetEntry,
    DialogFactory dialogFactory,
    DebugMarketUiModeService debugMarketUiModeService,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    private CancellationToken _cancellationToken;

    /// <summary>Decides which settings open when the host asks for them.</summary>
    public LiveUserStatus LiveUserStatus { get; private set; } = LiveUserStatus.Audience;

    /// <param name="cancellationToken">Ends with the window.</param>
    public void Initialize(
        LiveUiToolKitLayerView overlay,
        StreamingInfoUiToolKitLayerView info,
        LiveControlUiToolKitLayerView control,
        CancellationToken cancellationToken
    )
    {
        _cancellationToken = cancellationToken;
        On(avatarGesture.ScreenConsecutiveTapEvent, at => Send(NativeEventOutput.MakeGestureNotifyConsecutiveTapEvent(at.X, at.Y)));
        // During a game, a viewer's role depends on whether they have joined its world: see below.
        On(
            liveService.PlayingLiveGame.WhereNotNull().Where(game => game.GameId < 1 || !stream.IsViewer),
            _ => LiveUserStatus = stream.IsViewer ? LiveUserStatus.Audience : LiveUserStatus.Owner
        );
        On(
            worldUIService.ShouldShowWorldUI.Where(_ => stream.IsViewer),
            isMember =>
                LiveUserStatus =
                    !isMember ? LiveUserStatus.Audience
                    : collabSyncService.GuestMode.CurrentValue ? LiveUserStatus.CollabGuest
                    : LiveUserStatus.Visitor
        );

        // A viewer has the host's own controls in place of the overlay.
        overlay.SetEnabled(!stream.IsViewer);
        if (stream.IsViewer)
            return;

        collabRequestDialogPresenter.Initialize(cancellationToken);
        ShowInfo(info);
        ShowStanding(control);
        debugMarketUiModeService.SetupLiveControlUi(control.Owner);
        On(liveService.LoudnessMeterPercentage, control.UpdateLoudnessLevel);
        On(appDataHolder.NativeState.Select(static state => state.MicMuted).DistinctUntilChanged(), control.SetMicMuteToggle);
        // A game has music of its own.
        On(
            multiGameService.IsActive.Where(isActive => isActive && !multiGameService.IsRoom),
            _ => Send(NativeEventOutput.MakeBgmStreamingPlayerStopEvent())
        );
        SubscribeToButtons(control);
    }

    private void ShowInfo(StreamingInfoUiToolKitLayerView info)
    {
        WhileOnAir(liveService.Title, info.UpdateTitle);
        WhileOnAir(liveService.CollabRequests, info.UpdateRequests);
        On(
            info.OnPendingTapped,
            _ =>
            {
                collabRequestDialogPresenter.AskAgain();
                if (Interruption.IsBusy || liveService.CollabRequests.Value.Any(request => multiGameService.MustWait(request.PumloId)))
                    info.SayWhenAsync().Forget();
            }
        );
        WhileOnAir(liveService.LikeCount, info.UpdateLikeCount);
        WhileOnAir(liveService.ViewCount, info.UpdateViewCount);
        WhileOnAir(
            liveService
                .CollabUsersChanged.Prepend(liveService.CollabUsers)
                // The owner's icon shows their look, which may change on air.
                .CombineLatest(App.Frame.Watch(() => liveService.OnAirMedia?.OwnerStreamer.IconUrl), static (guests, _) => guests),
            guests =>
            {
                var owner = liveService.OnAirMedia!.OwnerStreamer;
                info.UpdateUserName(owner.Nickname);
                info.UpdateUserIconAsync([owner.IconUrl, .. guests.Select(static guest => guest.IconUrl)]).Forget();
            }
        );
    }

    private void ShowStanding(LiveControlUiToolKitLayerView control)
    {
        WhileOnAir(liveService.MissionGroup, control.UpdateMissionInfo);
        WhileOnAir(liveService.UserRank, rank => rankScoreUIService.UpdateRankScoreUI(rank, control));
        WhileOnAir(liveService.BroadcasterEvent.Select(static running => running?.IconUrl ?? "").DistinctUntilChanged(), control.UpdateEventIcon);
        // Also updates with the event itself: it may end, or another one start, while the result stays the same.
        WhileOnAir(
            liveService
                .BroadcasterEventResult.WhereNotNull()
                .CombineLatest(liveService.BroadcasterEvent, static (result, running) => (Result: result, Type: running?.EventType ?? EventType.None))
                .Where(_ => liveService.IsClientRendering.Value),
            standing => control.UpdateBroadcasterEventInfo(standing.Result, standing.Type)
        );
    }

    private void On<T>(Observable<T> values, Action<T> handle) => values.Subscribe(handle).RegisterTo(_cancellationToken);

    /// <summary>Ignores changes after the live has ended: the window keeps showing the last values until it closes.</summary>
    private void WhileOnAir<T>(Observable<T> values, Action<T> show) => On(values.Where(_ => liveService.IsOnAir), show);

    private void Send(Dictionary<string, object?> hostEvent) => nativeInterfaceOutput.SendEvent(hostEvent);
}
