namespace Tesmira.Fishing;

/// <summary>The purchase of medals once the user has confirmed it, for the shop and for the quick offer alike.</summary>
public sealed class MedalPurchase(VodoTesmiraCoinManager coinManager, MedalManager medalManager, SoundManager soundManager, CommonDialog commonDialog)
{
    private readonly AsyncLock _buying = new();

    public bool IsRunning => _buying.IsTaken;

    /// <summary>Tells the user what prevents the purchase, if anything. Once it is requested, it completes even if the screen closes.</summary>
    /// <returns>The server's answer; null when it was not asked.</returns>
    public async Task<ShopBuyResponse?> Buy(EntityProductItem product, CancellationToken cancel)
    {
        if (IsRunning)
            return null;
        coinManager.SendUpdateRequest();
        var obstacle =
            !coinManager.CanPay(product.CurrentPrice) ? Notices.UnknownError
            : medalManager.IsOverflowSafe(MedalType.BringMedal, product.CurrentAmount) ? "common_message_cant_have_any_more_fishing_medals"
            : null;
        if (obstacle is not null)
        {
            await commonDialog.ShowNotice(GameLocalizer.GetString(obstacle), cancel);
            return null;
        }
        ShopBuyResponse? response = null;
        await _buying.TryRunAsync(async _ => response = await Pay(product), CancellationToken.None);
        cancel.ThrowIfCancellationRequested();
        return response;
    }

    private async Task<ShopBuyResponse> Pay(EntityProductItem product)
    {
        var response = await coinManager.BuyShopProductItem(product);
        // A refusal stays on screen when the quick offer closes under it.
        if (response.Result is { Success: true })
            soundManager.PlaySE(VodoSoundNames.SeBankWallet02);
        else
            commonDialog.ShowRefusal(response.Result?.ErrorMessageLangKey, CancellationToken.None).Forget();
        return response;
    }
}
