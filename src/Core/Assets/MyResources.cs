using System.Diagnostics;

namespace Tesmira.Core;

/// <summary>
/// Loads the content that comes in bundles, by the path of the asset. Each feature adds the assets it needs as extension
/// members, with their types and the rule that makes the path.
/// </summary>
public static class MyResources
{
    /// <summary>What the path of every bundled asset begins with.</summary>
    public const string Root = "Assets/Tesmira/AssetBundle/";

    private static readonly AppLocal<AssetBundleMemoryUnLoader> _fixedUnLoader = new(() => new AssetBundleMemoryUnLoader());
    private static readonly AppLocal<SemaphoreSlim> _downloads = new(() => new SemaphoreSlim(30));
    private static readonly AppLocal<HashSet<string>> _missed = new(() => []);

    /// <summary>For what stays in memory as long as the app runs.</summary>
    public static AssetBundleMemoryUnLoader FixedUnLoader => _fixedUnLoader.Value;

    public static bool CheckAssetBundle(string path) => App.Bundles.Contains(path);

    /// <summary>All bundled assets below the folder, which ends with "/", that have the extension.</summary>
    public static IReadOnlyList<string> GetFilePathListInSpecifyDir(string folder, string extension) =>
        [
            .. App.Bundles.List?.Bundles.SelectMany(bundle => bundle.Assets)
                .Where(path => path.StartsWith(folder, StringComparison.Ordinal) && path.EndsWith(extension, StringComparison.Ordinal))
                ?? [],
        ];

    /// <summary>The asset, or null when there is none.</summary>
    public static async Task<T?> LoadAssetBundleAsync<T>(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        where T : EngineObject
    {
        var (found, asset) = await TryLoadAssetBundleAsync<T>(path, unLoader, cancellationToken);
        if (!found)
            LogMissing(path);
        return asset;
    }

    /// <summary>
    /// The same, for a path that need not exist: tells too whether the list holds it. A download that fails is begun again,
    /// after a growing pause, until it succeeds or is cancelled.
    /// </summary>
    public static async Task<(bool Found, T? Asset)> TryLoadAssetBundleAsync<T>(
        string path,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
        where T : EngineObject
    {
        cancellationToken.ThrowIfCancellationRequested();
        if (!CheckAssetBundle(path))
            return (false, null);
        try
        {
            unLoader.Record(path);
            return (true, await LoadUntilItComesAsync<T>(path, cancellationToken));
        }
        catch (AssetLoadException error) when (IsFinal(error))
        {
            App.Log.Error($"'{path}' cannot be used: {error.Message}");
            return (true, null);
        }
    }

    /// <summary>A random pause that grows with the attempts, so that many devices do not come back at once.</summary>
    internal static int CalcRetryDelayMilliseconds(int retryCount) => Random.Shared.Next(500, 1000 << Math.Min(retryCount, 5));

    private static async Task<T> LoadUntilItComesAsync<T>(string path, CancellationToken cancellationToken)
        where T : EngineObject
    {
        for (var attempt = 0; ; attempt++)
        {
            try
            {
                return await LoadOnceAsync<T>(path, cancellationToken);
            }
            catch (AssetLoadException error) when (!IsFinal(error))
            {
                App.Log.Warning($"'{path}' did not come and will be asked for again ({error.Kind}): {error.Message}");
            }
            await App.Frame.Delay(CalcRetryDelayMilliseconds(attempt) / 1000f, cancellationToken);
        }
    }

    /// <summary>What is wrong in itself stays so: a file without such an asset, or a list that contradicts itself.</summary>
    private static bool IsFinal(AssetLoadException error) => error.Kind is AssetLoadError.NullAssetFound or AssetLoadError.NoAssetBundleFoundInList;

    private static async Task<T> LoadOnceAsync<T>(string path, CancellationToken cancellationToken)
        where T : EngineObject
    {
        if (App.Bundles.IsStored(path))
            return await App.Bundles.LoadAsync<T>(path, cancellationToken);
        var downloads = _downloads.Value;
        await downloads.WaitAsync(cancellationToken);
        try
        {
            return await App.Bundles.LoadAsync<T>(path, cancellationToken);
        }
        finally
        {
            downloads.Release();
        }
    }

    [Conditional("DEBUG")]
    private static void LogMissing(string path)
    {
        if (_missed.Value.Add(path))
            App.Log.Warning($"No bundle holds '{path}'.");
    }
}
