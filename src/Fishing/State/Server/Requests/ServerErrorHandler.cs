using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>Reads how the fishing servers describe a failure.</summary>
public static class ServerErrorHandler
{
    /// <summary>Replaces a code that is missing or not a number.</summary>
    private const uint UnknownCode = 7997;

    /// <summary>The message is the whole body, because a maintenance is read from it later. Throws when it isn't JSON.</summary>
    public static PumloError VodoErrorToPumloError(string rawBody) =>
        JsonSerializer.Deserialize<ServerErrorResponse>(rawBody, GameJson.Format) is { Error: { } error } response
            ? new PumloError
            {
                Type = ErrorType.Server,
                Code = uint.TryParse(error.Code, CultureInfo.InvariantCulture, out var code) ? code : UnknownCode,
                Message = rawBody,
                DebugLog = error.Trace,
                HttpStatusCode = response.StatusCode,
            }
            : new PumloError { Message = rawBody };

    private sealed record ServerErrorResponse([property: JsonPropertyName("statusCode")] int StatusCode, ServerErrorPayload? Error);

    private sealed record ServerErrorPayload(string? Code, string? Trace);
}
