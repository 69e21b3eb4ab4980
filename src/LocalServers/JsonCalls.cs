using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Calls that carry JSON, and what they must hold.</summary>
internal static class JsonCalls
{
    public static void MapCall(this IEndpointRouteBuilder routes, string path, Func<HttpContext, Task<IResult>> answer) =>
        routes.MapPost(path, (Delegate)answer);

    public static int Number(this JsonObject body, string key) =>
        body[key] is JsonValue value && value.TryGetValue(out int number)
            ? number
            : throw new RefusedException(ErrorCode.NotUnderstood, $"\"{key}\" must be a number.");

    public static string Text(this JsonObject body, string key) =>
        body[key] is JsonValue value && value.TryGetValue(out string? text)
            ? text
            : throw new RefusedException(ErrorCode.NotUnderstood, $"\"{key}\" must be a text.");
}
