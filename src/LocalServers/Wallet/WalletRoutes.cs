namespace Tesmira.LocalServers;

/// <summary>Coins are play money: the host adds them when its user asks.</summary>
internal sealed class WalletRoutes(Wallet wallet, CoinSales sales, Users users) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Host.MapPost("users/{id}/coins", (Delegate)BuyAsync);
        routes.Commands.Add("coins", (User user, int amount) => wallet.Set(user.Id, amount));
    }

    /// <summary>Reads the order itself: as a parameter, it would be read before the key is checked.</summary>
    private async Task<int> BuyAsync(string id, HttpContext context)
    {
        var purchase = await Calls.ReadAsync<Purchase>(context);
        return sales.Buy(users.Get(id).Id, purchase.Amount, purchase.RequestId, purchase.Tickets);
    }

    [CamelCase]
    private sealed record Purchase(int Amount, string RequestId = "", int? Tickets = null);
}
