/*
 * Holds the separate steps of a trip's start, which the caller puts in order: CoverAndLoadArea,
 * OpenInGameView, BeginPlay, Arrive and LetPlay. The caller does its own work between them, such
 * as loading the screen behind the cover. The steps share the trip's token, so ending the trip
 * cancels the waits that take it.
 */
namespace Tesmira.Fishing;

/// <summary>The steps with which every trip starts: the cover, the head-up display, the game on the water, and the boat's arrival.</summary>
public sealed class TripStart(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    VodoResourceManager resourceManager,
    AreaDataPresenter areaDataPresenter,
    CutSceneController cutSceneController,
    RodManager rodManager,
    FishingPresenter fishingPresenter,
    FishingPlayerBehaviourController playerBehaviourController,
    SessionSnapshot snapshot,
    GameServerConnection connection,
    GameServerMessages messages,
    GameEventPlayer events,
    AppFeatures app,
    ScreenTransitionController cover
)
{
    /// <summary>Whether the trip has already begun. Whoever joins then doesn't see the boat arrive.</summary>
    public bool IsUnderWay =>
        playerManager.GetMonitorPlayer()?.PhaseCategory == PhaseCategory.Boss
        || playerManager.SynchronizedIsAlreadyPlayGameStart!.GetReactivePropertyOfHost().CurrentValue;

    public async Task CoverAndLoadArea(string path)
    {
        playerManager.SetWaitPlayerState().Forget();
        cover.SetEnableLoadingIcon(true);
        // Awaited, so that the area data is replaced only once the cover has slid in.
        await cover.SlideIn();
        app.KeepTapsForFishing(trip.Token);
        areaDataPresenter.SetAreaData(
            await resourceManager.LoadAdditionalAssets<AreaData>(path, trip.Token) ?? throw new FileNotFoundException(path)
        );
    }

    public async Task<InGameView> OpenInGameView() =>
        await viewManager.OpenView<InGameView>(null, false) ?? throw new InvalidOperationException("The head-up display did not open.");

    public async Task BeginPlay()
    {
        // Goes first because it empties the snapshot; whatever the later steps or the caller
        // record must land in the new one.
        snapshot.Begin(trip.Token);
        await rodManager.Initialize(trip.Token);
        await fishingPresenter.StartFishingGame();
        // Messages and events get their listeners before the connection opens, so that nothing
        // arriving at once is missed. The events are started only after it is open.
        messages.Listen();
        events.Listen();
        await connection.Open();
        events.Start();
        cutSceneController.AttachTimeLines();
        playerBehaviourController.Initialize();
    }

    public void LetPlay()
    {
        // Ends the waiting state that CoverAndLoadArea requested.
        playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        cutSceneController.ForceResetDirectingObject();
    }

    public async Task Arrive()
    {
        // Not awaited: the boat's arrival begins while the cover is still sliding away.
        cover.SlideOut().Forget();
        cover.SetEnableLoadingIcon(false);
        // Skipping returns at once, whereas the opening scene is awaited and holds up the caller
        // until it has played.
        if (IsUnderWay)
            cutSceneController.SkipGameStart();
        else
            await cutSceneController.PlayGameStart(trip.Token);
    }
}
