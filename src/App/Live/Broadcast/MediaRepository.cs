using System.Globalization;

namespace Tesmira.Features;

/// <summary>The gateway's calls about lives. Nothing is kept here.</summary>
public sealed class MediaRepository(AppGatewayServer server)
{
    /// <summary>The state of a live that is on air, as the list of a user's lives knows it.</summary>
    private const int OnAir = 30;

    public async Task<APIResponse<Media>> CreateMediaAsync(MediaCreatePost postData, CancellationToken cancellationToken) =>
        (await AskAsync<MediaPayload>("api/v1/media/create", postData, cancellationToken)).Select(payload => payload.Media);

    /// <param name="mediaId">A live that was created before.</param>
    /// <param name="liveFrom">Where in the program the user began it.</param>
    public async Task<APIResponse<Media>> StartMediaAsync(int mediaId, string liveFrom, CancellationToken cancellationToken) =>
        (await AskAsync<MediaPayload>("api/v1/live/start", new { mediaId, liveFrom }, cancellationToken)).Select(payload => payload.Media);

    public Task<APIResponse<FinishMediaResult>> FinishMediaAsync(int mediaId, CancellationToken cancellationToken) =>
        AskAsync<FinishMediaResult>("api/v1/live/finish", new { mediaId }, cancellationToken);

    /// <summary>Asks whether the user may go live now.</summary>
    public async Task<APIResponse> PrepareLiveAsync(CancellationToken cancellationToken) =>
        await AskAsync<object>("api/v1/live/prepare", new { }, cancellationToken);

    /// <summary>The live that the user has on air; null when there is none.</summary>
    public async Task<APIResponse<Media?>> CheckOnAirLiveAsync(string pumloId, CancellationToken cancellationToken) =>
        (await AskAsync<MediaList>("api/v1/media/streamer/list_from_pumloid", new { pumloId, state = OnAir }, cancellationToken)).Select(payload =>
            payload.Medias?.FirstOrDefault()
        );

    /// <summary>What the live is now.</summary>
    public async Task<APIResponse<Media>> FetchLiveStatusAsync(int mediaId, CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("api/v2/live/status/get");
        var response = await server.RequestProtobufAsync<object, Api.LiveStatusGetResponse>(new { mediaId }, uri, null, cancellationToken);
        return response.Select(static status => Media.ToMedia(status.Media));
    }

    /// <summary>Reads a status that the host sent. Null when it is about another live.</summary>
    public APIResponse<Media?> EvaluateMediaProtobufFromNative(byte[] mediaProtobuf, int mediaId) =>
        server
            .EvaluateResponseProtobuf<Api.LiveStatusGetResponse>(mediaProtobuf)
            .Select(static status => Media.ToMedia(status.Media))
            .Select(media => media.MediaId == mediaId ? media : null);

    public async Task<APIResponse> LiveCommentAsync(string comment, int mediaId, CancellationToken cancellationToken) =>
        await AskAsync<object>("api/v1/live/comment", new { comment, mediaId = mediaId.ToString(CultureInfo.InvariantCulture) }, cancellationToken);

    public async Task<APIResponse> LiveLikeAsync(int mediaId, CancellationToken cancellationToken) =>
        await AskAsync<object>("api/v1/live/like", new { mediaId }, cancellationToken);

    private async Task<APIResponse<T>> AskAsync<T>(string path, object body, CancellationToken cancellationToken)
        where T : class, new()
    {
        var uri = server.MakeAppGatewayRequestUri(path);
        var response = await server.RequestServerWithTypeAsync<object, Reply<T>>(body, uri, cancellationToken);
        return response.Select(reply => reply.Payload ?? new T());
    }

    private sealed record Reply<T>(T? Payload);

    private sealed record MediaPayload
    {
        public Media Media { get; init; } = new();
    }

    private sealed record MediaList
    {
        public IReadOnlyList<Media>? Medias { get; init; }
    }
}

/// <summary>What a new live shall be.</summary>
public sealed record MediaCreatePost(string Title)
{
    public int BroadcastingMethod => Media.BroadcastingMethodCr;
}

/// <summary>What the server says of a live that it has ended.</summary>
public sealed record FinishMediaResult
{
    /// <summary>How the avatar stands on the picture of the results.</summary>
    public int ResultPoseId { get; init; }
}
