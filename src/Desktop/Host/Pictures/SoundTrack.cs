using System.Runtime.InteropServices;

namespace Tesmira.Desktop;

/// <summary>The sound of a movie: what the program plays, and what the user says. Its length follows the clock, however few samples came.</summary>
internal sealed class SoundTrack : IDisposable
{
    private const int SampleRate = 48_000;
    private const int Channels = 2;
    private const int Upsampling = SampleRate / Microphone.SampleRate;

    private readonly double _start = App.Time.Real;
    private readonly List<float> _played = [];
    private readonly List<float> _spoken = [];
    private readonly float[] _buffer = new float[Microphone.SampleRate];
    private readonly CompositeDisposable _listening = [];

    /// <param name="microphone">Is disposed with the track.</param>
    public SoundTrack(Microphone? microphone, Func<bool> isMuted)
    {
        _listening.Add(App.Audio.Output.Subscribe(samples => _played.AddRange(samples.Span)));
        if (microphone is null)
            return;
        _listening.Add(App.Frame.Each(Stage.Update).Subscribe(_ => Listen(microphone, isMuted())));
        _listening.Add(microphone);
    }

    /// <summary>Stops recording, and returns the mix in 48 kHz stereo.</summary>
    public float[] Finish()
    {
        Dispose();
        var mix = new float[(int)((App.Time.Real - _start) * SampleRate + 1) * Channels];
        _played.CopyTo(0, mix, 0, Math.Min(_played.Count, mix.Length));
        for (var i = 0; i < Math.Min(mix.Length, (_spoken.Count - 1) * Upsampling * Channels); i++)
        {
            var (sample, step) = Math.DivRem(i / Channels, Upsampling);
            mix[i] = Math.Clamp(mix[i] + float.Lerp(_spoken[sample], _spoken[sample + 1], (float)step / Upsampling), -1, 1);
        }
        return mix;
    }

    public void Dispose() => _listening.Dispose();

    /// <summary>Writes the movie with this sound as an MP4 file; its video is not encoded again.</summary>
    public static async Task JoinAsync(string silentMovie, float[] sound, string file, CancellationToken cancel)
    {
        var raw = $"-f f32le -ar {SampleRate} -ac {Channels} -i pipe:0 -c:v copy -c:a aac -movflags +faststart";
        using var ffmpeg = new Ffmpeg(["-i", "file:" + silentMovie, .. raw.Split(' '), "file:" + file]);
        using var stop = cancel.Register(ffmpeg.Dispose);
        await ffmpeg.RunAsync(input => input.Write(MemoryMarshal.AsBytes(sound.AsSpan()))).WaitAsync(cancel);
    }

    private void Listen(Microphone microphone, bool isMuted)
    {
        var samples = _buffer.AsSpan(0, microphone.Read(_buffer));
        if (isMuted)
            samples.Clear();
        _spoken.AddRange(samples);
    }
}
