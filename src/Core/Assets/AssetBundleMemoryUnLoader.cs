namespace Tesmira.Core;

/// <summary>
/// What one owner (a window, an avatar, a game) has loaded. Everything stays in memory until the owner releases it, at
/// the latest with <see cref="Dispose"/>.
/// </summary>
public sealed class AssetBundleMemoryUnLoader : IDisposable
{
    private readonly Dictionary<string, (BundleReference Reference, int Count)> _assets = [];

    private static UnifiedAssetBundleMemoryUnLoader Shared => UnifiedAssetBundleMemoryUnLoader.Shared;

    /// <summary>Keeps the asset's bundle in memory. <see cref="MyResources"/> calls it for everything that it loads.</summary>
    public void Record(string path)
    {
        var isLoaded = _assets.TryGetValue(path, out var entry) && Shared.IsCurrent(entry.Reference);
        _assets[path] = isLoaded ? (entry.Reference, entry.Count + 1) : (Shared.AddReference(path), 1);
    }

    /// <summary>Releases one load of the asset, for owners that release assets one by one.</summary>
    public void Clear(string path)
    {
        if (!_assets.TryGetValue(path, out var entry))
            return;
        if (entry.Count > 1)
        {
            _assets[path] = (entry.Reference, entry.Count - 1);
            return;
        }
        _assets.Remove(path);
        entry.Reference.Release();
        Shared.UnloadUnusedAssets();
    }

    /// <summary>Releases everything. The owner may load again.</summary>
    public void UnloadAll()
    {
        foreach (var (reference, _) in _assets.Values)
            reference.Release();
        _assets.Clear();
        Shared.UnloadUnusedAssets();
    }

    public void Dispose() => UnloadAll();
}
