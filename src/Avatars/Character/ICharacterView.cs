namespace Tesmira.Avatars;

/// <summary>A character on screen, whether it was put together from parts or comes from a file.</summary>
public interface ICharacterView
{
    SceneObject Transform { get; }
    Animator Animator { get; }
    Original Original { get; }

    /// <summary>Writes the animator's pose to the bones now.</summary>
    void UpdateAnimator();

    /// <summary>Copies what was written to the animator's bones after the animation to the visible ones, for characters that have both.</summary>
    void FollowAnimatorBones() { }

    ICharacterSkeleton GetSkeleton();

    IFaceExpressionChanger GetFaceExpressionChanger();

    /// <summary>Makes hair and clothes hang still, after the character was put somewhere else.</summary>
    void WarmUpDynamics();
}

/// <summary>Owns a character and what it has in memory, until it is disposed.</summary>
public interface ICharacterViewLoadContext : IDisposable
{
    /// <summary>Null once it was released.</summary>
    ICharacterView? CharacterView { get; }
}
