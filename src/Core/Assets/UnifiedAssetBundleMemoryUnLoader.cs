namespace Tesmira.Core;

/// <summary>
/// Counts who uses which bundle, over all owners, and drops from memory what nobody uses any more. Owners count through an
/// <see cref="AssetBundleMemoryUnLoader"/> of their own.
/// </summary>
public sealed class UnifiedAssetBundleMemoryUnLoader
{
    private static readonly AppLocal<UnifiedAssetBundleMemoryUnLoader> Here = new(() => new UnifiedAssetBundleMemoryUnLoader());

    private readonly Subject<Unit> _released = new();
    private Dictionary<string, int> _referenceCounts = [];

    private UnifiedAssetBundleMemoryUnLoader() =>
        // Owners often close one after another, and the next window may want the same things.
        _released.Debounce(TimeSpan.FromSeconds(1)).Subscribe(_ => UnloadUnusedAssetsImmediate());

    /// <summary>The one of the running app.</summary>
    public static UnifiedAssetBundleMemoryUnLoader Shared => Here.Value;

    /// <summary>Drops what nobody uses, a second after the last such call.</summary>
    public void UnloadUnusedAssets() => _released.OnNext(Unit.Default);

    /// <summary>Drops what nobody uses, now.</summary>
    public void UnloadUnusedAssetsImmediate()
    {
        foreach (var (bundle, count) in _referenceCounts)
            if (count == 0)
            {
                App.Bundles.Unload(bundle);
                _referenceCounts.Remove(bundle);
            }
    }

    /// <summary>Forgets all uses, after new content has replaced the old. Owners count afresh what they load from now on.</summary>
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
