namespace Tesmira.Avatars;

/// <summary>What an avatar's animation remembers of one layer.</summary>
internal sealed class LayerTransitionInfo
{
    /// <summary>Grows with each play, so that the end of an older one can tell that it has been replaced.</summary>
    public int PlayVersion { get; set; }

    /// <summary>What blends in or out; null when nothing does.</summary>
    public AnimationParameter? TransitionAnimation { get; set; }

    /// <summary>The frame in which the blending was asked for.</summary>
    public int StartFrame { get; set; }

    /// <summary>States that hold a clip.</summary>
    public HashSet<AvatarAnimationState> ClipStates { get; } = [];

    public bool IsInTransition => TransitionAnimation != null;
}
