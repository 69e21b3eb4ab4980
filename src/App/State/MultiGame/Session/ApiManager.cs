using System.Globalization;
using System.Text.Json;

namespace Tesmira.Features;

public enum ServerType
{
    /// <summary>Every endpoint answers with its sample.</summary>
    Mock,

    /// <summary>A developer's server on this machine.</summary>
    Local,
    Production,
}

/// <summary>Reads every successful reply before it is parsed.</summary>
public interface ITextResponsePreProcessor
{
    /// <summary>Returns the text that is then parsed, or throws to fail the request.</summary>
    string Process(string rawBody);
}

/// <summary>The client of a game's own REST server. It retries nothing: callers decide.</summary>
/// <param name="header">Knows the user's session.</param>
/// <param name="serverType">Which server answers.</param>
/// <param name="remoteServerDomain">Returns the base address of the production server, ending in a slash. It may change during a game.</param>
public sealed class ApiManager(Header header, ServerType serverType, Func<string> remoteServerDomain)
{
    private const string LocalDomain = "http://127.0.0.1:8081/";
    private const int ServiceUnavailable = 503;

    private readonly List<ITextResponsePreProcessor> _preProcessors = [];
    private Core.HttpClient _httpClient = new();
    private Dictionary<string, string>? _headers;

    /// <summary>
    /// Sets the headers for all later requests, and removes the pre-processors and the error factory. The session token is
    /// read for each request instead, since it changes if the host signs the user in again.
    /// </summary>
    public void Initialize(int gameId, int mediaId, string language)
    {
        if (serverType == ServerType.Mock)
            return;
        // Throws when nobody is signed in, so that the game fails here and not at its first request.
        _ = GetSessionToken();
        _headers = new()
        {
            ["x-pumlo-game-id"] = gameId.ToString(CultureInfo.InvariantCulture),
            ["x-pumlo-media-id"] = mediaId.ToString(CultureInfo.InvariantCulture),
            ["Accept-Language"] = language,
            ["x-pumlo-client-type"] = "vantorgame",
        };
        _httpClient = new();
        _preProcessors.Clear();
    }

    public void UseTextResponsePreProcessor(ITextResponsePreProcessor processor) => _preProcessors.Add(processor);

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => _httpClient.SetErrorFactory(errorFactory);

    /// <exception cref="InMaintenanceException">The server answered 503.</exception>
    /// <exception cref="HttpApiRequestException">It answered with another failure, or not at all.</exception>
    /// <exception cref="JsonException">The reply does not fit the record.</exception>
    public async Task<TResponse> Request<TRequest, TResponse>(
        IApi<TRequest, TResponse> api,
        CancellationToken cancellationToken = default,
        bool isMock = false
    )
        where TRequest : ApiRequest
    {
        if (isMock || serverType == ServerType.Mock)
            return api.GetMockResponse();
        var reply = await SendAsync(api.Request, cancellationToken);
        if (!reply.Ok)
        {
            var raw = reply.Error.Message ?? "";
            throw reply.Error.HttpStatusCode == ServiceUnavailable ? new InMaintenanceException(raw) : new HttpApiRequestException(raw);
        }
        var body = _preProcessors.Aggregate(reply.Result, (text, processor) => processor.Process(text));
        return JsonSerializer.Deserialize<TResponse>(body, GameJson.Format) ?? throw new JsonException("The reply is null.");
    }

    private string GetSessionToken() =>
        header.GetHeaders(needAuthHeader: true).TryGetValue("Authorization", out var authorization)
            ? authorization["Bearer ".Length..]
            : throw new InvalidOperationException("Nobody is signed in.");

    private Task<APIResponse<string>> SendAsync(ApiRequest request, CancellationToken cancellationToken)
    {
        var headers = new Dictionary<string, string>(_headers ?? throw new InvalidOperationException("_httpApiRequest is null"))
        {
            ["x-pumlo-session-token"] = GetSessionToken(),
        };
        foreach (var (name, value) in request.GetHeaders())
            headers[name] = value;
        var url = (serverType == ServerType.Local ? LocalDomain : remoteServerDomain()) + request.Path;
        return request is GetRequest get
            ? _httpClient.GetAsync<string>(url + get.ToQueryString(), headers, null, cancellationToken)
            : _httpClient.PostAsync<string>(url, headers, request.GetParams().ToJsonString(), cancellationToken);
    }
}

public sealed class HttpApiRequestException(string rawResponse) : Exception(rawResponse)
{
    public string RawResponse => Message;
}

public sealed class InMaintenanceException(string rawResponse) : Exception(rawResponse)
{
    public string RawResponse => Message;
}
