/*
 * Builds the JSON body of a failure from an HTTP status, whose standard reason phrase becomes the
 * type, and the caller's code and description. The maintenance notice goes through the same
 * builder, so both have one shape.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>How both fishing servers describe a failure.</summary>
internal static class FishingError
{
    private const uint MaintenanceCode = 503;

    /// <summary>
    /// The status stays a number, but the code is written as a string.
    /// </summary>
    public static JsonObject Body(int status, uint code, string description) =>
        new()
        {
            ["statusCode"] = status,
            ["error"] = new JsonObject
            {
                ["type"] = Microsoft.AspNetCore.WebUtilities.ReasonPhrases.GetReasonPhrase(status),
                ["code"] = $"{code}",
                ["description"] = description,
                ["trace"] = "",
            },
        };

    public static JsonObject Maintenance() =>
        Body(StatusCodes.Status503ServiceUnavailable, MaintenanceCode, "The harbour is closed for maintenance.");
}
