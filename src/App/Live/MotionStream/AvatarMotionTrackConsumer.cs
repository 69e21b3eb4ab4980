using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

/// <summary>What has come of one user's avatar and was not read yet. Of each kind only the newest counts, and it is handed out once.</summary>
public sealed class AvatarMotionTrackConsumer
{
    private Types.Face? _face;
    private Types.Body? _body;
    private Types.Avatar? _currentAvatar;
    private Types.Emote? _gestureEmote;

    public void Enqueue(AvatarMotionTrack motionTrack)
    {
        _face = motionTrack.FaceList.LastOrDefault() ?? _face;
        _body = motionTrack.BodyList.LastOrDefault() ?? _body;
        _currentAvatar = motionTrack.CurrentAvatar ?? _currentAvatar;
        _gestureEmote = motionTrack.GestureEmote ?? _gestureEmote;
    }

    public Types.Face? GetAvatarFaceMotionData() => Take(ref _face);

    public Types.Body? GetAvatarBodyMotionData() => Take(ref _body);

    public Types.Avatar? GetCurrentAvatarData() => Take(ref _currentAvatar);

    public Types.Emote? GetGestureEmote() => Take(ref _gestureEmote);

    private static T? Take<T>(ref T? kept)
        where T : class
    {
        var taken = kept;
        kept = null;
        return taken;
    }
}
