using Concentus;
using Concentus.Enums;

namespace Tesmira.Desktop;

/// <summary>Turns the microphone into Opus packets, on a thread of its own, so that a slow frame does not interrupt the sound.</summary>
internal sealed class VoiceCapture : IDisposable
{
    /// <summary>20 ms, the usual length of an Opus frame.</summary>
    private const int FrameLength = Microphone.SampleRate / 50;
    private const int BitsPerSecond = 32_000;
    private const int RestMilliseconds = 5;
    private const float QuietestDecibels = -50;
    private const float LoudestDecibels = -10;
    private readonly Microphone _microphone;
    private readonly Thread _thread;
    private volatile bool _hasEnded;
    private int _loudest = -1;

    /// <param name="microphone">Disposed together with this object.</param>
    /// <param name="gain">Called for each frame.</param>
    /// <param name="send">Receives a packet every 20 ms.</param>
    public VoiceCapture(Microphone microphone, Func<float> gain, Action<byte[]> send)
    {
        _microphone = microphone;
        _thread = new Thread(() => Listen(gain, send)) { Name = "Microphone", IsBackground = true };
        _thread.Start();
    }

    /// <summary>0 for a quiet room, 100 for a loud voice.</summary>
    public static int LoudnessOf(ReadOnlySpan<float> samples)
    {
        var energy = 0f;
        foreach (var sample in samples)
            energy += sample * sample;
        var decibels = 10 * MathF.Log10(energy / samples.Length);
        return (int)Math.Clamp(100 * (decibels - QuietestDecibels) / (LoudestDecibels - QuietestDecibels), 0, 100);
    }

    /// <summary>The loudness of the loudest frame since the last call; -1 when there was none.</summary>
    public int TakeLoudness() => Interlocked.Exchange(ref _loudest, -1);

    /// <summary>Nothing is sent after this has returned.</summary>
    public void Dispose()
    {
        _hasEnded = true;
        _thread.Join();
        _microphone.Dispose();
    }

    private void Listen(Func<float> gain, Action<byte[]> send)
    {
        using var encoder = OpusCodecFactory.CreateEncoder(Microphone.SampleRate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
        encoder.Bitrate = BitsPerSecond;
        encoder.Complexity = 3;
        var frame = new float[FrameLength];
        // Five times the average packet size at this bit rate.
        var packet = new byte[400];
        var filled = 0;
        while (!_hasEnded)
        {
            filled += _microphone.Read(frame.AsSpan(filled));
            if (filled < FrameLength)
            {
                Thread.Sleep(RestMilliseconds);
                continue;
            }
            filled = 0;
            var boost = gain();
            foreach (ref var sample in frame.AsSpan())
                sample = Math.Clamp(sample * boost, -1, 1);
            _loudest = Math.Max(_loudest, LoudnessOf(frame));
            send(packet[..encoder.Encode(frame, FrameLength, packet, packet.Length)]);
        }
    }
}
