/*
 * Carries the sound's state from the sending device to the others. A start reported by OnPlay
 * makes the sender call SendSoon; GetData packs whether the sound plays and at what position, and
 * SetData stops, starts or shifts the sound to match. With the Local type, members ignore what
 * arrives.
 */
namespace Tesmira.Worlds;

public enum WorldSyncPlaySoundEffectType
{
    /// <summary>Members hear their own; viewers hear the owner's.</summary>
    Local,
    Global,
}

/// <summary>Repeats the sound effect of the same object on the other devices.</summary>
public sealed class WorldPlaySoundEffectSync : WorldPlaybackSync
{
    [Authored]
    private readonly WorldSyncPlaySoundEffectType _syncType = WorldSyncPlaySoundEffectType.Global;

    protected override string SyncTypeTag => "wpsas";

    private WorldPlaySoundEffect Sound => Owner.Require<WorldPlaySoundEffect>();

    public override void OnInitialized(byte[]? latestData)
    {
        // IsSender is asked at each start, not once here. SetData's own starts emit OnPlay too,
        // and this filter keeps receivers from sending them back.
        Sound.OnPlay.Where(_ => IsSender).Subscribe(_ => SendSoon()).AddTo(this);
        // Skips the state found at subscription. Only a viewer who later becomes a member stops
        // the sound, because SetData won't control it any more.
        MatchManager
            .MeAsReactiveProperty.Select(static me => me is not null)
            .DistinctUntilChanged()
            .Skip(1)
            .Where(isMember => isMember && _syncType == WorldSyncPlaySoundEffectType.Local)
            .Subscribe(_ => Sound.Stop())
            .AddTo(this);
    }

    public override byte[] GetData() =>
        new Protobuf.WorldPlaySoundEffectSyncData { IsPlaying = Sound.IsPlaying, Time = Sound.GetPlayTime() }.ToByteArray();

    public override void SetData(byte[] data)
    {
        if (_syncType == WorldSyncPlaySoundEffectType.Local && MatchManager.Me is not null)
            return;
        var sent = Protobuf.WorldPlaySoundEffectSyncData.Parser.ParseFrom(data);
        var sound = Sound;
        // A drift of up to SyncThreshold is left alone. Beyond it, a playing sound jumps without
        // emitting OnPlay.
        if (!sent.IsPlaying)
            sound.Stop();
        else if (!sound.IsPlaying || MathF.Abs(sent.Time - sound.GetPlayTime()) > SyncThreshold)
            sound.OnPlaySync(WorldWire.Checked(sent.Time));
    }
}
