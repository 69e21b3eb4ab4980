using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

/// <summary>Keeps only the newest entry of each kind from one user's track: neither senders nor readers need older ones.</summary>
internal sealed class AvatarMotionTrackAccumulator
{
    public Types.Face? Face;
    public Types.Body? Body;
    public Types.FullMotion? FullMotion;
    public Types.Avatar? CurrentAvatar;
    public Types.Loudness? Loudness;
    public Types.Emote? GestureEmote;
    public Types.Emote? WholeEmote;
    public bool IsFullMotion;

    public static T? Take<T>(ref T? held)
        where T : class
    {
        var taken = held;
        held = null;
        return taken;
    }

    /// <summary>Adopts the entries that the track has. Those that it lacks stay as they were.</summary>
    public void EnqueueAvatarMotionTrack(AvatarMotionTrack track)
    {
        Face = track.FaceList.LastOrDefault() ?? Face;
        Body = track.BodyList.LastOrDefault() ?? Body;
        FullMotion = track.FullMotionList.LastOrDefault() ?? FullMotion;
        IsFullMotion = track.IsFullMotion;
        if (track.CurrentAvatar is { UserJson.Length: > 0 } or { UserBytes.Length: > 0 })
            CurrentAvatar = track.CurrentAvatar;
        Loudness = track.Loudness ?? Loudness;
        GestureEmote = track.GestureEmote ?? GestureEmote;
        WholeEmote = track.WholeEmote ?? WholeEmote;
    }

    /// <summary>Returns all entries and clears them, except for <see cref="IsFullMotion"/>.</summary>
    public AvatarMotionTrack TakeTrack()
    {
        var track = new AvatarMotionTrack
        {
            IsFullMotion = IsFullMotion,
            CurrentAvatar = Take(ref CurrentAvatar),
            Loudness = Take(ref Loudness),
            GestureEmote = Take(ref GestureEmote),
            WholeEmote = Take(ref WholeEmote),
        };
        if (Take(ref Face) is { } face)
            track.FaceList.Add(face);
        if (Take(ref Body) is { } body)
            track.BodyList.Add(body);
        if (Take(ref FullMotion) is { } fullMotion)
            track.FullMotionList.Add(fullMotion);
        return track;
    }
}
