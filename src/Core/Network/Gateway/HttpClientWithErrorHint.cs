using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>The HTTP client that features get. It notes in each error which request failed.</summary>
public sealed class HttpClientWithErrorHint([Inject(Id = HttpClientId.Impl)] IHttpClient impl, ErrorHintHelper errorHintHelper) : IHttpClient
{
    public async Task<APIResponse<T>> RequestAsync<T>(
        HttpRequest request,
        Func<HttpResponse, T> read,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        var hint = errorHintHelper.Capture(request.Url, request.Headers);
        var response = await impl.RequestAsync(request, read, progress, cancellationToken);
        return response.Ok ? response : new APIResponse<T>(response.Error with { ErrorHint = hint });
    }

    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator) => impl.EvaluateResponseJson(json, validator);

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new() => impl.EvaluateResponseProtobuf<T>(bytes);

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => impl.SetErrorFactory(errorFactory);
}
