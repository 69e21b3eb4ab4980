namespace Engine;

/// <summary>The authored settings of a particle system.</summary>
public sealed class ParticleEffect : DataAsset
{
    /// <summary>Seconds during which new particles are emitted; a looping effect then starts again.</summary>
    [Authored]
    public float Duration { get; set; } = 5;

    /// <summary>Seconds from the call of Play until the effect starts.</summary>
    [Authored]
    public float Delay { get; set; }

    [Authored]
    public bool Loop { get; set; } = true;

    /// <summary>How many times a looping effect plays; 0 is without end.</summary>
    [Authored]
    public int Rounds { get; set; }

    /// <summary>Destroys the object when the last particle of an effect that does not loop is gone.</summary>
    [Authored]
    public bool DestroyAtEnd { get; set; }

    /// <summary>New particles per second.</summary>
    [Authored]
    public float Rate { get; set; } = 10;

    /// <summary>New particles per metre that the object moves.</summary>
    [Authored]
    public float RateOverDistance { get; set; }

    /// <summary>No new particles are emitted while this many exist.</summary>
    [Authored]
    public int MaxParticles { get; set; } = 10_000;

    /// <summary>The number of particles that are emitted at once at the start.</summary>
    [Authored]
    public int Burst { get; set; }

    /// <summary>Shortest and longest life in seconds. Speed, size and spin have their bounds in the same way.</summary>
    [Authored]
    public Vector2 Life { get; set; } = Vector2.One;

    /// <summary>Metres per second.</summary>
    [Authored]
    public Vector2 Speed { get; set; } = Vector2.One;

    /// <summary>Metres.</summary>
    [Authored]
    public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>Degrees per second.</summary>
    [Authored]
    public Vector2 Spin { get; set; }

    /// <summary>Downward acceleration, in metres per second squared. With a negative value, particles rise.</summary>
    [Authored]
    public float Gravity { get; set; }

    /// <summary>Air resistance: at 1 a particle keeps a good third of its speed after a second. The terminal speed is gravity / drag.</summary>
    [Authored]
    public float Drag { get; set; }

    /// <summary>Half the opening angle of the cone, around the object's up axis, in which particles are emitted; 180 is a sphere.</summary>
    [Authored]
    public float Angle { get; set; } = 25;

    /// <summary>Particles start within this distance from the object.</summary>
    [Authored]
    public float Radius { get; set; }

    /// <summary>The size of a box around the object. Particles start anywhere in it.</summary>
    [Authored]
    public Vector3 Box { get; set; }

    /// <summary>Each particle gets one of these colours, multiplied by <see cref="ColorOverLife"/>.</summary>
    [Authored]
    public Color[] Colors { get; set; } = [];

    [Authored]
    public Gradient ColorOverLife { get; set; } = new();

    /// <summary>A factor for the size.</summary>
    [Authored]
    public Curve SizeOverLife { get; set; } = new(new CurveKey(0, 1));

    /// <summary>Factors for the size along a particle's own axes.</summary>
    [Authored]
    public Vector3 Proportions { get; set; } = Vector3.One;

    [Authored]
    public ParticleFacing Facing { get; set; }

    /// <summary>A stretched particle is longer by the distance that it flies in this many seconds.</summary>
    [Authored]
    public float Stretch { get; set; } = 0.1f;

    /// <summary>What a quad shows when the system has no material.</summary>
    [Authored]
    public ParticleSprite Sprite { get; set; }

    /// <summary>The <see cref="Sprite"/> adds light and hides nothing.</summary>
    [Authored]
    public bool Additive { get; set; }

    /// <summary>Replaces the quads. It tumbles, in the colours of the system's materials, and each is a draw of its own.</summary>
    [Authored]
    public Mesh? Mesh { get; set; }

    /// <summary>The frames of a flip-book texture, as columns and rows.</summary>
    [Authored]
    public Vector2 Frames { get; set; } = Vector2.One;

    /// <summary>Particles stay in the world while the object moves on.</summary>
    [Authored]
    public bool WorldSpace { get; set; }
}

public enum ParticleFacing
{
    Camera,

    /// <summary>Faces the camera and is stretched along its direction of flight: sparks, drops.</summary>
    Stretched,

    /// <summary>Lies horizontally: rings on water.</summary>
    Flat,

    /// <summary>Spins around an axis of its own: confetti.</summary>
    Tumbling,
}

public enum ParticleSprite
{
    /// <summary>Round, and soft towards its edge.</summary>
    Dot,
    Disc,
    Square,
    Star,
    Ring,

    /// <summary>Round below and pointed above, with a soft edge.</summary>
    Flame,
}
