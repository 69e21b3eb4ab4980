/*
 * Keeps a small record of phase, gauge and celebration that the owner publishes and viewers
 * restore from. The Set methods change _localSnapShot and publish it; before StartFishingGame has
 * created it they do nothing. On the viewer's side WatchOwnersSnapShot marks when a restore is
 * due, and RestoreIfNeeded carries it out once the trip is ready.
 */
namespace Tesmira.Fishing;

// Where the trip stands, for viewers who come late or were away.
public sealed partial class VodoBaseManager
{
    private const float BackGroundTimeoutInSecond = 10;

    private SynchronizedValue<SnapShot?>? _synchronizedSnapShot;
    private SnapShot? _localSnapShot;
    private double _lastFrameTime;
    private bool _needRestore;

    private void SetPhaseCategoryToSnapShot(PhaseCategory phase)
    {
        _localSnapShot?.CurrentPhase = phase;
        PublishSnapShot();
    }

    private void SetGaugeToSnapShot(BossGaugeInfo? gauge)
    {
        _localSnapShot?.NormalBossGauge = gauge;
        PublishSnapShot();
    }

    private void SetCelebratingToSnapShot(bool isAllowed)
    {
        _localSnapShot?.BellwickAllowed = isAllowed;
        PublishSnapShot();
    }

    private void PublishSnapShot()
    {
        if (_playerManager.IsOwner && _localSnapShot is not null)
            _synchronizedSnapShot!.SetValue(_localSnapShot);
    }

    private void WatchOwnersSnapShot(CancellationToken trip)
    {
        _needRestore = true;
        _sarnetSyncService.WebSocketConnected.Where(connected => !connected).Subscribe(_ => _needRestore = true).RegisterTo(trip);
        _synchronizedSnapShot!
            .GetReactivePropertyOfHost()
            .Where(snapShot => snapShot is { BellwickAllowed: false })
            .Subscribe(_ => _fishResultPresenter.RequestBellwickCancel())
            .RegisterTo(trip);
    }

    private void RestoreIfNeeded()
    {
        // A gap of 10 real seconds between two calls counts as time away: calls 0.02 seconds apart
        // change nothing, a pause of 12 seconds asks for a restore. The flag stays set until the
        // trip is ready.
        _needRestore |= App.Time.Real - _lastFrameTime >= BackGroundTimeoutInSecond;
        _lastFrameTime = App.Time.Real;
        if (!_needRestore || !_fishingPresenter.IsReadyToFishing || _playerManager.IsPlayer)
            return;
        _needRestore = false;
        _fishingPresenter.SoftResetFishing();
        RestoreFromSnapShot(_synchronizedSnapShot!.GetReactivePropertyOfHost().CurrentValue).Forget();
    }

    private async Task RestoreFromSnapShot(SnapShot? snapShot)
    {
        _fishingPresenter.ForceReadyAllPlayers();
        // A snapshot without a gauge has nothing to restore yet, though the players have been made
        // ready by then.
        if (snapShot?.NormalBossGauge is not { } gauge)
            return;
        if (!snapShot.BellwickAllowed)
            _fishResultPresenter.RequestBellwickCancel();
        if (snapShot.CurrentPhase != _locationManager.CurrentPhaseCategory)
            await _locationManager.ChangePhase(snapShot.CurrentPhase, immediate: true);
        // In the boss phase the gauge shows the countdown, which the normal value would overwrite.
        if (snapShot.CurrentPhase != PhaseCategory.Boss)
            _gaugeInfoModel.SetBossGaugeInfo(gauge);
    }
}
