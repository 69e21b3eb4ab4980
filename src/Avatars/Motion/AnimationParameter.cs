namespace Tesmira.Avatars;

/// <summary>An animation with its settings for playing it on an avatar.</summary>
public sealed class AnimationParameter : DataAsset
{
    /// <summary>For every body.</summary>
    [Authored]
    public AnimationClip? CommonAnimation { get; set; }

    /// <summary>Used instead for the M001 body.</summary>
    [Authored]
    public AnimationClip? M001Animation { get; set; }

    [Authored]
    public AvatarAnimationLayer TargetLayer { get; set; } = AvatarAnimationLayer.UpperBody;

    /// <summary>Whether <see cref="ApplyTrackingMode"/> and not the layer decides which tracking continues while it plays.</summary>
    [Authored]
    public bool OverrideApplyTrackingMode { get; set; }

    [Authored]
    public ApplyTrackingMode ApplyTrackingMode { get; set; }

    /// <summary>With <see cref="OverrideApplyTrackingMode"/>: head, arms and spine go on following the face, whatever the mode says.</summary>
    [Authored]
    public bool UseUpperBodyApplyTrackngMode { get; set; }

    [Authored]
    public bool IsLoop { get; set; }

    /// <summary>Plays from its end to its beginning.</summary>
    [Authored]
    public bool IsReverse { get; set; }

    /// <summary>Lets the clip move the avatar itself.</summary>
    [Authored]
    public bool IsRootApplyMotion { get; set; }

    /// <summary>Moves the avatar along a line while the clip plays.</summary>
    [Authored]
    public bool IsRootTween { get; set; }

    [Authored]
    public TweenController RootTweenController { get; set; } = new();

    public int GiftId { get; set; } = -1;

    /// <summary>The id with which it was requested as a base animation.</summary>
    [Authored]
    public int Id { get; set; } = -1;

    /// <summary>The clip for a body, or null.</summary>
    public AnimationClip? GetClip(Original original)
    {
        if (original == Original.Undefined)
            return null;
        return original == Original.M001 && M001Animation != null ? M001Animation : CommonAnimation;
    }

    public static string ToDebugString(AnimationParameter? parameter)
    {
        if (parameter == null)
            return "(null)";
        return $"MotionParameter:{parameter.Name}\n common={ClipNameOrNull(parameter.CommonAnimation)}"
            + $"\n M001={ClipNameOrNull(parameter.M001Animation)}\n layer={parameter.TargetLayer}";
    }

    private static string ClipNameOrNull(AnimationClip? clip) => clip == null ? "null" : clip.Name;
}

public readonly record struct AnimationParameterWithState(AvatarAnimationState State, AnimationParameter Animation);
