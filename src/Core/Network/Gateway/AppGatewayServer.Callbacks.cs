/*
 * Offers the gateway's calls in callback form. Each public method starts a request and leads to
 * AnswerAsync, which awaits the response and passes it to one receiver: the success callback, the
 * error callback or the shared ErrorHandler.
 */
namespace Tesmira.Core;

// Calls that nobody waits for. They cannot be cancelled; a failure for which there is no callback is shown to the user.
public sealed partial class AppGatewayServer
{
    public void RequestServer(
        Uri uri,
        Action<string>? successCallback,
        Action<PumloError>? errorCallback = null,
        IReadOnlyDictionary<string, string>? additionalHeaders = null
    ) => AnswerAsync(RequestServerAsync<string>(uri, additionalHeaders), successCallback, errorCallback).Forget();

    /// <summary>
    /// Goes to the HTTP client directly, since RequestServerWithTypeAsync takes no additional
    /// headers. Those given here replace ours of the same name.
    /// </summary>
    public void RequestServerWithType<T>(
        T postData,
        Uri uri,
        Action<string>? successCallback,
        Action<PumloError>? errorCallback = null,
        IReadOnlyDictionary<string, string>? additionalHeaders = null
    ) =>
        AnswerAsync(
                _httpClient.PostAsync<string>(uri.AbsoluteUri, HeadersFor(uri, additionalHeaders), ServerJson.Write(postData)),
                successCallback,
                errorCallback
            )
            .Forget();

    public void RequestServerWithDict(
        IReadOnlyDictionary<string, string> postData,
        Uri uri,
        Action<string>? successCallback,
        Action<PumloError>? errorCallback = null
    ) => RequestServerWithType(postData, uri, successCallback, errorCallback);

    public void RequestServerWithForm(HttpContent form, Uri uri, Action<string>? successCallback, Action<PumloError>? errorCallback = null) =>
        AnswerAsync(RequestServerWithFormAsync<string>(form, uri), successCallback, errorCallback).Forget();

    /// <summary>
    /// An exception thrown by a callback ends up in this method's task, which the callers hand to
    /// Forget, not in the code that started the call.
    /// </summary>
    private async Task AnswerAsync(Task<APIResponse<string>> call, Action<string>? successCallback, Action<PumloError>? errorCallback)
    {
        var response = await call;
        // A success without a callback is dropped silently. An error callback replaces the
        // ErrorHandler, so it must tell the user itself if they should know.
        if (response.Ok)
            successCallback?.Invoke(response.Result);
        else if (errorCallback is not null)
            errorCallback(response.Error);
        else
            _errorHandler.ThrowError(response.Error);
    }
}
