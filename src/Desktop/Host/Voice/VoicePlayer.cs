using System.Buffers.Binary;
using Concentus;

namespace Tesmira.Desktop;

/// <summary>Decodes the packets of all speakers, and mixes their voices for playback.</summary>
internal sealed class VoicePlayer : IAudioStream, IDisposable
{
    /// <summary>Our frames last 20 ms; the longest Opus frames last 60.</summary>
    private readonly float[] _decoded = new float[JitterBuffer.SampleRate * 60 / 1000];
    private readonly Dictionary<int, (IOpusDecoder Decoder, JitterBuffer Buffer)> _speakers = [];
    private readonly Lock _gate = new();
    private volatile bool _hasEnded;

    /// <summary>Receives the speaker's number and an Opus packet, on one thread at a time. A packet that cannot be decoded leaves a gap.</summary>
    public void Receive(ReadOnlySpan<byte> frame)
    {
        if (frame.Length <= sizeof(int))
            return;
        var number = BinaryPrimitives.ReadInt32LittleEndian(frame);
        if (!_speakers.TryGetValue(number, out var speaker))
        {
            speaker = (OpusCodecFactory.CreateDecoder(JitterBuffer.SampleRate, 1), new JitterBuffer());
            lock (_gate)
                _speakers[number] = speaker;
        }
        try
        {
            var count = speaker.Decoder.Decode(frame[sizeof(int)..], _decoded, _decoded.Length);
            lock (_gate)
                speaker.Buffer.Write(_decoded.AsSpan(0, count));
        }
        catch (Exception error) when (error is OpusException or ArgumentException or IndexOutOfRangeException)
        {
            speaker.Decoder.ResetState();
        }
    }

    public bool AddTo(Span<float> output)
    {
        lock (_gate)
            foreach (var (_, speaker) in _speakers)
                speaker.Buffer.AddTo(output);
        return !_hasEnded;
    }

    public void Dispose() => _hasEnded = true;
}
