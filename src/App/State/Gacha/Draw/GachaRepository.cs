/*
 * Sends the gacha requests to the app gateway and shapes the replies for the rest of the feature.
 * A draw starts with GetGachaListAsync, whose gachas, bonuses and guarantees supply what
 * DrawGachaAsync needs. The caller chooses a request id for the draw and must keep it, because
 * GetLostDrawAsync finds a lost reply by that id. DetermineItemsAsync then reports which item is
 * taken for which drawn one. GachaRepository hands failed responses back to its caller, whereas
 * GachaShopRepository passes its response to the error handler first.
 */
using Google.Protobuf;

namespace Tesmira.Features;

/// <summary>The gateway's calls for the avatar gacha.</summary>
public sealed class GachaRepository(AppGatewayServer server)
{
    public enum DrawPath
    {
        /// <summary>
        /// Numbering starts at 1, so Live is 2 and the enum's default value of 0 names no path.
        /// </summary>
        Normal = 1,
        Live,
    }

    public enum DeterminePath
    {
        Result = 1,
        Recovery,
    }

    public async Task<APIResponse<GachaListResponse>> GetGachaListAsync(CancellationToken cancellationToken) =>
        (await server.RequestGetProtobufAsync<Api.GachaListResponse>(UriOf("api/v2/gacha/list"), cancellationToken)).Select(static reply =>
        {
            List<Gacha> gachas = [.. reply.GachaList.Select(Gacha.From)];
            // The counts arrive per group, apart from the gachas, so they are written into the
            // finished list before it is returned. GachaNextReward reads them later to find the
            // next step.
            foreach (var draws in reply.UserDrawCountByGroupList)
                Gacha.UpdateUserDrawCountByGroup(gachas, draws.GroupId, (int)draws.Count);
            return new GachaListResponse(
                gachas,
                [.. reply.GachaBonusList.Select(GachaBonus.From)],
                [.. reply.GachaRarityGuaranteeList.Select(GachaRarityGuarantee.From)],
                reply.HasUndetermined
            );
        });

    public Task<APIResponse<Api.GachaIdListResponse>> GetGachaIdListAsync(CancellationToken cancellationToken) =>
        server.RequestGetProtobufAsync<Api.GachaIdListResponse>(UriOf("api/v2/gacha/id_list"), cancellationToken);

    public Task<APIResponse<Api.GachaUndeterminedItemListResponse>> GetGachaUndeterminedItemListAsync(CancellationToken cancellationToken) =>
        server.RequestGetProtobufAsync<Api.GachaUndeterminedItemListResponse>(UriOf("api/v2/gacha/undetermined_item_list"), cancellationToken);

    /// <param name="requestId">Identifies the draw, so that a lost response can be fetched again.</param>
    public Task<APIResponse<Api.GachaDrawResponse>> DrawGachaAsync(
        string requestId,
        int gachaId,
        GachaConsumeType consumeType,
        DrawPath path,
        int mediaId,
        IReadOnlyList<GachaDrawRequestRarityGuarantee>? rarityGuarantees,
        CancellationToken cancellationToken
    ) =>
        server.RequestProtobufAsync<object, Api.GachaDrawResponse>(
            new
            {
                id = gachaId,
                consumeType.Type,
                amount = consumeType.GetConsumeAmount(),
                consumeType.TicketTypeId,
                consumeType.Times,
                path,
                mediaId,
                consumeType.RemainingCount,
                rarityGuaranteeRequests = rarityGuarantees,
                startAt = consumeType.StartAtIso8601String,
                endAt = consumeType.EndAtIso8601String,
            },
            UriOf("api/v2/gacha/draw"),
            HeadersFor(requestId),
            cancellationToken
        );

    /// <summary>Fetches the response to a draw again after it was lost. Fails if the server hasn't drawn.</summary>
    public Task<APIResponse<TDrawn>> GetLostDrawAsync<TDrawn>(string requestId, CancellationToken cancellationToken)
        where TDrawn : class, IMessage, new() => server.RequestGetProtobufAsync<TDrawn>(UriOf("api/v2/gacha/drawn/" + requestId), cancellationToken);

    /// <summary>
    /// The pairs travel under the name determineItems, and the path tells the server whether they
    /// come from the result or from a recovery.
    /// </summary>
    public Task<APIResponse> DetermineItemsAsync(
        DeterminePath path,
        IReadOnlyList<GachaItemDeterminePair> pairs,
        CancellationToken cancellationToken
    ) => server.RequestProtobufAsync(new { path, determineItems = pairs }, UriOf("api/v2/gacha/determine"), cancellationToken);

    /// <summary>
    /// A reply without a payload, or with a payload that has no list, becomes an empty list, so
    /// callers of a successful response need no null check.
    /// </summary>
    public async Task<APIResponse<IReadOnlyList<GachaTicket>>> GetUserGachaTicketAsync(CancellationToken cancellationToken) =>
        (await server.RequestServerAsync<UserTicketResponse>(UriOf("api/v1/user_gacha_ticket/get"), cancellationToken)).Select(static reply =>
            reply.Payload?.UserGachaTickets ?? []
        );

    /// <summary>
    /// Sent along with a draw. The id has to be the same string that is later given to
    /// GetLostDrawAsync, which puts it into the path.
    /// </summary>
    internal static Dictionary<string, string> HeadersFor(string requestId) => new() { ["x-pumlo-request-id"] = requestId };

    private Uri UriOf(string path) => server.MakeAppGatewayRequestUri(path);

    public sealed record GachaListResponse(
        IReadOnlyList<Gacha> GachaList,
        IReadOnlyList<GachaBonus> BonusList,
        IReadOnlyList<GachaRarityGuarantee> RarityGuaranteeList,
        bool HasUndetermined
    );

    /// <summary>
    /// Times is the position of a draw within one payment, not a number of draws as in
    /// GachaConsumeType. After 8 draws, a payment for 10 reaches the guarantees at 10 and 18, which
    /// are sent as 2 and 10; those at 8 and 19 are left out.
    /// </summary>
    public sealed record GachaDrawRequestRarityGuarantee(int Times, int WeightSetId);

    public sealed record GachaItemDeterminePair(int FromItemId, int ToItemId);

    /// <summary>
    /// Both the payload and the list in it are nullable because the reply may lack either.
    /// </summary>
    private sealed record UserTicketResponse(bool Ok, UserTickets? Payload);

    private sealed record UserTickets(IReadOnlyList<GachaTicket>? UserGachaTickets);
}

/// <summary>The list of gachas and shops, for a view that shows it without the host.</summary>
public sealed class GachaShopRepository(AppGatewayServer server, ErrorHandler errorHandler)
{
    public async Task<APIResponse<List<Api.GachaGetSectionListResponse.Types.Section>>> GetSectionListAsync(
        Api.GachaGetSectionListRequest.Types.GachaSectionListScene scene,
        CancellationToken cancellationToken
    )
    {
        var response = await server.RequestProtobufAsync<Api.GachaGetSectionListRequest, Api.GachaGetSectionListResponse>(
            new() { Scene = scene },
            server.MakeAppGatewayRequestUri("api/v2/gacha/get_section_list"),
            cancellationToken
        );
        // Runs before the sections are read, so that a failed response reaches the handler instead
        // of just being returned.
        errorHandler.ThrowError(response);
        return response.Select(static reply => reply.Sections.ToList());
    }
}
