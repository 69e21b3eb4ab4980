namespace Tesmira.Features;

/// <summary>The icons of one window. Each is loaded once for all who show it, and goes when the last of them lets go.</summary>
public sealed class ClosetIconLoader(AssetBundleMemoryUnLoader unLoader, NetworkImageFileCacheService images, IConfiguration configuration)
    : IDisposable
{
    private readonly Dictionary<int, Entry> _entries = [];
    private readonly HashSet<Texture> _downloaded = [];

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
            entry = new Entry(partsSet, cancellation, LoadInOwnColorAsync(partsSet, cancellation.Token));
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

    /// <summary>Items are pictured in their first colour. Where that is not to be had, the servers have a picture of the one that is.</summary>
    private async Task<Sprite?> LoadInOwnColorAsync(PartsSet partsSet, CancellationToken cancellationToken)
    {
        if (
            partsSet is { ExistThumbnail: false, Color: not null }
            && partsSet.GetSelectColorFirstAvailable() is { } color
            && color.TextureName != PartsSet.IdOf(0)
        )
        {
            var url = $"{configuration.StorageOriginServerUrl}parts_set_thumbnail/{partsSet.CodeName}_{color.TextureName}.png";
            var texture = await images.GetTextureAsync(url, cancellationToken);
            if (!NetworkImageFileCacheService.IsDummy(texture))
            {
                _downloaded.Add(texture);
                return SpriteOf(texture);
            }
            texture.Destroy();
        }
        return await LoadAsync(partsSet, unLoader, images, configuration, cancellationToken);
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
        return SpriteOf(texture);
    }

    private static Sprite SpriteOf(ImageTexture texture) => new(texture, new Rect(0, 0, texture.Width, texture.Height), Vector2.Zero);

    private void Release(Entry entry)
    {
        entry.Cancellation.Cancel();
        entry.Cancellation.Dispose();
        if (entry.Load is { IsCompletedSuccessfully: true, Result: { } icon } && _downloaded.Remove(icon.Texture))
            icon.Texture.Destroy();
        else if (!entry.PartsSet.ExistThumbnail)
            unLoader.Clear(MyResources.GetClosetIconAssetBundlePath(entry.PartsSet.Thumbnail));
        else if (entry.Load.IsCompletedSuccessfully)
            entry.Load.Result!.Texture.Destroy();
    }

    private sealed record Entry(PartsSet PartsSet, CancellationTokenSource Cancellation, Task<Sprite?> Load)
    {
        public int ReferenceCount { get; set; }
    }
}
