namespace Engine;

/// <summary>
/// Random numbers that are equal on every device for an equal seed. A number takes exactly one step of the generator.
/// </summary>
/// <remarks>The generator is xoshiro128++, its seed is spread out by splitmix32.</remarks>
public sealed class SeededRandom
{
    private uint _a;
    private uint _b;
    private uint _c;
    private uint _d;

    public SeededRandom(int seed = 0) => Seed(seed);

    /// <summary>The whole state; write it back to continue from there.</summary>
    public UInt128 State
    {
        get => new((ulong)_a << 32 | _b, (ulong)_c << 32 | _d);
        set
        {
            _a = (uint)(value >> 96);
            _b = (uint)(value >> 64);
            _c = (uint)(value >> 32);
            _d = (uint)value;
        }
    }

    public void Seed(int seed)
    {
        var spread = (uint)seed;
        _a = SplitMix(ref spread);
        _b = SplitMix(ref spread);
        _c = SplitMix(ref spread);
        _d = SplitMix(ref spread);
    }

    /// <summary>From 0 to 1, both included. Takes 24 bits, as many as a float holds exactly.</summary>
    public float Next() => (Step() >> 8) / 16777215f;

    /// <summary>From min to max, both included.</summary>
    public float Range(float min, float max)
    {
        var part = Next();
        // Unlike min + (max - min) * part, this returns both bounds exactly.
        return min * (1 - part) + max * part;
    }

    /// <summary>From min to max, max excluded; equal bounds give the bound.</summary>
    public int Range(int min, int max)
    {
        var step = Step();
        return max <= min ? min : (int)(min + (long)((ulong)step * (ulong)((long)max - min) >> 32));
    }

    /// <summary>A point of the disc with radius 1; takes two steps.</summary>
    public Vector2 InCircle()
    {
        var radius = MathF.Sqrt(Next());
        var (sine, cosine) = MathF.SinCos(Next() * MathF.Tau);
        return new Vector2(cosine, sine) * radius;
    }

    private uint Step()
    {
        var result = BitOperations.RotateLeft(_a + _d, 7) + _a;
        var mixed = _b << 9;
        _c ^= _a;
        _d ^= _b;
        _b ^= _c;
        _a ^= _d;
        _c ^= mixed;
        _d = BitOperations.RotateLeft(_d, 11);
        return result;
    }

    private static uint SplitMix(ref uint state)
    {
        var mixed = state += 0x9E3779B9;
        mixed = (mixed ^ mixed >> 16) * 0x85EBCA6B;
        mixed = (mixed ^ mixed >> 13) * 0xC2B2AE35;
        return mixed ^ mixed >> 16;
    }
}
