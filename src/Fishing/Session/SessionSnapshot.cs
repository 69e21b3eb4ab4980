namespace Tesmira.Fishing;

/// <summary>The current state of the trip, which the owner's device shares with viewers who join late or were away.</summary>
public sealed class SessionSnapshot(
    PlayerManager playerManager,
    LocationManager locationManager,
    GaugeInfoModel gaugeInfoModel,
    FishingPresenter fishingPresenter,
    FishBehaviourManager fishManager,
    FishResultPresenter fishResultPresenter,
    VodoDedicatedGameService gameServer,
    SarnetMotionSyncService stream,
    VodoFooter footer
)
{
    private const float BackGroundTimeoutInSecond = 10;
    private static readonly TimeSpan FishInterval = TimeSpan.FromSeconds(0.5);

    private readonly SynchronizedValue<SnapShot?> _shared = new("SnapShot", isRemained: true, allowViewerSending: false, null);

    /// <summary>The server only sends fish when they turn. A viewer without any fish sets this until some arrive: a request may get lost.</summary>
    private readonly SynchronizedValue<bool> _fishRequest = new("fish_wanted", isRemained: false, allowViewerSending: true, false);
    private SnapShot? _local;
    private double _lastFrameTime;
    private bool _needRestore;

    /// <summary>Starts with an empty snapshot and gauge: the display and viewers would otherwise show the state in which the last trip ended.</summary>
    public void Begin(CancellationToken trip)
    {
        gaugeInfoModel.SetBossGaugeInfo(null);
        _shared.SetValue(null);
        _local = new();
        if (playerManager.IsOwner)
            _fishRequest.OnAnyReactivePropertyChanged().ThrottleLast(FishInterval).Subscribe(_ => gameServer.RequestMissingFish([])).RegisterTo(trip);
        if (!playerManager.IsAudience)
            return;
        _needRestore = true;
        Observable
            .Interval(FishInterval)
            .Where(_ => fishingPresenter.IsReadyToFishing && !fishManager.HasFish)
            .Subscribe(_ => _fishRequest.SetValue(true))
            .RegisterTo(trip);
        stream.WebSocketConnected.Where(connected => !connected).Subscribe(_ => _needRestore = true).RegisterTo(trip);
        _shared
            .GetReactivePropertyOfHost()
            .Where(snapShot => snapShot is { BellwickAllowed: false })
            .Subscribe(_ => fishResultPresenter.RequestBellwickCancel())
            .RegisterTo(trip);
    }

    public void SetPhase(PhaseCategory phase)
    {
        _local?.CurrentPhase = phase;
        Publish();
    }

    public void SetGauge(BossGaugeInfo? gauge)
    {
        _local?.NormalBossGauge = gauge;
        Publish();
    }

    public void SetCelebrating(bool isAllowed)
    {
        _local?.BellwickAllowed = isAllowed;
        Publish();
    }

    public void Publish()
    {
        if (playerManager.IsOwner && _local is not null)
            _shared.SetValue(_local);
    }

    /// <summary>Called each frame. Restores the state of the trip for a viewer who was away.</summary>
    public void RestoreIfNeeded()
    {
        _needRestore |= App.Time.Real - _lastFrameTime >= BackGroundTimeoutInSecond;
        _lastFrameTime = App.Time.Real;
        if (!_needRestore || !fishingPresenter.IsReadyToFishing || playerManager.IsPlayer)
            return;
        _needRestore = false;
        Restore(_shared.GetReactivePropertyOfHost().CurrentValue).Forget();
    }

    /// <summary>Resets the fishing: the game server has released whatever a disconnected player held, and sends the swimming fish again.</summary>
    public async Task Restore(SnapShot? snapShot)
    {
        fishingPresenter.SoftResetFishing();
        if (snapShot?.NormalBossGauge is not { } gauge)
            return;
        if (!snapShot.BellwickAllowed)
            fishResultPresenter.RequestBellwickCancel();
        if (snapShot.CurrentPhase != locationManager.CurrentPhaseCategory)
            await locationManager.ChangePhase(snapShot.CurrentPhase, immediate: true);
        footer.SetBossBoosterActivate(snapShot.CurrentPhase == PhaseCategory.Boss);
        if (snapShot.CurrentPhase != PhaseCategory.Boss)
            gaugeInfoModel.SetBossGaugeInfo(gauge);
    }
}
