namespace Engine;

/// <summary>
/// One particle. Its position follows from its age alone, so the frame rate doesn't change its path.
/// </summary>
internal record struct Particle(Vector3 Start, Vector3 Velocity, float Life, float Size, float Angle, float Spin, Vector3 Axis, Color Color)
{
    /// <summary>With less drag, the formula for it would lose precision.</summary>
    private const float MinDrag = 0.01f;

    public float Age { get; set; }

    public readonly float Turn => Angle + Spin * Age;

    /// <summary>Draws the same number of random values for every particle of an effect.</summary>
    public static Particle Emit(ParticleEffect effect, Vector3 shapeScale, SeededRandom random)
    {
        var life = random.Range(effect.Life.X, effect.Life.Y);
        var speed = random.Range(effect.Speed.X, effect.Speed.Y);
        var size = random.Range(effect.Size.X, effect.Size.Y);
        var spin = float.DegreesToRadians(random.Range(effect.Spin.X, effect.Spin.Y));
        var turn = random.Range(0, MathF.Tau);
        var direction = RandomDirectionIn(effect.Angle, random);
        var disc = random.InCircle();
        var inBox = (new Vector3(random.Next(), random.Next(), random.Next()) - new Vector3(0.5f)) * effect.Box;
        var color = effect.Colors.Length > 0 ? effect.Colors[random.Range(0, effect.Colors.Length)] : Color.White;
        // From a sphere particles leave outwards, from a cone anywhere on its bottom.
        var start = effect.Angle >= 180 ? direction * disc.Length() : new Vector3(disc.X, 0, disc.Y);
        // Particles that do not spin stand upright.
        var angle = effect.Spin == Vector2.Zero ? 0 : turn;
        return new Particle(
            (start * effect.Radius + inBox) * shapeScale,
            direction * speed,
            life,
            size,
            angle,
            spin,
            RandomDirectionIn(180, random),
            color
        );
    }

    public readonly Vector3 PositionWith(Vector3 gravity, float drag) =>
        drag < MinDrag
            ? Start + (Velocity + gravity * Age / 2) * Age
            : Start + (gravity * Age + (Velocity - gravity / drag) * (1 - MathF.Exp(-drag * Age))) / drag;

    public readonly Vector3 VelocityWith(Vector3 gravity, float drag) =>
        drag < MinDrag ? Velocity + gravity * Age : gravity / drag + (Velocity - gravity / drag) * MathF.Exp(-drag * Age);

    private static Vector3 RandomDirectionIn(float degrees, SeededRandom random)
    {
        var up = random.Range(MathF.Cos(float.DegreesToRadians(Math.Min(degrees, 180))), 1);
        var outwards = MathF.Sqrt(Math.Max(0, 1 - up * up));
        var (sine, cosine) = MathF.SinCos(random.Range(0, MathF.Tau));
        return new Vector3(cosine * outwards, up, sine * outwards);
    }
}
