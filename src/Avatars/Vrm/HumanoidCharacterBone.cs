namespace Tesmira.Avatars;

/// <summary>
/// A bone of a foreign skeleton. It is turned as if it were the bone of the same name in our own skeleton, whatever way its
/// axes point.
/// </summary>
internal sealed class HumanoidCharacterBone(SceneObject characterTransform, SceneObject boneTransform, ICharacterBone referenceBone) : ICharacterBone
{
    private Quaternion _defaultAxisRotation = Quaternion.Identity;
    private Quaternion _defaultRotation = boneTransform.LocalRotation;
    private Quaternion _referenceToLocal = Quaternion.Identity;

    public SceneObject Transform => boneTransform;

    public Quaternion GetDefaultAxisRotation() => _defaultAxisRotation;

    public void ApplyRotationOverwrite(Quaternion rotation) => Transform.LocalRotation = Convert(rotation) * _defaultRotation;

    public void ApplyRotationAdd(Quaternion rotation) => Transform.LocalRotation = Convert(rotation) * Transform.LocalRotation;

    public void Restore() => Transform.LocalRotation = _defaultRotation;

    public void ResetDefault()
    {
        var above = Transform.Parent is { } parent ? parent.Rotation : Quaternion.Identity;
        _defaultAxisRotation = Quaternion.Inverse(characterTransform.Rotation) * above;
        _defaultRotation = Transform.LocalRotation;
        referenceBone.ResetDefault();
        _referenceToLocal = Quaternion.Inverse(_defaultAxisRotation) * referenceBone.GetDefaultAxisRotation();
    }

    private Quaternion Convert(Quaternion rotation) => _referenceToLocal * rotation * Quaternion.Inverse(_referenceToLocal);
}
