using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>One request to the fishing REST server.</summary>
internal sealed record FishingCall(HttpRequest Request, User User)
{
    /// <summary>The most entries that any list returns at once.</summary>
    private const int MaxPageSize = 200;

    /// <summary>The live that the caller says they are in.</summary>
    public int Live => int.TryParse(Request.Headers["x-pumlo-media-id"], out var id) ? id : 0;
    public bool IsJapanese => Request.Headers.AcceptLanguage.ToString().StartsWith("ja");

    public string Text(string name) => Request.Query[name].ToString();

    public int Number(string name) =>
        int.TryParse(Text(name), out var number) && number >= 0
            ? number
            : throw new RefusedException(ErrorCode.NotUnderstood, $"{name} must be a number from 0.");

    public int PageSize(string name) => Math.Min(Number(name), MaxPageSize);
}

/// <summary>What all calls below "fishing/" share: who asks, the maintenance, and how replies and errors are written.</summary>
internal sealed class FishingCalls(Sessions sessions, Maintenances maintenances, IdempotentResponses responses)
{
    public Group On(Routes routes, bool isDebugOnly = false) => new(this, routes.Open.MapGroup("fishing"), isDebugOnly);

    private async Task<IResult> AnswerAsync(HttpContext context, bool isDebugOnly, Func<FishingCall, Task<object>> handler)
    {
        if (sessions.UserOf(context.Request.Headers["x-pumlo-session-token"].ToString()) is not { } user)
            return Error(StatusCodes.Status401Unauthorized, ErrorCode.NoSession, "Please sign in again.");
        context.Items[typeof(User)] = user;
        if (isDebugOnly && !user.IsDebug)
            return Error(StatusCodes.Status403Forbidden, ErrorCode.DebugOnly, "Only a program started with --debug can do this.");
        if (maintenances.IsOn)
            return Reply(FishingError.Maintenance(), StatusCodes.Status503ServiceUnavailable);
        try
        {
            return Reply(await handler(new FishingCall(context.Request, user)));
        }
        catch (RefusedException refused)
        {
            return Error(refused.Status, refused.Code, refused.Message);
        }
    }

    /// <summary>A request that is sent again gets its first reply, and changes nothing more.</summary>
    private JsonNode ReplyOnce(FishingCall call, Func<object> handler) =>
        JsonNode.Parse(
            responses.RunOnce(call.Request.HttpContext, "fishing", () => JsonSerializer.SerializeToUtf8Bytes(handler(), GameMessage.Format))
        )!;

    private IResult Error(int status, ErrorCode code, string description) => Reply(FishingError.Body(status, (uint)code, description), status);

    private IResult Reply(object reply, int status = StatusCodes.Status200OK)
    {
        var body = JsonSerializer.SerializeToNode(reply, GameMessage.Format)!;
        return Results.Text(
            (body is JsonObject members ? maintenances.Announce(members) : body).ToJsonString(),
            "application/json",
            statusCode: status
        );
    }

    /// <summary>Maps calls. A handler returns the object of its reply, or throws a <see cref="RefusedException"/>.</summary>
    internal sealed class Group(FishingCalls calls, IEndpointRouteBuilder routes, bool isDebugOnly)
    {
        public void Get(string path, Func<FishingCall, object> handler) => routes.MapGet(path, Serve(call => Task.FromResult(handler(call))));

        public void Post(string path, Func<FishingCall, object> handler) => routes.MapPost(path, Serve(call => Task.FromResult(handler(call))));

        public void Post<T>(string path, Func<FishingCall, T, object> handler) =>
            routes
                .MapPost(path, Serve(async call => handler(call, await Calls.ReadAsync<T>(call.Request.HttpContext))))
                .WithMetadata(new JsonBody(typeof(T)));

        /// <summary>For calls that give or take something: a repeated request changes nothing more.</summary>
        public void PostIdempotent(string path, Func<FishingCall, object> handler) => Post(path, call => calls.ReplyOnce(call, () => handler(call)));

        /// <inheritdoc cref="PostIdempotent"/>
        public void PostIdempotent<T>(string path, Func<FishingCall, T, object> handler) =>
            Post<T>(path, (call, body) => calls.ReplyOnce(call, () => handler(call, body)));

        private RequestDelegate Serve(Func<FishingCall, Task<object>> handler) =>
            async context => await (await calls.AnswerAsync(context, isDebugOnly, handler)).ExecuteAsync(context);
    }
}
