/*
 * Sells fixed packs of coins through the host's servers. Install ties each button to a pack, and
 * the shown balance and sale follow the host's profile stream. A tap runs AddAsync, which posts an
 * order and afterwards reloads the profile, and that reload is what brings the new balance to the
 * screen.
 */
using System.Net;
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>The screen for buying coins. On the desktop they are play money, and a tap adds them for free.</summary>
internal sealed class CoinScreen : HostScreen
{
    /// <summary>
    /// Matched to the buttons by position, here and in ShowOffer, so both orders must stay the
    /// same: the second button adds 3,000.
    /// </summary>
    private static readonly int[] Packs = [500, 3_000, 10_000];

    [Authored]
    private readonly TextGraphic _balance;

    [Authored]
    private readonly SceneObject _notEnough;

    [Authored]
    private readonly TextGraphic _sale;

    [Authored(Count = 3)]
    private readonly List<Button> _packButtons = [];

    private readonly AsyncLock _adding = new();

    public override IEnumerable<FrontPageEntry> Entries => [new("Coins", "Icons/star_fill", Label.HostCoins, Order: 80, () => Open(false))];

    public override void Install()
    {
        On("PurchaseView", "Open", viewEvent => Open(viewEvent.Flag("coinNotEnough")));
        On("VantorView", "Close", _ => Hide());
        On("State", "RequestUpdate", static _ => Host.RefreshProfileAsync());
        Host.Profile.Subscribe(ShowOffer).AddTo(this);
        foreach (var (button, amount) in _packButtons.Zip(Packs))
            On(button, () => _adding.TryRunAsync(_ => AddAsync(amount), Lifetime));
    }

    /// <param name="isShort">Whether the user came here because something cost more than they have.</param>
    public void Open(bool isShort)
    {
        _notEnough.Active = isShort;
        Show();
        Host.RefreshProfileAsync().Forget();
    }

    /// <summary>
    /// Without a profile the balance reads 0 and the sale line is hidden.
    /// </summary>
    private void ShowOffer(UserProfile? profile)
    {
        _balance.Text = Number(profile?.Coin ?? 0);
        foreach (var (button, amount) in _packButtons.Zip(Packs))
            button.Owner.Find("Label")!.Require<TextGraphic>().Text = "+" + Number(amount);
        var tickets = profile?.Sale?.Tickets ?? 0;
        _sale.Owner.Active = tickets > 0;
        _sale.Text = Localizer.GetFormattedString(Label.HostCoinsSale, tickets);
    }

    private async Task AddAsync(int amount)
    {
        // The order is built once, before any sending, so if PlaceAsync is run again it carries
        // the same RequestId and not a second purchase's. The ticket count is fixed here too, as
        // it was at the tap.
        var order = new Order(amount, Host.Profile.CurrentValue?.Sale?.Tickets ?? 0, Guid.NewGuid().ToString("N"));
        SetWaiting(true);
        try
        {
            await HostApp.OrderAsync(PlaceAsync, Lifetime);
            _notEnough.Active = false;
        }
        catch (HttpRequestException error) when (error.StatusCode == HttpStatusCode.BadRequest)
        {
            // A sale has begun or ended since the screen showed it.
            Host.ShowToast(Localizer.GetString(Label.GachaPurchaseConfirmAlertTitleDiscountUpdate));
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
        finally
        {
            // Runs after success and failure alike, so the buttons come back and the profile is
            // read again even when the order was refused.
            SetWaiting(false);
            Host.RefreshProfileAsync().Forget();
        }

        async Task<Order> PlaceAsync()
        {
            await Host.Servers.PostAsync($"users/{Host.PumloId}/coins", order, Lifetime);
            return order;
        }
    }

    private void SetWaiting(bool isWaiting)
    {
        foreach (var button in _packButtons)
            button.Interactable = !isWaiting;
    }

    private sealed record Order(int Amount, int Tickets, string RequestId);
}
