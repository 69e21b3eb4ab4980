namespace Tesmira.Features;

/// <summary>The live that the user gives or watches, as everybody else in the program sees it. It decides nothing.</summary>
public sealed class LiveService(
    AppDataHolder appDataHolder,
    NativeEventInputBroadcaster nativeEventInputBroadcaster,
    LiveMetricsService liveMetricsService,
    MediaRepository mediaRepository
) : IDisposable
{
    private const int MutedLoudness = -1;
    private static readonly TimeSpan MutedInterval = TimeSpan.FromSeconds(1);
    private readonly ReactiveProperty<Media?> _onAirMedia = new();
    private readonly Subject<int> _loudness = new();
    private IDisposable? _polling;
    private LiveStatusPoll? _poll;

    /// <summary>0 without a live.</summary>
    public ReactiveProperty<int> MediaId { get; } = new();

    /// <summary>Null without a live.</summary>
    public ReactiveProperty<string?> MediaOwnerPumloId { get; } = new();
    public ReactiveProperty<string> Title { get; } = new("");
    public ReactiveProperty<int> ViewCount { get; } = new();
    public ReactiveProperty<int> LikeCount { get; } = new();

    public Media? OnAirMedia => _onAirMedia.Value;
    public bool IsOnAir => _onAirMedia.Value is not null;
    public Observable<bool> IsOnAirObservable => _onAirMedia.Select(static media => media is not null);

    /// <summary>How loud the user speaks during a live, in percent; -1 while the microphone is muted.</summary>
    public Observable<int> LoudnessMeterPercentage => _loudness;

    /// <summary>Whether nobody has asked yet for a live that an earlier run of the program left on air.</summary>
    public bool ShouldCheckPendingLive { get; private set; } = true;

    public void MarkAsPendingLiveChecked() => ShouldCheckPendingLive = false;

    /// <summary>Takes over everything from a live that begins; null when it is over.</summary>
    public void SetMediaForLiveStart(Media? media)
    {
        liveMetricsService.Update(media);
        _onAirMedia.Value = media;
        MediaId.Value = media?.MediaId ?? 0;
        ViewCount.Value = media?.WatchCount ?? 0;
        LikeCount.Value = media?.Likes ?? 0;
        Title.Value = media?.Title ?? "";
        MediaOwnerPumloId.Value = media?.MediaStreamers.FirstOrDefault()?.PumloId;
    }

    /// <summary>Keeps asking for the live's status, and listens to the microphone's loudness, until <see cref="StopMediaPolling"/>.</summary>
    /// <param name="mediaId">Without one nothing starts.</param>
    /// <param name="mediaCallback">Takes what the live is now; true when that is to be the media on air.</param>
    /// <param name="errorCallback">Takes the error of each status that could not be had.</param>
    public void StartMediaPolling(int mediaId, Func<Media, bool> mediaCallback, Action<PumloError> errorCallback)
    {
        StopMediaPolling();
        if (mediaId < 1)
            return;
        var poll = _poll = new LiveStatusPoll(mediaRepository, mediaId, Take, errorCallback);
        _polling = Disposable.Combine(
            poll,
            poll.AskRegularly(),
            poll.ListenTo(nativeEventInputBroadcaster),
            ReadLoudness().Subscribe(_loudness.OnNext)
        );

        void Take(Media media)
        {
            liveMetricsService.Update(media);
            if (mediaCallback(media))
                _onAirMedia.Value = media;
        }
    }

    public void StopMediaPolling()
    {
        _polling?.Dispose();
        (_polling, _poll) = (null, null);
    }

    /// <summary>There is reason to think that the live has changed, so its status is asked for at once.</summary>
    public void AskForStatus() => _poll?.AskNow();

    public void Dispose() => StopMediaPolling();

    /// <summary>The host tells the loudness, but nothing of a muted microphone.</summary>
    private Observable<int> ReadLoudness()
    {
        bool IsMuted() => appDataHolder.State.MicMuted;
        return Observable.Merge(
            App.Frame.Watch(IsMuted).Select(static isMuted => isMuted ? MutedLoudness : 0),
            Observable.Interval(MutedInterval).Where(_ => IsMuted()).Select(static _ => MutedLoudness),
            nativeEventInputBroadcaster
                .NativeEventInputLoudness.Where(input => input.EventAction == NativeEventInput.Action.Notify && !IsMuted())
                .Select(static input => (int)(input.Param.AsLong("percentage") ?? 0))
        );
    }
}
