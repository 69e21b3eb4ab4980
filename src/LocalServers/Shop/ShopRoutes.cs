/*
 * Maps HTTP calls onto Shops and Wallet and wraps the outcome in the gateway's answers. The
 * gateway routes act for the current user, while the host route names the user in its path.
 * Nothing here catches a refusal: it leaves the handlers as an exception.
 */
namespace Tesmira.LocalServers;

/// <summary>The view reads a shop; the host buys from it, and keeps the user's history.</summary>
internal sealed class ShopRoutes(Shops shops, Wallet wallet, Users users) : IFeature
{
    private const int MaxHistoryLength = 100;

    public void Map(Routes routes)
    {
        routes.Gateway.MapGet(
            "v2/shop/{group}/{original}",
            (HttpContext context, long group, string original) => Get(Gateway.CurrentUser(context), group, original)
        );
        routes.Gateway.MapMessage<Api.ShopPurchaseRequest>("v1/shop/checkout", Buy);
        routes.Gateway.MapMessage<Api.ShopPurchaseRequest>("v2/shop/purchase", Buy).DebugOnly();
        routes.Gateway.MapCall<ShopRequest>("v2/shop/user_avatar_item/delete", TakeBack).DebugOnly();
        routes.Host.MapGet("users/{id}/payments", (string id) => wallet.History(users.Get(id).Id, MaxHistoryLength));
    }

    /// <summary>
    /// An unknown body, an unknown group and a shop outside its period all end in the same refusal.
    /// The body is checked first, so no shops are built for a wrong one.
    /// </summary>
    private IResult Get(User user, long group, string original) =>
        GachaCatalogue.Bodies.Contains(original) && shops.Open(user, original).FirstOrDefault(shop => shop.ShopGroupId == group) is { } found
            ? Gateway.Answer(new Api.ShopResponse { Shop = found })
            : throw Shops.NotSold();

    private IResult Buy(User user, Api.ShopPurchaseRequest request)
    {
        shops.Buy(user.Id, request.Orders);
        // Echoes the ids as they were sent, including repeated ones and items that the user
        // already owned.
        return Gateway.Answer(new Api.ShopPurchaseResponse { ItemIds = { request.Orders.Select(order => order.ItemId) } });
    }

    private IResult TakeBack(User user, ShopRequest shop)
    {
        shops.TakeBack(user.Id, shop.ShopGroupId);
        return Gateway.Done();
    }

    [CamelCase]
    private sealed record ShopRequest(long ShopGroupId);
}
