/*
 * Initializes the managers and presenters behind the fishing, in two stages. Load prepares bets
 * and locations at once and hands back the loading of effects and medals for the caller to await.
 * Begin then sets up players, avatars, boat and matching, and subscribes to the screen and the
 * phase. Those subscriptions last until the game's token is cancelled, so a second Begin within
 * one game would double them.
 */
namespace Tesmira.Fishing;

/// <summary>Sets up the services for the play on the water, once for the whole game.</summary>
public sealed class PlaySetUp(
    PlayerManager playerManager,
    PlayerAvatars playerAvatars,
    LocationManager locationManager,
    BetManager betManager,
    MedalManager medalManager,
    BoatManager boatManager,
    EffectManager effectManager,
    MatchingManager matchingManager,
    CastFollower castFollower,
    FishResultPresenter fishResultPresenter,
    TeamBattleResultPresenter teamBattleResultPresenter,
    FaceTrackingManager faceTrackingManager,
    ScreenTransitionManager screenTransitionManager,
    StageObjects stage
)
{
    public IEnumerable<Task> Load(CancellationToken game)
    {
        betManager.Initialize();
        locationManager.Initialize();
        // Both tasks are already under way when they are returned, so they load side by side.
        return [effectManager.Setup(), medalManager.Initialize(game)];
    }

    /// <summary>Called after everything has loaded.</summary>
    public void Begin(int teamBattleAreaId, Camera camera, CancellationToken game)
    {
        effectManager.VodoCamera = camera;
        // The larger id wins: an area id below the default is replaced by the default.
        playerManager.Initialize(Math.Max(teamBattleAreaId, Defines.VodoDefaultTeamBattleAreaId));
        playerAvatars.Initialize(game);
        fishResultPresenter.Initialize();
        boatManager.Initialize();
        matchingManager.Initialize(game);
        castFollower.Initialize(game);
        screenTransitionManager.CurrentScreenType.Subscribe(OnScreen).RegisterTo(game);
        // The property emits its current value on subscribing. Skipping that one means that only a
        // later change of phase resets the history.
        locationManager.CurrentPhaseCategoryNum.Skip(1).Subscribe(_ => medalManager.ResetMedalQuickViewPhaseHistory()).RegisterTo(game);
        if (playerManager.GetGameRole() == RoleType.Member)
            return;
        ShareCamera(stage.TouchControllCam, "vodo_touch_camera");
        ShareCamera(stage.BellwickCamera, "vodo_touch_bellwick_camera");
    }

    private void OnScreen(ScreenType screen)
    {
        faceTrackingManager.EnableFaceTrackingForScene(screen);
        if (screen == ScreenType.Marina)
            teamBattleResultPresenter.OnClose();
    }

    private void ShareCamera(VirtualCamera camera, string id) =>
        camera.Owner.Require<SynchronizedTransform>().SetId(playerManager.GetHostVodoPumloId(), id);
}
