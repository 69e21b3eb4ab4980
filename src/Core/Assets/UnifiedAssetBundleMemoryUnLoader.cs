namespace Tesmira.Core;

/// <summary>
/// Counts the uses of each bundle over all owners, and unloads bundles that are no longer used. Each owner counts its uses
/// through an <see cref="AssetBundleMemoryUnLoader"/> of its own.
/// </summary>
public sealed class UnifiedAssetBundleMemoryUnLoader
{
    private static readonly AppLocal<UnifiedAssetBundleMemoryUnLoader> Here = new(() => new UnifiedAssetBundleMemoryUnLoader());

    private readonly Subject<Unit> _unloadRequested = new();
    private Dictionary<string, int> _referenceCounts = [];

    private UnifiedAssetBundleMemoryUnLoader() =>
        // Owners often close one after another, and the next window may need the same bundles.
        _unloadRequested.Debounce(TimeSpan.FromSeconds(1)).Subscribe(_ => UnloadUnusedAssetsImmediate());

    /// <summary>The instance of the running app.</summary>
    public static UnifiedAssetBundleMemoryUnLoader Shared => Here.Value;

    /// <summary>Unloads all unused bundles, a second after the last call of this method.</summary>
    public void UnloadUnusedAssets() => _unloadRequested.OnNext(Unit.Default);

    /// <summary>Unloads all unused bundles now.</summary>
    public void UnloadUnusedAssetsImmediate()
    {
        foreach (var (bundle, count) in _referenceCounts)
            if (count == 0)
            {
                App.Bundles.Unload(bundle);
                _referenceCounts.Remove(bundle);
            }
    }

    /// <summary>Unloads all bundles and forgets their uses, once new content has replaced the old. Owners count again from their next load.</summary>
    public void InvalidateAll()
    {
        _referenceCounts = [];
        App.Bundles.UnloadAll();
    }

    /// <summary>How many owners use assets of the bundle, or of one that depends on it.</summary>
    public int ReferenceCountOf(string bundleName) => _referenceCounts.GetValueOrDefault(bundleName);

    internal BundleReference AddReference(string assetPath) => new(_referenceCounts, App.Bundles.BundlesOf(assetPath));

    internal bool IsCurrent(BundleReference reference) => reference.IsPartOf(_referenceCounts);
}
