/*
 * Checks how SoundManager applies the volume settings to background music. SlowMusic replaces the
 * sound repository and holds back the music until a test completes Loaded, so a setting can be
 * changed while the music loads. The tests then compare the volumes of the source, its group and
 * the app.
 */
namespace Tesmira.Fishing;

public sealed class SoundManagerTests
{
    [Fact]
    public void The_volume_slider_affects_loading_music_but_not_ending_music()
    {
        using var app = TestApp.Start();
        var music = new SlowMusic();
        using var sounds = new SoundManager(new(music), new VodoUserConfig());
        var loading = sounds.PlayBGM("sea");
        // The load was requested before this change, and SlowMusic gives the source the volume of
        // that request. SoundManager therefore has to set 0.2 again once the source arrives.
        sounds.SetBGMVolume(0.2f);
        music.Loaded.SetResult();
        var source = app.Finish(loading)!;
        Assert.Equal(0.2f, source.Volume);

        sounds.StopBGM(1);
        // The music is fading out over one second, and a new volume would disturb the fade, so the
        // source stays at 0.2.
        sounds.SetBGMVolume(0.9f);
        Assert.Equal((1f, 0.2f), (music.Fade, source.Volume));
    }

    [Fact]
    public void The_volume_of_the_game_does_not_affect_voices_and_gifts()
    {
        using var app = TestApp.Start();
        var music = new SlowMusic();
        // Completed in advance, so that PlayBGM does not wait here.
        music.Loaded.SetResult();
        using var sounds = new SoundManager(new(music), new VodoUserConfig());
        var source = app.Finish(sounds.PlayBGM("sea"))!;
        var usual = source.Group!.Volume;
        Assert.Equal(1, source.Volume * usual, 0.001f);
        // The master volume works on the music's group, which 0.06 halves. App.Audio.Volume stays
        // at 1, because it would also change sounds outside that group.
        sounds.SetMasterVolume(0.06f);
        Assert.Equal((usual / 2, 1f), (source.Group.Volume, App.Audio.Volume));
    }

    private sealed class SlowMusic : ISoundRepository
    {
        public float Fade { get; private set; }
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
            await Loaded.Task;
            var source = new SceneObject("Music").Add<AudioSource>();
            source.Volume = volume;
            return source;
        }

        public void StopBgm(float fadeDuration) => Fade = fadeDuration;

        /// <summary>
        /// An unexpected sound effect or jingle fails the test instead of passing unnoticed.
        /// </summary>
        public Task<AudioSource> PlaySeAsync(string path, float delay, CancellationToken cancellationToken) => throw new NotSupportedException();

        public Task<AudioSource> PlayJingleAsync(string path, float delay, CancellationToken cancellationToken) => throw new NotSupportedException();

        public void Release() { }
    }
}
