namespace Tesmira.Content;

/// <summary>
/// One lock of hair: a wide leaf that ends in a curved point. Angles in degrees, 0 in front, growing to the character's
/// left; lengths in metres.
/// </summary>
/// <param name="Root">Where it leaves the whorl.</param>
/// <param name="Tip">Where it ends.</param>
/// <param name="TipHeight">Above the chin.</param>
/// <param name="Width">At its widest.</param>
/// <param name="Layer">Higher layers lie over lower ones.</param>
internal sealed record Lock(float Root, float Tip, float TipHeight, float Width, float Layer = 0)
{
    public float Thickness { get; init; } = .010f;

    /// <summary>How far it stands off the head.</summary>
    public float Volume { get; init; } = .012f;

    /// <summary>Bulges in the middle of its length.</summary>
    public float Swell { get; init; }

    /// <summary>Hanging hair leans out; below 0 it turns in.</summary>
    public float Flare { get; init; }

    /// <summary>Lifts the tip.</summary>
    public float Lift { get; init; }

    /// <summary>Length of the pointed end.</summary>
    public float Taper { get; init; } = .075f;

    /// <summary>Degrees by which the point curves aside. Neighbours should alternate.</summary>
    public float Hook { get; init; }

    /// <summary>How far the lock waves to either side, in degrees, and how many waves it has.</summary>
    public float Wave { get; init; }
    public float Waves { get; init; } = 2.5f;

    /// <summary>Locks below others are darker.</summary>
    public float Shade { get; init; }

    /// <summary>Above 1 the lock stays near its root's angle for longer.</summary>
    public float Ease { get; init; } = 1.3f;

    /// <summary>The group that swings together, or none.</summary>
    public string Chain { get; init; } = "";

    /// <summary>Hangs into the face: clothes push it forwards, and it throws a shadow on the face.</summary>
    public bool InFront { get; init; }
}
