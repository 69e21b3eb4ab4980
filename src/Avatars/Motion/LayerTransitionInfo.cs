namespace Tesmira.Avatars;

/// <summary>What an avatar's animation remembers of one layer.</summary>
internal sealed class LayerTransitionInfo
{
    /// <summary>Grows with each play, so that an animation that ends can tell whether a newer one has replaced it.</summary>
    public int PlayVersion { get; set; }

    /// <summary>The animation that is blending in or out, if any.</summary>
    public AnimationParameter? TransitionAnimation { get; set; }

    /// <summary>The frame in which the blending was requested.</summary>
    public int StartFrame { get; set; }

    /// <summary>States that hold a clip.</summary>
    public HashSet<AvatarAnimationState> ClipStates { get; } = [];

    public bool IsInTransition => TransitionAnimation != null;
}
