using System.Diagnostics;
using System.Text;

namespace Tesmira.Core;

/// <summary>Which request an error belongs to. Headers and callers are known in debug mode only, secrets never.</summary>
public readonly record struct ErrorHint(string? Url, IReadOnlyDictionary<string, string>? Headers, StackTrace? StackTrace)
{
    public bool IsAvailable => Url is not null;
}

/// <summary>Notes a request for the case that it fails, and describes errors to developers.</summary>
public sealed class ErrorHintHelper(IConfiguration configuration)
{
    private const string Masked = "***";
    private static readonly HashSet<string> Secrets = ["Authorization", "X-PUMLO-SID", "X-PUMLO-DEVICE-KEY"];

    public ErrorHint Capture(string url, IReadOnlyDictionary<string, string>? headers) =>
        configuration.DebugMode
            ? new ErrorHint(
                url,
                headers?.ToDictionary(header => header.Key, header => Secrets.Contains(header.Key) ? Masked : header.Value),
                new StackTrace(skipFrames: 1)
            )
            : new ErrorHint(url, null, null);

    public static string FormatErrorForDebug(PumloError error)
    {
        var text = new StringBuilder();
        text.Append($"Code:{error.CodeWithPrefix}\nMessage:{error.Message}\nDebug:{error.DebugLog}\n");
        text.Append($"Action:{error.ActionType}\nShow:{error.ShowType}\nHttpStatusCode:{error.HttpStatusCode}\n");
        var hint = error.ErrorHint;
        if (!hint.IsAvailable)
            return text.ToString();
        text.Append($"URL:{hint.Url}\n");
        foreach (var (name, value) in hint.Headers ?? new Dictionary<string, string>())
            text.Append($"  {name}:\"{value}\"\n");
        foreach (var frame in hint.StackTrace?.GetFrames() ?? [])
            if (frame.GetMethod() is { DeclaringType: { } type } method && type.FullName!.StartsWith("Tesmira.", StringComparison.Ordinal))
                text.Append($"{type.FullName}.{method.Name}\n");
        return text.ToString();
    }
}
