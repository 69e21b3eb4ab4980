using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Avatars;

/// <summary>The rotations of a body's bones at one moment, which viewers receive when the whole body is tracked.</summary>
public sealed class FullMotion
{
    public FullMotion() { }

    /// <summary>Reads what another device has sent.</summary>
    public FullMotion(AvatarMotionTrack.Types.FullMotion protoData)
    {
        Timestamp = protoData.Timestamp;
        RootRotationY = protoData.RootRotationY;
        if (protoData.FullIKTrackingInfo is { } hands)
            FullIKTrackingInfo = new FullIKTrackingInfo(hands.IsLeftHandTracking, hands.IsRightHandTracking);
        foreach (var bone in protoData.BoneList)
            Bones[(HumanBone)bone.Type] = QuaternionCompress.DecodeEuler(bone.RotationQuaternion);
    }

    /// <summary>In whole seconds since 1970.</summary>
    public long Timestamp { get; init; }

    /// <summary>Local rotations, in the order in which they are sent.</summary>
    public OrderedDictionary<HumanBone, Quaternion> Bones { get; } = [];

    /// <summary>How far the whole avatar is turned, in degrees.</summary>
    public float RootRotationY { get; init; }

    public FullIKTrackingInfo FullIKTrackingInfo { get; init; }

    public bool IsValid => Bones.Count > 0;

    /// <summary>The message for other devices, or null when there is nothing to send.</summary>
    public AvatarMotionTrack.Types.FullMotion? ToProtoData()
    {
        if (!IsValid)
            return null;
        var message = new AvatarMotionTrack.Types.FullMotion
        {
            Timestamp = Timestamp,
            RootRotationY = RootRotationY,
            FullIKTrackingInfo = new AvatarMotionTrack.Types.FullIKTrackingInfo
            {
                IsLeftHandTracking = FullIKTrackingInfo.IsLeftHandTracking,
                IsRightHandTracking = FullIKTrackingInfo.IsRightHandTracking,
            },
        };
        foreach (var (bone, rotation) in Bones)
            message.BoneList.Add(
                new AvatarMotionTrack.Types.Bone
                {
                    Type = (AvatarMotionTrack.Types.BoneType)bone,
                    RotationQuaternion = QuaternionCompress.EncodeEuler(rotation),
                }
            );
        return message;
    }
}
