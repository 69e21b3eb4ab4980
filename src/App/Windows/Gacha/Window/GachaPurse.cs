/*
 * Keeps the coin and ticket texts in step with the two services and opens the purchase view on a
 * tap. It also compares successive coin balances: a rise from 500 to 800 fetches coins and tickets
 * again, but a step from a negative balance to 500 does not, nor does spending.
 */
namespace Tesmira.Features;

/// <summary>The user's coins and tickets, a button to buy more, and the balloons of a coin sale.</summary>
public sealed class GachaPurse : Component
{
    [Authored]
    private readonly Button _purchaseCoinButton;

    [Authored]
    private readonly TextGraphic _coinText;

    [Authored]
    private readonly TextGraphic _ticketText;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly CoinService _coinService;

    [Authored]
    public SceneObject Tickets { get; private set; }

    [Authored]
    public CampaignBalloonView Campaign { get; private set; }

    protected override void OnStart()
    {
        // A negative balance is shown as 0.
        _coinService.UserCoin.Subscribe(coins => _coinText.Text = Format(Math.Max(coins, 0))).AddTo(this);
        // Null leaves the text blank instead of showing a number.
        _gachaService
            .UserTickets.Subscribe(tickets =>
                _ticketText.Text = tickets is null ? "" : Format(GachaTicket.FindAmountByTypeId(tickets, GachaTicket.NormalId))
            )
            .AddTo(this);
        // Tickets may come as a present with bought coins.
        _coinService
            .UserCoin.Pairwise()
            .Where(static coins => coins.Previous >= 0 && coins.Current > coins.Previous)
            .Subscribe(_ => _gachaService.FetchUserCoinAndTicketsAsync(CancellationToken.None).Forget())
            .AddTo(this);
        _purchaseCoinButton.Clicked.Subscribe(_ => _gachaService.ShowPurchaseView(coinNotEnough: false)).AddTo(this);
    }

    /// <summary>
    /// The zero in the pattern makes an amount of 0 print as 0 rather than as nothing.
    /// </summary>
    private static string Format(int amount) => string.Format(Localizer.Culture, "{0:#,0} ", amount);
}
