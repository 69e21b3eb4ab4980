namespace Tesmira.Avatars;

/// <summary>Tells which bones the playing animations move, so that other code leaves them alone.</summary>
public sealed class AvatarAnimationHumanoidMaskMapper(AnimationMap animationMap)
{
    private readonly HashSet<BodyRegion> _masks = [];
    private readonly List<AvatarAnimationLayer> _layers = [];

    /// <summary>Notes which animations are playing; call it once a frame, before <see cref="IsMasked(HumanBone)"/>.</summary>
    public void UpdateMaskMap()
    {
        _masks.Clear();
        _layers.Clear();
        animationMap.GetAnimationLayersNonAlloc(_layers);
        foreach (var layer in _layers)
            AvatarAnimationRule.GetMaskBodyPartsNonAlloc(layer, _masks);
    }

    /// <summary>Whether a playing animation moves the region.</summary>
    public bool IsMasked(BodyRegion region) => _masks.Contains(region);

    /// <summary>Whether a playing animation moves the bone. Eyes and jaw are never masked.</summary>
    public bool IsMasked(HumanBone bone) => bone.Region() is { } region && IsMasked(region);
}
