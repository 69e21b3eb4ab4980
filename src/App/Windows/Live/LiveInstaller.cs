/*
 * Registers the live feature's services, presenters, dialogs and windows in the container, and
 * opens somebody else's live through an entry point. Install calls one method per area, and these
 * mainly describe how objects are made: consumers share a Single instance, but each resolve of a
 * Transient gives a new one. State that several classes must agree on therefore needs Single.
 * InstallWindows also registers the windows with AbstractPresenterFactory, and Watch runs only
 * later, when the entry point is opened.
 */
namespace Tesmira.Features;

/// <summary>Going live, and everything around a live.</summary>
public static class LiveInstaller
{
    public static void Install(Container container)
    {
        InstallBroadcast(container);
        InstallMotionStream(container);
        InstallCollab(container);
        InstallChat(container);
        InstallGames(container);
        InstallWindows(container);
    }

    /// <summary>
    /// The repositories and flows are Transient, so what one instance keeps in its fields isn't
    /// seen by another consumer. The session, the edits and the services are Single, because a
    /// second instance would hold a state of its own.
    /// </summary>
    private static void InstallBroadcast(Container container)
    {
        container.Bind<MediaRepository>().Transient();
        container.Bind<ProfileRepository>().Transient();
        container.Bind<LiveGameRepository>().Transient();
        container.Bind<GameRepository>().Transient();
        container.Bind<LiveStartFlow>().Transient();
        container.Bind<LiveEditFlow>().Transient();
        container.Bind<LiveEdits>().Single();
        container.Bind<LiveMetricsService>().Single();
        container.Bind<LiveGameInviteCodeService>().Single();
        container.Bind<LiveLoudness>().Single();
        // LiveWorldControls and WorldMoveNotice read the current game from this one instance; as
        // Transient, each would get its own. Eager has it created without waiting for a consumer,
        // and the second contract lets it be found as an IDisposable.
        container.Bind<LiveService, IDisposable>().To<LiveService>().Single().Eager();
        container.Bind<PcLive>().Single();
        container.Bind<LikeGift>().Single();
        container.Bind<LiveSession>().Single();
        container.Bind<LiveWatching>().Single();
        container.Bind<InterfaceVisibility>().Single();
        container.Bind<LivePlayController>().Single();
        container.Bind<SendStream>().Single().Eager();
        container.Bind<LiveClientRendering>().Transient();
        container.Bind<LiveClientRenderingViewer>().Transient();
        container.Bind<LiveShare>().Transient();
        container.Bind<WorldLobbyService>().Single();
        container.Bind<YouTubeService>().Single();
    }

    private static void InstallMotionStream(Container container)
    {
        // LiveWorldControls asks this instance whether the user is a viewer, and the one below
        // whether they are a guest, so both must be the instances that the rest of the live uses.
        container.Bind<SarnetMotionSyncService, IDisposable>().To<SarnetMotionSyncService>().Single();
        container.Bind<CollabSyncService, IDisposable>().To<CollabSyncService>().Single();
        container.Bind<LocalMotionSyncService>().Single();
        container.Bind<LocalMotionSyncServiceProvider>().Single();
        container.Bind<LiveMotionSyncServiceProvider>().Transient();
        container.Bind<ElasticMotionSyncService>().Single();
        container.Bind<SarnetCameraSync>().Transient();
        container.Bind<MainCameraService>().Single();
        container.Bind<LivePresentationService>().Single();
        container.Bind<LiveWhiteBoardService, IDisposable>().To<LiveWhiteBoardService>().Single();
    }

    private static void InstallCollab(Container container)
    {
        container.Bind<CollabConfig>().Single().Eager();
        container.Bind<LiveCollab>().Transient();
        container.Bind<CollabApi>().Transient();
        container.Bind<CollabRequestDialogPresenter>().Transient();
        container.Bind<CollabUserCellContainerPresenter>().Transient();
        container.BindFactory<CollabRequestDialog.Factory>().FromTemplate("Tesmira/Prefabs/Live/CollabRequestDialog");
        container.BindFactory<CollabUserCellComponent.Factory>().FromTemplate("Tesmira/Prefabs/Live/CollabUserCell");
    }

    private static void InstallChat(Container container)
    {
        container.Bind<ChatRepository>().Transient();
        // LiveWindowLiveGameView listens to OnAddData to mark new messages while the comments are
        // hidden. With an instance of its own, it would miss data added through another.
        container.Bind<ChatService, IDisposable>().To<ChatService>().Single();
        container.Bind<ModerationRepository>().Transient();
        container.Bind<ModerationService>().Single();
        container.Bind<CommentCommandService>().Single();
        // Several commands share the ICommentCommand contract, so a consumer has to ask for the
        // collection to get them together. A further command needs its own line here.
        container.Bind<ICommentCommand>().To<YoutubeCommentCommand>().Transient();
        container.Bind<ICommentCommand>().To<LirraDanceCommentCommand>().Transient();
        container.Bind<ICommentCommand>().To<MetaverseCommentCommand>().Transient();
        container.Bind<ICommentCommand>().To<PresentationImageCommentCommand>().Transient();
    }

    private static void InstallGames(Container container)
    {
        container.Bind<LiveGameImageUpload>().Transient();
        container.Bind<LiveGameSelection>().Single();
        container.Bind<LiveButtons>().Transient();
        container.Bind<LiveRoomEntry>().Transient();
        // Keeps the view that it was initialized with, so each resolved instance needs its own
        // Initialize before Reset may be called.
        container.Bind<LiveWorldControls>().Transient();
        container.Bind<LiveGameTitle>().Transient();
        container.Bind<WorldMoveNotice>().Transient();
        container.Bind<LiveWindowLiveGamePresenter>().Transient();
        container.BindFactory<LiveGameListDialog.Factory>().FromTemplate("Tesmira/Prefabs/Live/LiveGameListDialog");
        container.BindFactory<LiveGameListCellComponent.Factory>().FromTemplate("Tesmira/Prefabs/Live/LiveGameListCell");
    }

    private static void InstallWindows(Container container)
    {
        container.Bind<LiveViewModel>().Transient();
        container.Bind<LiveNavigator>().Transient();
        container.Bind<LivePrepareBackground, IAvatarStateHolder>().To<LivePrepareBackground>().Single();
        container.Bind<PcLiveSetup>().Transient();
        container.Bind<LiveControlPresenter>().Transient();
        container.Bind<LiveClosetEntry>().Transient();
        container.Bind<LiveGachaEntry>().Transient();
        container.Bind<LiveGiftDisplay>().Transient();
        container.Bind<LiveAvatarEmoteTutorialPresenter>().Transient();
        container.Bind<ChatPresenter>().Transient();
        container.Bind<LiveSettingPresenter>().Transient();
        // This and the next two are shared, because what LiveWorldControls writes, both the
        // settings from native events and the arguments for the world, must reach readers that
        // resolve them separately.
        container.Bind<WorldSettings>().Single();
        container.Bind<ArgumentsTransitionToWorld>().Single();
        container.Bind<LiveWindowWorldUIService>().Single();
        container.BindFactory<CustomRtmpPrepareDialog.Factory>().FromTemplate("Tesmira/Prefabs/Live/CustomRtmpPrepareDialog");
        container.Bind<LiveListRepository>().Transient();
        container.BindFactory<ProfileDialog.Factory>().FromTemplate("Tesmira/Prefabs/Chat/ProfileDialog");
        container.Bind<CommentMenuDialogFactory>().Transient();
        container.BindFactory<CommentMenuDialog.Factory>().FromTemplate("Tesmira/Prefabs/Chat/CommentMenuDialog");
        container.BindFactory<LiveGameImageUploadCoverView.Factory>().FromTemplate("Tesmira/Prefabs/Live/LiveGameImageUploadCover");
        container.Bind<WhiteBoardPresenter>().Transient();
        container.Bind<LiveWindowRankScoreUIService>().Transient();
        // Resolved during installation, so it must be available before Install is called.
        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(
            new(WindowType.LivePrepare, "Tesmira/Prefabs/Live/LivePrepareWindow")
            {
                ScreenName = static () => "StreamingPrepare",
                KeepsScreenOn = true,
            }
        );
        windows.Register(new(WindowType.LiveList, "Tesmira/Prefabs/LiveList/LiveListWindow"));
        // RoomScreenNames is resolved inside the lambdas, when the name is read or Renamed is
        // subscribed to, so it may be bound after this method has run.
        windows.Register(
            new(WindowType.Live, "Tesmira/Prefabs/Live/LiveWindow2")
            {
                ScreenName = () => container.Resolve<RoomScreenNames>().OfLive,
                HidesOnTap = true,
                Renamed = Observable.Defer(() => container.Resolve<RoomScreenNames>().Changed),
                KeepsScreenOn = true,
                EntryPoints = [new("ClientRenderingViewer") { BeginsWithDownload = true, Open = (router, _) => Watch(container, router) }],
            }
        );
    }

    /// <summary>Opens the live of somebody else.</summary>
    private static void Watch(Container container, Router router)
    {
        router.ResetTo(WindowType.Live);
        // The launch option is read when the entry point opens, not at installation, so the id is
        // the one that applies at that moment.
        var mediaId = ClientRenderingViewerLaunchOption.GetMediaId(container.Resolve<AppDataHolder>().LaunchOption);
        container.Resolve<LivePlayController>().StartClientRenderingViewer(mediaId);
    }
}
