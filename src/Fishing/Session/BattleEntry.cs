/*
 * Enter runs a fixed sequence: cover the screen, load the battle's area, open the in-game view,
 * begin the play, match the host's phase, then arrive and show the interface. Fishing is let go
 * only later, when the view's start signal runs Begin.
 */
namespace Tesmira.Fishing;

/// <summary>Takes the players from the harbour to a team battle.</summary>
public sealed class BattleEntry(
    FishingTrip trip,
    TripStart start,
    SynchronizedViewManager viewManager,
    ScreenTransitionManager screenTransitionManager,
    PlayerManager playerManager,
    LocationManager locationManager,
    AreaDataPresenter areaDataPresenter,
    GaugeInfoModel gaugeInfoModel,
    SoundManager soundManager,
    CutSceneController cutSceneController,
    FishBehaviourManager fishBehaviourManager,
    FishingPresenter fishingPresenter,
    GameEventPlayer events,
    AppFeatures app
)
{
    public async Task Enter(VodoPlayer monitorPlayer)
    {
        // Read once, because after the trip's end trip.Token already belongs to the next trip.
        var token = trip.Token;
        viewManager.CloseView<ModalsManagePresenter>();
        // The area number is padded to three digits: 7 gives TeamBattleAreaData007.asset.
        await start.CoverAndLoadArea($"AreaData/TeamBattleAreaData{monitorPlayer.AreaId:000}.asset");
        await screenTransitionManager.LoadBattleScreen(monitorPlayer.AreaId, 0).WaitAsync(token);
        locationManager.ChangePhase(PhaseCategory.FirstHalf, immediate: true).Forget();
        var view = await start.OpenInGameView();
        await start.BeginPlay();
        await view.SetupUIEvents();
        if (!playerManager.IsOwner)
        {
            // Everybody was put into the first half above. Whoever isn't the owner now catches up
            // with the host, with a full gauge if the boss is there.
            await locationManager.ChangePhase(playerManager.HostPhase, immediate: true);
            if (playerManager.HostPhase == PhaseCategory.Boss)
                gaugeInfoModel.SetBossGaugeInfo(new() { CurrentPercent = 100 });
        }
        view.ViewInitialize();
        await fishBehaviourManager.Initialize(token);
        var isUnderWay = start.IsUnderWay;
        await start.Arrive();
        await view.ShowAllUIViews();
        locationManager.PlayAmbience();
        soundManager.PlayBGM(areaDataPresenter.GetNormalBGM(isBoss: false), 0, resumeBgm: false, 0.2f).Forget();
        // Take(1) lets Begin run once, however often the start is signalled.
        view.OnStartObservable.Take(1).Subscribe(_ => Begin(isUnderWay, token).Forget()).RegisterTo(token);
        // BossEntry.Play waits for this flag, and until it is set GameEventPlayer changes phases
        // without the cover.
        fishingPresenter.IsReadyToFishing = true;
        events.CatchUp();
        app.AnnounceBattleToApplicants(token);
    }

    private async Task Begin(bool isUnderWay, CancellationToken token)
    {
        // Whoever joins a running battle doesn't see the opening scene. It isn't awaited: play
        // opens half a second later either way.
        if (!isUnderWay)
            cutSceneController.PlayTeamBattleStartAsync().Forget();
        playerManager.SynchronizedIsAlreadyPlayGameStart!.SetValue(true);
        await App.Frame.Delay(0.5f, token);
        start.LetPlay();
    }
}
