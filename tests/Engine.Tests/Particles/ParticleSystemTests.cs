/// <summary>
/// Checks that the particle simulation gives the same result whatever the frame rate, and that
/// playing, looping and ending follow the effect's settings. Tests create systems through Add or
/// AddSeeded and advance them either by Step, for exact times, or by running frames of the app. A
/// seed set between Stop and Play makes two systems comparable particle by particle.
/// </summary>
public class ParticleSystemTests
{
    [Fact]
    public void Equal_seeds_give_equal_particles_at_any_frame_rate()
    {
        using var app = TestApp.Start();
        var fast = Add("Fast", Fountain);
        var slow = Add("Slow", Fountain);
        foreach (var system in (ParticleSystem[])[fast, slow])
        {
            system.Stop(clear: true);
            system.Seed = 7;
            system.Play();
            // Paused, so that only Step moves them; the last check relies on frames of the app
            // changing nothing.
            system.Pause();
        }

        for (var i = 0; i < 8; i++)
            fast.Step(0.0625f);
        slow.Step(0.5f);

        // The burst of 5, and 20 per second for half a second. Lives of 2 to 3 s let none die yet.
        Assert.Equal(5 + 10, fast.Count);
        Assert.Equal(slow.Count, fast.Count);
        // The burst at the start has the same age in both.
        Assert.Equal(slow.Particles.Take(5), fast.Particles.Take(5));
        app.Seconds(2);
        Assert.Equal(15, fast.Count);
    }

    [Fact]
    public void DestroyAtEnd_destroys_the_object_after_the_last_particle()
    {
        using var app = TestApp.Start();
        var once = Add(
            "Once",
            new ParticleEffect
            {
                Duration = 0.2f,
                Loop = false,
                DestroyAtEnd = true,
                Rate = 0,
                Burst = 3,
            }
        );

        app.Seconds(0.9f);
        // Emission ended at 0.2 s, but the system counts as playing while particles live.
        Assert.Equal((true, 3), (once.IsPlaying, once.Count));

        app.Seconds(0.2f);
        Assert.False(once.Alive);
    }

    [Fact]
    public void Delay_loops_and_drag_come_out_the_same_in_one_step_as_in_many()
    {
        using var app = TestApp.Start();
        var effect = Fountain;
        effect.Delay = 0.3f;
        effect.Duration = 0.7f;
        effect.Drag = 2;
        effect.Rate = 13;
        effect.Box = Vector3.One;
        var fast = AddSeeded(effect);
        var slow = AddSeeded(effect);
        // The delay holds back the burst that would otherwise appear at Play.
        Assert.Equal(0, fast.Count);

        for (var i = 0; i < 400; i++)
            fast.Step(0.011f);
        slow.Step(4.4f);

        Assert.InRange(slow.Count, 40, 70);
        // All values must match exactly except Age, where adding 0.011 four hundred times rounds
        // differently from one step of 4.4.
        Assert.Equal(slow.Particles, fast.Particles, (a, b) => a with { Age = 0 } == b with { Age = 0 } && Math.Abs(a.Age - b.Age) < 0.001f);
    }

    [Theory]
    [InlineData(0.125f)]
    [InlineData(16)]
    public void A_loop_ends_after_its_rounds(float step)
    {
        using var app = TestApp.Start();
        var shells = AddSeeded(
            new ParticleEffect
            {
                Delay = 0.5f,
                Duration = 4,
                Rounds = 3,
                Rate = 0,
                Burst = 5,
                Life = new(60),
            }
        );

        for (var time = 0f; time < 16; time += step)
            shells.Step(step);

        Assert.Equal(15, shells.Count);
        // The delay applies once, so the bursts come at 0.5, 4.5 and 8.5 s, and at 16 s their ages
        // are 15.5, 11.5 and 7.5. Index 7 gives 15.5 - 7 / 5 * 4 = 11.5, by integer division.
        Assert.All(shells.Particles.Index(), one => Assert.Equal(15.5f - one.Index / 5 * 4, one.Item.Age, 0.001f));
    }

    [Fact]
    public void Drag_slows_a_particle_as_small_steps_would()
    {
        var gravity = new Vector3(0, -3, 0);
        var drag = 2f;
        var step = 0.0001f;
        var particle = new Particle { Velocity = new Vector3(4, 5, 0), Age = 1.5f };
        var position = Vector3.Zero;
        var velocity = particle.Velocity;
        for (var i = 0; i < 15_000; i++)
        {
            // 15,000 steps of 0.0001 s make up the age of 1.5 s, so this sum approximates what
            // PositionWith and VelocityWith compute from the age.
            position += velocity * step;
            velocity += (gravity - drag * velocity) * step;
        }

        Assert.Equal(0, Vector3.Distance(position, particle.PositionWith(gravity, drag)), 0.01f);
        Assert.Equal(0, Vector3.Distance(velocity, particle.VelocityWith(gravity, drag)), 0.01f);
    }

    [Fact]
    public void Particles_fill_the_scaled_box_up_to_their_maximum_number()
    {
        using var app = TestApp.Start();
        var system = Add(
            "Box",
            new ParticleEffect
            {
                Burst = 900,
                Box = Vector3.One,
                Colors = [Color.White, Color.Black],
            }
        );
        // Activation has already played the effect, so the settings below need a new Play to shape
        // the burst.
        system.Stop(clear: true);
        system.ShapeScale = new Vector3(4, 0, 2);
        system.MaxParticles = 500;

        system.Play();

        Assert.Equal(500, system.Count);
        // A box of side 1 scaled by 4, 0 and 2 reaches 2, 0 and 1 from its centre; the outermost
        // of 500 points should come within 0.1 of that.
        var reach = system.Particles.Select(particle => Vector3.Abs(particle.Start)).Aggregate(Vector3.Max);
        Assert.Equal(0, Vector3.Distance(new Vector3(2, 0, 1), reach), 0.1f);
        Assert.Equal(2, system.Particles.DistinctBy(particle => particle.Color).Count());
    }

    [Fact]
    public void A_moving_system_emits_evenly_along_its_path()
    {
        using var app = TestApp.Start();
        var trail = Add(
            "Trail",
            new ParticleEffect
            {
                Rate = 0,
                RateOverDistance = 2,
                WorldSpace = true,
            }
        );
        app.Frames(3);

        // One jump of 2.2 at two particles per unit leaves one every 0.5 along the way; the last
        // 0.2 is too short for another.
        trail.Owner.Position = new Vector3(2.2f, 0, 0);
        app.Frames(3);

        Assert.Equal([0.5f, 1, 1.5f, 2], trail.Particles.Select(particle => MathF.Round(particle.Start.X, 3)));
    }

    [Fact]
    public void A_parent_plays_its_children_and_switches_off_after_the_last_of_them()
    {
        using var app = TestApp.Start();
        var rocket = Add(
            "Rocket",
            new ParticleEffect
            {
                Loop = false,
                Duration = 0.1f,
                Burst = 1,
                Rate = 0,
            }
        );
        var sparks = Add(
            "Sparks",
            new ParticleEffect
            {
                Loop = false,
                Duration = 0.1f,
                Burst = 9,
                Rate = 0,
                Delay = 1.5f,
            }
        );
        sparks.Owner.SetParent(rocket.Owner, Keep.Local);
        rocket.DeactivateAtEnd = true;
        rocket.Stop(clear: true);
        Assert.False(sparks.IsPlaying);

        rocket.Play();
        app.Seconds(2);
        // The rocket's own particle is gone, but its sparks, delayed to 1.5 s, still live and keep
        // the object active.
        Assert.Equal((true, 0, 9), (rocket.Owner.Active, rocket.Count, sparks.Count));

        app.Seconds(0.6f);
        Assert.False(rocket.Owner.Active);
    }

    [Fact]
    public void Activating_a_system_again_restarts_it()
    {
        using var app = TestApp.Start();
        var fountain = Add("Fountain", Fountain);
        app.Seconds(1);
        fountain.Stop();
        fountain.Owner.Active = false;

        fountain.Owner.Active = true;

        // Five is the burst alone: the particles left from the first second are gone.
        Assert.Equal((true, 5), (fountain.IsPlaying, fountain.Count));
    }

    /// <summary>
    /// Builds a new effect on each access, so a test may change the one it gets.
    /// </summary>
    private static ParticleEffect Fountain =>
        new()
        {
            Rate = 20,
            Burst = 5,
            Life = new(2, 3),
            Speed = new(1, 4),
            Gravity = 3,
        };

    private static ParticleSystem AddSeeded(ParticleEffect effect)
    {
        var system = Add("Seeded", effect);
        // Add has already started the system, before the seed was set, so that run is cleared
        // first.
        system.Stop(clear: true);
        system.Seed = 7;
        system.Play();
        return system;
    }

    private static ParticleSystem Add(string name, ParticleEffect effect)
    {
        // Inactive until the effect is assigned, since activation starts the system with what it
        // has then.
        var owner = new SceneObject(name) { Active = false };
        var system = owner.Add<ParticleSystem>();
        system.Effect = effect;
        owner.Active = true;
        return system;
    }
}
