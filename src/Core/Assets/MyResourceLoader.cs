namespace Tesmira.Core;

/// <summary>Asks the registered loaders, then the bundles.</summary>
public sealed class MyResourceLoader : IMyResourceLoader
{
    private readonly List<IMyResourceLoader> _customResourceLoaders = [];

    public bool ExistsAsset(string path) => _customResourceLoaders.Any(loader => loader.ExistsAsset(path)) || MyResources.CheckAssetBundle(path);

    public async Task<(bool Found, T? Asset)> TryLoadAssetBundleAsync<T>(
        string path,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
        where T : EngineObject
    {
        foreach (var loader in _customResourceLoaders.ToArray())
            if (await loader.TryLoadAssetBundleAsync<T>(path, unLoader, cancellationToken) is { Found: true } answer)
                return answer;
        return await MyResources.TryLoadAssetBundleAsync<T>(path, unLoader, cancellationToken);
    }

    public IDisposable RegisterCustomResourceLoader(IMyResourceLoader customResourceLoader)
    {
        _customResourceLoaders.Add(customResourceLoader);
        return Disposable.Create(() => _customResourceLoaders.Remove(customResourceLoader));
    }
}

public static class MyResourceLoaderExtensions
{
    /// <summary>The asset, or null when there is none.</summary>
    public static async Task<T?> LoadAssetBundleAsync<T>(
        this IMyResourceLoader resourceLoader,
        string path,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
        where T : EngineObject => (await resourceLoader.TryLoadAssetBundleAsync<T>(path, unLoader, cancellationToken)).Asset;
}
