namespace Tesmira.Avatars;

public static class CharacterViewExtensions
{
    /// <summary>The bone of that name, or null.</summary>
    public static SceneObject? GetTransform(this ICharacterView? characterView, string boneName) =>
        characterView?.GetSkeleton().GetTransform(boneName);
}

public static class CharacterSkeletonExtensions
{
    /// <summary>The bone of that name, or null.</summary>
    public static SceneObject? GetTransform(this ICharacterSkeleton skeleton, string boneName) => skeleton.GetBone(boneName)?.Transform;
}
