using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>The servers' records of users. Nothing is kept here and nothing repeated.</summary>
public sealed class StreamerRepository(AppGatewayServer appGatewayServer)
{
    /// <summary>The signed-in user.</summary>
    public Task<APIResponse<StreamerUserOwnerResponse>> FetchUserOwnerAsync(CancellationToken cancellationToken) =>
        AskAsync<StreamerUserOwnerResponse>("owner/get", new { isLatestCounting = false }, cancellationToken);

    public Task<APIResponse<StreamerUserResponse>> FetchUserAsync(string pumloId, CancellationToken cancellationToken) =>
        AskAsync<StreamerUserResponse>("get", new { pumloId }, cancellationToken);

    public async Task<APIResponse> BlockAsync(string targetPumloId, CancellationToken cancellationToken) =>
        await AskAsync<object>("block", new { targetPumloId }, cancellationToken);

    public async Task<APIResponse> UnblockAsync(string targetPumloId, CancellationToken cancellationToken) =>
        await AskAsync<object>("unblock", new { targetPumloId }, cancellationToken);

    public Task<APIResponse<BlockListPage>> FetchBlockListAsync(int page, CancellationToken cancellationToken) =>
        AskAsync<BlockListPage>("block/list", new { page }, cancellationToken);

    public Task<APIResponse<StreamerProfileResponse>> UpdateProfileAsync(UpdateProfileRequest request, CancellationToken cancellationToken) =>
        AskAsync<StreamerProfileResponse>("profile/update", request, cancellationToken);

    private async Task<APIResponse<T>> AskAsync<T>(string call, object request, CancellationToken cancellationToken)
        where T : class, new()
    {
        var uri = appGatewayServer.MakeAppGatewayRequestUri("api/v1/streamer/" + call);
        var response = await appGatewayServer.RequestServerWithTypeAsync<object, Reply<T>>(request, uri, cancellationToken);
        return response.Select(reply => reply?.Payload ?? new T());
    }

    private sealed class Reply<T>
    {
        public T? Payload { get; set; }
    }
}

/// <summary>The texts that a user says about themselves.</summary>
public sealed record UpdateProfileRequest(
    string? Description,
    string? IconUrl,
    string? Nickname,
    [property: JsonPropertyName("visible_sns_twitter_url")] string? VisibleSnsTwitterUrl
);

public sealed class BlockListPage
{
    public Pagination Pagination { get; set; } = new();
    public StreamerUser[] Streamers { get; set; } = [];
}

public sealed class Pagination
{
    public int Current { get; set; }
    public int Next { get; set; }
    public int CurrentItems { get; set; }
}
