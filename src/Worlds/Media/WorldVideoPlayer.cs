/*
 * Plays a downloaded video on a scene object and shows its loading and stopped states through
 * icons. One component builds the address from the authored path and passes it to the core, which
 * downloads the file through a shared downloader and opens it in the object's media player. A
 * cancellation source in the core marks whether it is playing; starting, stopping and changing the
 * address all go by it.
 */
namespace Tesmira.Worlds;

/// <summary>Plays a video from the world's folder with its object's <see cref="WorldVideoPlayerCore"/>. Devices aren't synchronised.</summary>
public sealed class WorldVideoPlayer : Component
{
    [Authored]
    private readonly string _path = "";

    [Authored]
    private readonly List<SceneObject> _loadingIcons = [];

    [Authored]
    private readonly List<SceneObject> _stoppedIcons = [];

    [Inject]
    private readonly WorldEnvironmentConfiguration _configuration;

    [Inject]
    private readonly WorldGameContextHolder _contextHolder;

    /// <summary>
    /// Works whichever component starts first: if the core is already playing, the new address
    /// restarts it; if not, the core's own start picks the address up.
    /// </summary>
    protected override void OnStart()
    {
        var core = Owner.Require<WorldVideoPlayerCore>();
        core.Url = $"{_configuration.GameCdnUrlPrefix}{_contextHolder.GameContext.LiveGame.ServiceName}/{_path}";
        core.OnLoadingEvent.Subscribe(_loadingIcons.SetActive).AddTo(this);
        core.OnStoppedEvent.Subscribe(_stoppedIcons.SetActive).AddTo(this);
    }
}

/// <summary>Downloads a video, retrying until that succeeds, and plays the file. A cached copy is kept until a new one is complete.</summary>
public sealed class WorldVideoPlayerCore : Component
{
    private const string CacheDirectoryName = "wv";
    private const int TimeoutSeconds = 300;
    private const double CacheExpireDays = 30;

    /// <summary>Shared by all players, so that two with the same URL do not write the same file at once.</summary>
    private static readonly AppLocal<WorldFileDownloader> Downloader = new(static () =>
        new(CacheDirectoryName)
        {
            EnableCompareSize = true,
            EnableAutoRetry = true,
            TimeoutSeconds = TimeoutSeconds,
            ParallelDownloadableCountMax = int.MaxValue,
        }
    );

    /// <summary>
    /// Not null from Play until Stop, so it also covers the time of the download and a video that
    /// has been opened. Play and Stop use it to ignore repeated calls.
    /// </summary>
    private CancellationTokenSource? _playing;

    public static string? VideoCacheFileDirectoryPath => Downloader.Value.DirectoryPath;

    public string Url
    {
        get;
        set
        {
            if (field == value)
                return;
            // Must be read before Stop, which clears the source it is derived from. The new
            // address is then stored before Play, which reads it.
            var wasPlaying = _playing is not null;
            Stop();
            field = value;
            if (wasPlaying)
                Play();
        }
    } = "";

    public ReactiveProperty<bool> OnLoadingEvent { get; } = new();
    public ReactiveProperty<bool> OnStoppedEvent { get; } = new();

    private MediaPlayer Player => Owner.Require<MediaPlayer>();

    public static void ClearOldCache() => WorldFileDownloader.CleanCache(CacheDirectoryName, long.MaxValue, CacheExpireDays);

    public static void ClearAllCache() => WorldFileDownloader.ClearCacheAll(CacheDirectoryName);

    public void Play()
    {
        if (_playing is not null)
            return;
        var cancel = CancellationTokenSourceHelper.Recreate(ref _playing);
        OnLoadingEvent.Value = true;
        OnStoppedEvent.Value = false;
        // An address that can't be read starts no download, yet the player still counts as
        // playing, so that assigning a readable one later starts it without another call to Play.
        if (WebAddress.TryRead(Url, out _))
            DownloadAndPlayVideoAsync(cancel).Forget();
    }

    public void Stop()
    {
        if (_playing is null)
            return;
        CancellationTokenSourceHelper.SafeRelease(ref _playing);
        Player.Close();
        OnStoppedEvent.Value = true;
    }

    protected override void OnCreate() => ClearOldCache();

    protected override void OnStart() => Play();

    /// <summary>
    /// Ends a running download without touching the media player or raising the stopped event,
    /// unlike Stop.
    /// </summary>
    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _playing);

    private async Task DownloadAndPlayVideoAsync(CancellationToken cancel)
    {
        var file = await Downloader.Value.LoadAsync(Url, "mp4", cancel);
        // Stop may have been called while the file was loading. Without this check, a download
        // that finished anyway would open in a player that has just been closed.
        cancel.ThrowIfCancellationRequested();
        Player.OpenFile(file, play: true);
        OnLoadingEvent.Value = false;
    }
}
