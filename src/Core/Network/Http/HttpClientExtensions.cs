using System.Net.Http;
using System.Net.Http.Headers;
using System.Text;
using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>A method for each kind of call. The headers are sent as they are given.</summary>
public static class HttpClientExtensions
{
    internal const string ProtobufType = "application/x-protobuf";
    private const string JsonType = "application/json";

    public static Task<APIResponse<byte[]>> GetBinaryAsync(
        this IHttpClient client,
        string url,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    ) => client.RequestAsync(new HttpRequest(HttpMethod.Get, url), static response => response.Body, progress, cancellationToken);

    public static Task<APIResponse<ImageTexture>> GetTextureAsync(
        this IHttpClient client,
        string url,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    ) =>
        client.RequestAsync(new HttpRequest(HttpMethod.Get, url), static response => ImageTexture.Decode(response.Body), progress, cancellationToken);

    public static Task<APIResponse<T>> GetAsync<T>(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers = null,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    ) => client.RequestAsync(new HttpRequest(HttpMethod.Get, url, headers), static response => response.ReadJson<T>(), progress, cancellationToken);

    public static Task<APIResponse<T>> GetProtobufAsync<T>(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers = null,
        CancellationToken cancellationToken = default
    )
        where T : class, IMessage, new() => client.RequestProtobufAsync<T>(new HttpRequest(HttpMethod.Get, url, headers), cancellationToken);

    /// <summary>Sends JSON; an empty string sends an empty body.</summary>
    public static Task<APIResponse<T>> PostAsync<T>(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        CancellationToken cancellationToken = default
    ) => client.PostAsync<T>(url, headers, Json(postData), null, cancellationToken);

    /// <summary>Sends a form with its fields and files.</summary>
    public static Task<APIResponse<T>> PostAsync<T>(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers,
        HttpContent form,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    ) =>
        client.RequestAsync(
            new HttpRequest(HttpMethod.Post, url, headers, form),
            static response => response.ReadJson<T>(),
            progress,
            cancellationToken
        );

    /// <summary>Sends JSON and reads a protocol buffer; an empty string sends an empty body.</summary>
    public static Task<APIResponse<T>> PostProtobufAsync<T>(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        CancellationToken cancellationToken = default
    )
        where T : class, IMessage, new() =>
        client.RequestProtobufAsync<T>(new HttpRequest(HttpMethod.Post, url, headers, Json(postData)), cancellationToken);

    public static Task<APIResponse<T>> PostProtobufAsync<T>(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IMessage postData,
        CancellationToken cancellationToken = default
    )
        where T : class, IMessage, new() =>
        client.RequestProtobufAsync<T>(new HttpRequest(HttpMethod.Post, url, headers, Body(postData.ToByteArray(), ProtobufType)), cancellationToken);

    public static async Task<APIResponse> PutAsync(
        this IHttpClient client,
        string url,
        IReadOnlyDictionary<string, string>? headers,
        byte[] bodyData,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    ) =>
        await client.RequestAsync(new HttpRequest(HttpMethod.Put, url, headers, Body(bodyData, null)), static _ => true, progress, cancellationToken);

    private static Task<APIResponse<T>> RequestProtobufAsync<T>(this IHttpClient client, HttpRequest request, CancellationToken cancellationToken)
        where T : class, IMessage, new()
    {
        var headers = new Dictionary<string, string>(request.Headers ?? new Dictionary<string, string>()) { ["Accept"] = ProtobufType };
        return client.RequestAsync(request with { Headers = headers }, static response => response.ReadProtobuf<T>(), null, cancellationToken);
    }

    private static ByteArrayContent Json(string text) => Body(Encoding.UTF8.GetBytes(text), JsonType);

    private static ByteArrayContent Body(byte[] bytes, string? type)
    {
        var body = new ByteArrayContent(bytes);
        if (type is not null)
            body.Headers.ContentType = new MediaTypeHeaderValue(type);
        return body;
    }
}
