namespace Tesmira.Content;

/// <summary>What makes one pair of eyes different from another. Width, height and lashes are factors on those of the plain eye.</summary>
internal sealed record EyeStyle
{
    /// <summary>In degrees: below 0 soft and drooping, above 0 sharp.</summary>
    public float Tilt { get; init; }

    public float Width { get; init; } = 1;
    public float Height { get; init; } = 1;
    public float Lashes { get; init; } = 1;

    /// <summary>Shut eyes become happy arcs.</summary>
    public bool Smiling { get; init; }

    public Pupil Pupil { get; init; }
}

internal enum Pupil
{
    Round,
    Star,
    Heart,
}
