using System.Collections.Concurrent;
using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.LocalServers;

/// <summary>What all calls of the gateway share: who the current user is, and how responses and errors are written.</summary>
internal sealed class Gateway(Sessions sessions, Texts texts)
{
    /// <summary>
    /// Sockets of one user. A program uses about five, and a user may run ten. Those of a killed program count until it misses a ping.
    /// </summary>
    private const int MaxSockets = 64;
    private readonly ConcurrentDictionary<string, SemaphoreSlim> _sockets = [];

    /// <summary>Lets only calls with a valid session token pass, and keeps their user for <see cref="CurrentUser"/>.</summary>
    public async ValueTask<object?> CheckAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        var context = call.HttpContext;
        var header = context.Request.Headers.Authorization.ToString();
        if (!header.StartsWith("Bearer ") || sessions.UserOf(header["Bearer ".Length..]) is not { } user)
            return Error(StatusCodes.Status401Unauthorized, ErrorCode.NoSession, "Please sign in again.");
        context.Items[typeof(User)] = user;
        texts.SetLanguage(user, context.Request.Headers.AcceptLanguage.ToString());
        return await RespondToRefusalsAsync(call, context.WebSockets.IsWebSocketRequest ? _ => ConnectAsync(user, call, next) : next);
    }

    /// <summary>Turns refusals into error responses. Calls without a session, which don't pass <see cref="CheckAsync"/>, need only this.</summary>
    public async ValueTask<object?> RespondToRefusalsAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        try
        {
            return await next(call);
        }
        catch (RefusedException refused)
        {
            var message = call.HttpContext.Items[typeof(User)] is User user ? texts.Of(user, refused) : "";
            return Error(refused.Status, refused.Code, refused.Message, message);
        }
        catch (InvalidDataException broken)
        {
            return Error(StatusCodes.Status400BadRequest, ErrorCode.NotUnderstood, broken.Message);
        }
    }

    /// <summary>Lets only sessions pass that were started with --debug.</summary>
    public static ValueTask<object?> CheckDebugAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next) =>
        CurrentUser(call.HttpContext).IsDebug
            ? next(call)
            : new(Error(StatusCodes.Status403Forbidden, ErrorCode.DebugOnly, "Only a program started with --debug can do this."));

    public static User CurrentUser(HttpContext context) => (User)context.Items[typeof(User)]!;

    public static IResult Answer(JsonObject payload) => Json(new JsonObject { ["ok"] = true, ["payload"] = payload });

    public static IResult Done() => Json(new JsonObject { ["ok"] = true });

    public static IResult Answer(IMessage message) => Answer(message.ToByteArray());

    /// <param name="message">A protocol buffer.</param>
    public static IResult Answer(byte[] message) => Results.Bytes(message, "application/x-protobuf");

    /// <param name="reason">For the program's log.</param>
    /// <param name="message">What the user reads. Empty for a general failure, for which the program has its own text.</param>
    public static IResult Error(int status, ErrorCode code, string reason, string message = "") =>
        Json(
            new JsonObject
            {
                ["ok"] = false,
                ["payload"] = new JsonObject
                {
                    ["errorCode"] = (uint)code,
                    ["message"] = message,
                    ["detailedError"] = reason,
                    ["dMessage"] = "",
                },
                ["operations"] = new JsonArray(),
            },
            status
        );

    private async ValueTask<object?> ConnectAsync(User user, EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        var free = _sockets.GetOrAdd(user.Id, static _ => new SemaphoreSlim(MaxSockets));
        if (!free.Wait(0))
            throw new RefusedException(ErrorCode.NotUnderstood, $"Nobody has more than {MaxSockets} connections.");
        try
        {
            return await next(call);
        }
        finally
        {
            free.Release();
        }
    }

    private static IResult Json(JsonObject body, int status = StatusCodes.Status200OK) =>
        Results.Text(body.ToJsonString(), "application/json", statusCode: status);
}

/// <summary>The request cannot be done; nothing was changed.</summary>
/// <param name="reason">For developers.</param>
/// <param name="text">The key of what the user reads; null when they can only try again.</param>
internal class RefusedException(ErrorCode code, string reason, string? text = null, int status = StatusCodes.Status400BadRequest) : Exception(reason)
{
    public ErrorCode Code => code;
    public string? Text => text;
    public int Status => status;
}

/// <summary>The disk has no room for a change.</summary>
internal sealed class DiskFullException()
    : RefusedException(ErrorCode.Fault, "The disk is full.", "storage_full", StatusCodes.Status507InsufficientStorage);
