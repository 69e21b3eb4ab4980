/*
 * Mirrors the coin balance that the host reports and spends coins through the server's shop.
 * Initialize subscribes to the host's state and SendUpdateRequest asks for a fresh report; that
 * subscription is the only place that writes the balance. A successful purchase asks for a new
 * report and then brings the medals up to date through MedalManager. The remaining methods ask the
 * host to open its purchase, history and web views.
 */
namespace Tesmira.Fishing;

/// <summary>The host's coins, as it last reported them. The game never changes them itself: the server charges.</summary>
public sealed class VodoTesmiraCoinManager(
    AppDataHolder appDataHolder,
    INativeInterfaceOutput host,
    MedalManager medalManager,
    PlayerManager playerManager,
    VodoAPIAdapter apiAdapter
) : IDisposable
{
    public const string CoinTag = "<sprite name=\"TesmiraCoin\">";

    private readonly ReactiveProperty<int> _coins = new();
    private readonly SerialDisposable _coinSubscription = new();
    private CancellationToken _token;

    /// <summary>Stays 0 for a viewer.</summary>
    public ReadOnlyReactiveProperty<int> TesmiraCoin => _coins;

    public static string GetStringTesmiraCoin(long value) => GameLocalizer.GetFormattedString("common_label_tesmira_coin", $"{value:N0}");

    /// <summary>
    /// Returns false for a viewer, before it keeps the token or subscribes to anything.
    /// </summary>
    public bool Initialize(CancellationToken token)
    {
        if (!playerManager.IsPlayer)
            return false;
        _token = token;
        // Subscribed before the request goes out, so that the answer finds a listener. A second
        // call replaces the earlier subscription instead of adding to it.
        _coinSubscription.Disposable = appDataHolder.NativeState.TakeUntil(token).Subscribe(state => _coins.Value = state.Coin);
        SendUpdateRequest();
        return true;
    }

    /// <summary>The balance changes when the host answers.</summary>
    public void SendUpdateRequest() => host.SendEvent(NativeEventOutput.MakeStateRequestUpdateEvent());

    /// <summary>
    /// Judges by the last reported balance, which may lag behind the server's. With 500 coins,
    /// prices from 0 to 500 pass, while 501 and -1 don't.
    /// </summary>
    public bool CanPay(long price) => price >= 0 && _coins.Value >= price;

    /// <summary>Continues after its screen has closed, so that what was paid for arrives.</summary>
    public async Task<ShopBuyResponse> BuyShopProductItem(EntityProductItem productItem)
    {
        // Uses the token from Initialize and takes none from the caller, which is what lets the
        // purchase outlive its screen.
        var response = await apiAdapter.PostShopBuy(
            productItem.ShopId,
            productItem.CurrentShopItemID,
            productItem.CurrentPaymentType,
            productItem.CurrentPrice,
            productItem.CurrentItemCategory ?? "",
            productItem.CurrentItemID,
            productItem.CurrentAmount,
            _token
        );
        // Without a successful result no balance is touched, and the caller gets the response to
        // deal with.
        if (response.Result is { Success: true } result)
        {
            SendUpdateRequest();
            // Shows the new balance at once, even if the next call fails.
            if (result.BuyItemInfo is { } bought && productItem.Category == APIResponseItemCategory.Medal)
                medalManager.SetBalance(bought.AfterAmount);
            // Not awaited, because the reload retries until the server responds and would hold up
            // the caller.
            medalManager.UpdateMedals().Forget();
        }
        return response;
    }

    public void ShowPurchaseView(bool coinNotEnough)
    {
        host.SendEvent(NativeEventUserEventLog.MakeSelectContentShowCoinListButton());
        host.SendEvent(NativeEventOutput.MakePurchaseViewOpenEvent(coinNotEnough));
    }

    public void ShowPurchaseHistoryView() => host.SendEvent(NativeEventOutput.MakePurchaseHistoryViewOpenEvent());

    public void ShowTokushouWebView() => host.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(WebPageUrl.TokuShou));

    public void ShowMedalRateWebView() =>
        host.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(Defines.GetURL(Defines.UrlPurchaseMedalRateDetail, GameLocalizer.GetLanguageString())));

    public void Dispose() => Disposable.Dispose(_coinSubscription, _coins);
}
