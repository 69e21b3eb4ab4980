namespace Engine;

/// <summary>
/// Emits short-lived quads or meshes. The same seed gives the same particles on every device, at every frame rate. An effect of
/// several systems is a tree of them: playing, pausing and stopping apply to those below.
/// </summary>
public sealed partial class ParticleSystem : Renderer
{
    private float? _rate;
    private float? _rateOverDistance;
    private int? _maxParticles;
    private int _seed = Random.Shared.Next();
    private bool _begun;
    private bool _paused;

    /// <summary>How the particles appear, move and fade.</summary>
    [Authored]
    public ParticleEffect Effect { get; set; } = new();

    /// <summary>Starts by itself whenever the object is activated.</summary>
    [Authored]
    public bool PlayOnEnable { get; set; } = true;

    /// <summary>Deactivates the object when an effect that does not loop is over, here and below; activating plays it again.</summary>
    [Authored]
    public bool DeactivateAtEnd { get; set; }

    /// <summary>Scales the box or circle in which particles start, but not their size or speed.</summary>
    [Authored]
    public Vector3 ShapeScale { get; set; } = Vector3.One;

    /// <summary>The seed of its random numbers, which can't be set while it is playing.</summary>
    public int Seed
    {
        get => _seed;
        set
        {
            if (IsPlaying)
                throw new InvalidOperationException($"Stop '{Name}' before it gets another seed.");
            _seed = value;
        }
    }

    /// <summary>Overrides <see cref="ParticleEffect.Rate"/>, which other systems share.</summary>
    public float Rate
    {
        get => _rate ?? Effect.Rate;
        set => _rate = value;
    }

    /// <summary>Overrides <see cref="ParticleEffect.RateOverDistance"/>.</summary>
    public float RateOverDistance
    {
        get => _rateOverDistance ?? Effect.RateOverDistance;
        set => _rateOverDistance = value;
    }

    /// <summary>Overrides <see cref="ParticleEffect.MaxParticles"/>.</summary>
    public int MaxParticles
    {
        get => _maxParticles ?? Effect.MaxParticles;
        set => _maxParticles = value;
    }

    /// <summary>True until it is paused or stopped, or until the last particle of an effect that does not loop is gone.</summary>
    public bool IsPlaying => _begun && !_paused;

    /// <summary>Whether it or a system below still has particles, or will emit some.</summary>
    public bool IsAlive =>
        Owner.GetAllBelow<ParticleSystem>().Any(static system => system.Running && (system.Count > 0 || (system._begun && !system.HasEmittedAll)));

    /// <summary>Seconds since it began, below 0 during the delay; a looping effect counts from 0 each time.</summary>
    public float Time => (float)_time;

    /// <summary>Number of living particles.</summary>
    public int Count => _particles.Count;

    /// <summary>Whether a timeline starts and steps it. By itself it does nothing then.</summary>
    internal bool IsDrivenByTimeline { get; set; }

    /// <summary>After everything that moves objects.</summary>
    protected override int LateOrder => 35;

    /// <summary>Resumes after a pause, else starts unless it is already playing.</summary>
    public void Play(bool children = true)
    {
        _paused = false;
        if (!_begun)
            Begin();
        if (children)
            foreach (var system in Owner.GetAllBelow<ParticleSystem>())
                system.Play(children: false);
    }

    public void Pause(bool children = true)
    {
        _paused = true;
        if (children)
            foreach (var system in Owner.GetAllBelow<ParticleSystem>())
                system.Pause(children: false);
    }

    /// <summary>Ends emission; with clear, the living particles go too.</summary>
    public void Stop(bool clear = false, bool children = true)
    {
        _begun = false;
        _paused = false;
        if (clear)
            _particles.Clear();
        if (children)
            foreach (var system in Owner.GetAllBelow<ParticleSystem>())
                system.Stop(clear, children: false);
    }

    /// <summary>Advances this system alone, also while paused.</summary>
    public void Step(float seconds)
    {
        Age(seconds);
        if (!_begun)
            return;
        EmitFor(seconds);
        var endsObject = (Effect.DestroyAtEnd || DeactivateAtEnd) && !IsDrivenByTimeline;
        if (!HasEmittedAll || Count > 0 || (endsObject && IsAlive))
            return;
        _begun = false;
        if (endsObject && DeactivateAtEnd)
            Owner.Active = false;
        else if (endsObject)
            Owner.Destroy();
    }

    protected override void OnEnable()
    {
        if (!PlayOnEnable || IsDrivenByTimeline)
            return;
        Stop(clear: true, children: false);
        Play(children: false);
    }

    protected override void OnLate()
    {
        if (!_paused && !IsDrivenByTimeline)
            Step(App.Time.Delta);
    }
}
