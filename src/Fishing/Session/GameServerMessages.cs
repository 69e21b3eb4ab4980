namespace Tesmira.Fishing;

/// <summary>
/// Handles the game server's messages about players, gauges and the connection. Its events and its fish have listeners of their own:
/// <see cref="GameEventPlayer"/> and <see cref="FishBehaviourManager"/>.
/// </summary>
public sealed class GameServerMessages(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    LocationManager locationManager,
    MedalManager medalManager,
    GaugeInfoModel gaugeInfoModel,
    FishingPresenter fishingPresenter,
    VodoDedicatedGameService gameServer,
    GameServerConnection connection,
    GameEventPlayer events,
    SessionSnapshot snapshot,
    AppDataHolder appDataHolder
)
{
    private InGameView? View => viewManager.InGameView;

    /// <summary>Handles the messages until the trip ends.</summary>
    public void Listen()
    {
        Handle<PlayerList>("player_list", OnPlayers);
        Handle<SnapShot>("snap_shot", OnConnected);
        Handle<Signal>("signal", OnSignal);
        Handle<CountDownGaugeInfo>("count_down_gauge_info", OnCountDown);
        Handle<BossGaugeUpdateResponse>("boss_gauge_update_response", OnBossGaugeUpdated);
        Handle<BossGaugeControlList>("boss_gauge_control_list", OnBossGaugeControls);
        Handle<CollabBonusButtonList>("collab_bonus_player_list", list => View?.OnReceiveCollabPlayerList(list));
        Handle<CollabBonusUpdateResponse>("collab_bonus_update_response", response => OnCollabBonusUsed(response).Forget());
        if (appDataHolder.NativeConfiguration.Environment != DeploymentTarget.Production)
            Handle<BossGaugeInfo>("debug_boss_gauge_response", OnDebugGauge);
        gameServer.DgsObservable("error").Subscribe(message => connection.OnError(message).Forget()).RegisterTo(trip.Token);
    }

    private void Handle<T>(string key, Action<T> handle)
        where T : class => gameServer.Messages<T>(key).Subscribe(handle).RegisterTo(trip.Token);

    /// <summary>
    /// The server sends a snapshot to whoever connects. The answer to a purchase may have been lost with the last connection, so the medals are read again.
    /// </summary>
    private void OnConnected(SnapShot saved)
    {
        snapshot.Restore(saved).Forget();
        medalManager.UpdateMedals().Forget();
    }

    private void OnPlayers(PlayerList list)
    {
        if (list.Players is { } players)
            playerManager.UpdateFishingActivePlayerList(players);
    }

    private void OnSignal(Signal signal)
    {
        switch (signal.Name)
        {
            case "reset" or "reconnect":
                events.Clear();
                events.Start();
                fishingPresenter.SoftResetFishing();
                if (signal.Name == "reconnect")
                    connection.ConnectOrRecover().Forget();
                break;
            case "quit":
                connection.ShowConnectionLost(playerManager.EndFishing).Forget();
                break;
            case "ping":
                // The game server expects the answer under this misspelt key.
                gameServer.SendKeyValueParam("singnal", new Signal { Name = "pong" });
                break;
        }
    }

    private void OnCountDown(CountDownGaugeInfo countDown)
    {
        if (locationManager.CurrentPhaseCategory == PhaseCategory.Boss)
            gaugeInfoModel.SetCountDownGaugeInfo(countDown);
    }

    private void OnBossGaugeControls(BossGaugeControlList list) =>
        View?.OnReceiveBossGaugeControl(list.Controls?.Find(control => control.UserId == playerManager.GetMonitorPlayerPumloId()));

    private void OnBossGaugeUpdated(BossGaugeUpdateResponse response)
    {
        var isOwn = playerManager.IsOwnSelfVodoPlayerPumloId(response.UserId);
        if (response.Success)
            SetGauge(response.BossGaugeInfo);
        if (!isOwn)
            return;
        if (response.Success)
            medalManager.UpdateMedals().Forget();
        // If somebody else has just filled it, the boss comes as wished.
        else if (response.BossGaugeInfo is not { CurrentPercent: >= 100 })
            connection.ShowNotice("common_label_error", "error_message_boss_gage_max", size: DialogSize.Small).Forget();
    }

    private async Task OnCollabBonusUsed(CollabBonusUpdateResponse response)
    {
        await (View?.OnShowCollabBonusResult(response) ?? Task.CompletedTask);
        SetGauge(response.BossGaugeInfo);
        // Showing the result only counts up the footer's medals. Without this, the next cast would set them back to the old balance.
        if (response.Success && playerManager.IsOwnSelfVodoPlayerPumloId(response.UserId))
            medalManager.UpdateMedals().Forget();
    }

    /// <summary>Also puts the gauge into the snapshot, for viewers who join later.</summary>
    private void SetGauge(BossGaugeInfo? gauge)
    {
        gaugeInfoModel.SetBossGaugeInfo(gauge);
        snapshot.SetGauge(gauge);
    }

    private void OnDebugGauge(BossGaugeInfo gauge)
    {
        if (gauge.DiffPoint != 0)
            gaugeInfoModel.SetBossGaugeInfo(gauge);
    }
}
