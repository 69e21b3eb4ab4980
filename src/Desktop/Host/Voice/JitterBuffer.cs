namespace Tesmira.Desktop;

/// <summary>
/// One speaker's samples between the network and the loudspeakers. It fills before it plays, so that late frames are not heard; when
/// it runs dry there is a gap, and when it overflows the oldest sound is lost, so the delay never grows.
/// </summary>
internal sealed class JitterBuffer
{
    public const int SampleRate = 48_000;
    public const int Milliseconds = 80;
    private const int Length = SampleRate / 1000 * Milliseconds;

    /// <summary>The number of samples over which sound fades in and out, since a hard cut would click.</summary>
    private const float Fade = SampleRate / 500;
    private readonly Queue<float> _samples = new(2 * Length);
    private bool _isPlaying;
    private int _samplesSinceStart;

    public void Write(ReadOnlySpan<float> samples)
    {
        if (_samples.Count + samples.Length > 2 * Length)
        {
            // What follows the cut fades in.
            _samplesSinceStart = 0;
            while (_samples.Count > 0 && _samples.Count + samples.Length > Length)
                _samples.Dequeue();
        }
        foreach (var sample in samples)
            _samples.Enqueue(sample);
        _isPlaying |= _samples.Count >= Length;
    }

    public void AddTo(Span<float> stereo)
    {
        for (var i = 0; _isPlaying && i < stereo.Length; i += 2)
        {
            _samplesSinceStart = Math.Min(_samplesSinceStart + 1, Length);
            var sample = Math.Min(1, Math.Min(_samplesSinceStart, _samples.Count) / Fade) * _samples.Dequeue();
            stereo[i] += sample;
            stereo[i + 1] += sample;
            if (_samples.Count == 0)
            {
                _isPlaying = false;
                _samplesSinceStart = 0;
            }
        }
    }
}
