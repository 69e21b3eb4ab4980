/*
 * Picks one medal product from the shop and sells it in the sliding offer, behind a confirmation.
 * The base class awaits Prepare first, which sets _product for Show and the purchase; if it
 * returns false, the view closes. A purchase goes from the payment button through
 * OpenFinalConfirmationView and the OK button to MedalPurchase.Buy, then to CloseMenu. The
 * confirmation's active state is shared by all of this: it blocks a second opening, redirects
 * Leave and counts as purchasing, which holds back the changes that the base class passes through
 * AfterPurchase.
 */
namespace Tesmira.Fishing;

/// <summary>Offers one product of the shop.</summary>
public sealed class MedalQuickPurchasePresenter : MedalQuickPresenterBase, IPurchaseScreen
{
    private const float CountUpSeconds = 1;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly VodoTesmiraCoinManager _coinManager;

    [Inject]
    private readonly MedalPurchase _purchase;

    [Authored]
    private readonly int _shopId;

    /// <summary>In coins; it decides which product is offered.</summary>
    [Authored]
    private readonly long _budget;

    [Authored]
    private readonly TextGraphic _textToBePurchaseMedal;

    [Authored]
    private readonly ProductPicture _imageProductIcon;

    [Authored]
    private readonly TextGraphic _textSalesRemainDay;

    [Authored]
    private readonly TextGraphic _textSalesRemainPurchaseCount;

    [Authored]
    private readonly PaymentTesmiraCoinButton _buttonPaymentTesmiraCoin;

    [Authored]
    private readonly GameButton _buttonPurchaseTesmiraCoin;

    /// <summary>The confirmation with its veil.</summary>
    [Authored]
    private readonly CanvasGroup _finalConfirmation;

    [Authored]
    private readonly PurchaseSummary _popup;

    /// <summary>
    /// Assigned in Prepare before it returns true, so code that runs once the offer is open can
    /// rely on it.
    /// </summary>
    private EntityProductItem _product = null!;
    private Tween? _countUp;

    bool IPurchaseScreen.IsPurchasing => IsConfirming || _purchase.IsRunning;

    private bool IsConfirming => _finalConfirmation.Owner.Active;

    /// <summary>The cheapest sale within the budget, else what regularly costs just the budget, else the cheapest. More medals win a tie.</summary>
    internal static EntityProductItem? PickUpProductItem(IEnumerable<EntityProductItem> products, long budget)
    {
        var offers = products.Where(static product => product is { Category: APIResponseItemCategory.Medal, IsPaidInCoins: true }).ToList();
        var byPrice = offers.OrderBy(static offer => offer.CurrentPrice).ThenByDescending(static offer => offer.CurrentAmount).ToList();
        // With a budget of 100, a sale at 80 beats both a sale at 120 and a regular price of 100.
        // Without a sale in budget, the regular price must be exactly 100: offers at 90 and 110
        // both miss, and the cheapest, 90, is taken. Null comes back only when no medal product is
        // paid in coins.
        return byPrice.Find(offer => offer.IsCampaign && offer.CurrentPrice <= budget)
            ?? offers.Where(offer => offer.RawProductItemInfo!.Price == budget).MaxBy(static offer => offer.CurrentAmount)
            ?? byPrice.FirstOrDefault();
    }

    protected override async Task<bool> Prepare()
    {
        _coinManager.SendUpdateRequest();
        var shops = await _apiAdapter.Quietly.GetShopList(Lifetime);
        // A shop that isn't found counts as an empty one; both lead to false, and the base class
        // closes the view.
        if (PickUpProductItem(EntityProductItem.FromShop(shops.ShopList, _shopId) ?? [], _budget) is not { } product)
            return false;
        _product = product;
        SetupDisplay(product);
        var isPlayer = PlayerManager.IsPlayer;
        _coinManager.TesmiraCoin.Subscribe(coins => _buttonPaymentTesmiraCoin.SetActiveBySavingTesmiraCoin(coins)).AddTo(this);
        _buttonPaymentTesmiraCoin
            .Taps(isPlayer)
            .Where(_ => !IsConfirming && !_purchase.IsRunning)
            .Subscribe(_ => OpenFinalConfirmationView().Forget())
            .AddTo(this);
        _buttonPurchaseTesmiraCoin.Taps(throttle: 1).Subscribe(_ => _coinManager.ShowPurchaseView(false)).AddTo(this);
        _popup.OnPressCancel(isPlayer).Subscribe(_ => CloseFinalConfirmationView(VodoSoundNames.SeButtonClose01).Forget()).AddTo(this);
        _popup.OnPressOk(isPlayer, Owner).Subscribe(_ => OnPressOkFromFinalConfirmationView().Forget()).AddTo(this);
        return true;
    }

    protected override void MarkAsOffered() => MedalManager.OpenedMedalQuickPurchaseView();

    protected override async Task Show()
    {
        var payment = _buttonPaymentTesmiraCoin.Owner.GetOrAdd<CanvasGroup>();
        // Payment is locked until the count-up calls back, so the user can't pay before the full
        // amount is on display.
        payment.Interactable = false;
        // The base class calls Show again when the panel returns after stepping aside. Without the
        // Kill, an unfinished count-up and the new one would write to the same text.
        _countUp?.Kill();
        _countUp = _textToBePurchaseMedal.DoCountText(
            0,
            _product.CurrentAmount,
            CountUpSeconds,
            Defines.CoinTag,
            callback: () => payment.Interactable = true
        );
        await base.Show();
    }

    /// <summary>Closes the confirmation first, and the offer with the next press.</summary>
    protected override void Leave()
    {
        // While the confirmation is still opening or closing, it is active but not interactable,
        // and a press does nothing at all. It must not fall through to base.Leave, which would
        // close the whole offer.
        if (!IsConfirming)
            base.Leave();
        else if (_finalConfirmation.Interactable)
            CloseFinalConfirmationView(VodoSoundNames.SeButtonClose01).Forget();
    }

    private void SetupDisplay(EntityProductItem product)
    {
        _imageProductIcon.Show(product).Forget();
        _buttonPaymentTesmiraCoin.SetPrice(product);
        // Days counts whole days, so 2 days and 20 hours give 2, and 5 hours give 0, which is
        // raised to 1.
        var days = GameLocalizer.GetFormattedString("common_ui_unit_days", Math.Max(1, product.GetRemainToEndTimeOnServer.Days));
        _textSalesRemainDay.LocalizeFormatted("common_ui_campaign_CC_discount_end_time", days);
        _textSalesRemainPurchaseCount.LocalizeFormatted("common_ui_campaign_CC_discount_number_of_times", product.RemainPurchasableCount);
        // Each text's parent is switched, so that the whole row disappears. The rows have separate
        // conditions: the second needs a sale with a CampaignNum above 0.
        _textSalesRemainDay.Owner.Parent!.Active = product.IsCampaign;
        _textSalesRemainPurchaseCount.Owner.Parent!.Active = product.Sale is { CampaignNum: > 0 };
    }

    private async Task OpenFinalConfirmationView()
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        // Activated before the animation, so IsConfirming is true at once and another tap on the
        // payment button is dropped.
        _finalConfirmation.Owner.Active = true;
        _popup.SetPurchaseItemData(_product, _coinManager.TesmiraCoin.CurrentValue).Forget();
        await _popup.Owner.Require<UIScaleAnimation>().Show();
        _finalConfirmation.Interactable = true;
    }

    private async Task CloseFinalConfirmationView(string sound)
    {
        SoundManager.PlaySE(sound);
        // The reverse order of opening: presses are refused first, and IsConfirming stays true
        // until the animation has ended.
        _finalConfirmation.Interactable = false;
        await _popup.Owner.Require<UIScaleAnimation>().Hide();
        _finalConfirmation.Owner.Active = false;
    }

    /// <summary>The offer closes after any response. A user who closes it earlier still gets the medals.</summary>
    private async Task OnPressOkFromFinalConfirmationView()
    {
        await CloseFinalConfirmationView(VodoSoundNames.SeButtonConfirm03);
        // Null means that the server was not asked, for example because a notice named an
        // obstacle, and the offer stays open for another try.
        if (await _purchase.Buy(_product, Lifetime) is not null)
            await CloseMenu();
    }
}
