using System.Text.Json;
using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

/// <summary>
/// Collects what one avatar does for the next packet. Of samples only the newest is sent; loudness and emotes are sent once, and the look
/// repeatedly, for viewers who were disconnected. Samples arrive every frame, so they are only converted to messages when a packet is built.
/// </summary>
public sealed class AvatarMotionTrackBuilder
{
    private const int LookResendMilliseconds = 5000;

    private AvatarMotionTrackAccumulator _held = new();
    private Types.Avatar? _look;
    private long _lookSentAt;
    private (Vector3 Position, Quaternion Rotation, ARKitBlendShapeLocation? Weights)? _face;
    private Vector3? _body;
    private FullMotion? _fullMotion;
    private bool _enableAvatarFacePosition = true;
    private bool _enableAvatarBodyMotion = true;

    /// <summary>Whether there is something to send.</summary>
    public bool IsDirty { get; private set; }

    public void EnqueueAvatarFaceMotion(Vector3 facePos, Quaternion faceRot, IReadOnlyDictionary<string, float>? blendShapes)
    {
        _face = (_enableAvatarFacePosition ? facePos : Vector3.Zero, faceRot, blendShapes is null ? null : ARKitBlendShapeLocation.From(blendShapes));
        IsDirty = true;
    }

    public void EnqueueAvatarFullMotion(FullMotion fullMotion)
    {
        if (fullMotion.IsValid)
        {
            _fullMotion = fullMotion;
            IsDirty = true;
        }
    }

    public void SetIsFullMotion(bool isFullMotion)
    {
        IsDirty |= isFullMotion != _held.IsFullMotion;
        _held.IsFullMotion = isFullMotion;
    }

    public void EnqueueAvatarBodyMotion(Vector3 bodyRotEulerAngles)
    {
        if (_enableAvatarBodyMotion)
        {
            _body = bodyRotEulerAngles;
            IsDirty = true;
        }
    }

    /// <summary>How far the avatar is turned, in degrees.</summary>
    public void EnqueueAvatarRootRotY(float rootRotY) => EnqueueAvatarBodyMotion(new Vector3(0, rootRotY, 0));

    /// <summary>The avatar has changed its look.</summary>
    public void SetCurrentAvatar(UserAvatar? userAvatar)
    {
        if (userAvatar is not null)
        {
            _look = new Types.Avatar { UserJson = JsonSerializer.Serialize(userAvatar) };
            _lookSentAt = long.MinValue;
            IsDirty = true;
        }
    }

    public void SetLoudnessPercentage(int percentage)
    {
        _held.Loudness = new Types.Loudness { Percentage = percentage };
        IsDirty = true;
    }

    public void SetGestureEmote(AvatarEmoteData emote)
    {
        _held.GestureEmote = emote.ToProtobuf();
        IsDirty = true;
    }

    public void SetWholeEmote(AvatarEmoteData emote)
    {
        _held.WholeEmote = emote.ToProtobuf();
        IsDirty = true;
    }

    /// <summary>Passes on a track that was received from somebody else.</summary>
    public void EnqueueAvatarMotionTrack(AvatarMotionTrack otherMotionTrack)
    {
        WriteSamples();
        _held.EnqueueAvatarMotionTrack(otherMotionTrack);
        IsDirty = true;
    }

    public void SetEnableAvatarFacePosition(bool enable) => _enableAvatarFacePosition = enable;

    public void SetEnableAvatarBodyMotion(bool enable) => _enableAvatarBodyMotion = enable;

    /// <summary>Builds a track of everything that was added since the last call.</summary>
    public AvatarMotionTrack Build()
    {
        WriteSamples();
        WriteLook();
        IsDirty = false;
        return _held.TakeTrack();
    }

    public void Clear()
    {
        _held = new();
        _look = null;
        _face = null;
        _body = null;
        _fullMotion = null;
        IsDirty = false;
        _enableAvatarFacePosition = true;
        _enableAvatarBodyMotion = true;
    }

    private void WriteLook()
    {
        if (_look is null || Environment.TickCount64 < _lookSentAt + LookResendMilliseconds)
            return;
        _held.CurrentAvatar = _look;
        _lookSentAt = Environment.TickCount64;
    }

    private void WriteSamples()
    {
        if (_face is var (position, rotation, weights))
            _held.Face = new Types.Face
            {
                Position = SarnetUtil.ConvertToProtoVector3(position),
                RotaionEuler = SarnetUtil.ConvertToProtoVector3(rotation),
                BlendShapes = weights is { } given ? SarnetUtil.ConvertToProtoBlendShapes(given) : null,
            };
        if (_body is { } angles)
            _held.Body = new Types.Body { RotationEuler = SarnetUtil.ConvertToProtoVector3(angles) };
        _held.FullMotion = _fullMotion?.ToProtoData() ?? _held.FullMotion;
        _face = null;
        _body = null;
        _fullMotion = null;
    }
}
