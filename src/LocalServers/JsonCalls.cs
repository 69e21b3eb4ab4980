using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>Calls that carry JSON.</summary>
internal static class JsonCalls
{
    /// <summary>Names as "base_body". A field that is missing, twice there or of another kind is refused.</summary>
    public static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.SnakeCaseLower,
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
        AllowDuplicateProperties = false,
    };

    /// <summary>Answers a call with what its body says and who asks.</summary>
    public static void MapCall<T>(this IEndpointRouteBuilder routes, string path, Func<User, T, IResult> answer) =>
        routes.MapPost(path, (Delegate)(async (HttpContext context) => answer(Gateway.Asker(context), await ReadAsync<T>(context))));

    private static async Task<T> ReadAsync<T>(HttpContext context)
    {
        try
        {
            return await JsonSerializer.DeserializeAsync<T>(context.Request.Body, Format, context.RequestAborted)
                ?? throw new JsonException("Nothing is asked.");
        }
        catch (JsonException error)
        {
            throw new RefusedException(ErrorCode.NotUnderstood, error.Message);
        }
    }
}
