namespace Engine;

/// <summary>
/// Random numbers that are equal on every device for an equal seed. A number takes exactly one step of the generator.
/// </summary>
public sealed class SeededRandom
{
    public SeededRandom(int seed = 0) => throw null!;

    /// <summary>The whole state; write it back to continue from there.</summary>
    public UInt128 State
    {
        get => throw null!;
        set => throw null!;
    }

    public void Seed(int seed) => throw null!;

    /// <summary>From 0 to 1, both included.</summary>
    public float Next() => throw null!;

    /// <summary>From min to max, both included.</summary>
    public float Range(float min, float max) => throw null!;

    /// <summary>From min to max, max excluded; equal bounds give the bound.</summary>
    public int Range(int min, int max) => throw null!;

    /// <summary>A point of the disc with radius 1; takes two steps.</summary>
    public Vector2 InCircle() => throw null!;
}
