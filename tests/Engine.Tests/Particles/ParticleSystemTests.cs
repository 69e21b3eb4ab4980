public class ParticleSystemTests
{
    [Fact]
    public void Equal_seeds_give_equal_particles_however_time_is_cut()
    {
        using var app = TestApp.Start();
        var (fast, slow) = (Add("Fast", Fountain), Add("Slow", Fountain));
        foreach (var system in (ParticleSystem[])[fast, slow])
        {
            system.Stop(clear: true);
            system.Seed = 7;
            system.Play();
            system.Pause();
        }

        for (var i = 0; i < 8; i++)
            fast.Step(0.0625f);
        slow.Step(0.5f);

        Assert.Equal(5 + 10, fast.Count);
        Assert.Equal(slow.Count, fast.Count);
        // The burst at the start has the same age in both.
        Assert.Equal(slow.Particles.Take(5), fast.Particles.Take(5));
        app.Seconds(2);
        Assert.Equal(15, fast.Count);
    }

    [Fact]
    public void An_effect_that_does_not_loop_takes_its_object_along_after_the_last_particle()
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
        Assert.Equal((true, 3), (once.IsPlaying, once.Count));

        app.Seconds(0.2f);
        Assert.False(once.Alive);
    }

    [Fact]
    public void A_new_activation_starts_over()
    {
        using var app = TestApp.Start();
        var fountain = Add("Fountain", Fountain);
        app.Seconds(1);
        fountain.Stop();
        fountain.Owner.Active = false;

        fountain.Owner.Active = true;

        Assert.Equal((true, 5), (fountain.IsPlaying, fountain.Count));
    }

    private static ParticleEffect Fountain =>
        new()
        {
            Rate = 20,
            Burst = 5,
            Life = new(2, 3),
            Speed = new(1, 4),
            Gravity = 3,
        };

    private static ParticleSystem Add(string name, ParticleEffect effect)
    {
        var owner = new SceneObject(name) { Active = false };
        var system = owner.Add<ParticleSystem>();
        system.Effect = effect;
        owner.Active = true;
        return system;
    }
}
