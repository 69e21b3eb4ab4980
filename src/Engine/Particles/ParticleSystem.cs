namespace Engine;

/// <summary>Emits short-lived sprites. The same seed gives the same particles on every device.</summary>
public sealed class ParticleSystem : Renderer
{
    /// <summary>How the particles come, move and fade.</summary>
    [Authored]
    public ParticleEffect Effect
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Starts by itself whenever the object is activated.</summary>
    [Authored]
    public bool PlayOnEnable { get; set; } = true;

    /// <summary>Its own generator's seed; writable while it does not play.</summary>
    public int Seed
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Particles per second, over <see cref="ParticleEffect.Rate"/>.</summary>
    public float Rate
    {
        get => throw null!;
        set => throw null!;
    }

    public bool IsPlaying => throw null!;

    /// <summary>Number of living particles.</summary>
    public int Count => throw null!;

    public void Play() => throw null!;

    public void Pause() => throw null!;

    /// <summary>Ends emission; with clear, the living particles go too.</summary>
    public void Stop(bool clear = false) => throw null!;

    /// <summary>Moves the system by hand, also while paused.</summary>
    public void Step(float seconds) => throw null!;

    internal override void Collect(DrawList list, Camera camera) => throw null!;

    private protected override Bounds Measure() => throw null!;
}

/// <summary>The authored side of a particle system.</summary>
public sealed class ParticleEffect : DataAsset
{
    [Authored]
    public float Duration { get; set; } = 5;

    [Authored]
    public bool Loop { get; set; } = true;

    [Authored]
    public bool DestroyAtEnd { get; set; }

    [Authored]
    public float Rate { get; set; } = 10;

    [Authored]
    public int Burst { get; set; }

    [Authored]
    public Vector2 Life { get; set; } = Vector2.One;

    [Authored]
    public Vector2 Speed { get; set; } = Vector2.One;

    [Authored]
    public Vector2 Size { get; set; } = Vector2.One;

    [Authored]
    public Vector2 Spin { get; set; }

    [Authored]
    public float Gravity { get; set; }

    /// <summary>Opening angle of the cone in which particles leave; 180 is a sphere.</summary>
    [Authored]
    public float Angle { get; set; } = 25;

    [Authored]
    public float Radius { get; set; }

    [Authored]
    public Gradient ColorOverLife { get; set; } = new();

    [Authored]
    public Curve SizeOverLife { get; set; } = new();

    /// <summary>Pictures of a flip-book texture, columns and rows.</summary>
    [Authored]
    public Vector2 Frames { get; set; } = Vector2.One;

    /// <summary>Particles stay in the world while the object moves on.</summary>
    [Authored]
    public bool WorldSpace { get; set; }
}
