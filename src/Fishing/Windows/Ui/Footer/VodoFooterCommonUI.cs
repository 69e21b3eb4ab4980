/*
 * Draws the medal count, the boss boost and the level in the footer's common layout. Medals are
 * set locally through SetMedalNum, which counts the text up while the frame pulses. The boost goes
 * through a synchronized value instead: SetBoost writes it, and DrawBoost reacts to it, either at
 * once through ShowBoost or with a flying badge through PlayBoostAsync. Initialize must run first,
 * because it creates that value.
 */
namespace Tesmira.Fishing;

/// <summary>The footer's medals, boss boost and level.</summary>
public sealed class VodoFooterCommonUI : VodoFooterUIBase
{
    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Authored]
    private readonly SceneObject _medalFrame;

    [Authored]
    private readonly BossRewardBadge _flyingBadge;

    [Authored]
    private readonly SceneObject _bossBadgeEffect;

    [Authored]
    private readonly SceneObject _bossBadgeHighEffect;

    [Authored]
    private readonly VodoFooterLevelPresenter _level;

    [Authored]
    private readonly BossBoostPresenter _bossBoostPresenter;

    /// <summary>A touch skips the counting of medals only after this many seconds.</summary>
    [Authored]
    private readonly float _coinTouchCancelEnableTime = 0.3f;

    [Authored]
    private readonly int _highBadgeEffectIndex = 4;

    private SynchronizedValue<long> _boost = null!;
    private Tween? _count;
    private double _countSkippableAt;
    /// <summary>
    /// The boost that this device last took note of, as opposed to the shared value. DrawBoost
    /// works out the gain from it.
    /// </summary>
    private long _drawnBoost = 1;

    [Authored]
    public TextGraphic MedalText { get; private set; }

    [Authored]
    public BossRewardBadge BossBoostRewardBadge { get; private set; }

    [Authored]
    public SceneObject BossBoosterActivate { get; private set; }

    /// <summary>Whether a gain of the boss boost is on its way into the footer.</summary>
    public bool IsBoostFlying => _flyingBadge.Owner.Active;

    public long CurrentMedal { get; private set; }
    public long CurrentBoost => _boost.GetReactivePropertyOfPlayer().CurrentValue;

    public override void Initialize()
    {
        BossBoostRewardBadge.SetValue(_drawnBoost);
        BossBoostRewardBadge.AsButton(_playerManager.IsPlayer).Subscribe(_ => ExplainBoost()).AddTo(this);
        _boost = Synchronized.Retained<long>("current_boost_value");
        _bossBoostPresenter.Initialize();
        SetMedalNum(0, isImmediate: true);
        // Tied to the parent and not to this part. It comes after the badge and the medals have
        // been given their first values, since the subscription may draw over them.
        _boost.GetReactivePropertyOfPlayer().Subscribe(DrawBoost).AddTo(Owner.Parent!);
    }

    /// <summary>An increase is counted up for one to five seconds; a decrease shows at once.</summary>
    public void SetMedalNum(long value, bool isImmediate)
    {
        // Ends the earlier count before a new one starts. Its callback, EndPulse, stops the
        // frame's tweens, and would stop the new pulse if it came later.
        _count?.Complete();
        // From 100 to 150 takes at least one second; from 150 to 100, or to the same number, takes
        // none.
        var seconds = isImmediate || value <= CurrentMedal ? 0 : Math.Max(1, VodoMathUtility.GetDoCountDuration(CurrentMedal, value));
        _count = MedalText.DoCountText(CurrentMedal, value, seconds, Defines.CoinTag, callback: EndPulse);
        // Takes the target at once, while the text is still counting, so that callers who add to
        // it don't start from a number in between.
        CurrentMedal = value;
        _countSkippableAt = App.Time.Now + _coinTouchCancelEnableTime;
        // The pulse repeats without end until EndPulse stops it. Without a count there would be no
        // callback to do so, and hence no pulse is started.
        if (_count is not null)
            _medalFrame.ScaleTo(new Vector3(1.1f), 0.4f).Delay(0.15f).Repeat(-1, backAndForth: true);
    }

    public void SetBoost(long value) => _boost.SetValue(value);

    public void UpdateLevelView() => _level.OnUpdateLevel.OnNext(default);

    /// <summary>
    /// The level may have changed while this part was hidden, so it is brought up to date each time
    /// the part appears.
    /// </summary>
    protected override void OnEnable() => UpdateLevelView();

    protected override void OnUpdate()
    {
        if (_count is { IsPlaying: true } && App.Time.Now >= _countSkippableAt && InputUtility.IsStartTouchAction())
            _count.Complete();
    }

    private void ExplainBoost() =>
        _deviceUtil.ShowToast(
            GameLocalizer.GetFormattedString("play_message_boss_prize", VodoMathUtility.GetBoostValueFormat(_drawnBoost)),
            ToastStyle.pink
        );

    private void EndPulse()
    {
        _medalFrame.KillTweens();
        _medalFrame.ScaleTo(Vector3.One, 0.1f);
    }

    private void DrawBoost(long value)
    {
        var gain = value - _drawnBoost;
        // Compares the texts, not the numbers: a change too small to alter the displayed format is
        // recorded but neither drawn nor celebrated.
        var looksTheSame = VodoMathUtility.GetBoostValueFormat(value) == VodoMathUtility.GetBoostValueFormat(_drawnBoost);
        _drawnBoost = value;
        if (looksTheSame)
            return;
        // The badge flies only for a gain, with footer effects enabled, at a fishing spot. In
        // other cases the new value appears directly.
        if (gain > 0 && IsActiveFooterEffect && _screenTransitionManager.CurrentScreenType.CurrentValue == ScreenType.Location)
            PlayBoostAsync(value, gain).Forget();
        else
            ShowBoost();
    }

    private void ShowBoost()
    {
        BossBoostRewardBadge.SetValue(_drawnBoost);
        BossBoostRewardBadge.SetColorByValue(_drawnBoost);
    }

    private async Task PlayBoostAsync(long value, long gain)
    {
        _soundManager.PlaySE(VodoSoundNames.SeBossboostGet01);
        // The badge aims at a position in the footer, so it waits until the screen has stopped
        // sliding.
        await App.Frame.Until(() => !_screenTransitionManager.IsDoingSlide, Lifetime);
        // Switched off now so that activating them after the flight starts them anew.
        _bossBadgeEffect.Active = false;
        _bossBadgeHighEffect.Active = false;
        // The flying badge carries the gain but the colour of the new total: from 10 to 15 it
        // shows 5 in the colour for 15.
        _flyingBadge.SetValue(gain);
        _flyingBadge.SetColorByValue(value);
        var energy = _stage.BossBoostRewardEnergy.Owner;
        energy.Active = true;
        await _flyingBadge.MoveToFooter(BossBoostRewardBadge.Owner.Position);
        energy.Active = false;
        _soundManager.PlaySE(VodoSoundNames.SeBossboostMerge01);
        _bossBadgeHighEffect.Active = BossBoostRewardBadge.GetColorIndexByValue(value) >= _highBadgeEffectIndex;
        _bossBadgeEffect.Active = true;
        // Draws _drawnBoost and not value, so if another change arrived during the flight, the
        // footer ends with the newest one.
        ShowBoost();
    }
}
