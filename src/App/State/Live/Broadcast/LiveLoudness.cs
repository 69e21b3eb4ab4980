namespace Tesmira.Features;

/// <summary>How loud everybody on stage speaks: the user as the host measures it, the others as their motion stream reports it.</summary>
public sealed class LiveLoudness(AppDataHolder appDataHolder, NativeEventInputBroadcaster host)
{
    private static readonly TimeSpan MutedInterval = TimeSpan.FromSeconds(1);
    private readonly Dictionary<string, LoudnessWithVersion> _table = [];
    private readonly Subject<int> _ofUser = new();
    private int _version;

    public Observable<int> OfUser => _ofUser;

    public LoudnessWithVersion Of(string pumloId) => _table.GetValueOrDefault(pumloId, LoudnessWithVersion.Invalid);

    /// <summary>Sends the user's loudness and reads that of the others, until the result is disposed.</summary>
    public IDisposable Follow(LiveService live, ElasticMotionSyncService motion)
    {
        var speaking = ReadMicrophone().Subscribe(Relay);
        _table.Clear();
        return Disposable.Combine(speaking, App.Frame.Each(Stage.Update).Subscribe(_ => Listen()));

        void Relay(int percentage)
        {
            _ofUser.OnNext(percentage);
            motion.GetCurrentAvatarMotionTrackBuilder(appDataHolder.PumloId)?.SetLoudnessPercentage(percentage);
            _version++;
            Store(appDataHolder.PumloId, percentage);
        }

        void Listen()
        {
            _version++;
            ListenTo(live.MediaOwnerPumloId.Value);
            for (var i = 0; i < live.CollabUsers.Count; i++)
                ListenTo(live.CollabUsers[i].PumloId);
        }

        void ListenTo(string? pumloId)
        {
            if (pumloId is not null && pumloId != appDataHolder.PumloId && motion.GetCurrentAvatarMotionTrackConsumer(pumloId) is { } track)
                Store(pumloId, track.GetAvatarLoudnessPercentage());
        }
    }

    private void Store(string pumloId, int percentage)
    {
        if (percentage != SarnetUtil.LoudnessPercentageInvalid)
            _table[pumloId] = new LoudnessWithVersion(_version, percentage);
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

/// <param name="Version">Changes with every new sample, also when it is as loud as the last.</param>
/// <param name="Loudness">In percent; -1 for a muted microphone.</param>
public readonly record struct LoudnessWithVersion(int Version, int Loudness)
{
    public static readonly LoudnessWithVersion Invalid = new(-1, SarnetUtil.LoudnessPercentageInvalid);

    public bool IsValid => Loudness != SarnetUtil.LoudnessPercentageInvalid;
}
