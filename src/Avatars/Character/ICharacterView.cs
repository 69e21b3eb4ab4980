namespace Tesmira.Avatars;

/// <summary>A character on screen, whether it was put together from parts or comes from a file.</summary>
public interface ICharacterView
{
    SceneObject Transform { get; }
    Animator Animator { get; }
    Original Original { get; }

    /// <summary>What is seen on the head in place of the own hat, or null.</summary>
    SceneObject? Headwear => null;

    /// <summary>Writes the animator's pose to the bones now.</summary>
    void UpdateAnimator();

    /// <summary>Copies the animator's bones, with all changes since the animation, to the visible bones, for characters that have both.</summary>
    void FollowAnimatorBones() { }

    ICharacterSkeleton GetSkeleton();

    IFaceExpressionChanger GetFaceExpressionChanger();

    /// <summary>Brings hair and clothes to rest, after the character's position or pose has jumped.</summary>
    void WarmUpDynamics();
}

/// <summary>Owns a character and its loaded assets, until it is disposed.</summary>
public interface ICharacterViewLoadContext : IDisposable
{
    /// <summary>Null once it was released.</summary>
    ICharacterView? CharacterView { get; }
}
