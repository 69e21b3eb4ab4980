/*
 * Sends requests about lives, their guests, games, comments and gifts to the gateway, and turns
 * what comes back into an APIResponse holding a result or an error. JSON replies pass through
 * PayloadOf, which unwraps the envelope, and protobuf replies are converted field by field,
 * statuses by ToStatus. The private helpers near the end decide how a request behaves: some repeat
 * it when the response is lost, others make one attempt. A live's id comes from creating it, and
 * the class remembers none, so callers pass it in each time.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>The gateway's calls about lives. Nothing is cached, and no error is shown. Some calls want their numbers as text.</summary>
public sealed class MediaRepository(AppGatewayServer server)
{
    /// <summary>The state of a live that is on air, as in the list of a user's lives.</summary>
    private const int OnAir = 30;

    /// <summary>Asks whether the user may go live now, and with what.</summary>
    public async Task<APIResponse<PrepareLiveResult>> PrepareLiveAsync(CancellationToken cancel) =>
        PayloadOf(await server.RequestServerAsync<Reply<PrepareLiveResult>>(UriOf("/api/v1/live/prepare"), null, cancel));

    /// <summary>
    /// The live isn't on air after this. StartMediaAsync needs the MediaId of the result, and a
    /// caller that gives up in between has to finish the live.
    /// </summary>
    public Task<APIResponse<Media>> CreateMediaAsync(MediaCreatePost postData, CancellationToken cancel) =>
        PostForMediaAsync("api/v1/media/create", postData, cancel);

    /// <param name="mediaId">A live that was created before.</param>
    /// <param name="liveFrom">Where in the program the user began it.</param>
    public Task<APIResponse<StartMediaResponsePayload>> StartMediaAsync(int mediaId, string liveFrom, CancellationToken cancel) =>
        NetworkUtil.AskAgainIfLostAsync(() => PostAsync<StartMediaResponsePayload>("api/v1/live/start", new { mediaId, liveFrom }, cancel));

    public Task<APIResponse<Media>> EditMediaAsync(MediaEditPost postData, CancellationToken cancel) =>
        PostForMediaAsync("api/v1/media/edit", postData, cancel);

    /// <summary>Changes between motion and video.</summary>
    public Task<APIResponse<Media>> SwitchMediaAsync(MediaSwitchPost postData, CancellationToken cancel) =>
        PostForMediaAsync("api/v1/media/switch", postData, cancel);

    /// <summary>
    /// Makes one attempt, because the typed PostAsync doesn't repeat. FinishUntilAnsweredAsync puts
    /// its own loop around this method, so repeating here as well would nest two loops.
    /// </summary>
    public Task<APIResponse<FinishMediaResult>> FinishMediaAsync(int mediaId, CancellationToken cancel) =>
        PostAsync<FinishMediaResult>("api/v1/live/finish", new { mediaId }, cancel);

    /// <summary>Ends a live in the background, and retries until the servers have answered.</summary>
    public Task FinishUntilAnsweredAsync(int mediaId) =>
        NetworkUtil.RepeatUntilAsync(
            static response => response.Ok || response.Error.IsRefusal,
            () => FinishMediaAsync(mediaId, CancellationToken.None),
            CancellationToken.None
        );

    /// <summary>The live that the user has on air; null when there is none.</summary>
    public async Task<APIResponse<Media?>> CheckOnAirLiveAsync(string pumloId, CancellationToken cancel) =>
        (await PostAsync<Lists>("api/v1/media/streamer/list_from_pumloid", new { pumloId, state = OnAir }, cancel)).Select(lists =>
            lists.Medias?.FirstOrDefault()
        );

    /// <summary>
    /// Not repeated here, since LiveStatusPoll sends the next request itself. Unlike a pushed
    /// status, the result isn't compared with mediaId, as the request already names the live.
    /// </summary>
    public async Task<APIResponse<LiveStatus>> FetchLiveStatusAsync(int mediaId, CancellationToken cancel) =>
        ToStatus(
            await server.RequestProtobufAsync<object, Api.LiveStatusGetResponse>(new { mediaId }, UriOf("api/v2/live/status/get"), null, cancel)
        );

    /// <summary>Reads a status that the host pushed. Null when it is about another live, or is none at all.</summary>
    public APIResponse<LiveStatus>? EvaluateMediaJsonFromNative(string? mediaJson, int mediaId) =>
        string.IsNullOrEmpty(mediaJson)
            ? null
            : IgnoreOtherMedia(
                mediaId,
                server.EvaluateResponseJson<Reply<LiveStatus>>(mediaJson, static reply => reply.Ok).Select(static reply => reply.Payload ?? new())
            );

    /// <inheritdoc cref="EvaluateMediaJsonFromNative"/>
    public APIResponse<LiveStatus>? EvaluateMediaProtobufFromNative(byte[]? mediaProtobuf, int mediaId) =>
        mediaProtobuf is null ? null : IgnoreOtherMedia(mediaId, ToStatus(server.EvaluateResponseProtobuf<Api.LiveStatusGetResponse>(mediaProtobuf)));

    /// <summary>
    /// ToArray converts the topics at once, so the caller holds a finished array and not a query
    /// over the protobuf message.
    /// </summary>
    public async Task<APIResponse<LiveTopic[]>> GetLiveTopicListAsync(CancellationToken cancel) =>
        (await server.RequestGetProtobufAsync<Api.LiveTopicListResponse>(UriOf("api/v2/live/topic/list"), cancel)).Select(static list =>
            list.LiveTopics.Select(static topic => new LiveTopic((int)topic.Id, topic.Name)).ToArray()
        );

    // Guests

    public Task<APIResponse> AcceptCollabAsync(int mediaId, CollabRequest request, CancellationToken cancel) =>
        PostAsync("api/v1/collab/request_accept", new { mediaId = Text(mediaId), request.PumloId }, cancel);

    /// <summary>
    /// Only the PumloId is sent. Turn, which also counts when two requests are compared, stays on
    /// this side.
    /// </summary>
    public Task<APIResponse> RefuseCollabAsync(int mediaId, CollabRequest request, CancellationToken cancel) =>
        PostAsync("api/v1/collab/request_refuse", new { mediaId = Text(mediaId), request.PumloId }, cancel);

    public Task<APIResponse> AllKickCollabAsync(int mediaId, CancellationToken cancel) =>
        PostAsync("api/v1/collab/kick_guest_all", new { mediaId = Text(mediaId) }, cancel);

    /// <summary>
    /// The body takes its property names from the parameters, so renaming targetPumloId would
    /// change the request.
    /// </summary>
    public Task<APIResponse> UserKickCollabAsync(int mediaId, string targetPumloId, CancellationToken cancel) =>
        PostAsync("api/v1/collab/kick_guest", new { mediaId = Text(mediaId), targetPumloId }, cancel);

    // Games

    public async Task<APIResponse<LiveGame[]>> GetLiveGameListAsync(int mediaId, CancellationToken cancel) =>
        (await PostAsync<Lists>("/api/v1/game/list", new { mediaId }, cancel)).Select(static lists => lists.LiveGames ?? []);

    /// <summary>
    /// Wrapped in AskAgainIfLostAsync by hand, because the typed PostAsync makes a single attempt.
    /// The start can therefore reach the server twice.
    /// </summary>
    public Task<APIResponse<LiveGameStartResult>> LiveGameStartAsync(int mediaId, int gameId, CancellationToken cancel) =>
        NetworkUtil.AskAgainIfLostAsync(() => PostAsync<LiveGameStartResult>("api/v1/live_gaming/game/start", new { mediaId, gameId }, cancel));

    /// <summary>
    /// Sends the id as a number, whereas the guest calls send it as text.
    /// </summary>
    public Task<APIResponse> LiveGameEndAsync(int mediaId, CancellationToken cancel) =>
        PostAsync("api/v1/live_gaming/game/end", new { mediaId }, cancel);

    public async Task<APIResponse<LiveGameStatus>> LiveGameStatusGetAsync(int mediaId, int gameId, CancellationToken cancel)
    {
        // This request has no body, so both ids travel as named strings: mediaId 12 becomes "12".
        var ids = new Dictionary<string, string> { ["X-PUMLO-MEDIA-ID"] = Text(mediaId), ["X-PUMLO-GAME-ID"] = Text(gameId) };
        return PayloadOf(await server.RequestServerAsync<Reply<LiveGameStatus>>(UriOf("api/v1/live_gaming/game/status/get"), ids, cancel));
    }

    // Comments

    /// <summary>Not asked for again if the response is lost, since everybody would read the comment twice.</summary>
    public async Task<APIResponse> LiveCommentAsync(string comment, int mediaId, CancellationToken cancel) =>
        await RequestAsync("api/v1/live/comment", new { comment, mediaId = Text(mediaId) }, cancel);

    /// <summary>
    /// Goes straight to the server object, past the helpers that repeat, so this class doesn't send
    /// a ban again after a lost response.
    /// </summary>
    public Task<APIResponse> LiveCommentBanAsync(int mediaId, string pumloId, CancellationToken cancel) =>
        server.RequestProtobufAsync(new { mediaId, pumloId }, UriOf("api/v2/live/comment/ban"), cancel);

    public Task<APIResponse> LiveCommentUnBanAsync(int mediaId, string pumloId, CancellationToken cancel) =>
        server.RequestProtobufAsync(new { mediaId, pumloId }, UriOf("api/v2/live/comment/unban"), cancel);

    public Task<APIResponse> LiveCommentHideAsync(int mediaId, string commentId, CancellationToken cancel) =>
        server.RequestProtobufAsync(new { commentId, mediaId }, UriOf("api/v2/live/comment/hide"), cancel);

    /// <summary>
    /// The body names no live, unlike that of a ban, so the call can't limit the moderator to one.
    /// </summary>
    public Task<APIResponse> LiveModeratorAddAsync(string pumloId, CancellationToken cancel) =>
        server.RequestProtobufAsync(new { moderatorPumloId = pumloId }, UriOf("api/v2/moderator/add"), cancel);

    public Task<APIResponse> LiveModeratorRemoveAsync(string pumloId, CancellationToken cancel) =>
        server.RequestProtobufAsync(new { moderatorPumloId = pumloId }, UriOf("api/v2/moderator/remove"), cancel);

    // Gifts

    public async Task<APIResponse<List<MasterGift>>> MasterGiftAsync(int mediaId, CancellationToken cancel) =>
        (
            await server.RequestProtobufAsync<object, Api.GiftMasterListResponse>(
                new { mediaId = Text(mediaId) },
                UriOf("api/v2/gift/master/list"),
                null,
                cancel
            )
        ).Select(static list => list.MasterGifts.Select(MasterGift.ToMasterGift).ToList());

    /// <summary>
    /// A reply without a payload is an error, but a payload without MasterGifts is a success with
    /// an empty list.
    /// </summary>
    public async Task<APIResponse<List<MasterGift>>> MasterGiftAllForDevelopAsync(CancellationToken cancel) =>
        PayloadOf(await server.GetAsync<Reply<Lists>>(UriOf("api/v1/gift/master"), cancel)).Select(static lists => lists.MasterGifts ?? []);

    /// <summary>The gifts that the live has received; none if the call fails, since the next one will return them.</summary>
    /// <param name="from">Only those after this one; 0 for all.</param>
    /// <param name="limit">0 for the server's default.</param>
    public async Task<List<MediaGift>> MediaGiftAsync(int mediaId, int from, int limit, CancellationToken cancel)
    {
        // A dictionary and not an anonymous object, so that from and limit can be left out
        // altogether. With from 0 and limit 20, the body holds only mediaId and limit.
        var body = new Dictionary<string, string> { ["mediaId"] = Text(mediaId) };
        if (from > 0)
            body["from"] = Text(from);
        if (limit > 0)
            body["limit"] = Text(limit);
        // Result belongs to the response that was awaited, not to a task, so nothing blocks. It is
        // null after a failure, which gives the same empty list as a live without gifts.
        return (await PostAsync<Lists>("api/v1/media_gifts/list", body, cancel)).Result?.MediaGifts ?? [];
    }

    /// <summary>
    /// The invariant culture keeps the device's language out of the request, since cultures can
    /// differ in their minus sign.
    /// </summary>
    private static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// For mediaId 7, a status of live 8 is dropped, and so is one without Media, because null
    /// differs from 7 too. An error names no live, so it passes and reaches the caller. An id below
    /// 1 drops everything.
    /// </summary>
    private static APIResponse<LiveStatus>? IgnoreOtherMedia(int mediaId, APIResponse<LiveStatus> status) =>
        mediaId < 1 || (status.Ok && status.Result.Media?.MediaId != mediaId) ? null : status;

    private static APIResponse<LiveStatus> ToStatus(APIResponse<Api.LiveStatusGetResponse> response)
    {
        try
        {
            // Select runs the conversion here, inside the try, so an exception from
            // LiveStatus.From becomes an error response. Exception types outside the filter still
            // reach the caller.
            return response.Select(LiveStatus.From);
        }
        catch (Exception error) when (error is ArgumentException or InvalidOperationException)
        {
            return Incomplete<LiveStatus>(ClientErrorCode.ProtobufParseError, error.Message);
        }
    }

    /// <summary>
    /// A successful response with no reply, or with a null payload, becomes an error, so callers
    /// can use Result after checking Ok. That branch comes first, which is what justifies the "!"
    /// below. A failed response keeps its own error. T must be a class, as null marks the missing
    /// payload.
    /// </summary>
    private static APIResponse<T> PayloadOf<T>(APIResponse<Reply<T>> response)
        where T : class =>
        response is { Ok: true, Result: null or { Payload: null } }
            ? Incomplete<T>(ClientErrorCode.JsonParseError, "payload is missing")
            : response.Select(static reply => reply.Payload!);

    /// <summary>
    /// The localized text is the same for each failure; the code and the reason tell them apart.
    /// </summary>
    private static APIResponse<T> Incomplete<T>(uint code, string why) =>
        new(ErrorHandler.MakePumloError(code, Localizer.GetString(Label.ServerErrorNetworkDataError), why, ShowType.CodeAndMessage));

    private Uri UriOf(string path) => server.MakeAppGatewayRequestUri(path);

    /// <summary>Sends a command that may arrive twice.</summary>
    private async Task<APIResponse> PostAsync(string path, object body, CancellationToken cancel) =>
        await NetworkUtil.AskAgainIfLostAsync(() => RequestAsync(path, body, cancel));

    /// <summary>
    /// One attempt, without PayloadOf, so a reply that carries no data still counts as success.
    /// LiveCommentAsync calls this directly to avoid the repetition in PostAsync.
    /// </summary>
    private Task<APIResponse<object>> RequestAsync(string path, object body, CancellationToken cancel) =>
        server.RequestServerWithTypeAsync<object, object>(body, UriOf(path), cancel);

    /// <summary>
    /// Despite the shared name, this overload doesn't repeat a lost request. Callers that want that
    /// wrap it themselves, as StartMediaAsync does.
    /// </summary>
    private async Task<APIResponse<T>> PostAsync<T>(string path, object body, CancellationToken cancel)
        where T : class => PayloadOf(await server.RequestServerWithTypeAsync<object, Reply<T>>(body, UriOf(path), cancel));

    /// <summary>May arrive twice, too: a live that is created once more stays unseen, because only one is started.</summary>
    private async Task<APIResponse<Media>> PostForMediaAsync(string path, object body, CancellationToken cancel) =>
        (await NetworkUtil.AskAgainIfLostAsync(() => PostAsync<MediaPayload>(path, body, cancel))).Select(static payload =>
            payload.Media ?? new Media()
        );

    private sealed record Reply<T>(bool Ok, T? Payload);

    /// <summary>
    /// Media can be null though the payload is there; PostForMediaAsync then returns an empty Media
    /// and no error.
    /// </summary>
    private sealed record MediaPayload(Media? Media);

    /// <summary>Each response contains one of these lists.</summary>
    private sealed record Lists(Media[]? Medias, LiveGame[]? LiveGames, List<MasterGift>? MasterGifts, List<MediaGift>? MediaGifts);
}
