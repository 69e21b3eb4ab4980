using System.Text.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.LocalServers;

/// <summary>What all calls of the gateway share: who asks, and how answers and errors are written.</summary>
internal sealed class Gateway(Users users)
{
    /// <summary>Lets only calls with a valid session token pass, and leaves the user for them.</summary>
    public async ValueTask<object?> CheckAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        var context = call.HttpContext;
        var header = context.Request.Headers.Authorization.ToString();
        if (!header.StartsWith("Bearer ") || users.OfToken(header["Bearer ".Length..]) is not { } user)
            return Error(StatusCodes.Status401Unauthorized, ErrorCode.NoSession, "Please sign in again.");
        context.Items[typeof(User)] = user;
        try
        {
            return await next(call);
        }
        catch (RefusedException refused)
        {
            return Error(StatusCodes.Status400BadRequest, refused.Code, refused.Message);
        }
    }

    public static User Asker(HttpContext context) => (User)context.Items[typeof(User)]!;

    /// <summary>The JSON object that was sent; everything else is refused.</summary>
    public static async Task<JsonObject> BodyAsync(HttpContext context)
    {
        try
        {
            if (await JsonNode.ParseAsync(context.Request.Body, cancellationToken: context.RequestAborted) is JsonObject body)
                return body;
        }
        catch (JsonException)
        {
            // Said below, together with bodies of the wrong kind.
        }
        throw new RefusedException(ErrorCode.NotUnderstood, "The request is no JSON object.");
    }

    public static IResult Answer(JsonObject payload) => Json(new JsonObject { ["ok"] = true, ["payload"] = payload });

    public static IResult Done() => Json(new JsonObject { ["ok"] = true });

    public static IResult Answer(IMessage message) => Results.Bytes(message.ToByteArray(), "application/x-protobuf");

    public static IResult Error(int status, ErrorCode code, string message) =>
        Json(
            new JsonObject
            {
                ["ok"] = false,
                ["payload"] = new JsonObject
                {
                    ["errorCode"] = (uint)code,
                    ["message"] = message,
                    ["detailedError"] = "",
                    ["dMessage"] = "",
                },
                ["operations"] = new JsonArray(),
            },
            status
        );

    private static IResult Json(JsonObject body, int status = StatusCodes.Status200OK) =>
        Results.Text(body.ToJsonString(), "application/json", statusCode: status);
}

/// <summary>The request cannot be done; nothing was changed.</summary>
internal sealed class RefusedException(ErrorCode code, string message) : Exception(message)
{
    public ErrorCode Code => code;
}
