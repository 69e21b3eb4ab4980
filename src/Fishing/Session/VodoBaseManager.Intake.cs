/*
 * Subscribes to the game server's messages by key and passes them to the gauge, the views, the
 * players or the event queue. StartFishingGame calls SetupDgsEvents before it connects, so the
 * handlers are in place when the first message comes, and starts the queue last. Events gather in
 * _gameEvents, whose handler is GameEventLoopAsync, while the other messages act at once.
 */
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

// What the game server says, or the owner passes on to viewers.
public sealed partial class VodoBaseManager
{
    private readonly GameEventQueue _gameEvents = new();
    /// <summary>
    /// The subscriptions belong to the manager and not to a trip. Without this flag a second trip
    /// would subscribe again and handle each message twice.
    /// </summary>
    private bool _isEventSet;

    [Inject]
    private readonly GaugeInfoModel _gaugeInfoModel;

    private void SetupDgsEvents()
    {
        if (_isEventSet)
            return;
        _isEventSet = true;
        Hear<PlayerList>(
            "player_list",
            list =>
            {
                if (list.Players is { } players)
                    _playerManager.UpdateFishingActivePlayerList(players);
            }
        );
        _gameServer.DgsObservable("error").Subscribe(message => OnDGSEventErrorReceived(message).Forget()).AddTo(this);
        Hear<SnapShot>("snap_shot", snapShot => RestoreFromSnapShot(snapShot).Forget());
        Hear<Signal>("signal", OnSignalReceived);
        // Taken as raw JSON, since OnDGSEventListReceived checks the shape itself. Lists that
        // arrive while another screen is open are dropped, not kept for later.
        _gameServer
            .DgsObservable("event_list")
            .Where(_ => _screenTransitionManager.IsFishingCurrentScreen)
            .Subscribe(OnDGSEventListReceived)
            .AddTo(this);
        Hear<CountDownGaugeInfo>(
            "count_down_gauge_info",
            countDown =>
            {
                if (_locationManager.CurrentPhaseCategory == PhaseCategory.Boss)
                    _gaugeInfoModel.SetCountDownGaugeInfo(countDown);
            }
        );
        Hear<BossGaugeUpdateResponse>("boss_gauge_update_response", OnBossGaugeUpdated);
        // Without an entry for the watched player, Find gives null and the view receives that
        // null.
        Hear<BossGaugeControlList>(
            "boss_gauge_control_list",
            list => InGameView?.OnReceiveBossGaugeControl(list.Controls?.Find(control => control.UserId == _playerManager.GetMonitorPlayerPumloId()))
        );
        Hear<CollabBonusButtonList>("collab_bonus_player_list", list => InGameView?.OnReceiveCollabPlayerList(list));
        Hear<CollabBonusUpdateResponse>("collab_bonus_update_response", response => OnCollabBonusUsed(response).Forget());
        if (IsDevelopment)
            Hear<BossGaugeInfo>(
                "debug_boss_gauge_response",
                gauge =>
                {
                    if (gauge.DiffPoint != 0)
                        _gaugeInfoModel.SetBossGaugeInfo(gauge);
                }
            );
    }

    private void Hear<T>(string key, Action<T> handle)
        where T : class => _gameServer.Messages<T>(key).Subscribe(handle).AddTo(this);

    private void OnDGSEventListReceived(JsonNode? message)
    {
        if (message is JsonArray)
            message.Deserialize<List<GameEvent>>(GameJson.Format)!.ForEach(_gameEvents.Accept);
    }

    private void StartListenQueue() => _gameEvents.Start(GameEventLoopAsync, _fishingCts.Token);

    private void ClearGameEvenQueue() => _gameEvents.Clear();

    /// <summary>
    /// Cleared first, so that events from before the reset are not played after it.
    /// </summary>
    private void ResetGameQueue()
    {
        ClearGameEvenQueue();
        StartListenQueue();
    }

    /// <summary>
    /// A success moves the gauge whoever caused it, because the gauge is common to all. Medals and
    /// the error dialog concern the own player alone, so another player's failure has no effect
    /// here.
    /// </summary>
    private void OnBossGaugeUpdated(BossGaugeUpdateResponse response)
    {
        var isOwn = _playerManager.IsOwnSelfVodoPlayerPumloId(response.UserId);
        if (response.Success)
            _gaugeInfoModel.SetBossGaugeInfo(response.BossGaugeInfo);
        if (!isOwn)
            return;
        if (response.Success)
            _medalManager.UpdateMedals().Forget();
        else
            Tell("common_label_error", "error_message_boss_gage_max", size: DialogSize.Small).Forget();
    }

    private async Task OnCollabBonusUsed(CollabBonusUpdateResponse response)
    {
        // The gauge waits until the result has been shown; without a view it changes at once.
        await (InGameView?.OnShowCollabBonusResult(response) ?? Task.CompletedTask);
        _gaugeInfoModel.SetBossGaugeInfo(response.BossGaugeInfo);
    }
}
