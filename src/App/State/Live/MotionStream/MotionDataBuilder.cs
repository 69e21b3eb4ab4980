/*
 * Gathers outgoing motion between packets, in one builder per user and one per other kind of
 * track. SarnetSyncService polls IsDirty on a timer, merges the builders with Build, and calls
 * Clear on disconnecting.
 */
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Collects the data for the next packet.</summary>
public sealed class MotionDataBuilder(bool useCameraMap)
{
    private readonly Dictionary<string, AvatarMotionTrackBuilder> _avatars = [];

    public GiftTrackBuilder GiftTrackBuilder { get; } = new();
    public CameraTrackBuilder CameraTrackBuilder { get; } = new(useCameraMap);
    public AdditionalTrackBuilder AdditionalTrackBuilder { get; } = new();

    /// <summary>
    /// While this is false, SarnetSyncService normally sends only after 3000 ms without a packet.
    /// </summary>
    public bool IsDirty =>
        GiftTrackBuilder.IsDirty
        || CameraTrackBuilder.IsDirty
        || AdditionalTrackBuilder.IsDirty
        || _avatars.Values.Any(static avatar => avatar.IsDirty);

    /// <summary>The builder for the motion of this user's avatar; null without an id.</summary>
    public AvatarMotionTrackBuilder? GetOrCreateAvatarMotionTrackBuilder(string? pumloId)
    {
        // CollabSyncService passes a null id when a packet holds no guest's motion.
        if (string.IsNullOrEmpty(pumloId))
            return null;
        if (!_avatars.TryGetValue(pumloId, out var avatar))
        {
            avatar = new AvatarMotionTrackBuilder();
            _avatars.Add(pumloId, avatar);
        }

        return avatar;
    }

    /// <summary>Everything since the last call. All tracks are included, even empty ones.</summary>
    public MotionData Build()
    {
        var data = new MotionData
        {
            GiftTrack = GiftTrackBuilder.Build(),
            CameraTrack = CameraTrackBuilder.Build(),
            AdditionalTrack = AdditionalTrackBuilder.Build(),
        };
        // Build doesn't remove users, so anyone requested once appears in each later packet until
        // Clear.
        foreach (var (pumloId, avatar) in _avatars)
            data.AvatarMotionTrackMap[pumloId] = avatar.Build();
        return data;
    }

    public void Clear()
    {
        // Builders handed out earlier are detached here: what they gather afterwards reaches no
        // packet, so callers must request them again.
        _avatars.Clear();
        GiftTrackBuilder.Clear();
        CameraTrackBuilder.Clear();
        AdditionalTrackBuilder.Clear();
    }
}
