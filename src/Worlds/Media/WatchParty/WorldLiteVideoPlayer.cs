/*
 * Wraps the media player on the same object for the watch party's owner. A film goes through
 * OpenAsync, then an optional seek, then PlayAsync; seeks and plays do nothing unless the opening
 * succeeded, which _isPlayable records. The duration of each measured seek is kept, and JoinAt
 * aims that much further ahead next time. _reportedPlay pairs each logged play with one stop,
 * whichever way the playing ends.
 */
using static Tesmira.Worlds.MediaPlayerExtensions;

namespace Tesmira.Worlds;

/// <summary>Plays the watch party's film on its object's media player. Every wait has a timeout, and the host is told of each play and stop.</summary>
public sealed class WorldLiteVideoPlayer : Component
{
    private const float SeekWaitMaxTimeSec = 2;
    private const float PlayWaitMaxTimeSec = 1;
    private const float SeekAcceptableErrorTimeSec = 1;

    private static readonly TimeSpan RoleSettleTime = TimeSpan.FromSeconds(1);

    [Authored]
    private readonly Texture? _defaultImage;

    [Authored]
    private readonly Texture? _errorImage;

    [Authored]
    private readonly List<MediaOutput> _outputs = [];

    [Inject]
    private readonly WorldMatchManager _matchManager;

    [Inject]
    private readonly WorldMediaLog _log;

    private WorldLiteMediaSettings? _media;
    /// <summary>
    /// Holds the id and role of the logged play, so that its stop carries the same ones even if the
    /// role has changed since.
    /// </summary>
    private (int MediaId, WorldMatchMemberRole? Role)? _reportedPlay;
    private IDisposable? _roleWatch;
    private bool _isPlayable;

    /// <summary>How long the last seek took: long on a busy machine.</summary>
    private float _seekSeconds;
    /// <summary>
    /// Set only by SeekTime, so a seek to the live edge isn't measured.
    /// </summary>
    private double? _seekStart;

    /// <summary>False also after a failure in the middle of the film.</summary>
    public bool IsOpen => _isPlayable && Player.IsReady;
    public bool IsSeeking => Player.IsSeeking;
    public float CurrentTime => Player.Time;

    public float AudioVolume
    {
        set => Player.Volume = value;
    }

    private MediaPlayer Player => Owner.Require<MediaPlayer>();
    private bool IsLive => _media?.Type == WorldLiteMediaSettings.TypeLive;

    /// <summary>Throws an <see cref="IOException"/> when it fails or takes too long.</summary>
    public async Task OpenAsync(WorldLiteMediaSettings? mediaSettings, CancellationToken cancel)
    {
        if (mediaSettings is null)
            return;
        // Logs the stop of the previous film before the next one is opened.
        Pause();
        _media = mediaSettings;
        // Stays false if the wait below fails or is cancelled, so the film does not count as open.
        _isPlayable = false;
        _seekStart = null;
        Player.Loop = mediaSettings.IsLoop;
        SetPlaceholder(_errorImage);
        Player.Open(mediaSettings.Url ?? "");
        _isPlayable = await Player.WaitUntilReadyAsync(cancel);
        if (_isPlayable)
            return;
        // The owner's request catches the exception and shows the error cover; as the film isn't
        // open, later settings try again.
        Player.Close();
        throw new IOException(
            $"{nameof(WorldLiteVideoPlayer)}.{nameof(OpenAsync)}: {nameof(MediaPlayer)}.{nameof(MediaPlayer.Open)} failed. url={mediaSettings.Url}"
        );
    }

    public float DistanceTo(float time) => Player.DistanceTo(time);

    public void Approach(float time) => Player.Approach(time);

    /// <summary>Joins a film that runs elsewhere, and is at this time now: it goes on during the seek.</summary>
    public Task JoinAt(float time, CancellationToken cancel)
    {
        // The film elsewhere runs on during the seek, so the target lies ahead by the last seek's
        // duration. In a loop of 120 seconds, 118 plus 4 gives 122, which wraps to 2.
        time += _seekSeconds;
        return SeekTime(Player is { Loop: true, SeekableRange.End: > 0 and var length } ? time % length : time, cancel);
    }

    public Task SeekTime(float time, CancellationToken cancel)
    {
        // Less than a second off is near enough: from 60 to 60.4 nothing is sought, and the caller
        // goes on at once.
        if (!_isPlayable || IsLive || !Player.CanSeekTo(time) || MathF.Abs(time - CurrentTime) < SeekAcceptableErrorTimeSec)
            return Task.CompletedTask;
        _seekStart = App.Time.Real;
        Player.Seek(time);
        return WaitForSeekAsync(cancel);
    }

    public Task SeekToLiveTime(CancellationToken cancel)
    {
        if (!_isPlayable || !IsLive)
            return Task.CompletedTask;
        Player.SeekToLiveEdge();
        return WaitForSeekAsync(cancel);
    }

    /// <summary>Completes with the first frame, or after a second.</summary>
    public async Task PlayAsync(CancellationToken cancel)
    {
        if (!_isPlayable)
            return;
        Player.Play();
        ReportPlay();
        _roleWatch?.Dispose();
        // A role change during the film is logged as a stop under the old role and a play under
        // the new one, once the role has been stable for a second.
        _roleWatch = _matchManager
            .MeAsReactiveProperty.Where(me => me?.Role != _reportedPlay?.Role)
            .Debounce(RoleSettleTime)
            .Subscribe(_ =>
            {
                ReportStop();
                ReportPlay();
            });
        await App.Frame.Until(() => Player.Texture != null, PlayWaitMaxTimeSec, cancel);
    }

    public void Pause()
    {
        // The film stays open and can play on, unlike after Close.
        Player.Pause();
        EndPlay();
    }

    public void Stop()
    {
        Player.Stop();
        EndPlay();
    }

    public void Close()
    {
        Player.Close();
        SetPlaceholder(_defaultImage);
        _isPlayable = false;
        EndPlay();
    }

    protected override void OnCreate()
    {
        _outputs.ForEach(output => output.Player = Player);
        Player.Events.Where(static mediaEvent => mediaEvent == MediaEvent.FinishedSeeking).Subscribe(_ => MeasureSeek()).AddTo(this);
        SetPlaceholder(_defaultImage);
    }

    protected override void OnDestroy() => EndPlay();

    /// <summary>
    /// Cancelling ends this wait without an exception, so callers must check their token before
    /// they play. After the time limit the player may still be seeking, which IsSeeking tells.
    /// </summary>
    private Task WaitForSeekAsync(CancellationToken cancel) =>
        App.Frame.Until(() => !Player.IsSeeking || cancel.IsCancellationRequested, SeekWaitMaxTimeSec, Lifetime);

    private void MeasureSeek()
    {
        // Driven by the player's event, so a seek that outlasts the wait is still measured in
        // full: begun at 50 and finished at 53.5, it gives 3.5.
        if (_seekStart is { } start)
            _seekSeconds = (float)(App.Time.Real - start);
        _seekStart = null;
    }

    private void SetPlaceholder(Texture? image) => _outputs.ForEach(output => output.DefaultTexture = image);

    private void EndPlay()
    {
        // Disposed first, so that a pending role change cannot log a new play after the stop.
        _roleWatch?.Dispose();
        ReportStop();
    }

    private void ReportPlay()
    {
        // The media is set here, because PlayAsync gets this far only after a successful
        // OpenAsync.
        _reportedPlay = (_media!.MediaId, _matchManager.Me?.Role);
        _log.Video(_media.MediaId, _matchManager.Me?.Role, isPlay: true);
    }

    private void ReportStop()
    {
        if (_reportedPlay is var (mediaId, role))
            _log.Video(mediaId, role, isPlay: false);
        // Cleared so that a second stop, such as Close after Pause, logs nothing.
        _reportedPlay = null;
    }
}
