namespace Tesmira.Core;

/// <summary>Fetches a picture once, without keeping it.</summary>
public sealed class NetworkImageRepository(IHttpClient httpClient)
{
    public Task<APIResponse<ImageTexture>> GetImageAsync(string url, CancellationToken cancellationToken) =>
        httpClient.GetTextureAsync(url, cancellationToken: cancellationToken);

    public Task<APIResponse<byte[]>> GetImageRawDataAsync(string url, CancellationToken cancellationToken) =>
        httpClient.GetBinaryAsync(url, cancellationToken: cancellationToken);

    /// <summary>Fetches when it is subscribed. A failure ends the stream with an <see cref="HttpRequestException"/>.</summary>
    public Observable<ImageTexture> GetImageWWW(string url) =>
        Observable.FromAsync(async cancel =>
            await GetImageAsync(url, cancel) is var response && response.Ok
                ? response.Result
                : throw new HttpRequestException(response.Error.ToDebugString())
        );
}
