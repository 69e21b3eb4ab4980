/*
 * Runs the whole way from the harbour to a playable spot as one sequence of awaited steps.
 * TripStart covers the screen, opens the display and starts the game on the water; in between,
 * this class loads the area, sets the phase and lets a player's stakes load. Input is released
 * only near the end, when the fish have been set up, and the ready flag comes last.
 */
namespace Tesmira.Fishing;

/// <summary>Takes the players from the harbour to a fishing spot.</summary>
public sealed class SpotEntry(
    FishingTrip trip,
    TripStart start,
    SpotStakes stakes,
    SessionSnapshot snapshot,
    SynchronizedViewManager viewManager,
    ScreenTransitionManager screenTransitionManager,
    PlayerManager playerManager,
    LocationManager locationManager,
    MedalManager medalManager,
    SoundManager soundManager,
    FishBehaviourManager fishBehaviourManager,
    FishingPresenter fishingPresenter,
    FishResultPresenter fishResultPresenter,
    MarinaDataRepository marinaData,
    VodoFooter footer
)
{
    public async Task Enter(VodoPlayer monitorPlayer)
    {
        var token = trip.Token;
        marinaData.SetCurrentArea(monitorPlayer.AreaId);
        // The id is padded to three digits: area 7 loads AreaData/AreaData007.asset.
        await start.CoverAndLoadArea($"AreaData/AreaData{monitorPlayer.AreaId:000}.asset");
        await screenTransitionManager.LoadLocationScreen(monitorPlayer.AreaId, monitorPlayer.LocationIndex).WaitAsync(token);
        var view = await start.OpenInGameView();
        footer.Hide();
        // Loads while the rest is set up, and is waited for before anybody may play.
        var fish = fishBehaviourManager.Initialize(token);
        await start.BeginPlay();
        var location = locationManager.CurrentLocationEntity;
        if (location?.BossGaugeInfo is { } gauge)
            view.SetWaterVolume(gauge.CurrentPercent, immediate: true);
        locationManager.ChangePhase(playerManager.HostPhase, immediate: true).Forget();
        // Has to follow BeginPlay, which replaces the local snapshot with an empty one; a phase
        // set earlier would be lost.
        snapshot.SetPhase(playerManager.HostPhase);
        if (playerManager.IsPlayer)
        {
            // A guest bets what they can afford, not what the owner can.
            var ownLocation = marinaData.CurrentLocationPlayerSelf.CurrentValue;
            // The own bet counts only if it was made for the location now entered. Otherwise the
            // suggestion falls back to 0.
            var bet = ownLocation?.LocationId == location?.LocationId ? ownLocation?.LocationBetInfo : null;
            await stakes.Load(view, bet?.BetId ?? 0, token);
        }
        footer.SetBoostColorByCurrentValue();
        footer.SetVisibleBoostImage(true);
        await start.Arrive();
        // Set after Arrive, which reads this value to decide whether the opening plays. Set
        // earlier, it would make the owner skip the boat's arrival.
        playerManager.SynchronizedIsAlreadyPlayGameStart!.SetValue(true);
        await view.SetupUIEvents();
        view.ViewInitialize();
        await view.ShowAllUIViews();
        footer.SetActiveFooterEffect(true);
        medalManager.InitializeForFishing();
        await viewManager.OpenView<TutorialPresenter>(false, false);
        await fish;
        start.LetPlay();
        fishResultPresenter.RequestBellwickCancel();
        locationManager.PlayAmbience();
        if (!soundManager.IsPlayingAnyBGM)
            locationManager.PlayFishingBGM();
        // Comes last because SessionSnapshot waits for this flag before it restores a viewer's
        // state or asks for missing fish.
        fishingPresenter.IsReadyToFishing = true;
    }
}
