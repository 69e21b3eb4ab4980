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

    /// <summary>Attempts for a file that the server doesn't have, or that differs from what the list says.</summary>
    internal const int AttemptsForMissing = 3;

    /// <summary>Attempts for a file at which the server fails while it serves others: nobody should wait for an avatar because of a sock.</summary>
    private const int AttemptsForFailing = 5;

    private const string BuiltInImages = "Tesmira/Images/";

    private static readonly AppLocal<Loading> Here = new(() => new Loading());

    /// <summary>For assets that stay in memory as long as the app runs.</summary>
    public static AssetBundleMemoryUnLoader FixedUnLoader => Here.Value.FixedUnLoader;

    /// <summary>Reports every failed attempt to the host from now on.</summary>
    public static void SetEventTracker(EventTracker eventTracker) => Here.Value.EventTracker = eventTracker;

    /// <summary>The version of the content on this device; empty before the first download.</summary>
    public static string StoredVersion => (App.Bundles.List ?? App.Bundles.StoredList("main_assets"))?.Version ?? "";

    /// <summary>Tells whether anything is currently waiting for a download.</summary>
    public static AssetWaits Waits => Here.Value.Waits;

    public static bool CheckAssetBundle(string path) => App.Bundles.Contains(path);

    /// <summary>All bundled assets below the folder, which ends with "/", that have the extension.</summary>
    public static IReadOnlyList<string> GetFilePathListInSpecifyDir(string folder, string extension) =>
        [
            .. App.Bundles.List?.Bundles.SelectMany(bundle => bundle.Assets)
                .Where(path => path.StartsWith(folder, StringComparison.Ordinal) && path.EndsWith(extension, StringComparison.Ordinal))
                ?? [],
        ];

    public static Task<AudioClip?> LoadAudioClipAsync(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
        LoadAssetBundleAsync<AudioClip>(path, unLoader, cancellationToken);

    /// <summary>A built-in image, or null.</summary>
    public static Sprite? LoadResourcesSprite(string path) => App.Assets.Load<Sprite>(BuiltInImages + path);

    public static Texture? LoadResourcesTexture2D(string path) => App.Assets.Load<Texture>(BuiltInImages + path);

    /// <summary>The asset, or null when there is none.</summary>
    public static async Task<T?> LoadAssetBundleAsync<T>(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        where T : EngineObject
    {
        var (found, asset) = await TryLoadAssetBundleAsync<T>(path, unLoader, cancellationToken);
        if (!found)
            LogMissing(path);
        return asset;
    }

    /// <summary>For assets that were paid for or stay visible. Also retries what other loads give up. Null only if no list has the asset.</summary>
    public static Task<T?> LoadWithEndlessRetryAsync<T>(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        where T : EngineObject =>
        NetworkUtil.RepeatUntilAsync(
            asset => asset != null || !CheckAssetBundle(path),
            () => LoadAssetBundleAsync<T>(path, unLoader, cancellationToken),
            cancellationToken
        );

    /// <summary>
    /// Loads an asset that may not exist, and also tells whether the list contains it. A failed download is retried, with
    /// growing delays, until it succeeds or is cancelled. It gives up after some attempts if the server doesn't
    /// have the file, or fails at it while it serves others; the next load tries again.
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
            return (true, await LoadWithRetryAsync<T>(path, cancellationToken));
        }
        catch (AssetLoadException error)
        {
            App.Log.Error($"'{path}' cannot be used: {error.Message}");
            Here.Value.GivenUp.Add(path);
            Report(error);
            return (true, null);
        }
    }

    /// <summary>A random pause that grows with the attempts, so that many devices do not retry at once.</summary>
    internal static int CalcRetryDelayMilliseconds(int retryCount) => Random.Shared.Next(500, 1000 << Math.Min(retryCount, 5));

    private static async Task<T> LoadWithRetryAsync<T>(string path, CancellationToken cancellationToken)
        where T : EngineObject
    {
        using var wait = App.Bundles.IsStored(path) || Here.Value.GivenUp.Contains(path) ? null : Waits.Begin();
        for (var attempt = 0; ; attempt++)
        {
            try
            {
                return await LoadOnceAsync<T>(path, cancellationToken);
            }
            catch (AssetLoadException error) when (!IsFinal(error, attempt + 1))
            {
                if (error.HasServerFailed && attempt + 1 >= AttemptsForFailing && await App.Bundles.IsSourceHealthyAsync(cancellationToken))
                    throw;
                App.Log.Warning($"'{path}' did not come and will be asked for again ({error.Kind}): {error.Message}");
                wait?.Fail();
                Report(error);
            }
            await App.Frame.Delay(CalcRetryDelayMilliseconds(attempt) / 1000f, cancellationToken);
        }
    }

    /// <summary>Whether a retry is pointless: the file has no such asset, the list contradicts itself, or the server still lacks the file.</summary>
    private static bool IsFinal(AssetLoadException error, int attempts) =>
        error.Kind is AssetLoadError.NullAssetFound or AssetLoadError.NoAssetBundleFoundInList || (error.IsMissing && attempts >= AttemptsForMissing);

    private static async Task<T> LoadOnceAsync<T>(string path, CancellationToken cancellationToken)
        where T : EngineObject
    {
        if (App.Bundles.IsStored(path))
            return await App.Bundles.LoadAsync<T>(path, cancellationToken);
        var downloads = Here.Value.Downloads;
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

    private static void Report(AssetLoadException error)
    {
        var status = BundleUpdate.StatusOf(error.InMaintenance, error.Refused);
        Here.Value.EventTracker?.LogErrorItem(
            EventTracker.ErrorItemAssetDownloadFailed,
            Path.GetFileName(error.AssetName),
            error.Kind,
            error.Message,
            status
        );
    }

    [Conditional("DEBUG")]
    private static void LogMissing(string path)
    {
        if (Here.Value.LoggedAsMissing.Add(path))
            App.Log.Warning($"No bundle holds '{path}'.");
    }

    /// <summary>The loading state of one running app.</summary>
    private sealed class Loading
    {
        public AssetBundleMemoryUnLoader FixedUnLoader { get; } = new();

        /// <summary>Limits how many assets are downloaded at the same time.</summary>
        public SemaphoreSlim Downloads { get; } = new(30);

        public AssetWaits Waits { get; } = new();
        public HashSet<string> LoggedAsMissing { get; } = [];

        /// <summary>Assets that an earlier load gave up. Retrying them shows no network warning: there would be one every few seconds.</summary>
        public HashSet<string> GivenUp { get; } = [];
        public EventTracker? EventTracker { get; set; }
    }
}
