using System.Net.Http;
using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>
/// HTTP as features use it. Every call ends with a value, whatever the network or the server did; only cancellation throws. A
/// call may take any time while bytes are sent or received; a stall is a network error. There is no retry: callers decide.
/// <see cref="HttpClientExtensions"/> has a method for each kind of call.
/// </summary>
public interface IHttpClient
{
    /// <summary>Sends the request and reads its response, unless that is a failure.</summary>
    Task<APIResponse<T>> RequestAsync<T>(
        HttpRequest request,
        Func<HttpResponse, T> read,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    );

    /// <summary>Reads a response that didn't come through this client. If the validator rejects it, it is read as an error.</summary>
    APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator);

    APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new();

    /// <summary>Sets how this client turns the body of a failed response into an error.</summary>
    void SetErrorFactory(Func<string, PumloError> errorFactory);
}

/// <summary>A request.</summary>
public readonly record struct HttpRequest(
    HttpMethod Method,
    string Url,
    IReadOnlyDictionary<string, string>? Headers = null,
    HttpContent? Body = null
);

/// <summary>The binding id of the plain client, which distinguishes it from the client that features get.</summary>
public enum HttpClientId
{
    Impl,
}
