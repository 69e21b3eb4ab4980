using System.Runtime.InteropServices;

namespace Engine;

// Emitting: each particle gets the age that it has at the end of the step, so one long step equals many short ones.
public sealed partial class ParticleSystem
{
    private readonly SeededRandom _random = new();

    /// <summary>For particles over distance only: how far an object moves differs between devices, and must not change the other particles.</summary>
    private readonly SeededRandom _trailRandom = new();
    private readonly List<Particle> _particles = [];
    private double _time;
    private double _due;
    private float _dueOverDistance;
    private Vector3? _lastPosition;
    private int _round;

    internal IReadOnlyList<Particle> Particles => _particles;

    private bool HasEmittedAll => !StartsAgain && _time >= Effect.Duration;

    private bool StartsAgain => Effect.Loop && (Effect.Rounds == 0 || _round < Effect.Rounds);

    private void Begin()
    {
        _begun = true;
        _time = -Math.Max(0, Effect.Delay);
        _round = 1;
        _due = 0;
        _dueOverDistance = 0;
        _lastPosition = null;
        _random.Seed(_seed);
        _trailRandom.Seed(~_seed);
        if (_time == 0)
            Burst(0);
    }

    private void Age(float seconds)
    {
        var particles = CollectionsMarshal.AsSpan(_particles);
        var kept = 0;
        foreach (ref var particle in particles)
        {
            particle.Age += seconds;
            if (particle.Age < particle.Life)
                particles[kept++] = particle;
        }
        _particles.RemoveRange(kept, _particles.Count - kept);
    }

    private void EmitFor(double seconds)
    {
        EmitOverDistance();
        if (_time < 0)
        {
            _time += seconds;
            if (_time < 0)
                return;
            seconds = _time;
            _time = 0;
            Burst(seconds);
        }
        while (StartsAgain && Effect.Duration > 0 && _time + seconds >= Effect.Duration)
        {
            var rest = Math.Max(0, Effect.Duration - _time);
            seconds -= rest;
            _time = 0;
            _round++;
            EmitOverTime(rest, seconds);
            Burst(seconds);
        }
        var emitting = StartsAgain ? seconds : Math.Clamp(Effect.Duration - _time, 0, Math.Max(0, seconds));
        EmitOverTime(emitting, seconds - emitting);
        _time += seconds;
    }

    private void Burst(double age)
    {
        for (var i = 0; i < Effect.Burst; i++)
            Emit(_random, age, default);
    }

    /// <param name="ago">How long before the end of the step these seconds ended.</param>
    private void EmitOverTime(double seconds, double ago)
    {
        if (Rate <= 0)
            return;
        _due += Rate * seconds;
        while (_due >= 1)
        {
            Emit(_random, ago + (_due - 1) / Rate, default);
            _due--;
        }
    }

    /// <summary>Spreads the particles along the way since the last step.</summary>
    private void EmitOverDistance()
    {
        var back = (_lastPosition ?? Owner.Position) - Owner.Position;
        _lastPosition = Owner.Position;
        var count = back.Length() * RateOverDistance;
        if (!(count > 0) || _time < 0 || HasEmittedAll)
            return;
        _dueOverDistance += Math.Min(count, MaxParticles);
        while (_dueOverDistance >= 1)
        {
            Emit(_trailRandom, 0, back * ((_dueOverDistance - 1) / count));
            _dueOverDistance--;
        }
    }

    /// <param name="shift">From the object to where it stood then. Only particles in world space need it.</param>
    private void Emit(SeededRandom random, double age, Vector3 shift)
    {
        var particle = Particle.Emit(Effect, ShapeScale, random) with { Age = (float)age };
        if (particle.Age >= particle.Life || Count >= MaxParticles)
            return;
        if (Effect.WorldSpace)
        {
            particle.Start = Vector3.Transform(particle.Start, Owner.LocalToWorld) + shift;
            particle.Velocity = Vector3.TransformNormal(particle.Velocity, Owner.LocalToWorld);
        }
        _particles.Add(particle);
    }
}
