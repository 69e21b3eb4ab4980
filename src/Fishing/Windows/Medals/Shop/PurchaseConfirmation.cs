/*
 * Asks for the last yes or no on a product and hands the answer to the screen below as a
 * VodoFinalConfirmationResponse. The presenter takes the product from its bind data, lets
 * PurchaseSummary fill in the texts and the picture, and redraws the price block whenever the coin
 * balance changes. PurchaseSummary only draws and reports taps, and the presenter decides what a
 * tap means. A yes goes out only for a product priced in coins that the balance covers.
 */
namespace Tesmira.Fishing;

/// <summary>
/// BindData is the product that was asked about, and a refusal carries it too.
/// </summary>
public readonly record struct VodoFinalConfirmationResponse(bool IsAgree, EntityProductItem BindData);

/// <summary>The last question before a purchase: what it is, its price, the balance and the terms.</summary>
public sealed class PurchaseSummary : Component
{
    /// <summary>
    /// Counted from the moment the cancel taps are subscribed to: a tap after 0.3 seconds is
    /// dropped, one after 0.6 seconds passes.
    /// </summary>
    private const double DoubleClickSeconds = 0.5;

    [Authored]
    private readonly TextGraphic _labelTitle;

    [Authored]
    private readonly ProductPicture _imageItem;

    [Authored]
    private readonly TextGraphic _textPurchaseItemInfo;

    [Authored]
    private readonly TextGraphic _textNotesMessage;

    [Authored]
    private readonly GameButton _purchaseOk;

    [Authored]
    private readonly GameButton _purchaseCancel;

    [Authored]
    private readonly GameButton _purchaseBack;

    /// <param name="view">What the back key closes. Right after it, nobody means to pay.</param>
    public Observable<Unit> OnPressOk(bool isPlayer, SceneObject view) =>
        _purchaseOk.Taps(isPlayer, throttle: 1).Where(_ => !BackKeyHelper.IsLeaving(view));

    /// <summary>The second click of a double click on a price must not close what the first has opened.</summary>
    public Observable<Unit> OnPressCancel(bool isPlayer) =>
        _purchaseCancel
            .Taps(isPlayer, throttle: 1)
            .Merge(_purchaseBack.Taps(isPlayer, throttle: 1))
            .SkipUntil(Observable.Timer(TimeSpan.FromSeconds(DoubleClickSeconds)));

    public Task SetPurchaseItemData(EntityProductItem product, int balance)
    {
        var isPass = product.Category == APIResponseItemCategory.SeasonPass;
        var start = GetStringDate(product.GetStartTimeOnServer);
        var end = GetStringDate(product.GetEndTimeOnServer);
        _labelTitle.Localize(isPass ? "common_label_season_pass_purchase" : "common_label_item_purchase_confirmation");
        // The arguments go by position and are the same for all the notes: start, end, name, then
        // start and end again. Changing their order would put wrong values into the translated
        // texts.
        _textNotesMessage.LocalizeFormatted(
            GetLocalizeKeyOfNotes(product),
            start,
            end,
            GameLocalizer.GetString(product.CurrentNameLangKey),
            start,
            end
        );
        // Fills in the price block at once; the returned task covers only the picture.
        SetBalance(product, balance);
        return _imageItem.Show(product);
    }

    public void SetBalance(EntityProductItem product, int balance)
    {
        // The comparison is strict: at a price of 500, a balance of 499 offers to buy coins and a
        // balance of 500 offers the purchase.
        _purchaseOk.Label.Localize(product.IsPaidInCoins && balance < product.CurrentPrice ? "common_label_coin_purchase" : "common_label_purchase");
        _textPurchaseItemInfo.Text = string.Join(
            '\n',
            GameLocalizer.GetString(product.CurrentNameLangKey),
            GameLocalizer.GetFormattedString(product.UnitFormat, $"{product.CurrentAmount:N0}"),
            GameLocalizer.GetFormattedString("common_label_sales_price", $"{product.CurrentPrice:N0}"),
            GameLocalizer.GetFormattedString("common_label_palate_coin", $"{balance:N0}")
        );
    }

    private static string GetStringDate(DateTime time) =>
        GameLocalizer.GetFormattedString("common_ui_datetime", time.Year, time.Month, time.Day, time.Hour, time.Minute);

    /// <summary>
    /// The campaign case must stand before the plain medal case, which would match campaign medals
    /// as well.
    /// </summary>
    private static string GetLocalizeKeyOfNotes(EntityProductItem product) =>
        product.Category switch
        {
            APIResponseItemCategory.Medal when product.IsCampaign => "common_notes_fishing_medal_purchase_campaign_1",
            APIResponseItemCategory.Medal => "common_notes_fishing_medal_purchase",
            APIResponseItemCategory.SeasonPass => "common_notes_premium_pass_purchase_campaign_1",
            _ => "",
        };
}

/// <summary>Returns yes or no to the screen below. With too few coins it opens the host's coin screen, and stays open.</summary>
public sealed class MedalPurchaseFinalConfirmationPresenter : ModalManagePresenterBase
{
    public const string View = "MedalPurchaseFinalConfirmationView";

    [Inject]
    private readonly VodoTesmiraCoinManager _coinManager;

    [Authored]
    private readonly PurchaseSummary _popup;

    public override string DisplayName => GameLocalizer.GetString("common_label_item_purchase_confirmation");

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        // Not awaited: the screen opens with the balance known so far, and the subscription below
        // brings in a newer one.
        _coinManager.SendUpdateRequest();
        // Without a product nothing is subscribed, so the buttons stay without effect.
        if (modalBindData.BindData is not EntityProductItem product)
        {
            OnErrorInitialize();
            return Task.CompletedTask;
        }
        _popup.SetPurchaseItemData(product, _coinManager.TesmiraCoin.CurrentValue).Forget();
        _coinManager.TesmiraCoin.Subscribe(balance => _popup.SetBalance(product, balance)).AddTo(this);
        _popup.OnPressOk(IsPlayer, Owner).Subscribe(_ => OnConfirm(product)).AddTo(this);
        _popup.OnPressCancel(IsPlayer).Subscribe(_ => Answer(new(false, product), VodoSoundNames.SeButtonClose01)).AddTo(this);
        return Task.CompletedTask;
    }

    private void OnConfirm(EntityProductItem product)
    {
        _coinManager.SendUpdateRequest();
        if (!product.IsPaidInCoins)
            return;
        // Asks the manager at the moment of the tap and doesn't rely on the label, which was
        // chosen when the balance last changed.
        if (_coinManager.CanPay(product.CurrentPrice))
            Answer(new(true, product), VodoSoundNames.SeButtonConfirm03);
        else
            _coinManager.ShowPurchaseView(false);
    }

    /// <summary>
    /// The way out for both answers, so that each is sent together with its sound.
    /// </summary>
    private void Answer(VodoFinalConfirmationResponse response, string sound)
    {
        SoundManager.PlaySE(sound);
        SubjectOnResume.OnNext(response);
    }
}
