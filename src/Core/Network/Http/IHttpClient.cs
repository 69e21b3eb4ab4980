using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>
/// HTTP as features use it. Every call ends with a value, whatever the network or the server did; only cancellation throws.
/// There is no time-out and no retry: callers decide.
/// </summary>
public interface IHttpClient
{
    Task<APIResponse<byte[]>> GetBinaryAsync(string url, IProgress<float>? progress = null, CancellationToken cancellationToken = default);

    Task<APIResponse<ImageTexture>> GetTextureAsync(string url, IProgress<float>? progress = null, CancellationToken cancellationToken = default);

    /// <summary>Reads the answer as JSON, or takes it as it is when a text is asked for.</summary>
    Task<APIResponse<T>> GetAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers = null,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    );

    Task<APIResponse<T>> GetProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers = null,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    )
        where T : class, IMessage, new();

    /// <summary>Sends JSON; an empty text sends nothing.</summary>
    Task<APIResponse<T>> PostAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    );

    /// <summary>Sends a form with its fields and files.</summary>
    Task<APIResponse<T>> PostAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        HttpContent form,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    );

    Task<APIResponse<T>> PostProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    )
        where T : class, IMessage, new();

    Task<APIResponse<T>> PostProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IMessage postData,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    )
        where T : class, IMessage, new();

    Task<APIResponse> PutAsync(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        byte[] bodyData,
        IProgress<float>? progress = null,
        CancellationToken cancellationToken = default
    );

    /// <summary>Reads an answer that came another way. What the validator refuses is read as an error.</summary>
    APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator);

    APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new();

    /// <summary>Says how this client's server describes failures.</summary>
    void SetErrorFactory(Func<string, PumloError> errorFactory);
}

/// <summary>Tells the plain client from the one that features get.</summary>
public enum HttpClientId
{
    Impl,
}
