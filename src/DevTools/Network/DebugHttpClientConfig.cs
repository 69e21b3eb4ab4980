using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.DevTools;

/// <summary>Which HTTP calls are delayed, failed or answered without a server.</summary>
public sealed record DebugHttpClientConfig
{
    public bool Enabled { get; init; }
    public float DelaySeconds { get; init; }

    /// <summary>The share of targeted calls that fail, from 0 to 1.</summary>
    public float ErrorRatio { get; init; }
    public ActionType ActionType { get; init; }

    /// <summary>Parts of the targeted URLs; without any, all are targeted.</summary>
    public string[] TargetUrlList { get; init; } = [];
    public string[] IgnoreUrlList { get; init; } = [];

    /// <summary>The first match answers.</summary>
    public DebugHttpClientJson?[] InterceptorList { get; init; } = [];

    public bool IsTargetUrl(string url) => Enabled && (TargetUrlList is [] || TargetUrlList.Any(url.Contains)) && !IgnoreUrlList.Any(url.Contains);
}

/// <summary>A canned reply for URLs that contain <paramref name="Url"/>.</summary>
/// <param name="IsError">The text is the server's description of a failure.</param>
public sealed record DebugHttpClientJson(string Url = "", string Json = "", bool IsError = false);

/// <summary>The settings in the user's folder. An edit counts from the next call on; a broken file counts as none.</summary>
public sealed class DebugHttpClientConfigFile
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web)
    {
        Converters = { new JsonStringEnumConverter() },
        RespectNullableAnnotations = true,
    };

    private DebugHttpClientConfig _config = new();
    private string _text = "";

    public string Path { get; } = System.IO.Path.Combine(AppHost.Current.DataFolder, "DebugHttpClientConfig.json");

    public DebugHttpClientConfig LoadOrCreate()
    {
        try
        {
            var text = File.Exists(Path) ? File.ReadAllText(Path) : "";
            if (text != _text)
            {
                _text = text;
                _config = new();
                _config = (text == "" ? null : JsonSerializer.Deserialize<DebugHttpClientConfig>(text, Format)) ?? _config;
            }
        }
        catch (Exception error) when (error is JsonException or IOException)
        {
            App.Log.Warning($"{Path} is not used: {error.Message}");
        }
        return _config;
    }
}
