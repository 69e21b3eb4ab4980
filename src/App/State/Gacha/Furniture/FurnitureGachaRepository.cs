/*
 * Reads a furniture gacha from the app gateway and sends draws to it, both as protobuf. The
 * Consumes of a gacha that was read supply the price for a draw, whose response is passed on
 * unconverted. It adds no state of its own between calls.
 */
namespace Tesmira.Features;

public sealed class FurnitureGachaRepository(AppGatewayServer server)
{
    /// <summary>
    /// Sent to the server as a number, so Normal has to stay 1 and Live 2.
    /// </summary>
    public enum DrawPath
    {
        Normal = 1,
        Live,
    }

    public async Task<APIResponse<FurnitureGacha>> GetFurnitureGachaAsync(long furnitureGachaId, CancellationToken cancellationToken)
    {
        var response = await server.RequestGetProtobufAsync<Api.FurnitureGachaGetResponse>(
            server.MakeAppGatewayRequestUri($"/api/v2/furniture_gacha/{furnitureGachaId}"),
            cancellationToken
        );
        // A reply without a gacha becomes one made from an empty message, with id 0 and no prizes,
        // so a result is not null for that reason.
        return response.Select(static reply => new FurnitureGacha(reply.FurnitureGacha ?? new()));
    }

    /// <inheritdoc cref="GachaRepository.DrawGachaAsync"/>
    public Task<APIResponse<Api.FurnitureGachaDrawResponse>> DrawFurnitureGachaAsync(
        string requestId,
        long furnitureGachaId,
        FurnitureGachaConsume consume,
        DrawPath path,
        int mediaId,
        CancellationToken cancellationToken
    )
    {
        // The amount is the one after discount: a price of 300 reduced to 200 is sent as 200. The
        // request id is not part of this message but goes into the headers.
        var request = new Api.FurnitureGachaDrawRequest
        {
            FurnitureGachaId = furnitureGachaId,
            ConsumeType = (long)consume.ConsumeType,
            ConsumeAmount = consume.GetConsumeAmount(),
            GachaTimes = consume.GachaTimes,
            Path = (long)path,
            MediaId = mediaId,
        };
        // For other payments the field stays unset, even if the price carries a ticket type.
        if (consume.ConsumeType == FurnitureGachaConsumeType.Ticket)
            request.GachaTicketTypeId = consume.GachaTicketTypeId;
        // The count is sent only while discounted payments are left; at 0 the field stays unset.
        if (consume.Discount is { RemainingCount: > 0 } discount)
            request.DiscountRemainingCount = discount.RemainingCount;
        return server.RequestProtobufAsync<Api.FurnitureGachaDrawRequest, Api.FurnitureGachaDrawResponse>(
            request,
            server.MakeAppGatewayRequestUri("/api/v2/furniture_gacha/draw"),
            GachaRepository.HeadersFor(requestId),
            cancellationToken
        );
    }
}
