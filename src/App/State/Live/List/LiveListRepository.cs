/*
 * Sends the wanted categories to the gateway and unwraps the payload of its reply.
 * LiveListResponse is only the envelope; callers receive LiveListData, whose contents name their
 * tab by category id.
 */
namespace Tesmira.Features;

/// <summary>Asks the gateway which lives are on air.</summary>
public sealed class LiveListRepository(AppGatewayServer server)
{
    /// <param name="targetCategories">Empty for all.</param>
    public async Task<APIResponse<LiveListData>> FetchLiveListAsync(IReadOnlyList<string> targetCategories, CancellationToken cancellationToken)
    {
        var response = await server.RequestServerWithTypeAsync<object, LiveListResponse>(
            new { targetCategories },
            server.MakeAppGatewayRequestUri("/api/v1/live/list"),
            cancellationToken
        );
        // A reply without a payload becomes a LiveListData with empty arrays, so callers need no
        // null check for it.
        return response.Select(static reply => reply.Payload ?? new());
    }

    private sealed record LiveListResponse(LiveListData? Payload);
}

/// <summary>The tabs in their order, and the contents of each.</summary>
public sealed record LiveListData
{
    public Category[] Categories { get; init; } = [];
    public Content[] Contents { get; init; } = [];

    public sealed record Category(string Id = "", string Name = "", bool ShowActiveMark = false, bool Default = false);

    /// <summary>
    /// Unlike the outer arrays, Segments defaults to null, as does Medias below, so readers must
    /// check both.
    /// </summary>
    public sealed record Content(string CategoryId = "", Segment[]? Segments = null, Pagination? Pagination = null);

    public sealed record Segment(string Type = "", Media[]? Medias = null);
}
