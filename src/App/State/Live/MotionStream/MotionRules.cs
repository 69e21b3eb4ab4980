using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

/// <summary>
/// Validates received motion before it is used. A single NaN would stay for good in every spring and filter that it reaches.
/// </summary>
public static class MotionRules
{
    /// <summary>Leaves room for a presentation image as text, along with everything else.</summary>
    public const int MaxPacketBytes = 1 << 20;
    private const float MaxMagnitude = 1e6f;
    private const float MaxFaceValue = 100;

    /// <summary>The number of items that the servers allow in a look. It is limited because each of them would be loaded.</summary>
    private const int MaxWornItems = 200;

    public static bool IsValid(MotionData data) =>
        data.AvatarMotionTrackMap.Values.All(IsValid)
        && (data.GiftTrack is null || data.GiftTrack.GiftList.All(IsValid))
        && (data.CameraTrack is not { } cameras || (cameras.CameraList.All(IsValid) && cameras.CameraMap.Values.All(IsValid)));

    public static bool IsValid(AvatarMotionTrack track) =>
        track.FaceList.All(IsValid) && track.BodyList.All(static body => IsValid(body.RotationEuler)) && track.FullMotionList.All(IsValid);

    public static bool IsValid(UserAvatar look) =>
        IsValid(look.Tall) && IsValid(look.BustSize) && look.PartsSets is { Count: <= MaxWornItems } && look.PartsSets.All(IsValid);

    private static bool IsValid(UserAvatarPartsSet? partsSet) =>
        partsSet is not null
        && new[]
        {
            partsSet.Scale,
            partsSet.PositionX,
            partsSet.PositionY,
            partsSet.PositionZ,
            partsSet.RotationX,
            partsSet.RotationY,
            partsSet.RotationZ,
        }.All(static number => IsValid(number));

    private static bool IsValid(Types.Face face)
    {
        if (SarnetUtil.ConvertToBlendShapes(face) is { } weights)
            foreach (var weight in weights)
                if (!IsValid(weight, MaxFaceValue))
                    return false;
        return IsValid(face.Position, MaxFaceValue) && IsValid(face.RotaionEuler);
    }

    private static bool IsValid(Types.FullMotion motion) =>
        motion.FullIKTrackingInfo is not null && IsValid(motion.RootRotationY) && motion.BoneList.All(static bone => Enum.IsDefined(bone.Type));

    private static bool IsValid(CameraTrack.Types.Camera camera) => IsValid(camera.Position) && IsValid(camera.RotationEuler);

#pragma warning disable CS0612 // the older lists are still read
    private static bool IsValid(GiftTrack.Types.Gift gift) =>
        float.IsFinite(gift.LifeTime)
        && gift.PositionList.Concat(gift.RotationEulerList).All(static vector => IsValid(vector))
        && gift.ChildObjectTransformList.All(static child => IsValid(child.Position) && IsValid(child.RotationEuler));
#pragma warning restore CS0612

    private static bool IsValid(ProtobufVector3? vector, float limit = MaxMagnitude) =>
        vector is not null && IsValid(vector.X, limit) && IsValid(vector.Y, limit) && IsValid(vector.Z, limit);

    /// <summary>Also false for NaN, which no comparison accepts.</summary>
    private static bool IsValid(float number, float limit = MaxMagnitude) => MathF.Abs(number) <= limit;
}
