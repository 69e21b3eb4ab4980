using System.Text.Json;

namespace Engine;

/// <summary>
/// Assets that are downloaded on demand. A list names the bundles, the assets in each and what they depend on; the
/// bundles are stored on the device by their hash.
/// </summary>
public sealed class AssetBundles : IDisposable
{
    private readonly AppHost _host;
    private readonly BundleServer _server = new();
    private BundleSource? _source;
    private readonly BundleStore _store;
    private readonly BundleDownloads _downloads;
    private readonly OpenBundles _open;
    private BundleCatalogue? _catalogue;

    internal AssetBundles(AppHost host)
    {
        _host = host;
        _store = new BundleStore(Path.Combine(host.DataFolder, "bundles"));
        _downloads = new BundleDownloads(host, _store, _server);
        _open = new OpenBundles(host.Assets, _store);
    }

    /// <summary>Where the list comes from. Setting it uses the stored list of the same identity, if there is one.</summary>
    public BundleSource? Source
    {
        get => _source;
        set
        {
            _source = value;
            Use(value == null ? null : StoredList(value.Identity));
        }
    }

    /// <summary>Call this when a server has moved: if the source is on it, bundles are fetched from the new address from now on.</summary>
    public void FollowServer(Uri from, Uri to)
    {
        if (_source is { } source && from.IsBaseOf(source.Address))
            _source = source with { Address = new Uri(to, from.MakeRelativeUri(source.Address)) };
    }

    /// <summary>The list in use, or null.</summary>
    public BundleList? List => _catalogue?.List;

    /// <summary>Emits each bundle when its download begins, and again when it is stored.</summary>
    public Observable<BundleProgress> Downloads => _downloads.Changes;

    /// <summary>How many bundles are loaded.</summary>
    public int HeldCount => _open.HeldCount;

    /// <summary>The stored list of the identity, or null.</summary>
    public BundleList? StoredList(string identity)
    {
        try
        {
            return _store.ReadList(identity);
        }
        catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
        {
            _host.Log.Warning($"The stored list '{identity}' cannot be read and will be fetched again: {error.Message}");
            return null;
        }
    }

    /// <summary>Whether the list contains the asset; false without a list.</summary>
    public bool Contains(string assetPath) => _catalogue?.Of(assetPath) != null;

    /// <summary>Whether the asset's bundle, and all it depends on, are on the device.</summary>
    public bool IsStored(string assetPath) =>
        _catalogue?.Of(assetPath) is { } bundle
        && _catalogue.MissingDependencyOf(bundle) == null
        && _catalogue.WithDependencies(bundle).All(_store.Has);

    /// <summary>The names of the bundle that holds the asset and of all that it depends on; none when the list lacks it.</summary>
    public IReadOnlyList<string> BundlesOf(string assetPath) =>
        _catalogue?.Of(assetPath) is { } bundle ? [.. _catalogue.WithDependencies(bundle).Select(info => info.Name)] : [];

    /// <summary>Loads the asset, downloading its bundle first when needed; fails with <see cref="AssetLoadException"/>.</summary>
    public async Task<T> LoadAsync<T>(string assetPath, CancellationToken cancel = default)
        where T : EngineObject
    {
        cancel.ThrowIfCancellationRequested();
        var catalogue =
            _catalogue ?? throw new AssetLoadException(assetPath, AssetLoadError.AssetBundleListIsNotReady, "There is no bundle list yet.");
        var bundle =
            catalogue.Of(assetPath) ?? throw new AssetLoadException(assetPath, AssetLoadError.NotContained, $"No bundle holds '{assetPath}'.");
        if (catalogue.MissingDependencyOf(bundle) is { } missingName)
            throw new AssetLoadException(
                missingName,
                AssetLoadError.NoAssetBundleFoundInList,
                $"'{bundle.Name}' needs the bundle '{missingName}', which the list lacks."
            );
        var library = await OpenAsync(catalogue, bundle, cancel);
        if (!library.IsRead(assetPath))
        {
            await Task.Run(() => library.Prepare(assetPath), cancel);
            // Many assets often arrive together, and creating them takes the main thread, so each waits for its turn.
            await App.Frame.WaitForBudget(cancel);
        }
        cancel.ThrowIfCancellationRequested();
        return (T?)library.FindHere(assetPath, typeof(T))
            ?? throw new AssetLoadException(
                assetPath,
                AssetLoadError.NullAssetFound,
                $"The bundle '{bundle.Name}' holds no {typeof(T).Name} at '{assetPath}'."
            );
    }

    /// <summary>Drops the assets of the bundle from memory; objects that use them keep them.</summary>
    public void Unload(string bundleName)
    {
        if (List?.Bundles.FirstOrDefault(bundle => bundle.Name == bundleName) is { } bundle)
            _open.Drop(bundle);
    }

    /// <summary>Drops the assets of all bundles from memory, including those that the list no longer names.</summary>
    public void UnloadAll() => _open.DropAll();

    /// <summary>Downloads the list of <see cref="Source"/> and makes it the one in use.</summary>
    public async Task UpdateListAsync(IProgress<double>? progress = null, CancellationToken cancel = default)
    {
        var source = Source ?? throw new InvalidOperationException("Set the source first.");
        progress?.Report(0);
        var list = await Task.Run(() => FetchListAsync(source, cancel), cancel);
        if (Source == source)
            Use(list);
        progress?.Report(1);
    }

    /// <summary>Those of the bundles that are not stored yet, dependencies included.</summary>
    public IReadOnlyList<BundleInfo> Missing(IEnumerable<string> bundleNames) =>
        _catalogue is { } catalogue ? [.. catalogue.WithDependencies(bundleNames.Select(catalogue.Named)).Where(bundle => !_store.Has(bundle))] : [];

    /// <summary>Stores the bundles on the device. A failure does not stop the others; the task holds all failures.</summary>
    public Task DownloadAsync(
        IReadOnlyList<BundleInfo> bundles,
        int parallel,
        IProgress<BundleProgress>? progress = null,
        CancellationToken cancel = default
    )
    {
        var source = Source ?? throw new InvalidOperationException("Set the source first.");
        var turns = new SemaphoreSlim(Math.Max(parallel, 1));
        return Task.WhenAll(bundles.Select(StoreAsync));

        async Task StoreAsync(BundleInfo bundle)
        {
            await turns.WaitAsync(cancel);
            try
            {
                await _downloads.StoreAsync(bundle, source, progress, cancel);
            }
            finally
            {
                turns.Release();
            }
        }
    }

    /// <summary>Whether the source can still deliver a bundle that was downloaded before. If so, a failed download is the fault of its bundle.</summary>
    public async Task<bool> IsSourceHealthyAsync(CancellationToken cancel = default)
    {
        if (Source is not { } source || List?.Bundles.Where(_store.Has).MinBy(static bundle => bundle.Size) is not { } known)
            return false;
        try
        {
            var (content, _) = await IdleTimeout.WatchAsync(
                idleTimeout => _server.OpenAsync(known.Name, source.Bundle(known), 0, idleTimeout.Token),
                cancel
            );
            await content.DisposeAsync();
            return true;
        }
        catch (Exception error) when (error is HttpRequestException or IOException or UnauthorizedAccessException or AssetLoadException)
        {
            return false;
        }
    }

    /// <summary>Removes all stored lists and bundles.</summary>
    public async Task ClearAsync(IProgress<double>? progress = null, CancellationToken cancel = default)
    {
        Use(null);
        UnloadAll();
        var files = await Task.Run(_store.AllFiles, cancel);
        var done = 0;
        var step = Math.Max(files.Length / 20, 1);
        foreach (var batch in files.Chunk(step))
        {
            await Task.Run(() => Array.ForEach(batch, File.Delete), cancel);
            done += batch.Length;
            progress?.Report((double)done / files.Length);
        }
        await Task.Run(_store.Clear, cancel);
    }

    void IDisposable.Dispose() => _server.Dispose();

    private void Use(BundleList? list) => _catalogue = list == null ? null : new BundleCatalogue(list);

    /// <summary>Opens the bundle. Should it have been damaged on the device, it is fetched once more.</summary>
    private async Task<AssetLibrary> OpenAsync(BundleCatalogue catalogue, BundleInfo bundle, CancellationToken cancel)
    {
        await StoreAsync(catalogue, bundle, cancel);
        if (await _open.OpenAsync(catalogue, bundle) is { } library)
            return library;
        await StoreAsync(catalogue, bundle, cancel);
        return await _open.OpenAsync(catalogue, bundle)
            ?? throw new AssetLoadException(bundle.Name, AssetLoadError.CrcMismatched, "The stored bundle is damaged, even after another download.");
    }

    /// <summary>Downloads the bundle, after all it depends on. Those are downloaded in parallel: on a slow line each costs a wait.</summary>
    private async Task StoreAsync(BundleCatalogue catalogue, BundleInfo bundle, CancellationToken cancel)
    {
        const int MaxParallel = 6;
        BundleInfo[] missing = [.. catalogue.WithDependencies(bundle).Where(info => !_store.Has(info))];
        if (missing.Length == 0)
            return;
        try
        {
            await DownloadAsync([.. missing.Where(info => info != bundle)], MaxParallel, null, cancel);
        }
        catch (AssetLoadException error)
        {
            throw new AssetLoadException(error.AssetName, AssetLoadError.FailedToLoadDependentBundles, error.Message, error)
            {
                InMaintenance = error.InMaintenance,
                IsMissing = error.IsMissing,
                HasServerFailed = error.HasServerFailed,
                Refused = error.Refused,
            };
        }
        await _downloads.StoreAsync(bundle, Source!, null, cancel);
    }

    private async Task<byte[]> ReadListAsync(BundleSource source, IdleTimeout idleTimeout)
    {
        var (content, _) = await _server.OpenAsync(source.Identity, source.List, 0, idleTimeout.Token);
        await using var __ = content;
        return await idleTimeout.ReadAllAsync(content);
    }

    private async Task<BundleList> FetchListAsync(BundleSource source, CancellationToken cancel)
    {
        try
        {
            var list = BundleListFile.Read(await IdleTimeout.WatchAsync(idleTimeout => ReadListAsync(source, idleTimeout), cancel));
            _store.WriteList(source.Identity, list);
            _store.RemoveUnlisted();
            return list;
        }
        catch (Exception error) when (error is HttpRequestException or IOException or UnauthorizedAccessException or JsonException)
        {
            throw new AssetLoadException(
                source.Identity,
                AssetLoadError.DownloadFailed,
                $"The list at '{source.List}' cannot be downloaded: {error.Message}",
                error
            );
        }
    }
}
