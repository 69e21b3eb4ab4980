/*
 * Takes a cart that the shop view sends as Base64 protobuf, lists it with prices, and orders what
 * is left when the user checks out. Open replaces the cart, Drop removes from that same object,
 * and BuyAsync builds its order from it, so total and order agree. Leaving and buying both end in
 * Close, which reports the remaining item ids to the view.
 */
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>Shows what the user has tried on in a shop, lets them drop some of it, and buys the rest.</summary>
internal sealed class ShopCart : HostScreen
{
    [Authored]
    private readonly SceneObject _content;

    [Authored]
    private readonly ObjectTemplate _row;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _total;

    [Authored]
    private readonly TextGraphic _balance;

    [Authored]
    private readonly Button _checkoutButton;

    private readonly AsyncLock _paying = new();
    private Api.Shop _cart = new();

    private long Total => _cart.Commodities.Sum(PriceOf);

    public override void Install()
    {
        On(
            "AvatarShop",
            "RequestPurchaseConfirm",
            viewEvent => Open(Api.Shop.Parser.ParseFrom(Convert.FromBase64String(viewEvent.Text("protobufBase64"))))
        );
        // This hides the cart without sending the shop view a message, unlike Back.
        On("VantorView", "Close", _ => Hide());
        On(_checkoutButton, () => _paying.TryRunAsync(_ => BuyAsync(), Lifetime));
        Host.Profile.Subscribe(profile => _balance.Text = Number(profile?.Coin ?? 0)).AddTo(this);
    }

    /// <summary>Ends the waiting for a purchase too. The shop finds out itself whether it was made.</summary>
    public override void Back()
    {
        this.AcquireExclusiveToken();
        Close("NotifyCartClosed");
    }

    /// <summary>
    /// A discounted amount of 0 counts as a price; the full amount applies when there is no
    /// discount.
    /// </summary>
    private static long PriceOf(Api.ShopCommodity commodity) => commodity.Discount?.DiscountedAmount ?? commodity.ConsumeAmount;

    private void Open(Api.Shop cart)
    {
        _cart = cart;
        _title.Text = cart.ShopTitle;
        _total.Text = Number(Total);
        _content.DestroyChildren();
        Show();
        foreach (var commodity in cart.Commodities)
        {
            var row = _row.Create(_content);
            row.Find("ItemName")!.Require<TextGraphic>().Text = commodity.ItemName;
            row.Find("Price")!.Require<TextGraphic>().Text = Number(PriceOf(commodity));
            row.Require<HostPicture>().Show(commodity.ColorThumbnailUrl);
            var drop = row.Find("DropButton")!;
            drop.Name = $"Drop{commodity.ItemId}";
            // While a payment runs, dropping is blocked, so the ids reported afterwards are those
            // that were ordered.
            drop.Require<Button>().Clicked.Where(_ => IsShown && !_paying.IsTaken).Subscribe(_ => Drop(commodity, row)).AddTo(row);
        }
    }

    private void Drop(Api.ShopCommodity commodity, SceneObject row)
    {
        _cart.Commodities.Remove(commodity);
        row.Destroy();
        _total.Text = Number(Total);
        if (_cart.Commodities.Count == 0)
            Back();
    }

    private async Task BuyAsync()
    {
        if (BackKeyHelper.IsLeaving(Owner))
            return;
        // With no profile loaded the comparison is false, so the order goes out and the server
        // decides.
        if (Host.Profile.CurrentValue?.Coin < Total)
        {
            Host.Get<CoinScreen>().Open(isShort: true);
            return;
        }
        var order = AvatarShopCommodity.ToPurchaseRequest(_cart.ShopId, AvatarShop.From(_cart).ShopCommodities);
        // Back acquires the token again, which ends this waiting.
        var waiting = this.AcquireExclusiveToken();
        try
        {
            // What is owned is not paid again, so the order needs no id.
            await Host.AwaitWithSpinnerAsync(HostApp.OrderAsync(() => Host.CallAsUserAsync("v1/shop/checkout", order, waiting), waiting));
            Close("NotifyPurchaseResult");
            Host.ShowDoneToast(Localizer.GetString(Label.HostBought));
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
        finally
        {
            // Runs after failure or cancellation too, since the purchase may have gone through and
            // changed the balance.
            await Host.RefreshProfileAsync();
        }
    }

    private void Close(string action)
    {
        // If Back has already hidden the cart, a purchase that still completes sends no second
        // message.
        if (!IsShown)
            return;
        Hide();
        Host.SendToView("AvatarShop", action, new { ids = _cart.Commodities.Select(static commodity => commodity.ItemId) });
    }
}
