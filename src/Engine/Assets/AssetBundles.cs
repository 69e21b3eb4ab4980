namespace Engine;

/// <summary>
/// Assets that are downloaded on demand. A list names the bundles, the assets in each and what they depend on; the
/// bundles are stored on the device by their hash.
/// </summary>
public sealed class AssetBundles
{
    internal AssetBundles(AppHost host) { }

    /// <summary>Where the list comes from. Setting it uses the stored list of the same identity, if there is one.</summary>
    public BundleSource? Source { get; set; }

    /// <summary>The list in use, or null.</summary>
    public BundleList? List => throw null!;

    /// <summary>The stored list of the identity, or null.</summary>
    public BundleList? StoredList(string identity) => throw null!;

    /// <summary>Whether the list holds the asset; without a list, no.</summary>
    public bool Contains(string assetPath) => throw null!;

    /// <summary>Whether the asset's bundle, and all it depends on, are on the device.</summary>
    public bool IsStored(string assetPath) => throw null!;

    /// <summary>Loads the asset, downloading its bundle first when needed; fails with <see cref="AssetLoadException"/>.</summary>
    public Task<T> LoadAsync<T>(string assetPath, CancellationToken cancel = default)
        where T : EngineObject => throw null!;

    /// <summary>Drops the assets of the bundle from memory; objects that use them keep them.</summary>
    public void Unload(string bundleName) => throw null!;

    /// <summary>Downloads the list of <see cref="Source"/> and makes it the one in use.</summary>
    public Task UpdateListAsync(IProgress<double>? progress = null, CancellationToken cancel = default) => throw null!;

    /// <summary>Those of the bundles that are not stored yet, dependencies included.</summary>
    public IReadOnlyList<BundleInfo> Missing(IEnumerable<string> bundleNames) => throw null!;

    /// <summary>Stores the bundles on the device.</summary>
    public Task DownloadAsync(
        IReadOnlyList<BundleInfo> bundles,
        int parallel,
        IProgress<BundleProgress>? progress = null,
        CancellationToken cancel = default
    ) => throw null!;

    /// <summary>Removes all stored lists and bundles.</summary>
    public Task ClearAsync(CancellationToken cancel = default) => throw null!;
}

public sealed record BundleSource(string Identity, Uri Address, string Version);

public sealed record BundleList(string Identity, string Target, string Version, IReadOnlyList<BundleInfo> Bundles);

public sealed record BundleInfo(string Name, IReadOnlyList<string> Assets, IReadOnlyList<string> DependsOn, uint Crc, string Hash, long Size);

public readonly record struct BundleProgress(string BundleName, bool Finished, double Fraction);

/// <summary>Why an asset or a bundle could not be had.</summary>
public sealed class AssetLoadException(string assetName, AssetLoadError kind, string message) : Exception(message)
{
    public string AssetName => assetName;
    public AssetLoadError Kind => kind;

    /// <summary>The server said that it is under maintenance.</summary>
    public bool InMaintenance { get; init; }

    /// <summary>The server refused the credentials.</summary>
    public bool Refused { get; init; }
}

public enum AssetLoadError
{
    Undefined,
    AssetBundleListIsNotReady,
    NotContained,
    CrcMismatched,
    DownloadFailed,
    AssetLoadFailed,
    NullAssetFound,
    NoAssetBundleFoundInList,
    FailedToLoadDependentBundles,
    NotContainedAssetBundle,
}
