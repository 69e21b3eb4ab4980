namespace Tesmira.Features;

/// <summary>The icons of one window. Each is loaded only once, and unloaded when its last reference is released.</summary>
public sealed class ClosetIconLoader(AssetBundleMemoryUnLoader unLoader, NetworkImageFileCacheService images, IConfiguration configuration)
    : IDisposable
{
    /// <summary>The colour of the icons in the bundles.</summary>
    public const string FirstColor = "0001";

    private readonly Dictionary<(int Id, string Color), Entry> _entries = [];

    /// <summary>The number of icons that are in use.</summary>
    public int Count => _entries.Count;

    public static string GetCreatorClosetIconUrl(PartsSet partsSet, string domain) =>
        partsSet.IsCreator ? $"{domain}parts_set_thumbnail/{partsSet.Thumbnail}.png" : throw new ArgumentException("Invalid partsSet");

    /// <summary>Adds a reference, which <see cref="UnloadClosetIcon"/> releases. Cancelling only ends this caller's wait, not the load.</summary>
    public Task<Sprite?> GetClosetIconAsync(PartsSet partsSet, string color, CancellationToken cancellationToken)
    {
        if (!_entries.TryGetValue((partsSet.Id, color), out var entry))
        {
            entry = new Entry(partsSet);
            _entries[(partsSet.Id, color)] = entry;
            entry.Load = LoadInColorAsync(entry, color);
        }
        entry.ReferenceCount++;
        return entry.Load.WaitAsync(cancellationToken);
    }

    public void UnloadClosetIcon(PartsSet partsSet, string color)
    {
        if (!_entries.TryGetValue((partsSet.Id, color), out var entry))
            return;
        entry.ReferenceCount--;
        if (entry.ReferenceCount > 0)
            return;
        _entries.Remove((partsSet.Id, color));
        Release(entry);
    }

    public void Dispose()
    {
        foreach (var entry in _entries.Values)
            Release(entry);
        _entries.Clear();
    }

    /// <summary>The servers have the icons in all colours but the first. If one can't be loaded, the icon in the first colour is used.</summary>
    private async Task<Sprite?> LoadInColorAsync(Entry entry, string color)
    {
        var item = entry.PartsSet;
        var cancellationToken = entry.Cancellation.Token;
        if (color != FirstColor && !item.ExistThumbnail)
        {
            var icon =
                Color.TryParse(color, out var mixed) && color.StartsWith('#')
                    ? await LoadDyedAsync(item, mixed, cancellationToken)
                    : await LoadServedAsync(item, color, cancellationToken);
            if (icon is not null)
                return SpriteOf(icon);
        }
        entry.IsBundled = !item.ExistThumbnail;
        return await LoadAsync(item, unLoader, images, configuration, cancellationToken);
    }

    /// <summary>Hair in a mixed colour is made of its icons in the darkest and the lightest colour of the palette.</summary>
    private async Task<ImageTexture?> LoadDyedAsync(PartsSet item, Color color, CancellationToken cancellationToken)
    {
        var dark = await LoadServedAsync(item, HairIcon.Darkest.TextureName, cancellationToken);
        var light = await LoadServedAsync(item, HairIcon.Lightest.TextureName, cancellationToken);
        if (dark is not null && light is not null)
            HairIcon.Dye(dark, light, color);
        light?.Destroy();
        return dark;
    }

    /// <summary>Null if it can't be loaded.</summary>
    private async Task<ImageTexture?> LoadServedAsync(PartsSet item, string color, CancellationToken cancellationToken)
    {
        var url = $"{configuration.StorageOriginServerUrl}parts_set_thumbnail/{item.CodeName}_{color}.png";
        var texture = await images.GetTextureAsync(url, cancellationToken);
        if (!NetworkImageFileCacheService.IsDummy(texture))
            return texture;
        texture.Destroy();
        return null;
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
        if (entry.IsBundled)
            unLoader.Clear(MyResources.GetClosetIconAssetBundlePath(entry.PartsSet.Thumbnail));
        else if (entry.Load.IsCompletedSuccessfully)
            entry.Load.Result!.Texture.Destroy();
    }

    private sealed class Entry(PartsSet partsSet)
    {
        public PartsSet PartsSet => partsSet;
        public CancellationTokenSource Cancellation { get; } = new();
        public Task<Sprite?> Load { get; set; } = Task.FromResult<Sprite?>(null);
        public int ReferenceCount { get; set; }

        /// <summary>Whether the icon comes from a bundle, and not from the servers as a texture of its own.</summary>
        public bool IsBundled { get; set; }
    }
}
