/*
 * Shows the content of the medal bank and animates its changes. Initialize sets the texts, the
 * timer and the first amount; from then on each tick of the timer updates the medals and passes
 * the new amount to SetSaving. A rise drops a coin before the number changes, while anything else
 * is written at once. AnimationWithdrawal stops the timer, so Refresh has to follow before the
 * bank counts on.
 */
namespace Tesmira.Fishing;

/// <summary>The medal bank: a piggy bank that gains a coin at each step, the time until it is full, and the button that empties it.</summary>
public sealed class MedalChargeGeneratorView : Component
{
    private const float DropSeconds = 0.3f;
    private const float WithdrawalSeconds = 0.5f;

    [Inject]
    private readonly MedalManager _medalManager;

    [Authored]
    private readonly TextGraphic _bankMedals;

    [Authored]
    private readonly CountDownTimer _countDownTimer;

    [Authored]
    private readonly GameButton _buttonWithdrawal;

    [Authored]
    private readonly SceneObject _pig;

    [Authored]
    private readonly Image _droppingCoin;

    [Authored]
    private readonly TextGraphic _textMedalReceivingCondition;

    /// <summary>
    /// The one running animation. It is completed before another begins, so that its final amount
    /// is written first.
    /// </summary>
    private Tween? _tween;
    /// <summary>
    /// The amount last settled on, which lags behind Content while a coin is falling.
    /// </summary>
    private long _saving;

    private long Content => _medalManager.GetModel(MedalType.Generator).Saving.CurrentValue;

    public Observable<Unit> Taps(bool isPlayer) => _buttonWithdrawal.Taps(isPlayer, throttle: 1);

    public void Initialize()
    {
        const string Clock = @"hh\:mm\:ss";
        var filling = GameLocalizer.GetString("common_ui_service_box_timer_normal");
        var full = GameLocalizer.GetString("common_ui_service_box_timer_full");
        _countDownTimer.Initialize(filling, full, Clock, Clock, Clock, @"d\.hh\:mm\:ss");
        _textMedalReceivingCondition.LocalizeFormatted("common_notes_medal_generator_receipt_conditions", $"{_medalManager.ReceivableMedalLimit:N0}");
        _medalManager.CurrentBringMedal.Subscribe(_ => _textMedalReceivingCondition.Owner.Active = !_medalManager.IsReceivableMedal).AddTo(this);
        _countDownTimer.OnSpecifiedTime.Subscribe(_ => OnUpdateGeneratorTime()).AddTo(this);
        // Setting the amount first means that Refresh finds no rise, so opening the bank drops no
        // coin.
        SetSavingNonAnimation(Content);
        Refresh();
    }

    /// <summary>Shows the medal manager's current values.</summary>
    public void Refresh()
    {
        _countDownTimer.StartTimer(_medalManager.GeneratorFullChargeUnixTime, _medalManager.GeneratorInterval * 1000);
        SetSaving(Content);
    }

    /// <summary>
    /// Completing the old tween first brings _saving up to date, and the count down starts from
    /// there. The button stays disabled until an amount is set again. _saving becomes 0 at once, so
    /// any later content counts as a rise.
    /// </summary>
    public Task AnimationWithdrawal()
    {
        _countDownTimer.StopTimer();
        _tween?.Complete();
        _buttonWithdrawal.SetEnabled(false);
        _tween = _bankMedals.DoCountText(_saving, 0, WithdrawalSeconds, Defines.CoinTag)!;
        _saving = 0;
        return _tween.Finished(Lifetime);
    }

    private void OnUpdateGeneratorTime()
    {
        // The manager has to update first, or Content would still give the amount from before this
        // tick.
        _medalManager.QuickUpdateMedals();
        SetSaving(Content);
    }

    private void SetSaving(long saving)
    {
        _tween?.Complete();
        // From 120 to 130 the text still reads 120 while the coin falls, and changes after 0.3
        // seconds.
        if (saving > _saving)
            _tween = Tween.Value(0, 1, DropSeconds, PigDropCoin).With(Ease.Linear).BoundTo(this).Then(() => SetSavingNonAnimation(saving));
        else
            SetSavingNonAnimation(saving);
    }

    /// <summary>
    /// The button needs both something to withdraw and room for the user to receive it.
    /// </summary>
    private void SetSavingNonAnimation(long saving)
    {
        _saving = saving;
        _bankMedals.Text = $"{Defines.CoinTag}{saving:N0}";
        _buttonWithdrawal.SetEnabled(saving != 0 && _medalManager.IsReceivableMedal);
    }

    /// <summary>
    /// Time runs from 0 to 1. The coin falls ever faster, from 24 through 10 at half time to -32,
    /// where it vanishes. The pig is widest at half time, 1.08 by 0.92, and has its normal shape
    /// again at the end.
    /// </summary>
    private void PigDropCoin(float time)
    {
        var squash = 0.08f * MathF.Sin(time * MathF.PI);
        _droppingCoin.Alpha = time < 1 ? 1 : 0;
        _droppingCoin.Owner.Rect.Position = new Vector2(0, 24 - 56 * time * time);
        _pig.LocalScale = new Vector3(1 + squash, 1 - squash, 1);
    }
}
