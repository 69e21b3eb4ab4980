namespace Tesmira.Avatars;

/// <summary>The bones of a character, whether it is built by the app or comes from a file.</summary>
public interface ICharacterSkeleton
{
    /// <summary>True for the app's own skeleton.</summary>
    bool IsOriginalCharacterSkeleton { get; }

    ICharacterBone RootBone { get; }

    /// <summary>The bone of that name, or null.</summary>
    ICharacterBone? GetBone(string name);
}

/// <summary>One bone, rotated relative to its rest pose.</summary>
public interface ICharacterBone
{
    SceneObject Transform { get; }

    /// <summary>The rotation of the bone's parent within the character, in the rest pose.</summary>
    Quaternion GetDefaultAxisRotation();

    /// <summary>Sets the bone's rotation relative to its rest pose.</summary>
    void ApplyRotationOverwrite(Quaternion rotation);

    /// <summary>Adds to the bone's current rotation.</summary>
    void ApplyRotationAdd(Quaternion rotation);

    /// <summary>Returns the bone to its rest pose.</summary>
    void Restore();

    /// <summary>Makes the current pose the bone's rest pose.</summary>
    void ResetDefault();
}
