namespace Tesmira.Core;

/// <summary>Loads bundled assets, for features where tools may put assets of their own in front.</summary>
public interface IMyResourceLoader
{
    bool ExistsAsset(string path);

    /// <summary>Whether the asset exists, and the asset, which is null when it could not be loaded.</summary>
    Task<(bool Found, T? Asset)> TryLoadAssetBundleAsync<T>(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        where T : EngineObject;

    /// <summary>Asks this loader first, after those registered earlier, until the result is disposed.</summary>
    IDisposable RegisterCustomResourceLoader(IMyResourceLoader customResourceLoader);
}
