using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>The main server. Features make a URL from a path, and call the method for the kind of response that they expect.</summary>
public sealed partial class AppGatewayServer
{
    private readonly Header _header;
    private readonly ErrorHandler _errorHandler;
    private readonly IHttpClient _httpClient;
    private readonly IConfiguration _configuration;

    public AppGatewayServer(Header header, ErrorHandler errorHandler, IHttpClient httpClient, IConfiguration configuration)
    {
        _header = header;
        _errorHandler = errorHandler;
        _httpClient = httpClient;
        _configuration = configuration;
        httpClient.SetErrorFactory(ErrorHandler.ReadServerError);
    }

    /// <summary>The URL of a call; the path may begin with "/".</summary>
    public Uri MakeAppGatewayRequestUri(string basePath) =>
        new(_configuration.AppGatewayServerUrl + (basePath.StartsWith('/') ? basePath[1..] : basePath));

    /// <summary>Sends a message in its binary form, anything else as JSON, and reads a message.</summary>
    public Task<APIResponse<TResult>> RequestProtobufAsync<TData, TResult>(
        TData postData,
        Uri uri,
        IReadOnlyDictionary<string, string>? additionalHeaders = null,
        CancellationToken cancellationToken = default
    )
        where TResult : class, IMessage, new()
    {
        var headers = HeadersFor(uri, additionalHeaders);
        return postData is IMessage message
            ? _httpClient.PostProtobufAsync<TResult>(uri.AbsoluteUri, headers, message, cancellationToken)
            : _httpClient.PostProtobufAsync<TResult>(uri.AbsoluteUri, headers, ServerJson.Write(postData), cancellationToken);
    }

    public Task<APIResponse<TResult>> RequestProtobufAsync<TData, TResult>(TData postData, Uri uri, CancellationToken cancellationToken)
        where TResult : class, IMessage, new() => RequestProtobufAsync<TData, TResult>(postData, uri, null, cancellationToken);

    /// <summary>The same for a call without a result.</summary>
    public async Task<APIResponse> RequestProtobufAsync<TData>(TData postData, Uri uri, CancellationToken cancellationToken = default) =>
        await RequestProtobufAsync<TData, Api.EmptyResponse>(postData, uri, null, cancellationToken);

    /// <summary>The same for a call without a request body.</summary>
    public Task<APIResponse<TResult>> RequestProtobufAsync<TResult>(Uri uri, CancellationToken cancellationToken = default)
        where TResult : class, IMessage, new() => _httpClient.PostProtobufAsync<TResult>(uri.AbsoluteUri, HeadersFor(uri), "", cancellationToken);

    public Task<APIResponse<TResult>> RequestGetProtobufAsync<TResult>(Uri uri, CancellationToken cancellationToken = default)
        where TResult : class, IMessage, new() => _httpClient.GetProtobufAsync<TResult>(uri.AbsoluteUri, HeadersFor(uri), cancellationToken);

    /// <summary>Sends and reads JSON.</summary>
    public Task<APIResponse<TResult>> RequestServerWithTypeAsync<TData, TResult>(
        TData postData,
        Uri uri,
        CancellationToken cancellationToken = default
    ) => _httpClient.PostAsync<TResult>(uri.AbsoluteUri, HeadersFor(uri), ServerJson.Write(postData), cancellationToken);

    /// <summary>Sends an empty body and reads JSON.</summary>
    public Task<APIResponse<T>> RequestServerAsync<T>(
        Uri uri,
        IReadOnlyDictionary<string, string>? additionalHeaders = null,
        CancellationToken cancellationToken = default
    ) => _httpClient.PostAsync<T>(uri.AbsoluteUri, HeadersFor(uri, additionalHeaders), "", cancellationToken);

    public Task<APIResponse<T>> RequestServerAsync<T>(Uri uri, CancellationToken cancellationToken) =>
        RequestServerAsync<T>(uri, null, cancellationToken);

    /// <summary>Reads JSON, without sending an authorization header.</summary>
    public Task<APIResponse<T>> RequestStorageServerAsync<T>(Uri uri, CancellationToken cancellationToken = default) =>
        _httpClient.GetAsync<T>(uri.AbsoluteUri, HeadersFor(uri, needAuthHeader: false), null, cancellationToken);

    /// <summary>Sends fields and files, and reads JSON.</summary>
    /// <param name="form">What is sent.</param>
    /// <param name="url">From a server's response. An invalid one fails like any other call.</param>
    /// <param name="progress">Progress of the upload.</param>
    /// <param name="cancellationToken">Cancels the upload.</param>
    public Task<APIResponse<T>> RequestServerWithFormAsync<T>(
        HttpContent form,
        string url,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    )
    {
        var headers = WebAddress.TryRead(url, out var address) ? HeadersFor(address) : null;
        return _httpClient.PostAsync<T>(url, headers, form, progress, cancellationToken);
    }

    public Task<APIResponse<TResult>> GetAsync<TResult>(Uri uri, CancellationToken cancellationToken = default) =>
        _httpClient.GetAsync<TResult>(uri.AbsoluteUri, HeadersFor(uri), null, cancellationToken);

    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator) => _httpClient.EvaluateResponseJson(json, validator);

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new() => _httpClient.EvaluateResponseProtobuf<T>(bytes);

    /// <summary>Converts a response back to the JSON that the gateway sent. False for failures that didn't come from the server.</summary>
    public bool TryConvertToResponseJsonForDebug<T>(APIResponse<T> response, out string json)
    {
        json =
            response.Ok ? ServerJson.Write(response.Result)
            : response.Error.IsServerError ? ServerJson.Write(ErrorHandler.PumloErrorToServerErrorForDebug(response.Error))
            : "";
        return json != "";
    }

    /// <summary>The URL may come from a server's response, so the session is only sent to the gateway. The caller's headers override ours.</summary>
    private Dictionary<string, string> HeadersFor(Uri uri, IReadOnlyDictionary<string, string>? additionalHeaders = null, bool needAuthHeader = true)
    {
        var isGateway = new Uri(_configuration.AppGatewayServerUrl).IsBaseOf(uri);
        var headers = isGateway ? _header.GetHeaders(needAuthHeader) : _header.GetAnonymousHeaders();
        foreach (var (name, value) in additionalHeaders ?? new Dictionary<string, string>())
            headers[name] = value;
        return headers;
    }
}
