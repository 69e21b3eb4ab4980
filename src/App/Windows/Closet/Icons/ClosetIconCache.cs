/*
 * Keeps one load task per parts set id, so that repeated requests for an icon share a single load.
 * Loads run on the cache's own token, and a caller's token ends only that caller's wait. Dispose
 * cancels the loads for everyone.
 */
namespace Tesmira.Features;

/// <summary>Icons for a window that shows a few and keeps them until it closes.</summary>
public sealed class ClosetIconCache(NetworkImageFileCacheService images, IConfiguration configuration) : IDisposable
{
    private readonly Dictionary<int, Task<Sprite?>> _loads = [];
    private readonly CancellationTokenSource _end = new();

    public Task<Sprite?> GetClosetIconAsync(PartsSet partsSet, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
    {
        if (!_loads.TryGetValue(partsSet.Id, out var load))
        {
            // The task is stored before it has finished, so a second request during the load
            // awaits the same one. The unloader of the first request is the one that serves it.
            load = ClosetIconLoader.LoadAsync(partsSet, unLoader, images, configuration, _end.Token);
            _loads[partsSet.Id] = load;
        }
        return load.WaitAsync(cancellationToken);
    }

    public void Dispose() => _end.Cancel();
}

/// <summary>Shows an item that may not be exported.</summary>
public sealed class SubmitAvatarRestrictItemView : Component
{
    [Authored]
    private readonly Image _image;

    [Authored]
    private readonly Vector2 _iconBaseSize = new(64);

    public void UpdateThumbnail(PartsSet partsSet, ClosetIconCache closetIconCache, AssetBundleMemoryUnLoader unLoader)
    {
        ShowAsync().Forget();

        async Task ShowAsync()
        {
            _image.Sprite = await closetIconCache.GetClosetIconAsync(partsSet, unLoader, Lifetime);
            _image.Owner.Rect.SizeDelta = _iconBaseSize * ClosetItemView.GetIconShrinkRate(partsSet);
        }
    }
}
