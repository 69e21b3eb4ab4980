namespace Tesmira.Features;

/// <summary>How loud everybody on stage speaks: the user as the host measures it, the others as their motion stream reports it.</summary>
public sealed class LiveLoudness(AppDataHolder appDataHolder, NativeEventInputBroadcaster host)
{
    private static readonly TimeSpan MutedInterval = TimeSpan.FromSeconds(1);
    private readonly Dictionary<string, LoudnessWithVersion> _loudnessByUser = [];
    private readonly Subject<int> _ownPercentage = new();
    private int _version;

    public Observable<int> OwnPercentage => _ownPercentage;

    public LoudnessWithVersion Of(string pumloId) => _loudnessByUser.GetValueOrDefault(pumloId, LoudnessWithVersion.Invalid);

    /// <summary>Sends the user's loudness and reads that of the others, until the result is disposed.</summary>
    public IDisposable Follow(LiveService live, ElasticMotionSyncService motion)
    {
        var speaking = ReadMicrophone().Subscribe(PublishOwn);
        _loudnessByUser.Clear();
        return Disposable.Combine(speaking, App.Frame.Each(Stage.Update).Subscribe(_ => ReadOthers()));

        void PublishOwn(int percentage)
        {
            _ownPercentage.OnNext(percentage);
            motion.GetCurrentAvatarMotionTrackBuilder(appDataHolder.PumloId)?.SetLoudnessPercentage(percentage);
            _version++;
            Store(appDataHolder.PumloId, percentage);
        }

        void ReadOthers()
        {
            _version++;
            ReadFrom(live.MediaOwnerPumloId.Value);
            for (var i = 0; i < live.CollabUsers.Count; i++)
                ReadFrom(live.CollabUsers[i].PumloId);
        }

        void ReadFrom(string? pumloId)
        {
            if (pumloId is not null && pumloId != appDataHolder.PumloId && motion.GetCurrentAvatarMotionTrackConsumer(pumloId) is { } track)
                Store(pumloId, track.GetAvatarLoudnessPercentage());
        }
    }

    private void Store(string pumloId, int percentage)
    {
        if (percentage != SarnetUtil.LoudnessPercentageInvalid)
            _loudnessByUser[pumloId] = new LoudnessWithVersion(_version, percentage);
    }

    /// <summary>The host reports the loudness, but nothing while the microphone is muted: that is reported here.</summary>
    private Observable<int> ReadMicrophone()
    {
        bool IsMuted() => appDataHolder.State.MicMuted;
        return Observable.Merge(
            App.Frame.Watch(IsMuted).Select(static isMuted => isMuted ? SarnetUtil.LoudnessPercentageMute : 0),
            Observable.Interval(MutedInterval).Where(_ => IsMuted()).Select(static _ => SarnetUtil.LoudnessPercentageMute),
            host.NativeEventInputLoudness.Where(input => input.EventAction == NativeEventInput.Action.Notify && !IsMuted())
                .Select(static input => (int)(input.Param.AsLong("percentage") ?? 0))
        );
    }
}

/// <param name="Version">Changes with every new sample, even if it is as loud as the last.</param>
/// <param name="Loudness">In percent; -1 for a muted microphone.</param>
public readonly record struct LoudnessWithVersion(int Version, int Loudness)
{
    public static readonly LoudnessWithVersion Invalid = new(-1, SarnetUtil.LoudnessPercentageInvalid);

    public bool IsValid => Loudness != SarnetUtil.LoudnessPercentageInvalid;
}
