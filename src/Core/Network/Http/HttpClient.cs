using System.Net;
using System.Net.Http.Headers;
using System.Text;
using Google.Protobuf;
using NetClient = System.Net.Http.HttpClient;

namespace Tesmira.Core;

/// <summary>Sends requests over the network and turns every outcome into a value.</summary>
public sealed class HttpClient : IHttpClient
{
    private const string JsonType = "application/json";
    private const string ProtobufType = "application/x-protobuf";

    /// <summary>Connections are shared. Redirects are not followed for requests with headers: those may hold secrets.</summary>
    private static readonly NetClient Plain = new() { Timeout = Timeout.InfiniteTimeSpan };
    private static readonly NetClient WithHeaders = new(new SocketsHttpHandler { AllowAutoRedirect = false }) { Timeout = Timeout.InfiniteTimeSpan };
    private Func<string, PumloError>? _errorFactory;

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => _errorFactory = errorFactory;

    public Task<APIResponse<byte[]>> GetBinaryAsync(string url, IProgress<float>? progress, CancellationToken cancellationToken) =>
        RequestAsync(HttpMethod.Get, url, null, null, static answer => answer.Body, progress, cancellationToken);

    public Task<APIResponse<ImageTexture>> GetTextureAsync(string url, IProgress<float>? progress, CancellationToken cancellationToken) =>
        RequestAsync(HttpMethod.Get, url, null, null, static answer => ImageTexture.Decode(answer.Body), progress, cancellationToken);

    public Task<APIResponse<T>> GetAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => RequestAsync(HttpMethod.Get, url, headers, null, ReadJson<T>, progress, cancellationToken);

    public Task<APIResponse<T>> GetProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
        where T : class, IMessage, new() =>
        RequestAsync(HttpMethod.Get, url, AskForProtobuf(headers), null, ReadProtobuf<T>, progress, cancellationToken);

    public Task<APIResponse<T>> PostAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => RequestAsync(HttpMethod.Post, url, headers, JsonBody(postData), ReadJson<T>, progress, cancellationToken);

    public Task<APIResponse<T>> PostAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        HttpContent form,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => RequestAsync(HttpMethod.Post, url, headers, form, ReadJson<T>, progress, cancellationToken);

    public Task<APIResponse<T>> PostProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
        where T : class, IMessage, new() =>
        RequestAsync(HttpMethod.Post, url, AskForProtobuf(headers), JsonBody(postData), ReadProtobuf<T>, progress, cancellationToken);

    public Task<APIResponse<T>> PostProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IMessage postData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
        where T : class, IMessage, new() =>
        RequestAsync(
            HttpMethod.Post,
            url,
            AskForProtobuf(headers),
            Body(postData.ToByteArray(), ProtobufType),
            ReadProtobuf<T>,
            progress,
            cancellationToken
        );

    public async Task<APIResponse> PutAsync(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        byte[] bodyData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => await RequestAsync(HttpMethod.Put, url, headers, Body(bodyData, null), static _ => true, progress, cancellationToken);

    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator)
    {
        try
        {
            var result = ServerJson.Read<T>(json)!;
            return validator(result) ? new APIResponse<T>(result) : new APIResponse<T>(ErrorOf(json));
        }
        catch (Exception error)
        {
            return new APIResponse<T>(Unreadable(json, error));
        }
    }

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new()
    {
        if (bytes is not { Length: > 0 })
            return new APIResponse<T>(Data(ClientErrorCode.ProtobufParseError, "bytes is empty"));
        try
        {
            return new APIResponse<T>(Parse<T>(bytes));
        }
        catch (InvalidProtocolBufferException error)
        {
            return new APIResponse<T>(Data(ClientErrorCode.ProtobufParseError, error.Message));
        }
    }

    /// <summary>The life of every request. Only cancellation leaves it as an exception.</summary>
    private async Task<APIResponse<T>> RequestAsync<T>(
        HttpMethod method,
        string url,
        IReadOnlyDictionary<string, string>? headers,
        HttpContent? body,
        Func<Answer, T> read,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        if (!WebAddress.TryRead(url, out var address))
            return new APIResponse<T>(Network(new HttpRequestException($"'{url}' is no web address.")));
        using var request = new HttpRequestMessage(method, address) { Content = body };
        foreach (var (name, value) in headers ?? new Dictionary<string, string>())
            SetHeader(request, name, value);
        Answer answer;
        try
        {
            var client = headers is null ? Plain : WithHeaders;
            using var response = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, cancellationToken);
            var bytes = await BodyReader.ReadAsync(response.Content, progress, cancellationToken);
            answer = new Answer(response.StatusCode, response.Content.Headers.ContentType, bytes);
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            return new APIResponse<T>(Network(error));
        }
        if ((int)answer.Status is < 200 or >= 300)
            return new APIResponse<T>(ErrorOf(answer) with { HttpStatusCode = (int)answer.Status });
        try
        {
            return new APIResponse<T>(read(answer));
        }
        catch (Exception error)
        {
            return new APIResponse<T>(Unreadable(answer.Text, error));
        }
    }

    private static void SetHeader(HttpRequestMessage request, string name, string value)
    {
        if (request.Headers.TryAddWithoutValidation(name, value) || request.Content is null)
            return;
        request.Content.Headers.Remove(name);
        request.Content.Headers.TryAddWithoutValidation(name, value);
    }

    private static Dictionary<string, string> AskForProtobuf(IReadOnlyDictionary<string, string>? headers) =>
        new(headers ?? new Dictionary<string, string>()) { ["Accept"] = ProtobufType };

    private static HttpContent JsonBody(string text) => Body(Encoding.UTF8.GetBytes(text), JsonType);

    private static ByteArrayContent Body(byte[] bytes, string? type)
    {
        var body = new ByteArrayContent(bytes);
        if (type is not null)
            body.Headers.ContentType = new MediaTypeHeaderValue(type);
        return body;
    }

    private static T ReadJson<T>(Answer answer)
    {
        var text = answer.Text;
        if (typeof(T) == typeof(string))
            return (T)(object)text;
        // A call whose record may be missing gets none for an empty answer; a value cannot be missing.
        return text == "" && !typeof(T).IsValueType ? default! : ServerJson.Read<T>(text)!;
    }

    /// <summary>A server that does not answer with a message is taken at its word.</summary>
    private static T ReadProtobuf<T>(Answer answer)
        where T : class, IMessage, new() => answer.Type?.MediaType == ProtobufType ? Parse<T>(answer.Body) : ReadJson<T>(answer);

    private static T Parse<T>(byte[] bytes)
        where T : class, IMessage, new()
    {
        var message = new T();
        message.MergeFrom(bytes);
        return message;
    }

    private PumloError ErrorOf(Answer answer) =>
        answer.Status == HttpStatusCode.RequestEntityTooLarge
            ? Client(ClientErrorCode.RequestEntityTooLarge, Label.ServerErrorImageSizeLarge, "The server refuses the size.")
            : ErrorOf(answer.Text);

    /// <summary>The failure that the server described, or that it described none that we can read.</summary>
    private PumloError ErrorOf(string text)
    {
        if (text == "")
            return Data(ClientErrorCode.JsonParseError, "text is empty");
        if (_errorFactory is null)
            return Data(ClientErrorCode.JsonParseError, "can't make error. text:" + text);
        try
        {
            return _errorFactory(text);
        }
        catch (Exception error)
        {
            return Unreadable(text, error);
        }
    }

    private static PumloError Network(Exception error) =>
        Client(ClientErrorCode.NetworkError, Label.ServerErrorNetworkError, $"{error.GetType().Name}:{error.Message}");

    private static PumloError Unreadable(string text, Exception error) =>
        Data(ClientErrorCode.JsonParseError, $"text:{text}\nexception:{error.GetType().Name}:{error.Message}");

    private static PumloError Data(uint code, string debugLog) => Client(code, Label.ServerErrorNetworkDataError, debugLog);

    private static PumloError Client(uint code, string label, string debugLog) =>
        ErrorHandler.MakePumloError(code, Localizer.GetString(label), debugLog, ShowType.CodeAndMessage);

    private readonly record struct Answer(HttpStatusCode Status, MediaTypeHeaderValue? Type, byte[] Body)
    {
        public string Text => new StreamReader(new MemoryStream(Body)).ReadToEnd();
    }
}
