namespace Tesmira.Avatars;

/// <summary>A choreography: steps that are played one after another.</summary>
public sealed class AvatarSequenceAnimationParameter : DataAsset
{
    [Authored]
    public List<AvatarSequenceAnimationParameterEntry> Entries { get; set; } = [];
}

/// <summary>One step: some animations, or another choreography in their place.</summary>
public sealed class AvatarSequenceAnimationParameterEntry
{
    [Authored]
    public AvatarAnimationParameterBundle Animations { get; set; } = new();

    [Authored]
    public AvatarSequenceAnimationParameter? SequenceAnimation { get; set; }
}

/// <summary>Animations that belong together.</summary>
public sealed class AvatarAnimationParameterBundle
{
    /// <summary>One after another instead of all at once.</summary>
    [Authored]
    public bool IsSeries { get; set; }

    /// <summary>The next step waits for the end of this one.</summary>
    [Authored]
    public bool WaitFinish { get; set; }

    /// <summary>How often a repeating animation plays before the next begins; with 0 it continues during the next.</summary>
    [Authored]
    public float LoopTimes { get; set; }

    [Authored]
    public List<AnimationParameter> Animations { get; set; } = [];
}
