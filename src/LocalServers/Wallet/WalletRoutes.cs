namespace Tesmira.LocalServers;

/// <summary>Coins are play money: the host adds them when its user asks.</summary>
internal sealed class WalletRoutes(Wallet wallet, CoinSales sales, Users users) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Host.MapPost("users/{id}/coins", (string id, Purchase purchase) => sales.Buy(users.Get(id).Id, purchase.Amount, purchase.RequestId));
        routes.Commands.Add("coins", (User user, int amount) => wallet.Set(user.Id, amount));
    }

    private sealed record Purchase(int Amount, string RequestId = "");
}
