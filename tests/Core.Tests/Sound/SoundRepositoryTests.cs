/*
 * Tests background music, effects and jingles with one-second silent sounds that a local bundle
 * server delivers. Since nothing can be heard, the tests let app time pass and look at which audio
 * sources in the scene are playing and how loud they are. PlayBgmAsync gives null to a request
 * that starts no music, and the tests rely on that to tell which request won. The server's gate
 * and status let them delay or fail the downloads.
 */
using System.Text;
using Engine.Tests;

namespace Tesmira.Core;

public sealed class SoundRepositoryTests : IDisposable
{
    private readonly TestBundleServer _bundles = new();
    private readonly TestApp _app;
    private readonly ISoundRepository _sounds;

    public SoundRepositoryTests()
    {
        foreach (var name in new[] { "morning", "evening", "night", "bell" })
            _bundles.Add(name, [], (name + ".wav", Silence(seconds: 1)));
        _app = _bundles.Start();
        _sounds = new SceneObject("Sounds").Add<SoundRepository>();
    }

    private static IEnumerable<AudioSource> Playing => App.Scene.GetAll<AudioSource>().Where(source => source.IsPlaying);

    /// <summary>
    /// The app goes first, as it may still be loading from the server.
    /// </summary>
    public void Dispose()
    {
        _app.Dispose();
        _bundles.Dispose();
    }

    [Fact]
    public void Music_fades_into_other_music_and_does_not_restart_when_requested_again()
    {
        var morning = _app.Finish(PlayBgm("morning"))!;
        // Longer than the sound of 1 s, so music that still plays has been looped.
        _app.Seconds(1.5f);
        Assert.Equal((true, 1f), (morning.IsPlaying, morning.Volume));
        Assert.Null(_app.Finish(PlayBgm("morning")));

        var evening = _app.Finish(_sounds.PlayBgmAsync("evening", 0, volume: 0.8f, default))!;
        _app.Seconds(0.25f);
        // Both play while one fades into the other; 0.55 s after the start the old one has to be
        // gone.
        Assert.Equal(2, Playing.Count());
        _app.Seconds(0.3f);
        Assert.Equal([evening], Playing);
        Assert.Equal(0.8f, evening.Volume, 0.001f);

        _sounds.StopBgm();
        _app.Frames();
        Assert.Empty(Playing);
        // After a stop, the same music counts as new and starts again, unlike the repeated request
        // above.
        Assert.NotNull(_app.Finish(PlayBgm("evening")));

        _app.Seconds(0.6f);
        _sounds.StopBgm(fadeDuration: 1);
        _app.Seconds(0.5f);
        // Half of the fade of 1 s has passed; the wide range allows for its curve and for frame
        // times.
        Assert.InRange(Playing.Single().Volume, 0.2f, 0.8f);
        _app.Seconds(0.6f);
        Assert.Empty(Playing);
    }

    [Fact]
    public void The_music_requested_last_plays_in_any_loading_order_and_none_plays_after_a_stop()
    {
        // The gate holds the downloads back while the requests pile up, so that they are all still
        // loading when the last one is made.
        var gate = new TaskCompletionSource();
        _bundles.Gate = gate.Task;
        using var cancel = new CancellationTokenSource();
        var given = _sounds.PlayBgmAsync("morning", 0, cancel.Token);
        cancel.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => _app.Finish(given));
        Task<AudioSource?>[] early = [PlayBgm("morning"), PlayBgm("evening"), PlayBgm("bell")];
        var last = PlayBgm("morning");
        gate.SetResult();
        // The first of them asked for the same music as the last, and still gets null: the latest
        // request counts, not the name.
        Assert.All(early, music => Assert.Null(_app.Finish(music)));
        Assert.NotNull(_app.Finish(last));

        var late = PlayBgm("night");
        _sounds.StopBgm();
        Assert.Null(_app.Finish(late));
        _app.Frames();
        Assert.Empty(Playing);
    }

    [Fact]
    public void Music_that_the_server_lacks_for_a_while_comes_later()
    {
        var notices = 0;
        MyResources.Waits.State.Where(static state => state == AssetWait.Failing).Subscribe(_ => notices++);
        _bundles.Status = 404;
        var music = PlayBgm("morning");
        _app.Finish(App.Frame.Until(() => _bundles.Requests.Count > 6), 60);
        _bundles.Status = 0;
        Assert.NotNull(_app.Finish(music, 60));
        // More than six requests have been made by then, but the state changes to Failing just
        // once.
        Assert.Equal(1, notices);
        // Checks the wording of whatever errors were logged; it passes too if there were none.
        Assert.All(_app.TakeErrors(), static error => Assert.Contains("cannot be used", error));
    }

    [Fact]
    public void Effects_sound_together_and_are_gone_when_they_end()
    {
        _sounds.JingleMixerGroup = App.Audio.Group("jingles");
        // ToArray starts the sounds here; the query alone would not run before the jingle.
        var effects = Enumerable.Range(0, 3).Select(i => _app.Finish(_sounds.PlaySeAsync("bell", delay: i * 0.1f, default))).ToArray();
        var jingle = _app.Finish(_sounds.PlayJingleAsync("bell", 0, default));
        Assert.Same(_sounds.JingleMixerGroup, jingle.Group);
        Assert.Equal(4, Playing.Count());
        // The last effect is delayed by 0.2 s and lasts 1 s, so all have ended after 1.4 s.
        _app.Seconds(1.4f);
        Assert.All([jingle, .. effects], sound => Assert.False(sound.Alive));
    }

    private Task<AudioSource?> PlayBgm(string path) => _sounds.PlayBgmAsync(path, 0, default);

    private static byte[] Silence(int seconds)
    {
        // 8000 samples a second of 2 bytes each: 16,000 bytes for one second.
        var length = 8000 * seconds * 2;
        using var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write(Encoding.ASCII.GetBytes("RIFF"));
        // The size in a RIFF header leaves out its own first 8 bytes: 44 bytes of headers less 8,
        // plus the samples.
        writer.Write(36 + length);
        writer.Write(Encoding.ASCII.GetBytes("WAVEfmt "));
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)1);
        writer.Write(8000);
        writer.Write(16000);
        writer.Write((short)2);
        writer.Write((short)16);
        writer.Write(Encoding.ASCII.GetBytes("data"));
        writer.Write(length);
        writer.Write(new byte[length]);
        return file.ToArray();
    }
}
