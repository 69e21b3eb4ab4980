/*
 * Fetches the user's payments anew whenever the view asks for it, then opens the sheet with one
 * row per payment, in the order the server sent them.
 */
namespace Tesmira.Desktop;

/// <summary>Where the user's coins came from and where they went, newest first.</summary>
internal sealed class PurchaseHistory : RowSheet
{
    public override void Install() => On("PurchaseHistoryView", "Open", _ => OpenAsync());

    public Task OpenAsync() => TryAsync(FillAsync());

    /// <summary>
    /// A reason not listed here still gets a row, under the general name for coins.
    /// </summary>
    private static string NameOf(string reason) =>
        Text(
            reason switch
            {
                "gacha" => Label.StreamingMenuGacha,
                "shop" => Label.HostShop,
                "gift" => Label.GiftTitle,
                _ => Label.HostCoins,
            }
        );

    private async Task FillAsync()
    {
        var payments = await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Payment[]>($"users/{Host.PumloId}/payments", Lifetime));
        Open(Text(Label.CommonTextLinkPurchaseHistory), payments.Length == 0 ? Text(Label.HostNoPurchases) : "");
        // A plus is added above zero: 500 gets one, while 0 and -500 go to Number as they are.
        foreach (var (time, amount, reason) in payments)
            AddRow($"{time.ToLocalTime().ToString("d", Localizer.Culture)}  {NameOf(reason)}", (amount > 0 ? "+" : "") + Number(amount));
    }

    private sealed record Payment(DateTimeOffset Time, int Amount, string Reason);
}
