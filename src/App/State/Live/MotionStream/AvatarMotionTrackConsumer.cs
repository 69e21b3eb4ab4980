using Nobrin.Tesmira.Sarnet;
using static Tesmira.Features.AvatarMotionTrackAccumulator;

namespace Tesmira.Features;

/// <summary>The received, still unread motion of one user's avatar. Only the newest entry of each kind is kept, and it can be read once.</summary>
public sealed class AvatarMotionTrackConsumer
{
    private AvatarMotionTrackAccumulator _held = new();

    /// <summary>Counts the tracks, so that a reader can tell a track without the entry that it needs from no track at all.</summary>
    public int DataVersion { get; set; }

    public void Enqueue(AvatarMotionTrack motionTrack)
    {
        DataVersion++;
        var latest = _held.FullMotion;
        _held.EnqueueAvatarMotionTrack(motionTrack);
        for (var i = 0; i < motionTrack.FullMotionList.Count; i++)
            if (latest is null || motionTrack.FullMotionList[i].Timestamp > latest.Timestamp)
                latest = motionTrack.FullMotionList[i];
        _held.FullMotion = latest;
    }

    public void Clear()
    {
        _held = new();
        DataVersion = 0;
    }

    public AvatarMotionData? GetAvatarFaceMotionData() =>
        Take(ref _held.Face) is { } face && SarnetUtil.ConvertToBlendShapes(face) is { } weights
            ? new AvatarMotionData(SarnetUtil.ConvertToVector3(face.Position), SarnetUtil.ConvertToVector3(face.RotaionEuler), weights)
            : null;

    /// <summary>The sample with the greatest timestamp; of equal ones, the first.</summary>
    public FullMotion? GetAvatarFullMotionData() => Take(ref _held.FullMotion) is { } motion ? new FullMotion(motion) : null;

    public bool GetIsFullMotion() => _held.IsFullMotion;

    public AvatarBodyMotionData? GetAvatarBodyMotionData() =>
        Take(ref _held.Body) is { } body ? new AvatarBodyMotionData(SarnetUtil.ConvertToVector3(body.RotationEuler)) : null;

    public UserAvatarData? GetCurrentAvatarData() =>
        Take(ref _held.CurrentAvatar) is { } look ? new UserAvatarData(look.UserJson, look.UserBytes) : null;

    public int GetAvatarLoudnessPercentage() => Take(ref _held.Loudness)?.Percentage ?? SarnetUtil.LoudnessPercentageInvalid;

    public AvatarEmoteData? GetGestureEmote() => Take(ref _held.GestureEmote) is { } emote ? AvatarEmoteData.From(emote) : null;

    public AvatarEmoteData? GetWholeEmote() => Take(ref _held.WholeEmote) is { } emote ? AvatarEmoteData.From(emote) : null;
}
