/*
 * Turns one bone relative to a rest rotation that ResetDefault records and that Restore and
 * ApplyRotationOverwrite read; until ResetDefault has run, that rest is the identity.
 */
namespace Tesmira.Avatars;

/// <summary>A bone of the app's own characters.</summary>
public sealed class CharacterBone(SceneObject characterTransform, SceneObject boneTransform, bool isRoot) : ICharacterBone
{
    private Quaternion _defaultAxisRotation = Quaternion.Identity;
    private Quaternion _defaultRotation = Quaternion.Identity;

    public SceneObject Transform => boneTransform;

    public Quaternion GetDefaultAxisRotation() => _defaultAxisRotation;

    public void ApplyRotationOverwrite(Quaternion rotation) => Transform.LocalRotation = rotation * _defaultRotation;

    public void ApplyRotationAdd(Quaternion rotation) => Transform.LocalRotation = rotation * Transform.LocalRotation;

    public void Restore()
    {
        if (isRoot)
            Transform.LocalPosition = Vector3.Zero;
        Transform.LocalRotation = _defaultRotation;
    }

    public void ResetDefault()
    {
        // The root keeps the identity as its rest, so Restore turns it to zero and also moves it
        // to its local origin.
        if (isRoot)
            return;
        var parentRotation = Transform.Parent is { } parent ? parent.Rotation : Quaternion.Identity;
        // The inverse cancels the character's own rotation, so the result does not depend on where
        // the character faces.
        _defaultAxisRotation = Quaternion.Inverse(characterTransform.Rotation) * parentRotation;
        _defaultRotation = Transform.LocalRotation;
    }
}
