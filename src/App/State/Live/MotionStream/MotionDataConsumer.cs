using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Distributes received data to one consumer for each user and kind of track.</summary>
public sealed class MotionDataConsumer(bool useCameraMap)
{
    /// <summary>Beyond this number, only users that a reader requests are added: a sender can make up any number of them.</summary>
    private const int MaxUnrequestedUsers = 200;
    private readonly Dictionary<string, AvatarMotionTrackConsumer> _avatars = [];

    public GiftTrackConsumer GiftTrackConsumer { get; } = new();
    public CameraTrackConsumer CameraTrackConsumer { get; } = new(useCameraMap);
    public AdditionalTrackConsumer AdditionalTrackConsumer { get; } = new();

    public void Enqueue(MotionData motionData)
    {
        foreach (var (pumloId, track) in motionData.AvatarMotionTrackMap)
            if (_avatars.Count < MaxUnrequestedUsers || _avatars.ContainsKey(pumloId))
                GetOrCreateAvatarMotionTrackConsumer(pumloId)?.Enqueue(track);
        if (motionData.GiftTrack is { } gifts)
            GiftTrackConsumer.Enqueue(gifts);
        if (motionData.CameraTrack is { } cameras)
            CameraTrackConsumer.Enqueue(cameras);
        if (motionData.AdditionalTrack is { } values)
            AdditionalTrackConsumer.Enqueue(values);
    }

    /// <summary>The received motion of this user's avatar; null without an id.</summary>
    public AvatarMotionTrackConsumer? GetOrCreateAvatarMotionTrackConsumer(string? pumloId)
    {
        if (string.IsNullOrEmpty(pumloId))
            return null;
        if (!_avatars.TryGetValue(pumloId, out var avatar))
        {
            avatar = new AvatarMotionTrackConsumer();
            _avatars.Add(pumloId, avatar);
        }

        return avatar;
    }

    public void Clear()
    {
        _avatars.Clear();
        GiftTrackConsumer.Clear();
        CameraTrackConsumer.Clear();
        AdditionalTrackConsumer.Clear();
    }
}
