namespace Engine;

/// <summary>Emits short-lived sprites. The same seed gives the same particles on every device.</summary>
public sealed class ParticleSystem : Renderer
{
    private readonly SeededRandom _random = new();
    private readonly List<Particle> _particles = [];
    private readonly SquareMesh _squares = new();
    private float? _rate;
    private int _seed = Random.Shared.Next();
    private float _due;
    private bool _begun;
    private bool _paused;

    /// <summary>How the particles come, move and fade.</summary>
    [Authored]
    public ParticleEffect Effect { get; set; } = new();

    /// <summary>Starts by itself whenever the object is activated.</summary>
    [Authored]
    public bool PlayOnEnable { get; set; } = true;

    /// <summary>Its own generator's seed; writable while it does not play.</summary>
    public int Seed
    {
        get => _seed;
        set => _seed = IsPlaying ? throw new InvalidOperationException($"Stop '{Name}' before it gets another seed.") : value;
    }

    /// <summary>Particles per second, over <see cref="ParticleEffect.Rate"/>.</summary>
    public float Rate
    {
        get => _rate ?? Effect.Rate;
        set => _rate = value;
    }

    /// <summary>True until it is paused or stopped, or until the last particle of an effect that does not loop is gone.</summary>
    public bool IsPlaying => _begun && !_paused;

    /// <summary>Seconds since it began; a looping effect counts from 0 each time.</summary>
    public float Time { get; private set; }

    /// <summary>Number of living particles.</summary>
    public int Count => _particles.Count;

    internal IReadOnlyList<Particle> Particles => _particles;

    /// <summary>Goes on after a pause, else begins anew.</summary>
    public void Play()
    {
        _paused = false;
        if (_begun)
            return;
        _begun = true;
        (Time, _due) = (0, 0);
        _random.Seed(_seed);
        Emit(Effect.Burst);
    }

    public void Pause() => _paused = true;

    /// <summary>Ends emission; with clear, the living particles go too.</summary>
    public void Stop(bool clear = false)
    {
        (_begun, _paused) = (false, false);
        if (clear)
            _particles.Clear();
    }

    /// <summary>Moves the system by hand, also while paused.</summary>
    public void Step(float seconds)
    {
        Age(seconds);
        if (!_begun)
            return;
        EmitFor(seconds);
        if (Effect.Loop || Time < Effect.Duration || Count > 0)
            return;
        _begun = false;
        if (Effect.DestroyAtEnd)
            Owner.Destroy();
    }

    /// <summary>After everything that moves objects.</summary>
    protected override int LateOrder => 35;

    private protected override Material DefaultMaterial => AppHost.Current.Graphics.Materials.Particle;

    protected override void OnEnable()
    {
        if (!PlayOnEnable)
            return;
        Stop(clear: true);
        Play();
    }

    protected override void OnLate()
    {
        if (!_paused)
            Step(App.Time.Delta);
    }

    protected override void OnDestroy() => _squares.Mesh.DestroyNow();

    internal override void Collect(DrawList list, Camera camera, Vector3 center)
    {
        if (Count == 0)
            return;
        ParticleSquares.Write(_squares, _particles, Effect, ToWorld, camera);
        AddParts(list, new DrawItem(_squares.Mesh, Matrix4x4.Identity, center) { Overrides = Overrides, Order = Order });
    }

    private protected override Bounds Measure()
    {
        var (min, max) = (Owner.Position, Owner.Position);
        var world = ToWorld;
        var gravity = ParticleSquares.GravityOf(Effect, world);
        foreach (var particle in _particles)
        {
            var place = Vector3.Transform(particle.PlaceWith(gravity), world);
            var reach = new Vector3(particle.Size);
            (min, max) = (Vector3.Min(min, place - reach), Vector3.Max(max, place + reach));
        }
        return new Bounds(min, max);
    }

    /// <summary>The space in which the particles are kept.</summary>
    private Matrix4x4 ToWorld => Effect.WorldSpace ? Matrix4x4.Identity : Owner.LocalToWorld;

    private void Age(float seconds)
    {
        var kept = 0;
        for (var i = 0; i < _particles.Count; i++)
        {
            var particle = _particles[i];
            particle.Age += seconds;
            if (particle.Age < particle.Life)
                _particles[kept++] = particle;
        }
        _particles.RemoveRange(kept, _particles.Count - kept);
    }

    private void EmitFor(float seconds)
    {
        var left = Math.Max(0, Effect.Duration - Time);
        Time += seconds;
        _due += Rate * (Effect.Loop ? seconds : Math.Min(seconds, left));
        Emit((int)_due);
        _due -= (int)_due;
        if (!Effect.Loop || Effect.Duration <= 0 || Time < Effect.Duration)
            return;
        Time %= Effect.Duration;
        Emit(Effect.Burst);
    }

    private void Emit(int count)
    {
        var world = Owner.LocalToWorld;
        for (var i = 0; i < count; i++)
        {
            var particle = Particle.Emit(Effect, _random);
            if (Effect.WorldSpace)
                particle = particle with
                {
                    Start = Vector3.Transform(particle.Start, world),
                    Velocity = Vector3.TransformNormal(particle.Velocity, world),
                };
            _particles.Add(particle);
        }
    }
}
