/*
 * Sends the shop's requests through the gateway and maps the replies to AvatarShop or to plain
 * ids.
 */
namespace Tesmira.Features;

/// <summary>Reads a shop. Users buy through the host; the other two calls are for developers.</summary>
public sealed class AvatarShopRepository(AppGatewayServer server, ErrorHandler errorHandler)
{
    public async Task<APIResponse<AvatarShop>> GetShopAsync(long shopGroupId, string original, CancellationToken cancellationToken)
    {
        var response = await server.RequestGetProtobufAsync<Api.ShopResponse>(
            server.MakeAppGatewayRequestUri($"api/v2/shop/{shopGroupId}/{original}"),
            cancellationToken
        );
        // A reply without a shop becomes an empty message, so the caller gets an AvatarShop with
        // id 0 and no commodities instead of null.
        return response.Select(static reply => AvatarShop.From(reply.Shop ?? new()));
    }

    /// <returns>The ids of the items that were bought.</returns>
    public async Task<APIResponse<List<long>>> PurchaseForDebugAsync(
        long shopId,
        IEnumerable<AvatarShopCommodity> commodities,
        CancellationToken cancellationToken
    )
    {
        var response = await server.RequestProtobufAsync<Api.ShopPurchaseRequest, Api.ShopPurchaseResponse>(
            AvatarShopCommodity.ToPurchaseRequest(shopId, commodities),
            server.MakeAppGatewayRequestUri("api/v2/shop/purchase"),
            cancellationToken
        );
        // The response goes to the error handler before its ids are read.
        errorHandler.ThrowError(response);
        return response.Select(static reply => reply.ItemIds.ToList());
    }

    /// <summary>
    /// Awaited rather than handed on, because a Task of the typed response doesn't convert to a
    /// Task of APIResponse. The reply's content isn't used.
    /// </summary>
    public async Task<APIResponse> DeleteUserAvatarItemsInShopForDebugAsync(long shopGroupId, string original, CancellationToken cancellationToken) =>
        await server.RequestServerWithTypeAsync<object, object>(
            new { shopGroupId, original },
            server.MakeAppGatewayRequestUri("api/v2/shop/user_avatar_item/delete"),
            cancellationToken
        );
}
