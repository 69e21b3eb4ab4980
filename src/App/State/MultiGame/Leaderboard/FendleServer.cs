/*
 * Posts JSON requests to the game server with the signed-in user's headers, at addresses that
 * MakeRequestUri builds from the configured base.
 */
namespace Tesmira.Features;

/// <summary>The game server, which keeps the leaderboards. It has its own address and client type.</summary>
public sealed class FendleServer
{
    public const string ClientTypeVantor = "vantorgame";

    private readonly Header _header;
    private readonly IHttpClient _httpClient;
    private readonly IConfiguration _configuration;

    public FendleServer(Header header, IHttpClient httpClient, IConfiguration configuration)
    {
        _header = header;
        _httpClient = httpClient;
        _configuration = configuration;
        httpClient.SetErrorFactory(ErrorHandler.ReadServerError);
    }

    /// <summary>
    /// "/api/x" and "api/x" give the same address. Nothing is put between the base and the path, so
    /// the configured base has to end in a slash.
    /// </summary>
    public Uri MakeRequestUri(string basePath) => new(_configuration.FendleServerUrl + (basePath.StartsWith('/') ? basePath[1..] : basePath));

    public Task<APIResponse<TResult>> RequestAsync<TResult>(
        object request,
        Uri uri,
        IReadOnlyDictionary<string, string> additionalHeaders,
        CancellationToken cancellationToken
    )
    {
        var headers = _header.GetHeaders(needAuthHeader: true);
        headers["X-PUMLO-CLIENT-TYPE"] = ClientTypeVantor;
        // Applied last, so a caller's header replaces one of the same name, even the client type.
        foreach (var (name, value) in additionalHeaders)
            headers[name] = value;
        return _httpClient.PostAsync<TResult>(uri.AbsoluteUri, headers, ServerJson.Write(request), cancellationToken);
    }
}
