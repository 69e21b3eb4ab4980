/*
 * Keeps the surfaces of a stage supplied with images. Setup collects the surfaces and starts
 * PollAsync, which loops until it is cancelled: Take turns each settings file into a list of
 * images, UpdateAtlasAsync packs their small versions in the background, and meanwhile
 * UpdateTexturesAsync loads the full versions that Select picks, pausing a second between passes.
 * Both call Bind, which reads _textures and _atlas and gives each surface the best image there is
 * for its id.
 */
namespace Tesmira.Worlds;

/// <summary>
/// Puts images from the network onto a world's surfaces. All are shown at once in low resolution; a few, chosen by priority and distance from the
/// camera, are loaded in full.
/// </summary>
public sealed class WorldUrlTextureManager(WorldPathUtil pathUtil, WorldSettingsPoller poller, WorldCameraManager cameraManager) : IDisposable
{
    private const string CacheDirectoryName = "wut";
    /// <summary>
    /// In pixels per side, shared by all small images: 100 of them make 10 columns, with cells of
    /// at most 204.
    /// </summary>
    private const int UrlTextureAtlasSize = 2048;
    private const float UpdateVisibilityIntervalSeconds = 1;
    private const long PriorityMin = 0;
    private const long PriorityMax = 100;

    /// <summary>In metres. No stage is wider, so a step of priority outweighs every distance.</summary>
    private const long StageSizeMax = 10000;

    /// <summary>Graphics cards refuse longer textures.</summary>
    private const int MaxTextureSize = 8192;

    private readonly WorldUrlTextureAtlas _atlas = new();
    private readonly Dictionary<string, UrlTexture> _textures = [];

    /// <summary>The URLs that couldn't be loaded. They are retried with the next settings file, not every second.</summary>
    private readonly HashSet<string> _failedUrls = [];

    private WorldFileDownloader? _downloader;
    private WorldUrlTextureTarget[] _targets = [];
    private CancellationTokenSource? _polling;
    private float _intervalSeconds = 10;
    private int _capacity = 10;
    /// <summary>
    /// In metres. An image with priority 0 is loaded only if an active surface with its id is
    /// nearer than this.
    /// </summary>
    private float _loadRange = 10;

    public static void CleanCache() =>
        WorldFileDownloader.CleanCache(CacheDirectoryName, WorldFileDownloader.DefaultCacheSizeMax, WorldFileDownloader.DefaultCacheExpireDays);

    public static void ClearCacheAll() => WorldFileDownloader.ClearCacheAll(CacheDirectoryName);

    public void Setup(string serviceName, int gameId, SceneObject worldStage, bool useApiSever)
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _polling);
        _downloader = new(CacheDirectoryName) { ParallelDownloadableCountMax = 4 };
        _downloader.CleanCache();
        _targets = [.. worldStage.GetAllBelow<WorldUrlTextureTarget>(inactiveToo: true)];
        // Has to come before polling: it fills in missing ids, by which Take and Bind go, and
        // notes the mesh to return to.
        Array.ForEach(_targets, static target => target.Setup());
        var url = useApiSever ? pathUtil.GetApiUrl(gameId, "url_texture") : pathUtil.GetSettingsPath(serviceName, "textures/textures_settings.json");
        if (_targets.Length > 0)
            PollAsync(url, serviceName, cancel).Forget();
    }

    public void Dispose()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _polling);
        UnloadAllExcept([]);
        _atlas.Dispose();
        _downloader?.CleanCache();
    }

    /// <summary>The images to load in full, the most wanted first. A step of priority outweighs any distance.</summary>
    /// <param name="squaredDistanceOf">Returns the squared distance from the camera to the nearest active surface with this id.</param>
    internal static List<UrlTextureInfo> Select(
        IEnumerable<UrlTextureInfo> images,
        Func<string, float> squaredDistanceOf,
        float loadRange,
        int capacity
    ) =>
        [
            .. (
                from image in images
                let weight = Math.Clamp(image.Priority, PriorityMin, PriorityMax) * StageSizeMax
                let priority = weight * weight + (long)Math.Max(0, loadRange * loadRange - squaredDistanceOf(image.Id))
                where priority > 0
                orderby priority descending
                select image
            )
                .DistinctBy(static image => image.Id)
                .Take(capacity),
        ];

    private async Task PollAsync(string url, string serviceName, CancellationToken cancel)
    {
        while (true)
        {
            var file = await poller.FetchWithRetryAsync<UrlTextureInfoResponse>(url, cancel);
            cancel.ThrowIfCancellationRequested();
            if (file is null)
            {
                // Both stores are emptied before Bind, so that the surfaces return to their
                // defaults. An empty atlas also makes UpdateAtlasAsync build it anew for the next
                // file, even if that names the same images.
                UnloadAllExcept([]);
                _atlas.Clear();
                Bind();
                await App.Frame.Delay(_intervalSeconds, cancel);
                continue;
            }
            var images = Take(file, serviceName);
            // Runs in parallel, because a small image may take a minute to time out, which must not delay the full ones.
            var updatingAtlas = UpdateAtlasAsync(
                [.. images.Where(static image => !string.IsNullOrEmpty(image.LowUrl)).Select(static image => (image.Id, image.LowUrl!))],
                cancel
            );
            var start = App.Time.Now;
            // Goes on while the atlas is loading, even past the interval. Whole seconds are
            // compared: with an interval of 10, 10.9 s counts as 10 and allows another pass, 11 s
            // doesn't.
            while (!updatingAtlas.IsCompleted || (int)(App.Time.Now - start) <= _intervalSeconds)
            {
                // Chosen anew each time, as the camera moves. With a range of 10, priority 0 at 6
                // m scores 100 - 36 = 64, and at 10 m 0, which rules it out. Priority 1 adds 10000
                // squared, so it wins at any distance, even without an active surface.
                await UpdateTexturesAsync(Select(images, SquaredDistanceOf, _loadRange, _capacity), cancel);
                await App.Frame.Delay(UpdateVisibilityIntervalSeconds, cancel);
            }
            // Completed by now; awaiting it lets its failure or cancellation end the polling.
            await updatingAtlas;
        }
    }

    private List<UrlTextureInfo> Take(UrlTextureInfoResponse file, string serviceName)
    {
        // Gives each failed URL one new try per file.
        _failedUrls.Clear();
        if (file.ParallelDownloadMax > 0)
            _downloader!.ParallelDownloadableCountMax = file.ParallelDownloadMax;
        if (file.UpdateInterval > 0)
            _intervalSeconds = WorldPollingLimiter.ClampInterval(file.UpdateInterval);
        if (file.VisibleCapacity > 0)
            _capacity = file.VisibleCapacity;
        if (file.LoadRangeThreshold > 0)
            _loadRange = file.LoadRangeThreshold;
        // The file's images come first: with the same id and score, Select's stable sort keeps
        // them rather than a surface's own. Those from surfaces have no small version and priority
        // 0, so they load only near the camera.
        return
        [
            .. from image in file.Images ?? []
            where image is { Id: not null, Url: not null }
            select image with
            {
                Url = Translate(image.Url),
                LowUrl = Translate(image.LowUrl ?? ""),
            },
            .. from target in _targets
            where target.UrlSource == WorldUrlTextureTarget.Source.Url
            select new UrlTextureInfo(target.Id, Translate(target.Url)),
        ];

        string Translate(string url) => pathUtil.TranslateUrlTag(url, serviceName);
    }

    private async Task UpdateAtlasAsync(List<(string Id, string Url)> keys, CancellationToken cancel)
    {
        // Any new id or URL rebuilds the whole atlas. An image that failed has no region, so with
        // 5 keys and 4 regions the counts differ and the next file leads to another try.
        if (keys.Count == 0 || (keys.Count == _atlas.Count && keys.All(key => _atlas.Contains(key.Id, key.Url))))
            return;
        // The results keep the order of the keys, by which Update pairs them.
        var images = await Task.WhenAll(keys.Select(key => LoadAsync(key.Url, cancel)));
        cancel.ThrowIfCancellationRequested();
        _atlas.Update(UrlTextureAtlasSize, keys, images);
        foreach (var image in images.OfType<ImageTexture>())
            image.Destroy();
        Bind();
    }

    private async Task UpdateTexturesAsync(List<UrlTextureInfo> selected, CancellationToken cancel)
    {
        // Skips what is loaded from the same URL. A failed image is asked for again on each pass,
        // but LoadAsync answers null from _failedUrls without a download.
        await Task.WhenAll(selected.Where(image => _textures.GetValueOrDefault(image.Id)?.Url != image.Url).Select(ReplaceAsync).ToList());
        UnloadAllExcept(selected.Select(static image => image.Id));
        Bind();

        async Task ReplaceAsync(UrlTextureInfo image)
        {
            var texture = await LoadAsync(image.Url, cancel);
            cancel.ThrowIfCancellationRequested();
            // The old image goes only now, so that it is shown during the load. If that failed,
            // Bind falls back to the atlas or the default.
            Drop(image.Id);
            if (texture != null)
                _textures[image.Id] = new(image.Url, texture);
            Bind();
        }
    }

    private async Task<ImageTexture?> LoadAsync(string url, CancellationToken cancel)
    {
        try
        {
            if (
                !_failedUrls.Contains(url)
                && await _downloader!.LoadTextureAsync(url, cancel) is { Width: <= MaxTextureSize, Height: <= MaxTextureSize } texture
            )
                return texture;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"An image cannot be stored: {error.Message}");
        }
        // Reached after a failed download, a texture above the limit, a storage error or an
        // earlier failure. Cancellation and other exceptions pass through and leave the URL
        // unmarked.
        _failedUrls.Add(url);
        return null;
    }

    /// <summary>
    /// The nearest surface counts where several share an id. With none active the result is
    /// infinite, and only priority can get the image loaded.
    /// </summary>
    private float SquaredDistanceOf(string id) =>
        _targets
            .Where(target => target != null && target.Id == id && target.Owner.ActiveInScene)
            .Select(target => Vector3.DistanceSquared(target.Owner.Position, cameraManager.CameraTransform.Position))
            .DefaultIfEmpty(float.PositiveInfinity)
            .Min();

    /// <summary>
    /// The ids are copied first, because Drop changes the dictionary they come from.
    /// </summary>
    private void UnloadAllExcept(IEnumerable<string> ids) => _textures.Keys.Except(ids).ToList().ForEach(Drop);

    /// <summary>
    /// Surfaces may still show the destroyed texture, so while polling a Bind has to follow before
    /// the next await.
    /// </summary>
    private void Drop(string id)
    {
        if (_textures.Remove(id, out var loaded))
            loaded.Texture.Destroy();
    }

    private void Bind()
    {
        // A full image wins over the atlas. A region exists only while the atlas has a texture,
        // hence the non-null access.
        foreach (var target in _targets)
            if (_textures.TryGetValue(target.Id, out var loaded))
                target.SetTexture(loaded.Texture);
            else if (_atlas.GetUV(target.Id) is { } uv)
                target.SetTexture(_atlas.Texture!, uv);
            else
                target.RemoveTexture();
    }

    /// <summary>A number that is not above 0 leaves its setting as it was.</summary>
    public sealed record UrlTextureInfoResponse(
        int ParallelDownloadMax = 0,
        float UpdateInterval = 0,
        int VisibleCapacity = 0,
        float LoadRangeThreshold = 0,
        UrlTextureInfo?[]? Images = null
    );

    /// <param name="Priority">0 to 100; with 0, it is loaded only near the camera.</param>
    public sealed record UrlTextureInfo(string Id = null!, string Url = null!, string? LowUrl = null, long Priority = 0);

    private sealed record UrlTexture(string Url, ImageTexture Texture);
}
