namespace Tesmira.Core;

/// <summary>Loads bundled assets, for features in which tools may replace assets with their own.</summary>
public interface IMyResourceLoader
{
    bool ExistsAsset(string path);

    /// <summary>Whether the asset exists, and the asset, which is null when it could not be loaded.</summary>
    Task<(bool Found, T? Asset)> TryLoadAssetBundleAsync<T>(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        where T : EngineObject;

    /// <summary>Until the result is disposed, the given loader is asked before the bundles, but after loaders registered earlier.</summary>
    IDisposable RegisterCustomResourceLoader(IMyResourceLoader customResourceLoader);
}
