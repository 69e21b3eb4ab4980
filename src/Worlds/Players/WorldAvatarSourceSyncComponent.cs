/*
 * Works in one of two directions, fixed by the constructor. With a local source it sends: GetData
 * serialises the track that the motion sync service has collected. Without one it receives:
 * SetData queues the valid tracks, and Update hands those that are due to the remote source.
 */
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Worlds;

/// <summary>Carries a member's face, emotes, look and loudness to the other devices.</summary>
public sealed class WorldAvatarSourceSyncComponent : IWorldSyncComponent
{
    private readonly SarnetReceiveMotionQueue<AvatarMotionTrack> _received = new();
    private readonly AvatarMotionTrackConsumer _consumer = new();
    private readonly LocalMotionSyncService _motionSyncService;
    /// <summary>
    /// Null on the sending side. IsSender, Update and Dispose go by this.
    /// </summary>
    private readonly SarnetAvatarSource? _remoteSource;

    /// <param name="localSource">Null for somebody else's avatar.</param>
    public WorldAvatarSourceSyncComponent(
        int memberId,
        string tag,
        IAvatarSource? localSource,
        LocalMotionSyncService motionSyncService,
        SarnetAvatarSource.Factory factory
    )
    {
        MemberId = memberId;
        Tag = tag;
        _motionSyncService = motionSyncService;
        if (localSource is null)
        {
            _remoteSource = factory.Create();
            AvatarSource = _remoteSource;
            return;
        }

        AvatarSource = localSource;
        // The builder belongs to the service and not to this component, so what it collected
        // earlier is dropped before the first track is sent.
        motionSyncService.AvatarMotionTrackBuilder.Clear();
        motionSyncService.AvatarMotionTrackBuilder.SetEnableAvatarBodyMotion(false);
    }

    public int MemberId { get; }
    public string Tag { get; }
    public IAvatarSource AvatarSource { get; }
    public bool IsDirty => _motionSyncService.AvatarMotionTrackBuilder.IsDirty;

    /// <summary>
    /// Setting it changes nothing, since the source given to the constructor decides.
    /// </summary>
    public bool IsSender
    {
        get => _remoteSource is null;
        set { }
    }

    /// <summary>
    /// Building also resets IsDirty, so call it only to send the result.
    /// </summary>
    public byte[] GetData() => _motionSyncService.AvatarMotionTrackBuilder.Build().ToByteArray();

    public void SetData(byte[] data)
    {
        var track = AvatarMotionTrack.Parser.ParseFrom(data);
        if (MotionRules.IsValid(track))
            _received.Enqueue(track, SarnetSyncService.Now);
    }

    public void Update()
    {
        if (_remoteSource is null)
            return;
        // Several tracks can fall due between two updates, so the loop takes them all.
        while (_received.TryDequeue(SarnetSyncService.Now, _motionSyncService.AudioPlayerBufferMilliseconds, out var track))
            _consumer.Enqueue(track);
        _remoteSource.Update(_consumer);
    }

    /// <summary>Does nothing, because building the track has already cleared it.</summary>
    public void ClearIsDirty() { }

    /// <summary>
    /// Only the remote source was created here. A local one is left to whoever passed it in.
    /// </summary>
    public void Dispose() => _remoteSource?.Dispose();
}
