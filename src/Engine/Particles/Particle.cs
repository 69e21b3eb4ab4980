namespace Engine;

/// <summary>
/// One particle. Its place follows from its age alone, so it does not matter in how many steps it came there.
/// </summary>
internal record struct Particle(Vector3 Start, Vector3 Velocity, float Life, float Size, float Angle, float Spin)
{
    public float Age { get; set; }

    /// <summary>Draws the same number of random values for every particle.</summary>
    public static Particle Emit(ParticleEffect effect, SeededRandom random)
    {
        var life = random.Range(effect.Life.X, effect.Life.Y);
        var speed = random.Range(effect.Speed.X, effect.Speed.Y);
        var size = random.Range(effect.Size.X, effect.Size.Y);
        var spin = float.DegreesToRadians(random.Range(effect.Spin.X, effect.Spin.Y));
        var turn = random.Range(0, MathF.Tau);
        var direction = DirectionIn(effect.Angle, random);
        var disc = random.InCircle();
        // From a sphere particles leave outwards, from a cone anywhere on its bottom.
        var start = effect.Angle >= 180 ? direction * disc.Length() : new Vector3(disc.X, 0, disc.Y);
        // What does not turn stands upright.
        return new Particle(start * effect.Radius, direction * speed, life, size, effect.Spin == Vector2.Zero ? 0 : turn, spin);
    }

    public readonly Vector3 PlaceWith(Vector3 gravity) => Start + (Velocity + gravity * Age / 2) * Age;

    private static Vector3 DirectionIn(float degrees, SeededRandom random)
    {
        var up = random.Range(MathF.Cos(float.DegreesToRadians(Math.Min(degrees, 180))), 1);
        var outwards = MathF.Sqrt(Math.Max(0, 1 - up * up));
        var (sine, cosine) = MathF.SinCos(random.Range(0, MathF.Tau));
        return new Vector3(cosine * outwards, up, sine * outwards);
    }
}
