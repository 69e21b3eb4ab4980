/*
 * Sends requests about users to the app gateway and returns the outcome as a response object.
 * Calls that need data go through PostForPayloadAsync, which unwraps the Reply envelope and turns
 * a missing payload into an error, so an Ok response has a result. Blocking and unblocking use
 * PostAsync directly, because only success or failure matters there. FetchProfile is the one
 * method that reports failures itself; the others leave that to their callers.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>The servers' records of users. Nothing is cached or retried.</summary>
public sealed class StreamerRepository(AppGatewayServer appGatewayServer, ErrorHandler errorHandler)
{
    /// <summary>The signed-in user.</summary>
    public Task<APIResponse<StreamerUserOwnerResponse>> FetchUserOwnerAsync(CancellationToken cancellationToken) =>
        PostForPayloadAsync<StreamerUserOwnerResponse>("owner/get", new { isLatestCounting = false }, cancellationToken);

    public Task<APIResponse<StreamerUserResponse>> FetchUserAsync(string pumloId, CancellationToken cancellationToken) =>
        PostForPayloadAsync<StreamerUserResponse>("get", new { pumloId }, cancellationToken);

    /// <summary>
    /// The body is ignored, so a reply without a payload still counts as success here.
    /// </summary>
    public async Task<APIResponse> BlockAsync(string targetPumloId, CancellationToken cancellationToken) =>
        await PostAsync<object>("block", new { targetPumloId }, cancellationToken);

    public async Task<APIResponse> UnblockAsync(string targetPumloId, CancellationToken cancellationToken) =>
        await PostAsync<object>("unblock", new { targetPumloId }, cancellationToken);

    public Task<APIResponse<BlockListPage>> FetchBlockListAsync(int page, CancellationToken cancellationToken) =>
        PostForPayloadAsync<BlockListPage>("block/list", new { page }, cancellationToken);

    public Task<APIResponse<StreamerProfileResponse>> UpdateProfileAsync(UpdateProfileRequest request, CancellationToken cancellationToken) =>
        PostForPayloadAsync<StreamerProfileResponse>("profile/update", request, cancellationToken);

    /// <summary>A failure is shown to the user, and the callback does not run.</summary>
    public void FetchProfile(string pumloId, Action<StreamerUserResponse> callback)
    {
        // Not awaited: FetchProfile returns at the first wait, and the callback usually runs
        // later. The caller can't cancel it, so the callback must cope with a view that has closed
        // meanwhile.
        FetchAsync().Forget();

        async Task FetchAsync()
        {
            var response = await FetchUserAsync(pumloId, CancellationToken.None);
            if (errorHandler.Accepts(response))
                callback(response.Result);
        }
    }

    /// <summary>
    /// T must be a class so that a missing payload shows as null; an int, for example, would arrive
    /// as 0 and look like data.
    /// </summary>
    private async Task<APIResponse<T>> PostForPayloadAsync<T>(string path, object request, CancellationToken cancellationToken)
        where T : class
    {
        var response = await PostAsync<Reply<T>>(path, request, cancellationToken);
        // Failed calls leave here too, so that their own error isn't replaced by the one below.
        // The null-forgiving mark holds for Ok replies because the payload was just checked.
        if (!response.Ok || response.Result.Payload is not null)
            return response.Select(static reply => reply.Payload!);
        var text = Localizer.GetString(Label.ServerErrorNetworkDataError);
        // Reached only when the call was Ok but carried no payload; callers then see an ordinary
        // failure instead of a null result.
        return new(ErrorHandler.MakePumloError(ClientErrorCode.JsonParseError, text, "payload is missing", ShowType.CodeAndMessage));
    }

    private Task<APIResponse<T>> PostAsync<T>(string path, object request, CancellationToken cancellationToken) =>
        appGatewayServer.RequestServerWithTypeAsync<object, T>(
            request,
            appGatewayServer.MakeAppGatewayRequestUri("api/v1/streamer/" + path),
            cancellationToken
        );

    private sealed class Reply<T>
    {
        public T? Payload { get; set; }
    }
}

/// <summary>What users can change in their own profile.</summary>
public sealed record UpdateProfileRequest(
    string? Description,
    string? IconUrl,
    string? Nickname,
    [property: JsonPropertyName("visible_sns_twitter_url")] string? VisibleSnsTwitterUrl
);

public sealed class BlockListPage
{
    public Pagination Pagination { get; set; } = new();
    /// <summary>
    /// Starts empty rather than null, so that a page without this field can still be looped over.
    /// </summary>
    public StreamerUser[] Streamers { get; set; } = [];
}

public sealed class Pagination
{
    public int Current { get; set; }
    public int Next { get; set; }
    public int CurrentItems { get; set; }
}
