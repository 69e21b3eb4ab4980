using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>Plays the game server's events on the screen. A change of phase comes as three events: get ready, show it, play.</summary>
public sealed class GameEventPlayer(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    HideViewReasonManager hideViewReasonManager,
    PlayerManager playerManager,
    LocationManager locationManager,
    CutSceneController cutSceneController,
    FishingPresenter fishingPresenter,
    FishResultPresenter fishResultPresenter,
    VodoDedicatedGameService gameServer,
    SessionSnapshot snapshot,
    SpotStakes stakes,
    BossEntry boss,
    CatchSequence catches,
    TeamBattleEnd battleEnd,
    VodoFooter footer,
    IDeviceUtil deviceUtil
)
{
    private const float MaxCatchSeconds = 15;

    private readonly GameEventQueue _queue = new();

    /// <summary>Whether somebody has landed the boss that is here, or was until now.</summary>
    private bool _isBossLanded;

    /// <summary>The result of a battle, which shows until the owner closes it. The server stops sending its event earlier.</summary>
    private readonly SynchronizedValue<GameEvent?> _standingResult = Synchronized.Retained<GameEvent?>("GameEventPlayer_standingResult");

    /// <summary>Receives events until the trip ends. They wait for <see cref="Start"/>.</summary>
    public void Listen() => gameServer.DgsObservable("event_list").Subscribe(OnEventList).RegisterTo(trip.Token);

    public void Start() => _queue.Start(Play, trip.Token);

    /// <summary>Shows the result of a battle to viewers who join while everybody looks at it.</summary>
    public void CatchUp()
    {
        if (playerManager.IsAudience && _standingResult.GetReactivePropertyOfHost().CurrentValue is { } result)
            _queue.Accept(result);
    }

    /// <summary>Called when a trip begins. The owner clears the last battle's result too, or viewers who arrive before them would see it.</summary>
    public void Clear()
    {
        _queue.Clear();
        _isBossLanded = false;
        if (playerManager.IsOwner)
            _standingResult.SetValue(null);
    }

    private void OnEventList(JsonNode? message)
    {
        var events = (message as JsonArray).Deserialize<List<GameEvent>>(GameJson.Format) ?? [];
        // All are accepted first: a catch that cannot be read must not hold up the events behind it.
        foreach (var gameEvent in events)
        {
            // It comes again although it was played: the acknowledgement was lost with the connection, and nobody gets a bite until it arrives.
            if (_queue.Accept(gameEvent) is { IsAcknowledged: true } played)
                gameServer.SendEventPopParam(played);
        }
        events.ForEach(catches.Expect);
    }

    private async Task Play(GameEvent gameEvent)
    {
        // Only a landed boss is shared.
        if (gameEvent.Catch?.BossCollaboBonus is not null)
            _isBossLanded = true;
        if (Begin(gameEvent) is not { } playing)
            return;
        await playing;
        snapshot.Publish();
    }

    /// <summary>Null for an event that this version does not know.</summary>
    private Task? Begin(GameEvent gameEvent) =>
        gameEvent.EventType switch
        {
            GameEventType.None => Task.CompletedTask,
            GameEventType.FirstHalfChangeStart => BeginFirstHalf(gameEvent),
            GameEventType.FirstHalfChangeEnd => ShowFirstHalf(gameEvent),
            GameEventType.FirstHalfPhaseStart => PlayFirstHalf(gameEvent),
            GameEventType.SecondHalfChangeStart => BeginChange(gameEvent, PhaseCategory.SecondHalf),
            GameEventType.SecondHalfChangeEnd => ShowSecondHalf(gameEvent),
            GameEventType.SecondHalfPhaseStart => PlaySecondHalf(gameEvent),
            GameEventType.BossPhaseChangeStart => BeginChange(gameEvent, PhaseCategory.Boss),
            GameEventType.BossPhaseChangeEnd => boss.Play(gameEvent),
            GameEventType.BossPhaseStart => PlayBoss(gameEvent),
            GameEventType.IsekaiPhaseChangeStart => BeginChange(gameEvent, PhaseCategory.Isekai),
            GameEventType.IsekaiPhaseChangeEnd => EndIsekaiChange(gameEvent),
            GameEventType.IsekaiPhaseStart => EndFreeCameraAndAcknowledge(gameEvent),
            GameEventType.FishCatch => catches.Play(gameEvent),
            GameEventType.TransactionStart => BeginTransaction(gameEvent),
            GameEventType.TransactionEnd => EndTransaction(gameEvent),
            GameEventType.TeamBattleResultStart => EndBattle(gameEvent),
            GameEventType.MissionStart or GameEventType.MissionEnd or GameEventType.RouletteStart or GameEventType.TeamBattleResultEnd => Acknowledge(
                gameEvent
            ),
            _ => null,
        };

    private Task BeginFirstHalf(GameEvent gameEvent)
    {
        viewManager.CloseViewsAndEndBlur();
        return BeginChange(gameEvent, PhaseCategory.FirstHalf);
    }

    private async Task ShowFirstHalf(GameEvent gameEvent)
    {
        playerManager.SetWaitPlayerState().Forget();
        // The first half follows a boss only. Whoever came aboard later than the boss wasn't told of its arrival.
        if (!_isBossLanded)
            deviceUtil.ShowToast(GameLocalizer.GetString("play_message_boss_away"), ToastStyle.pink);
        _isBossLanded = false;
        await ShowChange(gameEvent, PhaseCategory.FirstHalf);
        stakes.AllowBoostReset();
    }

    private Task PlayFirstHalf(GameEvent gameEvent)
    {
        playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        if (playerManager.IsPlayer && playerManager.GetSelfVodoPlayer()?.MatchStatus == MatchStatus.Exist)
            stakes.ResetBoost(trip.Token).Forget();
        return EndFreeCameraAndAcknowledge(gameEvent);
    }

    private async Task ShowSecondHalf(GameEvent gameEvent)
    {
        await boss.LandPowerBalls(trip.Token);
        await ShowChange(gameEvent, PhaseCategory.SecondHalf);
    }

    private Task PlaySecondHalf(GameEvent gameEvent)
    {
        playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        return EndFreeCameraAndAcknowledge(gameEvent);
    }

    private Task PlayBoss(GameEvent gameEvent)
    {
        footer.SetBossBoosterActivate(true);
        return EndFreeCameraAndAcknowledge(gameEvent);
    }

    private Task EndIsekaiChange(GameEvent gameEvent)
    {
        hideViewReasonManager.Remove(HideViewReason.NowTransitionInLocation);
        return EndFreeCameraAndAcknowledge(gameEvent);
    }

    private Task BeginTransaction(GameEvent gameEvent)
    {
        hideViewReasonManager.Add(HideViewReason.NowPlayingBellwickEffect, () => locationManager.CurrentPhaseCategory != PhaseCategory.Boss);
        cutSceneController.RequestForceCancel();
        return Acknowledge(gameEvent);
    }

    private Task EndTransaction(GameEvent gameEvent)
    {
        fishingPresenter.Celebrant = null;
        fishResultPresenter.RequestBellwickCancel();
        hideViewReasonManager.Remove(HideViewReason.NowPlayingBellwickEffect);
        return Acknowledge(gameEvent);
    }

    private async Task EndBattle(GameEvent gameEvent)
    {
        if (playerManager.IsOwner)
            _standingResult.SetValue(gameEvent);
        fishResultPresenter.RequestCancelFishResult();
        // A boss may have been landed in the last second: its scene plays first.
        await App.Frame.Until(() => !catches.IsShowing, MaxCatchSeconds, trip.Token);
        await battleEnd.Play(gameEvent);
        await Acknowledge(gameEvent);
    }

    private Task BeginChange(GameEvent gameEvent, PhaseCategory phase)
    {
        if (phase != PhaseCategory.Isekai)
            snapshot.SetPhase(phase);
        hideViewReasonManager.Add(HideViewReason.NowTransitionInLocation, () => locationManager.CurrentPhaseCategory == phase && !boss.IsPlaying);
        // This wait has a time limit, in case the rest of the change never comes.
        playerManager.SetWaitPlayerState().Forget();
        return Acknowledge(gameEvent);
    }

    private async Task ShowChange(GameEvent gameEvent, PhaseCategory phase)
    {
        await EndFreeCameraAndAcknowledge(gameEvent);
        playerManager.SetMonitorPhase(phase);
        await locationManager.ChangePhase(phase, immediate: !fishingPresenter.IsReadyToFishing);
        hideViewReasonManager.Remove(HideViewReason.NowTransitionInLocation);
    }

    private Task EndFreeCameraAndAcknowledge(GameEvent gameEvent)
    {
        viewManager.InGameView?.SetDisableCameraZoomer();
        return Acknowledge(gameEvent);
    }

    private Task Acknowledge(GameEvent gameEvent)
    {
        gameServer.SendEventPopParam(gameEvent);
        return Task.CompletedTask;
    }
}
