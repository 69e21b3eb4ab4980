namespace Engine;

/// <summary>
/// The bundles in memory. If a bundle was dropped but something still holds its assets, opening it again returns the same ones, so that nothing is
/// in memory twice.
/// </summary>
internal sealed class OpenBundles(Assets assets, BundleStore store)
{
    private readonly Dictionary<string, AssetLibrary> _held = [];
    private readonly Dictionary<string, WeakReference<AssetLibrary>> _known = [];

    /// <summary>The bundles that are being opened. Many assets are often wanted at once, and need the same bundles.</summary>
    private readonly Dictionary<string, Task<AssetLibrary?>> _opening = [];

    public int HeldCount => _held.Count;

    /// <summary>
    /// Opens a stored bundle with all that it depends on. Assets that it lacks are looked up in those, then among the built-in ones. Returns null if
    /// one of these bundles was damaged on the device; its file is deleted then.
    /// </summary>
    public async Task<AssetLibrary?> OpenAsync(BundleCatalogue catalogue, BundleInfo bundle)
    {
        var needed = catalogue.WithDependencies(bundle);
        var libraries = needed.ToDictionary(info => info.Hash, FindInMemory);
        var missing = needed.Where(info => libraries[info.Hash] == null).ToArray();
        if (missing.Length > 0)
        {
            var opened = await OpenOnceAsync(missing);
            if (opened.Contains(null))
                return null;
            foreach (var (info, library) in missing.Zip(opened))
                libraries[info.Hash] = Keep(info, library!);
            foreach (var info in missing)
                libraries[info.Hash]!.Behind =
                [
                    // The last one is the bundle itself.
                    .. catalogue.WithDependencies(info).SkipLast(1).Select(other => libraries[other.Hash]!),
                    assets.BuiltIn,
                ];
        }
        return libraries[bundle.Hash];
    }

    public void Drop(BundleInfo bundle) => _held.Remove(bundle.Hash);

    public void DropAll() => _held.Clear();

    /// <summary>Opens each bundle once, even if several callers need it at the same time.</summary>
    private async Task<AssetLibrary?[]> OpenOnceAsync(BundleInfo[] bundles)
    {
        foreach (var bundle in bundles)
            if (!_opening.ContainsKey(bundle.Hash))
                _opening.Add(bundle.Hash, Task.Run(() => OpenAsync(bundle)));
        try
        {
            return await Task.WhenAll(bundles.Select(bundle => _opening[bundle.Hash]));
        }
        finally
        {
            foreach (var bundle in bundles)
                _opening.Remove(bundle.Hash);
        }
    }

    private async Task<AssetLibrary?> OpenAsync(BundleInfo bundle)
    {
        try
        {
            return await store.OpenAsync(bundle) is { } zip ? new AssetLibrary(assets, [FileSource.Open(zip)]) : null;
        }
        catch (Exception error) when (error is HttpRequestException or IOException or UnauthorizedAccessException)
        {
            // Another program may have locked the file. Code that loads assets tries again, as after a failed download.
            throw new AssetLoadException(bundle.Name, AssetLoadError.AssetLoadFailed, $"The bundle's file cannot be opened: {error.Message}", error);
        }
    }

    private AssetLibrary? FindInMemory(BundleInfo bundle)
    {
        if (!_known.TryGetValue(bundle.Hash, out var reference) || !reference.TryGetTarget(out var library))
            return null;
        _held[bundle.Hash] = library;
        return library;
    }

    /// <summary>Stores the library, unless the bundle was opened by another call meanwhile.</summary>
    private AssetLibrary Keep(BundleInfo bundle, AssetLibrary opened)
    {
        if (FindInMemory(bundle) is { } other)
            return other;
        _known[bundle.Hash] = new WeakReference<AssetLibrary>(opened);
        _held[bundle.Hash] = opened;
        return opened;
    }
}
