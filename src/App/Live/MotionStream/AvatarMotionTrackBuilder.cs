using System.Text.Json;
using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

/// <summary>
/// What one avatar does between two packets. Of poses only the newest goes out; looks and emotes go out once. Everything is written
/// into messages that are used again and again.
/// </summary>
public sealed class AvatarMotionTrackBuilder
{
    private readonly Types.Face _face = new()
    {
        Position = new ProtobufVector3(),
        RotaionEuler = new ProtobufVector3(),
        BlendShapes = new Types.FaceBlendShapes(),
    };
    private readonly Types.Body _body = new() { RotationEuler = new ProtobufVector3() };

    /// <summary>The message, as far as it is written.</summary>
    internal AvatarMotionTrack Track { get; } = new();

    /// <summary>Whether there is something to tell.</summary>
    public bool IsDirty { get; private set; }

    public void EnqueueAvatarFaceMotion(Vector3 facePos, Quaternion faceRot, IReadOnlyDictionary<string, float> blendShapes)
    {
        _face.Position.Write(facePos);
        _face.RotaionEuler.Write(faceRot.ToAngles());
        FaceWeights.Write(blendShapes, _face.BlendShapes);
        if (Track.FaceList.Count == 0)
            Track.FaceList.Add(_face);
        IsDirty = true;
    }

    /// <summary>How far the avatar is turned, in degrees.</summary>
    public void EnqueueAvatarRootRotY(float rootRotY)
    {
        _body.RotationEuler.Y = rootRotY;
        if (Track.BodyList.Count == 0)
            Track.BodyList.Add(_body);
        IsDirty = true;
    }

    /// <summary>The avatar has changed its look.</summary>
    public void SetCurrentAvatar(UserAvatar userAvatar)
    {
        Track.CurrentAvatar = new Types.Avatar { UserJson = JsonSerializer.Serialize(userAvatar) };
        IsDirty = true;
    }

    public void SetGestureEmote(AvatarEmoteData emote) => (Track.GestureEmote, IsDirty) = (emote.ToProtobuf(), true);

    public void SetWholeEmote(AvatarEmoteData emote) => (Track.WholeEmote, IsDirty) = (emote.ToProtobuf(), true);

    /// <summary>The message has gone out.</summary>
    internal void BeginNext()
    {
        Track.FaceList.Clear();
        Track.BodyList.Clear();
        (Track.CurrentAvatar, Track.GestureEmote, Track.WholeEmote) = (null, null, null);
        IsDirty = false;
    }
}
