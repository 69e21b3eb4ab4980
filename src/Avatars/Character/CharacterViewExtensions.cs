namespace Tesmira.Avatars;

public static class CharacterViewExtensions
{
    /// <summary>The bone of that name, or null.</summary>
    public static SceneObject? GetTransform(this ICharacterView? characterView, string boneName) =>
        characterView?.GetSkeleton().GetTransform(boneName);

    /// <summary>The point between the feet, in the scene. Null without them.</summary>
    public static Vector3? GetFeet(this ICharacterView? characterView) =>
        characterView.GetTransform(Bone.LeftFoot) is { } left && characterView.GetTransform(Bone.RightFoot) is { } right
            ? (left.Position + right.Position) / 2
            : null;

    /// <summary>How high hair, hats and ears reach in the scene, but not the sparkles around them. Null without a head.</summary>
    public static float? GetTopOfHeadwear(this ICharacterView? characterView, bool withGifts = true) =>
        characterView
            .GetTransform(Bone.Head)
            ?.GetAllBelow<Renderer>()
            .Where(static renderer => renderer is not ParticleSystem)
            .Where(renderer => withGifts || renderer.Owner.Layer is not (Core.LayerValue.GiftLayer or Core.LayerValue.GiftOnlyLayer))
            .Max(static renderer => (float?)renderer.Bounds.Max.Y);
}

public static class CharacterSkeletonExtensions
{
    /// <summary>The bone of that name, or null.</summary>
    public static SceneObject? GetTransform(this ICharacterSkeleton skeleton, string boneName) => skeleton.GetBone(boneName)?.Transform;
}
