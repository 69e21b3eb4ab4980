/*
 * Loads the shop's products into a fixed set of panels and leads a purchase from the tap to the
 * completed view. A tap reaches OnBuyProductItem, which suspends this screen for the confirmation;
 * OnResume receives the answer and starts Buy if the user agreed. Buy hands the list in the
 * server's response back to SetProductItems, so the panels follow each purchase. Each panel judges
 * the balance against its own product, which is why SetProductItems ends with ShowBalance.
 */
namespace Tesmira.Fishing;

/// <summary>The shop that sells medals for coins.</summary>
public sealed class MedalPurchasePresenter : ModalManagePresenterBase, IPurchaseScreen
{
    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly VodoTesmiraCoinManager _coinManager;

    [Inject]
    private readonly MedalPurchase _purchase;

    [Inject]
    private readonly MedalShower _medalShower;

    [Authored]
    private readonly int _shopId;

    [Authored]
    private readonly TextGraphic _textTesmiraCoinSaving;

    [Authored]
    private readonly GameButton _buttonPurchaseTesmiraCoin;

    [Authored]
    private readonly GameButton _labelPurchaseMedalRateDetail;

    [Authored]
    private readonly List<MedalPurchaseProductPanel> _productPanel = [];

    public override string DisplayName => GameLocalizer.GetString("common_label_fishing_medal_purchase");

    /// <summary>
    /// Constant, so changes passed through AfterPurchase wait for as long as this screen is found
    /// in the scene, not just during a payment.
    /// </summary>
    bool IPurchaseScreen.IsPurchasing => true;

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        _medalManager.UpdateMedals().Forget();
        _coinManager.SendUpdateRequest();
        // Taps and balance are subscribed after this wait, when the panels have been given their
        // products.
        SetProductItems((await _apiAdapter.GetShopList(Lifetime)).ShopList);
        // The panels are merged before the throttle, so a quick tap on a second panel is dropped
        // too. A throttle for each panel would let both through.
        _productPanel.Select(panel => panel.Taps(IsPlayer)).Merge().ThrottleFirst(DelayForRepeatedHits).Subscribe(OnBuyProductItem).AddTo(this);
        _buttonPurchaseTesmiraCoin.Taps(IsPlayer, throttle: 1).Subscribe(_ => _coinManager.ShowPurchaseView(false)).AddTo(this);
        _labelPurchaseMedalRateDetail.Taps(IsPlayer, throttle: 1).Subscribe(_ => _coinManager.ShowMedalRateWebView()).AddTo(this);
        _coinManager.TesmiraCoin.Subscribe(ShowBalance).AddTo(this);
    }

    protected override Task OnResume(object? bindData)
    {
        if (bindData is VodoFinalConfirmationResponse { IsAgree: true } answer)
            Buy(answer.BindData).Forget();
        return Task.CompletedTask;
    }

    private void SetProductItems(List<ShopList>? shops)
    {
        // With no products for this shop, the panels keep what they show.
        if (EntityProductItem.FromShop(shops, _shopId) is not { } products)
            return;
        // With 5 panels and 3 products, the last 2 panels get null and hide. With 7 products, the
        // last 2 aren't shown and the warning below is logged.
        foreach (var (index, panel) in _productPanel.Index())
            panel.SetProductItemData(products.ElementAtOrDefault(index));
        if (products.Count > _productPanel.Count)
            App.Log.Warning($"The shop has {products.Count} products, but room for {_productPanel.Count}.");
        ShowBalance(_coinManager.TesmiraCoin.CurrentValue);
    }

    private void ShowBalance(int balance)
    {
        _textTesmiraCoinSaving.Text = VodoTesmiraCoinManager.CoinTag + VodoTesmiraCoinManager.GetStringTesmiraCoin(balance);
        _productPanel.ForEach(panel => panel.SetButtonActiveBySavingCurrency(balance));
    }

    private void OnBuyProductItem(EntityProductItem product)
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        // Other categories play the sound but go no further, and so does a tap while a purchase is
        // running.
        if (product.Category == APIResponseItemCategory.Medal && !_purchase.IsRunning)
            SubjectOnSuspend.OnNext(new(MedalPurchaseFinalConfirmationPresenter.View, product));
    }

    private async Task Buy(EntityProductItem product)
    {
        // If the screen closes during the payment, Buy still completes it and then throws because
        // Lifetime has ended, so nothing below runs.
        var response = await _purchase.Buy(product, Lifetime);
        // Done before the result is checked, because a refusal can bring a newer list as well.
        SetProductItems(response?.ShopList);
        if (response?.Result is not { Success: true })
            return;
        _medalShower.Play(static stage => stage.MedalPurchaseInProductItem);
        SubjectOnSuspend.OnNext(new("MedalPurchaseCompletedView", new VodoPurchaseCompletedBindData(product.CurrentAmount, product)));
    }
}

/// <summary>One product of the shop, with its sale's count-down.</summary>
public sealed class MedalPurchaseProductPanel : Component
{
    [Authored]
    private readonly ProductPicture _imageProductIcon;

    [Authored]
    private readonly TextGraphic _textProductName;

    [Authored]
    private readonly SceneObject _rootSales;

    [Authored]
    private readonly CountDownTimer _countDownTimerToEndSales;

    [Authored]
    private readonly TextGraphic _textRemainPurchaseCountSales;

    [Authored]
    private readonly PaymentTesmiraCoinButton _buttonBuy;

    public EntityProductItem? CurrentProductItem { get; private set; }

    /// <summary>
    /// The product is read at the time of the tap, so one subscription stays valid when
    /// SetProductItemData changes it. Taps on a panel without a product are dropped.
    /// </summary>
    public Observable<EntityProductItem> Taps(bool isPlayer) => _buttonBuy.Taps(isPlayer).Select(_ => CurrentProductItem).WhereNotNull();

    public void SetProductItemData(EntityProductItem? product)
    {
        CurrentProductItem = product;
        Owner.Active = product is not null;
        if (product is null)
            return;
        _buttonBuy.Owner.Name = $"Buy_{product.RawProductItemInfo?.ShopItemId}";
        _imageProductIcon.Show(product).Forget();
        // Medals sold for coins show their amount instead of a name.
        _textProductName.Text = product is { IsPaidInCoins: true, Category: APIResponseItemCategory.Medal }
            ? $"{product.CurrentAmount:N0}"
            : GameLocalizer.GetString(product.CurrentNameLangKey);
        _buttonBuy.SetPrice(product);
        // Panels are reused. The previous sale's timer must stop here, since nothing below
        // restarts it for a product without a sale.
        _countDownTimerToEndSales.StopTimer();
        _rootSales.Active = product.IsCampaign;
        if (product.Sale is { } sale)
            ShowSale(product, (APIResponseCampaignType)sale.CampaignType);
    }

    /// <summary>The button stays disabled once the sale has ended.</summary>
    public void SetButtonActiveBySavingCurrency(long savingOfCurrency) =>
        _buttonBuy.SetActiveBySavingTesmiraCoin(CurrentProductItem is { HasSaleEnded: false } ? savingOfCurrency : -1);

    protected override void OnStart() => _countDownTimerToEndSales.OnCountDownFinished.Subscribe(_ => OnEndTime()).AddTo(this);

    private void OnEndTime()
    {
        // The product is asked again rather than trusting the timer alone.
        // SetButtonActiveBySavingCurrency passes the same -1 after the end, so a later change of
        // balance doesn't enable the button again.
        if (CurrentProductItem is { HasSaleEnded: true })
            _buttonBuy.SetActiveBySavingTesmiraCoin(-1);
    }

    private void ShowSale(EntityProductItem product, APIResponseCampaignType type)
    {
        var format = GameLocalizer.GetString(
            type switch
            {
                APIResponseCampaignType.Season => "common_ui_campaign_cc_discount_end_time_full",
                APIResponseCampaignType.Dairy => "common_ui_campaign_CC_discount_end_time",
                _ => "",
            }
        );
        var ended = GameLocalizer.GetString("common_ui_campaign_ended");
        _countDownTimerToEndSales.Initialize(format, ended, "s", @"m\:ss", @"h\:mm\:ss", GameLocalizer.GetString("common_ui_time_with_days"));
        _countDownTimerToEndSales.StartTimer(product.SaleEnd, 0);
        // A Season sale shows only its time, while other types also show how many purchases
        // remain.
        _textRemainPurchaseCountSales.Owner.Active = type != APIResponseCampaignType.Season;
        _textRemainPurchaseCountSales.LocalizeFormatted("common_ui_campaign_CC_discount_number_of_times", product.RemainPurchasableCount);
    }
}
