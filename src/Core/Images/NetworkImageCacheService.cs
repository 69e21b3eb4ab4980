namespace Tesmira.Core;

/// <summary>
/// Pictures by address, each fetched once however many ask for it. They belong to the cache: nobody else destroys them. A picture that
/// does not come is tried again every few seconds, as long as it takes.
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

    /// <summary>Null when there is no such picture. Who cancels ends only their own wait.</summary>
    public async Task<ImageTexture?> GetCacheAsync(string url, CancellationToken cancellationToken)
    {
        // One that gave nothing makes room for the next attempt.
        if (!_loads.TryGetValue(url, out var load) || (load.IsCompleted && (!load.IsCompletedSuccessfully || load.Result == null)))
        {
            _cts ??= new CancellationTokenSource();
            load = LoadAsync(url, _cts.Token);
            _loads[url] = load;
        }
        var texture = await load.WaitAsync(cancellationToken);
        // A texture that was destroyed meanwhile equals null but is none, and callers may test with "is".
        return texture != null ? texture : null;
    }

    public Task<ImageTexture?> GetCacheWithResizeAsync(string url, int size, CancellationToken cancellationToken) =>
        GetCacheAsync(NetworkImageUtil.GetResizedUrl(url, size), cancellationToken);

    /// <summary>The user's picture, or null when they have none.</summary>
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

    /// <summary>Destroys all pictures, also those on show, and ends what is loading.</summary>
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
