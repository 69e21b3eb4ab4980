namespace Tesmira.Core;

/// <summary>Fetches a picture once, without keeping it.</summary>
public sealed class NetworkImageRepository(IHttpClient httpClient)
{
    public Task<APIResponse<ImageTexture>> GetImageAsync(string url, CancellationToken cancellationToken) =>
        httpClient.GetTextureAsync(url, cancellationToken: cancellationToken);

    public Task<APIResponse<byte[]>> GetImageRawDataAsync(string url, CancellationToken cancellationToken) =>
        httpClient.GetBinaryAsync(url, cancellationToken: cancellationToken);
}
