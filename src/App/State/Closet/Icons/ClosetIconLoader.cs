namespace Tesmira.Features;

/// <summary>The icons of one window. Each is loaded once for all who show it, and goes when the last of them lets go.</summary>
public sealed class ClosetIconLoader(AssetBundleMemoryUnLoader unLoader, NetworkImageFileCacheService images, IConfiguration configuration)
    : IDisposable
{
    private readonly Dictionary<int, Entry> _entries = [];

    /// <summary>How many icons are held.</summary>
    public int Count => _entries.Count;

    public static string GetCreatorClosetIconUrl(PartsSet partsSet, string domain) =>
        partsSet.IsCreator ? $"{domain}parts_set_thumbnail/{partsSet.Thumbnail}.png" : throw new ArgumentException("Invalid partsSet");

    /// <summary>Takes a reference, which <see cref="UnloadClosetIcon"/> gives back. The token ends this wait, not the load.</summary>
    public Task<Sprite?> GetClosetIconAsync(PartsSet partsSet, CancellationToken cancellationToken)
    {
        if (!_entries.TryGetValue(partsSet.Id, out var entry))
        {
            var cancellation = new CancellationTokenSource();
            entry = new Entry(partsSet, cancellation, LoadAsync(partsSet, unLoader, images, configuration, cancellation.Token));
            _entries[partsSet.Id] = entry;
        }
        entry.ReferenceCount++;
        return entry.Load.WaitAsync(cancellationToken);
    }

    public void UnloadClosetIcon(PartsSet? partsSet)
    {
        if (partsSet is null || !_entries.TryGetValue(partsSet.Id, out var entry))
            return;
        entry.ReferenceCount--;
        if (entry.ReferenceCount > 0)
            return;
        _entries.Remove(partsSet.Id);
        Release(entry);
    }

    public void Dispose()
    {
        foreach (var entry in _entries.Values)
            Release(entry);
        _entries.Clear();
    }

    internal static async Task<Sprite?> LoadAsync(
        PartsSet partsSet,
        AssetBundleMemoryUnLoader unLoader,
        NetworkImageFileCacheService images,
        IConfiguration configuration,
        CancellationToken cancellationToken
    )
    {
        if (!partsSet.ExistThumbnail)
            return await MyResources.LoadClosetIconAsync(partsSet.Thumbnail, unLoader, cancellationToken);
        var texture = await images.GetTextureAsync(GetCreatorClosetIconUrl(partsSet, configuration.StorageOriginServerUrl), cancellationToken);
        return new Sprite(texture, new Rect(0, 0, texture.Width, texture.Height), Vector2.Zero);
    }

    private void Release(Entry entry)
    {
        entry.Cancellation.Cancel();
        entry.Cancellation.Dispose();
        if (!entry.PartsSet.ExistThumbnail)
            unLoader.Clear(MyResources.GetClosetIconAssetBundlePath(entry.PartsSet.Thumbnail));
        else if (entry.Load.IsCompletedSuccessfully)
            entry.Load.Result!.Texture.Destroy();
    }

    private sealed record Entry(PartsSet PartsSet, CancellationTokenSource Cancellation, Task<Sprite?> Load)
    {
        public int ReferenceCount { get; set; }
    }
}
