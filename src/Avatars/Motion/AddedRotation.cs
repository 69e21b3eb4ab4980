namespace Tesmira.Avatars;

/// <summary>
/// Adds a rotation to a bone's animation in every frame. If the animation has not written the bone since the last frame, the previous
/// rotation is undone first, so that the rotations do not add up.
/// </summary>
internal sealed class AddedRotation(AvatarPoseBone bone)
{
    private const float Same = 0.999999f;
    private Quaternion _prevLocalRotation;
    private Quaternion _prevAddedRotation = Quaternion.Identity;

    public void Apply(Vector3 angles)
    {
        var value = Rotations.FromAngles(angles);
        var isUntouched = Quaternion.Dot(bone.Transform.LocalRotation, _prevLocalRotation) > Same;
        bone.Bone.ApplyRotationAdd(isUntouched ? value * Quaternion.Inverse(_prevAddedRotation) : value);
        _prevAddedRotation = value;
        _prevLocalRotation = bone.Transform.LocalRotation;
    }
}
