/*
 * Holds the fixed rules by which the layers share one body, built on the tree in Parents. CanPlay
 * admits or refuses an animation before it enters the map. Several layers may play at once, so
 * FillLayerWeights decides which of them show. GetApplyTrackingMask and GetMaskBodyPartsNonAlloc
 * tell which parts tracking may still move and which regions the animations take. Nothing is kept
 * between calls: what plays comes in as a map, a layer or a lookup function.
 */
namespace Tesmira.Avatars;

/// <summary>Which animation may play over which, and what each leaves to others and to tracking.</summary>
public static class AvatarAnimationRule
{
    /// <summary>
    /// Base is the root, with FullBody and WrappedBase below it, the upper and lower body below
    /// FullBody, and the arm layers below UpperBody. Layers on separate branches, such as LowerBody
    /// and LeftArm, neither block nor hide each other.
    /// </summary>
    private static readonly Dictionary<AvatarAnimationLayer, AvatarAnimationLayer> Parents = new()
    {
        [AvatarAnimationLayer.FullBody] = AvatarAnimationLayer.Base,
        [AvatarAnimationLayer.LowerBody] = AvatarAnimationLayer.FullBody,
        [AvatarAnimationLayer.UpperBody] = AvatarAnimationLayer.FullBody,
        [AvatarAnimationLayer.LeftArm] = AvatarAnimationLayer.UpperBody,
        [AvatarAnimationLayer.RightArm] = AvatarAnimationLayer.UpperBody,
        [AvatarAnimationLayer.LeftAndRightArm] = AvatarAnimationLayer.UpperBody,
        [AvatarAnimationLayer.WrappedBase] = AvatarAnimationLayer.Base,
    };

    private static readonly AvatarAnimationLayer[] Layers = Enum.GetValues<AvatarAnimationLayer>();

    /// <summary>Which parts of the body go on following the tracked face while the layer plays.</summary>
    private static readonly (AvatarAnimationLayer Layer, ApplyTrackingMask Mask)[] TrackingMasks =
    [
        (AvatarAnimationLayer.FullBody, ApplyTrackingMask.None),
        (AvatarAnimationLayer.WrappedBase, ApplyTrackingMask.None),
        (AvatarAnimationLayer.Base, ApplyTrackingMask.None),
        (AvatarAnimationLayer.LowerBody, ApplyTrackingMask.HeadNeck),
        (AvatarAnimationLayer.UpperBody, ApplyTrackingMask.ArmExclude),
        (AvatarAnimationLayer.LeftArm, ApplyTrackingMask.ArmExclude),
        (AvatarAnimationLayer.RightArm, ApplyTrackingMask.ArmExclude),
        (AvatarAnimationLayer.LeftAndRightArm, ApplyTrackingMask.ArmExclude),
    ];

    /// <summary>True when <paramref name="left"/> is an ancestor of <paramref name="right"/>, and so plays over it.</summary>
    public static bool IsHighPriorityLayer(AvatarAnimationLayer left, AvatarAnimationLayer right)
    {
        // Each step replaces right by its parent, so LeftArm goes through UpperBody and FullBody
        // to Base, which has no parent and ends the loop. Equal arguments give false, as a layer
        // is not its own ancestor.
        while (Parents.TryGetValue(right, out right))
            if (right == left)
                return true;
        return false;
    }

    public static bool CanPlay(AnimationMap map, AvatarAnimationState state, AvatarAnimationLayer layer)
    {
        if (state == AvatarAnimationState.IdleOrStandby || PlaysHigherState(map, state, layer))
            return false;
        // Base has nothing above it, and what plays below does not hold it back.
        if (layer == AvatarAnimationLayer.Base)
            return true;
        // Anything playing above blocks, whatever its state, while a layer below blocks only with
        // a higher state. A Gesture on UpperBody is refused while LeftArm plays GiftOrBase, but a
        // GiftOrBase on UpperBody may start over a Gesture on LeftArm.
        foreach (var other in Layers)
            if (IsHighPriorityLayer(other, layer) ? map.IsPlaying(other) : IsHighPriorityLayer(layer, other) && PlaysHigherState(map, state, other))
                return false;
        return true;
    }

    /// <summary>A layer shows when it plays and none above it does.</summary>
    /// <remarks>The first layer of the controller always shows, so a playing <c>Base</c> gets no weight.</remarks>
    public static void FillLayerWeights(AnimationMap map, IDictionary<AvatarAnimationLayer, float> weights)
    {
        weights.Clear();
        // With UpperBody and LeftArm both playing, UpperBody gets 1 and LeftArm 0, though it stays
        // in the map.
        foreach (var layer in Layers)
            if (layer != AvatarAnimationLayer.Base || !map.IsPlaying(layer))
                weights[layer] = map.IsPlaying(layer) && !Layers.Any(other => map.IsPlaying(other) && IsHighPriorityLayer(other, layer)) ? 1 : 0;
    }

    /// <summary>Adds the regions of the body that the layer covers.</summary>
    public static void GetMaskBodyPartsNonAlloc(AvatarAnimationLayer layer, ISet<BodyRegion> result)
    {
        // Regions are only added, so calls for several layers build a union, and the caller clears
        // the set beforehand.
        switch (layer)
        {
            case AvatarAnimationLayer.LeftArm:
                result.Add(BodyRegion.LeftArm);
                result.Add(BodyRegion.LeftFingers);
                break;
            case AvatarAnimationLayer.RightArm:
                result.Add(BodyRegion.RightArm);
                result.Add(BodyRegion.RightFingers);
                break;
            case AvatarAnimationLayer.LeftAndRightArm:
                GetMaskBodyPartsNonAlloc(AvatarAnimationLayer.LeftArm, result);
                GetMaskBodyPartsNonAlloc(AvatarAnimationLayer.RightArm, result);
                break;
            case AvatarAnimationLayer.LowerBody:
                result.Add(BodyRegion.LeftLeg);
                result.Add(BodyRegion.RightLeg);
                break;
            case AvatarAnimationLayer.UpperBody:
                result.Add(BodyRegion.Body);
                GetMaskBodyPartsNonAlloc(AvatarAnimationLayer.LeftAndRightArm, result);
                break;
            // Base, FullBody and WrappedBase come here and cover the whole body, as would a new
            // layer without its own case.
            default:
                GetMaskBodyPartsNonAlloc(AvatarAnimationLayer.UpperBody, result);
                GetMaskBodyPartsNonAlloc(AvatarAnimationLayer.LowerBody, result);
                break;
        }
    }

    /// <summary>Which parts of the body may follow the tracked face, given all that plays.</summary>
    public static ApplyTrackingMask GetApplyTrackingMask(Func<AvatarAnimationLayer, AnimationParameter?> getAnimation)
    {
        // Each active layer can only take parts away, so the order of the table does not matter.
        // With LowerBody and LeftArm playing, only what HeadNeck and ArmExclude share is left.
        var mask = ApplyTrackingMask.FullBody;
        foreach (var (layer, usual) in TrackingMasks)
            if (getAnimation(layer) is { } animation)
                mask &= MaskOf(animation, usual);
        return mask;
    }

    private static ApplyTrackingMask MaskOf(AnimationParameter animation, ApplyTrackingMask usual)
    {
        // An override replaces the layer's usual mask instead of narrowing it, and the upper body
        // flag wins over ApplyTrackingMode.
        if (!animation.OverrideApplyTrackingMode)
            return usual;
        return animation.UseUpperBodyApplyTrackngMode ? ApplyTrackingMask.UpperBody : animation.ApplyTrackingMode.GetTrackingMask();
    }

    /// <summary>
    /// The comparison is strict, so a Gesture may replace a Gesture. An empty layer gives false.
    /// </summary>
    private static bool PlaysHigherState(AnimationMap map, AvatarAnimationState state, AvatarAnimationLayer layer) =>
        map.TryGetAnimation(layer, out var playing) && playing.State > state;
}
