namespace Tesmira.Avatars;

/// <summary>Tells which bones the playing animations move, so that others leave them alone.</summary>
public sealed class AvatarAnimationHumanoidMaskMapper(AnimationMap animationMap)
{
    private readonly HashSet<BodyRegion> _masks = [];
    private readonly List<AvatarAnimationLayer> _layers = [];

    /// <summary>Takes note of what plays now; call it once a frame, before asking.</summary>
    public void UpdateMaskMap()
    {
        _masks.Clear();
        _layers.Clear();
        animationMap.GetAnimationLayersNonAlloc(_layers);
        foreach (var layer in _layers)
            AvatarAnimationRule.GetMaskBodyPartsNonAlloc(layer, _masks);
    }

    /// <summary>Whether something that plays covers the region.</summary>
    public bool IsMasked(BodyRegion region) => _masks.Contains(region);

    /// <summary>Whether something that plays moves the bone. Nothing covers eyes and jaw.</summary>
    public bool IsMasked(HumanBone bone) => bone.Region() is { } region && IsMasked(region);
}
