/*
 * Checks how SoundManager applies the volume slider while music is loading and while it fades out.
 * SlowMusic stands in for the repository and holds back its source until the test completes
 * Loaded, which makes the moment of loading controllable.
 */
namespace Tesmira.Fishing;

public sealed class SoundManagerTests
{
    [Fact]
    public void The_slider_turns_music_that_loads_and_leaves_music_that_ends()
    {
        using var app = TestApp.Start();
        var music = new SlowMusic();
        using var sounds = new SoundManager(new(music));
        var loading = sounds.PlayBGM("sea");
        // PlayBGM has already passed its volume to the repository, so the manager must apply 0.2
        // again once the source arrives.
        sounds.SetBGMVolume(0.2f);
        music.Loaded.SetResult();
        var source = app.Finish(loading)!;
        Assert.Equal(0.2f, source.Volume);

        sounds.StopBGM(1);
        // Halfway through the one-second fade, the slider's 0.9 must not make the ending music
        // louder.
        app.Seconds(0.5f);
        sounds.SetBGMVolume(0.9f);
        Assert.InRange(source.Volume, 0, 0.2f);
        // Together 1.1 seconds have passed, just beyond the fade, so the source must be gone.
        app.Seconds(0.6f);
        Assert.False(source.Alive);
    }

    private sealed class SlowMusic : ISoundRepository
    {
        private AudioSource? _source;

        public TaskCompletionSource Loaded { get; } = new();
        public AudioGroup? BgmMixerGroup { get; set; }
        public AudioGroup? SeMixerGroup { get; set; }
        public AudioGroup? JingleMixerGroup { get; set; }

        public async Task<AudioSource?> PlayBgmAsync(
            string path,
            float delay,
            float volume,
            float playAtTime,
            float crossFadeDuration,
            CancellationToken cancellationToken
        )
        {
            // The volume argument was fixed at the call, so a slider moved during this wait is not
            // in it.
            await Loaded.Task;
            _source = new SceneObject("Music").Add<AudioSource>();
            _source.Volume = volume;
            return _source;
        }

        public void StopBgm()
        {
            // Stopping before anything has loaded does nothing.
            if (_source != null)
                _source.Owner.Destroy();
        }

        public Task<AudioSource> PlaySeAsync(string path, float delay, CancellationToken cancellationToken) => throw new NotSupportedException();

        public Task<AudioSource> PlayJingleAsync(string path, float delay, CancellationToken cancellationToken) => throw new NotSupportedException();

        public void Release() { }
    }
}
