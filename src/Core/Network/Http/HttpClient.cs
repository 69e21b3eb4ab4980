using System.Net;
using System.Net.Sockets;
using System.Text;
using Google.Protobuf;
using NetClient = System.Net.Http.HttpClient;

namespace Tesmira.Core;

/// <summary>Sends requests over the network and returns every outcome, including a failure, as a value.</summary>
public sealed class HttpClient : IHttpClient
{
    private const int MaxLoggedCharacters = 1000;

    private const int MaxRedirects = 8;

    /// <summary>The socket's send buffer. Buffered bytes count as sent, so on a slow line a larger buffer would look like a stalled upload.</summary>
    private const int SendBufferBytes = 128 << 10;

    /// <summary>Connections are shared. Redirects are followed by hand, so that headers never reach another server.</summary>
    private static readonly NetClient Shared = new(
        new SocketsHttpHandler
        {
            AllowAutoRedirect = false,
            // Headers contain the system's name, which isn't always ASCII.
            RequestHeaderEncodingSelector = static (_, _) => Encoding.UTF8,
            ConnectCallback = static async (context, cancel) => await ConnectAsync(context.DnsEndPoint, cancel),
        }
    )
    {
        // Each call has an IdleTimeout instead of a timeout for the whole request.
        Timeout = Timeout.InfiniteTimeSpan,
    };
    private Func<string, PumloError>? _errorFactory;

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => _errorFactory = errorFactory;

    public async Task<APIResponse<T>> RequestAsync<T>(
        HttpRequest request,
        Func<HttpResponse, T> read,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        if (!WebAddress.TryRead(request.Url, out var address))
            return new APIResponse<T>(NetworkError(new HttpRequestException($"'{request.Url}' is not a web address.")));
        HttpResponse response;
        try
        {
            response = await IdleTimeout.WatchAsync(idleTimeout => SendAsync(request, address, progress, idleTimeout), cancellationToken);
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            return new APIResponse<T>(NetworkError(error));
        }
        if ((int)response.Status is < 200 or >= 300)
            return new APIResponse<T>(ErrorOf(response) with { HttpStatusCode = (int)response.Status });
        return Read(response, read);
    }

    /// <summary>A response that cannot be read is a failure.</summary>
    public static APIResponse<T> Read<T>(HttpResponse response, Func<HttpResponse, T> read)
    {
        try
        {
            return new APIResponse<T>(read(response));
        }
        catch (Exception error)
        {
            return new APIResponse<T>(ParseError(response.Text, error));
        }
    }

    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator)
    {
        try
        {
            var result = ServerJson.Read<T>(json)!;
            return validator(result) ? new APIResponse<T>(result) : new APIResponse<T>(ErrorOf(json));
        }
        catch (Exception error)
        {
            return new APIResponse<T>(ParseError(json, error));
        }
    }

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new()
    {
        if (bytes is not { Length: > 0 })
            return new APIResponse<T>(DataError(ClientErrorCode.ProtobufParseError, bytes is null ? "bytes is empty" : "can't make error"));
        try
        {
            return new APIResponse<T>(HttpResponse.Parse<T>(bytes));
        }
        catch (InvalidProtocolBufferException error)
        {
            return new APIResponse<T>(DataError(ClientErrorCode.ProtobufParseError, error.Message));
        }
    }

    private static async Task<Stream> ConnectAsync(EndPoint server, CancellationToken cancel)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true, SendBufferSize = SendBufferBytes };
        try
        {
            await socket.ConnectAsync(server, cancel);
            return new NetworkStream(socket, ownsSocket: true);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    /// <summary>Reports the progress of the upload, or that of the download if the request has no body.</summary>
    private static async Task<HttpResponse> SendAsync(HttpRequest request, Uri address, IProgress<float>? progress, IdleTimeout idleTimeout)
    {
        using var content = request.Body;
        var body = content is null ? null : await content.ReadAsByteArrayAsync(idleTimeout.Token);
        var upload = progress is null ? null : new Progress<float>(progress.Report);
        for (var redirects = 0; ; redirects++)
        {
            using var message = new HttpRequestMessage(request.Method, address);
            message.Content = body is null ? null : new ReportingContent(body, content!.Headers, upload, idleTimeout);
            foreach (var (name, value) in request.Headers ?? new Dictionary<string, string>())
                SetHeader(message, name, value);
            using var response = await Shared.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, idleTimeout.Token);
            idleTimeout.Restart();
            if (redirects == MaxRedirects || RedirectOf(response, address) is not { } next)
            {
                var bytes = await BodyReader.ReadAsync(response.Content, body is { Length: > 0 } ? null : progress, idleTimeout);
                return new HttpResponse(response.StatusCode, response.Content.Headers.ContentType?.MediaType, bytes);
            }
            if (next.GetLeftPart(UriPartial.Authority) != address.GetLeftPart(UriPartial.Authority))
                request = request with { Headers = null };
            // As browsers do: only these two repeat the method and the body.
            if (response.StatusCode is not (HttpStatusCode.TemporaryRedirect or HttpStatusCode.PermanentRedirect))
            {
                request = request with { Method = HttpMethod.Get };
                body = null;
            }
            address = next;
        }
    }

    /// <summary>The target of a redirect. Null if there is none, and if it would leave http(s) or go from https to http.</summary>
    private static Uri? RedirectOf(HttpResponseMessage response, Uri from) =>
        (int)response.StatusCode is 301 or 302 or 303 or 307 or 308
        && response.Headers.Location is { } location
        && Uri.TryCreate(from, location, out var target)
        && WebAddress.TryRead(target.AbsoluteUri, out var next)
        && (next.Scheme == Uri.UriSchemeHttps || from.Scheme == Uri.UriSchemeHttp)
            ? next
            : null;

    private static void SetHeader(HttpRequestMessage request, string name, string value)
    {
        if (request.Headers.TryAddWithoutValidation(name, value) || request.Content is null)
            return;
        request.Content.Headers.Remove(name);
        request.Content.Headers.TryAddWithoutValidation(name, value);
    }

    private PumloError ErrorOf(HttpResponse response) =>
        response.Status == HttpStatusCode.RequestEntityTooLarge
            ? MakeError(ClientErrorCode.RequestEntityTooLarge, Label.ServerErrorImageSizeLarge, "The server refuses the size.")
            : ErrorOf(response.Text);

    /// <summary>The error that the server described, or a general one if the description can't be read.</summary>
    private PumloError ErrorOf(string text)
    {
        if (text == "")
            return DataError(ClientErrorCode.JsonParseError, "text is empty");
        if (_errorFactory is null)
            return DataError(ClientErrorCode.JsonParseError, "can't make error. text:" + text);
        try
        {
            return _errorFactory(text);
        }
        catch (Exception error)
        {
            return ParseError(text, error);
        }
    }

    private static PumloError NetworkError(Exception error) =>
        MakeError(ClientErrorCode.NetworkError, Label.ServerErrorNetworkError, $"{error.GetType().Name}:{error.Message}");

    private static PumloError ParseError(string text, Exception error) =>
        DataError(
            ClientErrorCode.JsonParseError,
            $"text:{text[..Math.Min(text.Length, MaxLoggedCharacters)]}\nexception:{error.GetType().Name}:{error.Message}"
        );

    private static PumloError DataError(uint code, string debugLog) => MakeError(code, Label.ServerErrorNetworkDataError, debugLog);

    private static PumloError MakeError(uint code, string label, string debugLog) =>
        ErrorHandler.MakePumloError(code, Localizer.GetString(label), debugLog, ShowType.CodeAndMessage);
}
