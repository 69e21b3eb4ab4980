using Nobrin.Tesmira.Sarnet;
using static Tesmira.Features.AvatarMotionTrackAccumulator;

namespace Tesmira.Features;

/// <summary>What has come of one user's avatar and was not read yet. Of each kind only the newest counts, and it is handed out once.</summary>
public sealed class AvatarMotionTrackConsumer
{
    private AvatarMotionTrackAccumulator _held = new();

    /// <summary>Counts the tracks, so that a reader can tell silence from a track without what it looks for.</summary>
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

    /// <summary>The one with the greatest timestamp; of equal ones the first.</summary>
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
