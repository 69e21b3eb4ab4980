/*
 * Builds addresses by joining the environment's prefixes to a world's service name, game id or
 * relative path. No slash is inserted after a prefix, so each must bring its own.
 */
namespace Tesmira.Worlds;

/// <summary>The addresses of a world's files.</summary>
public sealed class WorldPathUtil(WorldEnvironmentConfiguration environment)
{
    public const string CdnTag = "{CDN}";
    public const string GcsTag = "{GCS}";
    /// <summary>
    /// Replaced wherever it occurs, even without a server tag: for the service "park",
    /// "{CDN}{SERVICE}/a.png" becomes the CDN prefix followed by "park/a.png".
    /// </summary>
    public const string ServiceTag = "{SERVICE}";

    public string GetSettingsPath(string serviceName, string settingsPath) => $"{environment.GameUrlPrefix}{serviceName}/{settingsPath}";

    public string GetApiUrl(int gameId, string functionName) => $"{environment.ApiUrlPrefix}v1/app/worlds/{gameId}/{functionName}";

    /// <summary>A server's tag is replaced only if the address begins with it.</summary>
    public string TranslateUrlTag(string url, string serviceName) =>
        (
            url.StartsWith(CdnTag, StringComparison.Ordinal) ? url.Replace(CdnTag, environment.GameCdnUrlPrefix)
            : url.StartsWith(GcsTag, StringComparison.Ordinal) ? url.Replace(GcsTag, environment.GameUrlPrefix)
            : url
        ).Replace(ServiceTag, serviceName);
}
