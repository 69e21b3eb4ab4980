namespace Tesmira.LocalServers;

/// <summary>Coins are play money: the host adds them when its user asks.</summary>
internal sealed class WalletRoutes(Wallet wallet) : IFeature
{
    public void Map(Routes routes) => routes.Commands.Add("coins", (User user, int amount) => wallet.Set(user.Id, amount));
}
