namespace Tesmira.Core;

/// <summary>
/// Memory cache of images by URL, each downloaded once however many callers need it. The textures belong to the cache: nobody else
/// destroys them. A failed download is retried every few seconds, as long as it takes.
/// </summary>
public sealed class NetworkImageCacheService(
    NetworkImageRepository networkImageRepository,
    StreamerRepository streamerRepository,
    IErrorHandler errorHandler
) : IDisposable
{
    private readonly Dictionary<string, Task<ImageTexture?>> _loads = [];
    private readonly Dictionary<string, string> _profileImageUrls = [];
    private CancellationTokenSource? _cts;

    /// <summary>Null if there is no such image. Cancelling only ends this caller's wait, not the download.</summary>
    public async Task<ImageTexture?> GetCacheAsync(string url, CancellationToken cancellationToken)
    {
        // A load that failed or found nothing is started again.
        if (!_loads.TryGetValue(url, out var load) || (load.IsCompleted && (!load.IsCompletedSuccessfully || load.Result == null)))
        {
            _cts ??= new CancellationTokenSource();
            load = LoadAsync(url, _cts.Token);
            _loads[url] = load;
        }
        var texture = await load.WaitAsync(cancellationToken);
        // A texture that was destroyed meanwhile equals null but isn't a null reference, and callers may test with "is".
        return texture != null ? texture : null;
    }

    public Task<ImageTexture?> GetCacheWithResizeAsync(string url, int size, CancellationToken cancellationToken) =>
        GetCacheAsync(NetworkImageUtil.GetResizedUrl(url, size), cancellationToken);

    /// <summary>The user's profile image, or null when they have none.</summary>
    public async Task<ImageTexture?> GetProfileImageCacheAsync(string pumloId, int size, CancellationToken cancellationToken)
    {
        if (!_profileImageUrls.TryGetValue(pumloId, out var url))
        {
            var response = await NetworkUtil.RetryAFewTimesAsync(
                token => streamerRepository.FetchUserAsync(pumloId, token),
                errorHandler,
                cancellationToken
            );
            if (!response.Ok || response.Result.Streamer.IconUrl is not { Length: > 0 } found)
                return null;
            url = found;
            _profileImageUrls[pumloId] = url;
        }
        return await GetCacheWithResizeAsync(url, size, cancellationToken);
    }

    /// <summary>Destroys all textures, even those on screen, and cancels all downloads.</summary>
    public void ClearCache()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
        foreach (var load in _loads.Values.Where(load => load.IsCompletedSuccessfully))
            if (load.Result is { } texture)
                texture.Destroy();
        _loads.Clear();
        _profileImageUrls.Clear();
    }

    public void Dispose() => ClearCache();

    private async Task<ImageTexture?> LoadAsync(string url, CancellationToken cancel)
    {
        var response = await NetworkUtil.SilentRetryAsync(token => networkImageRepository.GetImageAsync(url, token), errorHandler, cancel);
        return response.Ok ? response.Result : null;
    }
}
