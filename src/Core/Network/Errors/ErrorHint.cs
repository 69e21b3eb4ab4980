/*
 * Keeps a request's address, and in debug mode also its headers and call stack, so that a later
 * error can be traced to it. Capture builds the hint, a PumloError carries it in ErrorHint, and
 * FormatErrorForDebug prints both. Formatting is static and doesn't check the mode: it prints
 * whatever the hint holds.
 */
using System.Diagnostics;
using System.Text.Json;

namespace Tesmira.Core;

/// <summary>Which request an error belongs to. Headers and callers are known in debug mode only, secrets never.</summary>
public readonly record struct ErrorHint(string? Url, IReadOnlyDictionary<string, string>? Headers, StackTrace? StackTrace)
{
    /// <summary>
    /// False for the default hint, which an error has when none was set; its text is then empty.
    /// </summary>
    public bool IsAvailable => Url is not null;
}

/// <summary>Records a request in case it fails, and formats errors for developers.</summary>
public sealed class ErrorHintHelper(IConfiguration configuration)
{
    private const string Masked = "***";
    /// <summary>
    /// Capture copies the value of a header that isn't listed here unchanged, so a new header with
    /// a credential must be added.
    /// </summary>
    private static readonly HashSet<string> Secrets = ["Authorization", "X-PUMLO-SID", "X-PUMLO-DEVICE-KEY"];

    /// <summary>
    /// The headers are copied, so masking doesn't alter those that are sent. Skipping one frame
    /// leaves out Capture itself, and the file info is needed for the locations in FormatFrame.
    /// </summary>
    public ErrorHint Capture(string url, IReadOnlyDictionary<string, string>? headers) =>
        configuration.DebugMode
            ? new ErrorHint(
                url,
                headers?.ToDictionary(header => header.Key, header => Secrets.Contains(header.Key) ? Masked : header.Value),
                new StackTrace(skipFrames: 1, fNeedFileInfo: true)
            )
            : new ErrorHint(url, null, null);

    /// <summary>Everything that is known about an error, for the dialogs of debug mode.</summary>
    public static string FormatErrorForDebug(PumloError error) =>
        $"""
            Code:{error.GetCodeWithPrefix()}
            Message:{error.Message}
            Debug:{error.DebugLog}
            Action:{ConstantCase(error.ActionType)}
            Show:{ConstantCase(error.ShowType)}
            HttpStatusCode:{error.HttpStatusCode}
            {FormatErrorHint(error.ErrorHint)}
            """;

    private static string FormatErrorHint(ErrorHint hint) =>
        hint.IsAvailable
            ? $"""
                ##Hint##
                URL:{hint.Url}
                Headers:{FormatHeaders(hint.Headers)}
                StackTrace:{FormatStackTrace(hint.StackTrace)}
                ########
                """
            : "";

    /// <summary>
    /// Each header starts its own line, so null or no headers leave nothing after "Headers:".
    /// </summary>
    private static string FormatHeaders(IReadOnlyDictionary<string, string>? headers) =>
        string.Concat((headers ?? new Dictionary<string, string>()).Select(header => $"\n  {header.Key}:\"{header.Value}\""));

    /// <summary>Our own code only, from the innermost call outward.</summary>
    private static string FormatStackTrace(StackTrace? stackTrace) =>
        stackTrace is null ? " none" : string.Concat(stackTrace.GetFrames().Select(FormatFrame));

    private static string FormatFrame(StackFrame frame)
    {
        // Frames without a method or a named type are dropped too. The empty text vanishes when
        // the frames are joined.
        if (frame.GetMethod() is not { DeclaringType.FullName: { } type } method || !type.StartsWith("Tesmira.", StringComparison.Ordinal))
            return "";
        // The file name is missing when there are no debug symbols for the code.
        var location = frame.GetFileName() is { Length: > 0 } file ? $"{Path.GetFileName(file)}:{frame.GetFileLineNumber()}" : "Unknown";
        return $"\n{type}.{method.Name} (at {location})";
    }

    /// <summary>
    /// ForceAssetUpdate, for example, becomes FORCE_ASSET_UPDATE.
    /// </summary>
    private static string ConstantCase(Enum value) => JsonNamingPolicy.SnakeCaseUpper.ConvertName(value.ToString());
}
