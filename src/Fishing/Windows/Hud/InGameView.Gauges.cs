/*
 * Draws the boss gauge from what GaugeInfoModel and LocationManager emit. BossGaugeInfo fills it
 * through Fill and SetStageProgress, while a countdown sets its level at once and lets it run
 * empty. CommonBossGaugeSetup follows the phase and switches free bets, colours, the bonus and the
 * button that fills the gauge. Levels pass through SetWaterVolume, which turns a percentage into
 * the inverted terms of the gauge.
 */
namespace Tesmira.Fishing;

// The boss gauge, the button that fills it at once, and the collab bonus.
public sealed partial class InGameView
{
    [Authored]
    private readonly GaugeWave _stageGaugeUI;

    [Authored]
    private readonly GaugeWaveColor _gaugeWaveColor;

    [Authored]
    private readonly BossGaugeUpdateUI _bossGaugeUpdateUI;

    [Authored]
    private readonly CollabBonusUI _collabBonusUI;

    [Inject]
    private readonly GaugeInfoModel _gaugeInfoModel;

    [Inject]
    private readonly LocationManager _locationManager;

    /// <summary>
    /// Expects 0 to 100. The cast drops the fraction of the charge, so the level is rounded up:
    /// 30.5 gives a charge of 69 and draws 31, and 99.5 already draws a full 100.
    /// </summary>
    public GaugeSetResult SetWaterVolume(float percent, bool immediate)
    {
        _stageGaugeUI.SetSavingMax(100);
        // SetWaterVolume(charge, saving) draws the saving minus the charge.
        return _stageGaugeUI.SetWaterVolume((int)(100 - percent), 100, immediate);
    }

    public GaugeSetResult SetStageProgress(float percent, bool immediate, bool isCountUp)
    {
        if (isCountUp)
            _soundManager.PlaySE(VodoSoundNames.SeBossgaugeUp01);
        return SetWaterVolume(percent, immediate);
    }

    public void OnReceiveBossGaugeControl(BossGaugeControl? control) => _bossGaugeUpdateUI.SetControl(control);

    public void OnReceiveCollabPlayerList(CollabBonusButtonList list) => _collabBonusUI.UpdateCollabBonusPlayer(list).Forget();

    /// <summary>Results that come close together are shown one after another.</summary>
    public async Task OnShowCollabBonusResult(CollabBonusUpdateResponse response)
    {
        await App.Frame.Until(() => !_collabBonusUI.IsShowCollabBonusResult, Lifetime);
        await _collabBonusUI.ShowCollabBonusResult(response);
    }

    private void BossGaugeInNormalPhaseSetup()
    {
        _gaugeInfoModel.BossGaugeInfo.WhereNotNull().Subscribe(gauge => Fill(gauge).Forget()).AddTo(this);
        // The first value is dropped, so only a later one pauses or resumes the gauge.
        _gaugeInfoModel
            .PauseGaugeInfo.Skip(1)
            .Subscribe(isPaused =>
            {
                if (isPaused)
                    _stageGaugeUI.PauseWaterVolume();
                else
                    _stageGaugeUI.PlayWaterVolume();
            })
            .AddTo(this);

        async Task Fill(BossGaugeInfo gauge)
        {
            // Without this check, a gauge update would bring back the left menu while the display
            // is hidden or after a team battle has ended. The level is set in either case.
            if (!_isStopPolling && !_isEndTeamBattle)
                await ShowLeftMenu().WaitAsync(Lifetime);
            SetStageProgress(gauge.CurrentPercent, immediate: false, isCountUp: gauge.DiffPoint > 0);
        }
    }

    private void BossGaugeDecreaseSetup()
    {
        _gaugeInfoModel
            .CountDownGaugeInfo.Skip(1)
            .WhereNotNull()
            .Subscribe(countDown =>
            {
                // This cast comes before the conversion, so a countdown is rounded down: 30.5
                // becomes 30, which is a charge of 70.
                SetWaterVolume((int)countDown.TotalPointPercent, immediate: true);
                _stageGaugeUI.SetWaterVolumeEmptyTimer(countDown.RemainingTimeMs / 1000f);
            })
            .AddTo(this);
        _playerManager.IsShowingHostError.Subscribe(isShowing => _stageGaugeUI.IsHeld = isShowing).AddTo(this);
    }

    /// <summary>
    /// The prepended false gives the first phase a predecessor, so it is handled at once instead of
    /// waiting for a second. Leaving the boss phase gives the pair true, false, and only that pair
    /// empties the gauge.
    /// </summary>
    private void CommonBossGaugeSetup() =>
        _locationManager
            .CurrentPhaseCategoryNum.Select(phase => (PhaseCategory)phase == PhaseCategory.Boss)
            .Prepend(false)
            .Pairwise()
            .Subscribe(boss =>
            {
                _betManager.SetFreeBet(boss.Current);
                _collabBonusUI.Owner.Active = !boss.Current;
                _bossGaugeUpdateUI.SetActive(!boss.Current && !IsTeamBattle && _playerManager.IsPlayer);
                if (boss.Current)
                {
                    _gaugeWaveColor.SetBossPhaseColor();
                    return;
                }
                _footer.SetBossBoosterActivate(false);
                _gaugeWaveColor.SetNormalPhaseColor();
                // The gauge still shows the boss's remaining time, which is no progress towards the next boss.
                if (boss.Previous)
                    SetWaterVolume(0, immediate: true);
            })
            .AddTo(this);
}
