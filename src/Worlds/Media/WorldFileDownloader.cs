using System.Security.Cryptography;
using System.Text;
using NetClient = System.Net.Http.HttpClient;

namespace Tesmira.Worlds;

/// <summary>Downloads a world's files into a cache folder, each named by the hash of its URL. Only complete downloads are stored.</summary>
public sealed class WorldFileDownloader
{
    public const long DefaultCacheSizeMax = 1 << 30;
    public const double DefaultCacheExpireDays = 7;

    private const float InitialRetryIntervalSeconds = 5;
    private const float MaxRetryIntervalSeconds = 600;

    /// <summary>Each download brings its own time limit.</summary>
    private static readonly NetClient Http = new() { Timeout = Timeout.InfiniteTimeSpan };

    private readonly HashSet<string> _processing = [];

    public WorldFileDownloader(string directoryName)
    {
        DirectoryName = directoryName;
        try
        {
            DirectoryPath = Directory.CreateDirectory(PathOf(directoryName)).FullName;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"The cache folder '{directoryName}' cannot be made: {error.Message}");
        }
    }

    public string DirectoryName { get; }

    /// <summary>Null when the folder cannot be made; loads fail then.</summary>
    public string? DirectoryPath { get; }

    public bool IsValid => DirectoryPath is not null;
    public long CacheSizeMax { get; set; } = DefaultCacheSizeMax;
    public double CacheExpireDays { get; set; } = DefaultCacheExpireDays;

    /// <summary>Compares the size of a cached file with that on the server, and downloads it again if they differ.</summary>
    public bool EnableCompareSize { get; set; }

    public int TimeoutSeconds { get; set; } = 60;
    public int ParallelDownloadableCountMax { get; set; } = 1;

    /// <summary>Retries a failed download until it succeeds, with doubling pauses.</summary>
    public bool EnableAutoRetry { get; set; }

    /// <summary>Removes what is too old, and then the oldest until the rest is small enough.</summary>
    public static void CleanCache(string directoryName, long cacheSizeMax, double cacheExpireDays)
    {
        var files = FilesIn(directoryName).OrderBy(static file => file.LastWriteTimeUtc).ToList();
        var total = files.Sum(static file => file.Length);
        foreach (var file in files.TakeWhile(file => total > cacheSizeMax || (DateTime.UtcNow - file.LastWriteTimeUtc).TotalDays >= cacheExpireDays))
        {
            total -= file.Length;
            file.Delete();
        }
    }

    /// <summary>Deletes the cached file, if it was stored without an extension. Returns false if there is none.</summary>
    public static bool ClearCache(string directoryName, string url)
    {
        var path = Path.Combine(PathOf(directoryName), GetTextHash(url));
        if (!File.Exists(path))
            return false;
        File.Delete(path);
        return true;
    }

    public static void ClearCacheAll(string directoryName) => Array.ForEach(FilesIn(directoryName), static file => file.Delete());

    public void CleanCache() => CleanCache(DirectoryName, CacheSizeMax, CacheExpireDays);

    public bool ClearCache(string url) => ClearCache(DirectoryName, url);

    public void ClearCacheAll() => ClearCacheAll(DirectoryName);

    public Task<string> LoadAsync(string url, CancellationToken token) => LoadAsync(url, null, token);

    /// <summary>The path of the file. After a failure there may be none at that path.</summary>
    public async Task<string> LoadAsync(string url, string? extension, CancellationToken token)
    {
        using var held = await LockAsync(url, token);
        return await LoadInternalAsync(url, extension, token);
    }

    public Task<ImageTexture?> LoadTextureAsync(string url, CancellationToken token) => LoadTextureAsync(url, null, token);

    /// <summary>The caller owns the texture. A file that is no image is removed, so that the next load fetches it again.</summary>
    public async Task<ImageTexture?> LoadTextureAsync(string url, string? extension, CancellationToken token)
    {
        using var held = await LockAsync(url, token);
        var path = await LoadInternalAsync(url, extension, token);
        if (!File.Exists(path))
            return null;
        var bytes = await File.ReadAllBytesAsync(path, token);
        try
        {
            return ImageTexture.Decode(bytes);
        }
        catch (InvalidDataException)
        {
            File.Delete(path);
            return null;
        }
    }

    private static string PathOf(string directoryName) => Path.Combine(AppHost.Current.DataFolder, "cache", directoryName);

    private static FileInfo[] FilesIn(string directoryName) =>
        new DirectoryInfo(PathOf(directoryName)) is { Exists: true } folder ? folder.GetFiles("*", SearchOption.AllDirectories) : [];

    private static string GetTextHash(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    private async Task<IDisposable> LockAsync(string url, CancellationToken token)
    {
        await App.Frame.Until(() => _processing.Count < ParallelDownloadableCountMax && !_processing.Contains(url), token);
        _processing.Add(url);
        return Disposable.Create(() => _processing.Remove(url));
    }

    private async Task<string> LoadInternalAsync(string url, string? extension, CancellationToken token)
    {
        var folder = DirectoryPath ?? throw new InvalidOperationException($"There is no cache folder '{DirectoryName}'.");
        // An extension must not lead out of the folder, hence GetFileName.
        var path = Path.Combine(folder, GetTextHash(url) + (string.IsNullOrEmpty(extension) ? "" : "." + Path.GetFileName(extension)));
        if (!WebAddress.TryRead(url, out var address) || (!EnableCompareSize && File.Exists(path)))
            return path;
        for (var failures = 1; !await DownloadAsync(address, path, token) && EnableAutoRetry; failures++)
            await NetworkUtil.PauseAsync(failures, InitialRetryIntervalSeconds, MaxRetryIntervalSeconds, token);
        return path;
    }

    private async Task<bool> DownloadAsync(Uri address, string path, CancellationToken token)
    {
        var partial = path + ".tmp";
        using var limited = CancellationTokenSource.CreateLinkedTokenSource(token);
        limited.CancelAfter(TimeSpan.FromSeconds(TimeoutSeconds));
        try
        {
            using var response = (await Http.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, limited.Token)).EnsureSuccessStatusCode();
            // Networks that require a sign-in, such as those of hotels, answer every request with their sign-in page.
            if (response.Content.Headers.ContentType?.MediaType == "text/html")
                return false;
            if (new FileInfo(path) is { Exists: true } kept && kept.Length == response.Content.Headers.ContentLength)
                return true;
            await using (var file = File.Create(partial))
                await response.Content.CopyToAsync(file, limited.Token);
            File.Move(partial, path, overwrite: true);
            return true;
        }
        catch (Exception error) when (error is HttpRequestException or IOException or OperationCanceledException)
        {
            token.ThrowIfCancellationRequested();
            return false;
        }
        finally
        {
            File.Delete(partial);
        }
    }
}
