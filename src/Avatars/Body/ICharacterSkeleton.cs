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

/// <summary>One bone, turned relative to the pose in which it rests.</summary>
public interface ICharacterBone
{
    SceneObject Transform { get; }

    /// <summary>How the bone's parent is turned within the character at rest.</summary>
    Quaternion GetDefaultAxisRotation();

    /// <summary>Turns the bone away from its rest.</summary>
    void ApplyRotationOverwrite(Quaternion rotation);

    /// <summary>Turns the bone further from where it is.</summary>
    void ApplyRotationAdd(Quaternion rotation);

    /// <summary>Puts the bone back to its rest.</summary>
    void Restore();

    /// <summary>Makes the current pose its rest pose.</summary>
    void ResetDefault();
}
