namespace Tesmira.Avatars;

/// <summary>Options for one play of an animation.</summary>
public readonly record struct AvatarAnimationAdditionalParameter()
{
    public static readonly AvatarAnimationAdditionalParameter Default = new() { EnableTimeout = true };

    /// <summary>Blends in and out instead of switching abruptly.</summary>
    public static readonly AvatarAnimationAdditionalParameter Transition = Default with { EnableStartTransition = true, EnableEndTransition = true };

    /// <summary>Does not wait much longer than the animation lasts.</summary>
    public bool EnableTimeout { get; init; }

    public bool EnableStartTransition { get; init; }

    /// <summary>Blends out at the end, and also out of what the layer played before.</summary>
    public bool EnableEndTransition { get; init; }

    /// <summary>Overrides whether the animation repeats.</summary>
    public bool? OverrideIsLoop { get; init; }

    /// <summary>Decides when a repeating animation ends: true for a success, false for an interruption.</summary>
    public Func<AvatarAnimator, AnimationParameter, CancellationToken, Task<bool>>? WaitLoopFunc { get; init; }
}

public enum PlayResult
{
    NotStarted,
    Succeeded,
    Interrupted,
}
