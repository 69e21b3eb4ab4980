namespace Engine;

/// <summary>The authored side of a particle system.</summary>
public sealed class ParticleEffect : DataAsset
{
    /// <summary>Seconds in which new particles come; a looping effect then begins again.</summary>
    [Authored]
    public float Duration { get; set; } = 5;

    [Authored]
    public bool Loop { get; set; } = true;

    /// <summary>Destroys the object when the last particle of an effect that does not loop is gone.</summary>
    [Authored]
    public bool DestroyAtEnd { get; set; }

    /// <summary>New particles per second.</summary>
    [Authored]
    public float Rate { get; set; } = 10;

    /// <summary>Particles that come at once at the beginning.</summary>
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

    /// <summary>Metres per second by which particles fall faster each second; negative ones rise.</summary>
    [Authored]
    public float Gravity { get; set; }

    /// <summary>Half the opening angle of the cone around the object's up in which particles leave; 180 is a sphere.</summary>
    [Authored]
    public float Angle { get; set; } = 25;

    /// <summary>Particles begin within this distance from the object.</summary>
    [Authored]
    public float Radius { get; set; }

    [Authored]
    public Gradient ColorOverLife { get; set; } = new();

    /// <summary>A factor for the size.</summary>
    [Authored]
    public Curve SizeOverLife { get; set; } = new(new CurveKey(0, 1));

    /// <summary>Pictures of a flip-book texture, columns and rows.</summary>
    [Authored]
    public Vector2 Frames { get; set; } = Vector2.One;

    /// <summary>Particles stay in the world while the object moves on.</summary>
    [Authored]
    public bool WorldSpace { get; set; }
}
