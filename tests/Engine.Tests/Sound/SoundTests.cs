/*
 * Checks playback, mixing and the reading of sound files. Most tests start an app without an audio
 * device, let its time run in steps and collect what App.Audio.Output delivers in _output. Those
 * of speech, volume and the device work on a Mixer directly, either calling Mix themselves or
 * letting a SoundDevice do so. Flat clips have one constant level, so expected sums can be worked
 * out by hand; Tone gives a sine on which jumps would show.
 */
using System.Diagnostics;
using System.Runtime.CompilerServices;
using SDL;

namespace Engine.Tests;

public class SoundTests
{
    /// <summary>
    /// Interleaved stereo at 48000 frames a second, so one second adds 96000 values.
    /// </summary>
    private readonly List<float> _output = [];

    [Fact]
    public void Without_an_audio_device_clips_still_end_on_time_and_can_be_recorded()
    {
        using var app = TestApp.Start();
        App.Audio.Output.Subscribe(samples => _output.AddRange(samples.Span));
        var source = MakeSource(Flat(0.5f, seconds: 0.5f));
        source.Play(delay: 0.25f);
        // A source counts as playing during its delay too.
        Assert.True(source.IsPlaying);
        app.Seconds(0.2f);
        Assert.All(_output, sample => Assert.Equal(0, sample));
        app.Seconds(0.5f);
        Assert.True(source.IsPlaying);
        // 0.7 seconds have passed, 0.25 of them as delay, which leaves 0.45.
        Assert.Equal(0.45f, source.Position, 0.03f);
        app.Seconds(0.1f);
        Assert.False(source.IsPlaying);
        Assert.Equal(0.5f * 48000 * 2, _output.Count(sample => MathF.Abs(sample - 0.5f) < 0.01f), 10f);
        Assert.Equal(0.8f * 48000 * 2, _output.Count, 2000f);
    }

    [Fact]
    public void Pausing_keeps_the_position_and_loops_repeat_and_pitch_changes_the_speed()
    {
        using var app = TestApp.Start();
        var source = MakeSource(Flat(0.5f, seconds: 1));
        source.Position = 0.5f;
        source.Play();
        app.Seconds(0.25f);
        source.Pause();
        Assert.False(source.IsPlaying);
        app.Seconds(1);
        Assert.Equal(0.75f, source.Position, 0.03f);
        source.Loop = true;
        source.Pitch = 2;
        source.Play();
        app.Seconds(1);
        Assert.True(source.IsPlaying);
        // From 0.75, one second at double speed leads to 2.75, which is 0.75 in the third round of
        // the one-second loop.
        Assert.Equal(0.75f, source.Position, 0.05f);

        source.PlayOnce(Flat(0.1f, 2));
        source.Owner.Active = false;
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void The_output_has_no_clicks_and_never_clips()
    {
        using var app = TestApp.Start();
        App.Audio.Output.Subscribe(samples => _output.AddRange(samples.Span));
        var music = App.Audio.Group("music");
        var sources = Enumerable.Range(0, 4).Select(_ => MakeSource(Tone(seconds: 5))).ToArray();
        foreach (var source in sources)
        {
            source.Group = music;
            source.Pitch = 1.01f;
            source.Play();
        }

        app.Seconds(0.5f);
        // Four full sines in step would reach 4. The mix must be held below 1 without becoming
        // much quieter.
        Assert.InRange(_output.Max(MathF.Abs), 0.95f, 1);
        music.Volume = 0.1f;
        app.Seconds(0.5f);
        sources[0].Position = 3;
        sources[1].Stop();
        sources[2].Pause();
        app.Seconds(0.2f);
        sources[2].Play();
        app.Seconds(0.2f);
        // Takes one channel, so that neighbours follow each other in time, and leaves out the loud
        // half second plus 0.1 for the volume to come down.
        var quiet = _output.Where((_, i) => i % 2 == 0).Skip((int)(0.6f * 48000)).ToArray();
        // A tone rises by at most 0.03 * 1.01 * 44100 / 48000, about 0.028 per frame. Four in step
        // at a volume of 0.1 make 0.011, just under the limit.
        Assert.InRange(quiet.Zip(quiet.Skip(1), (a, b) => MathF.Abs(a - b)).Max(), 0, 0.015f); // the tones' own slope; a click is steeper
    }

    [Fact]
    public void A_playing_sound_can_change_its_group()
    {
        using var app = TestApp.Start();
        App.Audio.Output.Subscribe(samples => _output.AddRange(samples.Span));
        var source = MakeSource(Flat(0.5f, seconds: 1));
        source.Play();
        app.Seconds(0.2f);
        source.Group = App.Audio.Group("quiet");
        source.Group.Volume = 0.5f;
        app.Seconds(0.2f);
        // The level of 0.5 times the new group's volume of 0.5.
        Assert.Equal(0.25f, _output[^1], 0.001f);
    }

    [Theory]
    [InlineData(1, 0.1f)]
    [InlineData(90, 0.165f)]
    public void Equal_sounds_at_the_same_time_are_hardly_louder_than_one(int count, float loudest)
    {
        using var app = TestApp.Start();
        App.Audio.Output.Subscribe(samples => _output.AddRange(samples.Span));
        var gift = Flat(0.1f, seconds: 0.3f);
        for (var i = 0; i < count; i++)
            MakeSource(gift).Play();
        app.Seconds(0.2f);
        // Added up plainly, 90 sounds of 0.1 would reach 9.
        Assert.Equal(loudest, _output.Max(), 0.002f);
        MakeSource(gift).Play();
        app.Seconds(0.05f);
        // A sound started later adds its full 0.1, so only those that start together are held
        // down. The first ones last 0.3 seconds and are still playing.
        Assert.Equal(loudest + 0.1f, _output.Max(), 0.002f);
    }

    [Fact]
    public void Music_is_lowered_during_speech_but_not_in_recordings()
    {
        var mixer = new Mixer();
        mixer.Record();
        mixer.Add(new Voice(Flat(0.1f, seconds: 9)), AudioTrack.Music);
        mixer.Add(new Voice(Flat(0.1f, seconds: 9)));
        var chunk = new float[Mixer.ChunkLength];
        Assert.Equal(0.2f, After(seconds: 1), 0.001f);
        mixer.Add(new Voice(Flat(0.2f, seconds: 1)), AudioTrack.Speech);
        // The mix is at 0.285 instead of the plain sum of 0.4.
        Assert.Equal(0.1f + 0.035f + 0.15f, After(seconds: 0.9f), 0.001f);
        // The speech lasted one second, so the music has had time to come back.
        Assert.Equal(0.2f, After(seconds: 3), 0.001f);
        var recorded = new float[0];
        var length = mixer.TakeRecorded(ref recorded);
        // The recording stays at 0.2 even during the speech: the music in it isn't lowered and the
        // speech is left out. Only the first length values count.
        Assert.All(recorded.Take(length), sample => Assert.Equal(0.2f, sample, 0.001f));

        float After(float seconds)
        {
            // A chunk is a hundredth of a second, and only the last sample of the last one is
            // returned.
            for (var i = 0; i < seconds * 100; i++)
                mixer.Mix(chunk);
            return chunk[^1];
        }
    }

    [Fact]
    public void Lowering_the_volume_neither_clicks_nor_affects_recordings()
    {
        var mixer = new Mixer();
        mixer.Record();
        mixer.Add(new Voice(Flat(0.1f, seconds: 1)));
        var chunk = new float[Mixer.ChunkLength];
        mixer.Mix(chunk);
        mixer.Volume = 0;
        mixer.Mix(chunk);
        // The volume falls evenly from 1 to 0 over one chunk, so it is at half in the middle; the
        // chunk after that is silent.
        Assert.Equal(0.05f, chunk[Mixer.ChunkLength / 2], 0.001f);
        mixer.Mix(chunk);
        Assert.All(chunk, static sample => Assert.Equal(0, sample));
        var recorded = new float[0];
        var length = mixer.TakeRecorded(ref recorded);
        Assert.All(recorded.Take(length), static sample => Assert.Equal(0.1f, sample, 0.001f));
    }

    [Fact]
    public void The_device_plays_on_while_the_main_thread_is_busy()
    {
        // Must be set before the device is opened. SDL's dummy driver needs no hardware.
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "dummy");
        var mixer = new Mixer();
        using var device = SoundDevice.Open(mixer, out var reason);
        Assert.Null(reason);
        var voice = new Voice(Tone(seconds: 0.2f));
        var started = Stopwatch.GetTimestamp();
        mixer.Add(voice);
        // This thread only waits and never calls Mix, so the voice can end only if the device
        // fetches the sound by itself.
        Assert.True(SpinWait.SpinUntil(() => !voice.Playing, TimeSpan.FromMinutes(1)));
        Assert.True(Stopwatch.GetElapsedTime(started).TotalSeconds > 0.1); // it was heard, not skipped
    }

    [Theory]
    [InlineData(8, 1, 0.02f)]
    [InlineData(16, 1, 0.001f)]
    [InlineData(24, 1, 0.001f)]
    [InlineData(32, 1, 0.001f)]
    [InlineData(32, 3, 0.001f)]
    public void Wave_files_of_all_plain_kinds_sound_the_same(int bits, int kind, float tolerance)
    {
        var file = new MemoryStream();
        var writer = new BinaryWriter(file);
        var bytes = bits / 8;
        writer.Write("RIFF\0\0\0\0WAVELIST"u8);
        writer.Write(3);
        // The chunk is 3 bytes long and padded to an even length. A reader that doesn't skip the
        // padding byte misses the format chunk after it.
        writer.Write("odd\0fmt "u8);
        writer.Write(16);
        writer.Write((short)kind);
        writer.Write((short)2);
        writer.Write(24000);
        writer.Write(24000 * 2 * bytes);
        writer.Write((short)(2 * bytes));
        writer.Write((short)bits);
        writer.Write("data"u8);
        writer.Write(-1); // a recorder that was cut off never wrote the length
        // Plain 8-bit samples are unsigned around 128, so 0.5 becomes 192 and -0.25 becomes 96.
        // Wider integers are the upper bytes of a 32-bit value, which come last in little-endian
        // order. Kind 3 stores floats.
        foreach (var sample in new[] { 0.5f, -0.25f, 0.5f, -0.25f })
            writer.Write(
                kind == 3 ? BitConverter.GetBytes(sample)
                : bits == 8 ? [(byte)(128 + sample * 128)]
                : BitConverter.GetBytes((int)(sample * int.MaxValue))[^bytes..]
            );

        var clip = WaveFile.Read(new MemoryStream(file.ToArray()));
        // Four samples in two channels are two frames, counted from the data present since the
        // stated length is useless.
        Assert.Equal((2, 24000, 2), (clip.Channels, clip.SampleRate, clip.Frames));
        Assert.Equal(0.5f, clip.Samples[0] / 32767f, tolerance);
        Assert.Equal(-0.25f, clip.Samples[3] / 32767f, tolerance);
    }

    [Fact]
    public void An_ogg_file_is_an_asset()
    {
        // The sound lies next to this source file, whose path the compiler fills in through
        // CallerFilePath.
        using var app = TestApp.Start(new AppOptions { AssetRoots = [Path.GetDirectoryName(ThisFile())!] });
        var clip = App.Assets.Load<AudioClip>("tone")!;
        Assert.Equal(0.5f, clip.Length, 0.01f);
        Assert.InRange(clip.Samples.Max(), (short)3000, short.MaxValue);

        static string ThisFile([CallerFilePath] string path = "") => path;
    }

    private static AudioSource MakeSource(AudioClip clip)
    {
        var source = new SceneObject("source").Add<AudioSource>();
        source.Clip = clip;
        return source;
    }

    /// <summary>
    /// Mono at half the output rate, so playing it also covers resampling and the spread to two
    /// channels.
    /// </summary>
    private static AudioClip Flat(float level, float seconds) => new(Enumerable.Repeat(level, (int)(seconds * 24000)).ToArray(), 1, 24000);

    private static AudioClip Tone(float seconds) =>
        new(Enumerable.Range(0, (int)(seconds * 44100)).Select(i => MathF.Sin(i * 0.03f)).ToArray(), 1, 44100);
}
