using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>The client that features get: a failure that passes through it tells which request it belongs to.</summary>
public sealed class HttpClientWithErrorHint([Inject(Id = HttpClientId.Impl)] IHttpClient impl, ErrorHintHelper errorHintHelper) : IHttpClient
{
    public Task<APIResponse<byte[]>> GetBinaryAsync(string url, IProgress<float>? progress, CancellationToken cancellationToken) =>
        WithErrorHint(url, null, impl.GetBinaryAsync(url, progress, cancellationToken));

    public Task<APIResponse<ImageTexture>> GetTextureAsync(string url, IProgress<float>? progress, CancellationToken cancellationToken) =>
        WithErrorHint(url, null, impl.GetTextureAsync(url, progress, cancellationToken));

    public Task<APIResponse<T>> GetAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => WithErrorHint(url, headers, impl.GetAsync<T>(url, headers, progress, cancellationToken));

    public Task<APIResponse<T>> GetProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
        where T : class, IMessage, new() => WithErrorHint(url, headers, impl.GetProtobufAsync<T>(url, headers, progress, cancellationToken));

    public Task<APIResponse<T>> PostAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => WithErrorHint(url, headers, impl.PostAsync<T>(url, headers, postData, progress, cancellationToken));

    public Task<APIResponse<T>> PostAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        HttpContent form,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => WithErrorHint(url, headers, impl.PostAsync<T>(url, headers, form, progress, cancellationToken));

    public Task<APIResponse<T>> PostProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        string postData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
        where T : class, IMessage, new() =>
        WithErrorHint(url, headers, impl.PostProtobufAsync<T>(url, headers, postData, progress, cancellationToken));

    public Task<APIResponse<T>> PostProtobufAsync<T>(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        IMessage postData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
        where T : class, IMessage, new() =>
        WithErrorHint(url, headers, impl.PostProtobufAsync<T>(url, headers, postData, progress, cancellationToken));

    public async Task<APIResponse> PutAsync(
        string url,
        IReadOnlyDictionary<string, string>? headers,
        byte[] bodyData,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        var hint = errorHintHelper.Capture(url, headers);
        var response = await impl.PutAsync(url, headers, bodyData, progress, cancellationToken);
        return response.Ok ? response : APIResponse.FromError(response.Error with { ErrorHint = hint });
    }

    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator) => impl.EvaluateResponseJson(json, validator);

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new() => impl.EvaluateResponseProtobuf<T>(bytes);

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => impl.SetErrorFactory(errorFactory);

    /// <summary>The hint is taken while the code that asks is still on the stack.</summary>
    private async Task<APIResponse<T>> WithErrorHint<T>(string url, IReadOnlyDictionary<string, string>? headers, Task<APIResponse<T>> task)
    {
        var hint = errorHintHelper.Capture(url, headers);
        var response = await task;
        return response.Ok ? response : new APIResponse<T>(response.Error with { ErrorHint = hint });
    }
}
