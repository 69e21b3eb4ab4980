/*
 * Two views of a coin balance, the second adding a slider that turns coins into medals. The slider
 * view reuses the first by overriding SetSaving, BalanceText and UpdateDisplayValue. SetSaving
 * stores the balance without writing the text, so its caller has to follow it with
 * UpdateDisplayValue. Moving the slider runs UpdateDisplayValue by itself.
 */
namespace Tesmira.Fishing;

/// <summary>The balance of coins, with buttons to buy more and to read the legal notice. It only reports presses.</summary>
public class MedalChargeTesmiraCoinProductView : ModalManageViewBase
{
    [Authored]
    private readonly TextGraphic _textTesmiraCoin;

    [Authored]
    private readonly GameButton _buttonPurchaseTesmiraCoin;

    [Authored]
    private readonly GameButton _labelTokusho;

    public Observable<Unit> OnPressPurchaseTesmiraCoin => _buttonPurchaseTesmiraCoin.Taps(IsPlayer);
    public Observable<Unit> OnPressTokusho => _labelTokusho.Taps(IsPlayer);

    protected int SavingOfTesmiraCoin { get; private set; }
    protected virtual string BalanceText => VodoTesmiraCoinManager.GetStringTesmiraCoin(SavingOfTesmiraCoin);

    private ParticleSystem? ParticleSystemForPurchase { get; set; }

    public virtual void SetSaving(int savingOfTesmiraCoin) => SavingOfTesmiraCoin = savingOfTesmiraCoin;

    public virtual void UpdateDisplayValue() => _textTesmiraCoin.Text = VodoTesmiraCoinManager.CoinTag + BalanceText;

    public void SetParticleSystemForPurchase(ParticleSystem? particleSystem) => ParticleSystemForPurchase = particleSystem;

    public void PlayParticleSystemForPurchase()
    {
        // Does nothing while no particle system has been handed over.
        if (ParticleSystemForPurchase != null)
            ParticleSystemForPurchase.Owner.Restart();
    }

    protected override Task OnInitialize(bool isPlayer)
    {
        _labelTokusho.Owner.Active = Localizer.ShouldShowTokushou();
        return Task.CompletedTask;
    }
}

/// <summary>The balance of coins, with a slider that chooses how many to turn into medals.</summary>
public sealed class MedalChargeTesmiraCoinSliderView : MedalChargeTesmiraCoinProductView
{
    private const int MaxCoinsAtOnce = 10000;

    [Authored]
    private readonly Slider _slider;

    [Authored]
    private readonly TextGraphic _textPurchaseMedal;

    [Authored]
    private readonly GameButton _buttonCancel;

    [Authored]
    private readonly GameButton _buttonPurchaseMedal;

    /// <summary>Medals per coin.</summary>
    public int TesmiraCoinExchangeRate { get; private set; }

    public int ToBePayTesmiraCoin => (int)_slider.Value;
    public int ToBePayTesmiraCoinLimit => (int)_slider.Max;
    /// <summary>
    /// The cast comes before the multiplication, which could overflow an int: a rate of 300,000
    /// times 10,000 coins is 3,000,000,000, above the limit of 2,147,483,647.
    /// </summary>
    public long ToBePurchaseMedal => (long)TesmiraCoinExchangeRate * ToBePayTesmiraCoin;
    public Observable<Unit> OnPressCancel => _buttonCancel.Taps(IsPlayer);
    public Observable<Unit> OnPressPurchaseMedal => _buttonPurchaseMedal.Taps(IsPlayer);
    /// <summary>
    /// The slider's value is cut to whole coins, and repeats are dropped: a move from 2.3 to 2.8
    /// stays at 2 and reports nothing.
    /// </summary>
    public Observable<int> SliderOnChanged => _slider.Changed.Select(static value => (int)value).DistinctUntilChanged();
    /// <summary>
    /// Reports at each release, even if the amount is the same as before, unlike SliderOnChanged.
    /// </summary>
    public Observable<int> SliderOnRelease => _slider.Owner.Watch(PointerAction.Release).Select(_ => ToBePayTesmiraCoin);

    protected override string BalanceText => $"{ToBePayTesmiraCoin:N0}/{SavingOfTesmiraCoin:N0}";

    public void SetCoinRate(int coinRate) => TesmiraCoinExchangeRate = coinRate;

    public override void SetSaving(int savingOfTesmiraCoin)
    {
        base.SetSaving(savingOfTesmiraCoin);
        // With 300 coins the slider ends at 300, with 25,000 at 10,000. The text still shows the
        // full balance, such as 10,000/25,000.
        _slider.Max = Math.Min(savingOfTesmiraCoin, MaxCoinsAtOnce);
    }

    public override void UpdateDisplayValue()
    {
        base.UpdateDisplayValue();
        _textPurchaseMedal.Text = $"{Defines.CoinTag}{ToBePurchaseMedal:N0}";
        // A purchase of zero coins is ruled out here, at each update of the display.
        _buttonPurchaseMedal.SetEnabled(ToBePayTesmiraCoin != 0);
    }

    public void Clear() => _slider.Value = _slider.Min;

    protected override Task OnInitialize(bool isPlayer)
    {
        // Nothing is chosen yet, and the display isn't updated here, so the button has to start
        // disabled.
        _buttonPurchaseMedal.SetEnabled(false);
        OnPressCancel.Subscribe(_ => Clear()).AddTo(this);
        SliderOnChanged.Subscribe(_ => UpdateDisplayValue()).AddTo(this);
        return base.OnInitialize(isPlayer);
    }
}
