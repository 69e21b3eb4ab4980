namespace Engine;

/// <summary>Adds all voices up, in stereo. It allocates nothing while it mixes, so its thread never has to wait for memory.</summary>
internal sealed class Mixer
{
    public const int SampleRate = 48000;

    /// <summary>Samples of both channels that are mixed at once: ten milliseconds, over which changes of volume are spread.</summary>
    public const int ChunkLength = SampleRate / 100 * 2;

    /// <summary>What a recorder may leave waiting before the oldest sound is lost.</summary>
    private const int MostRecorded = SampleRate * 2 * 5;
    private const float LoudestClean = 0.9f;
    private readonly Lock _gate = new();
    private readonly List<IAudioStream> _voices = [];
    private readonly List<IAudioStream> _unrecorded = [];
    private float[]? _recorded;
    private int _recordedLength;

    public float Volume { get; set; } = 1;

    public void Add(IAudioStream voice, bool isRecorded = true)
    {
        lock (_gate)
            (isRecorded ? _voices : _unrecorded).Add(voice);
    }

    /// <summary>From now on what is mixed can be taken with <see cref="TakeRecorded"/>.</summary>
    public void Record()
    {
        lock (_gate)
            _recorded ??= new float[MostRecorded];
    }

    public void Mix(Span<float> chunk)
    {
        chunk.Clear();
        lock (_gate)
        {
            Mix(_voices, chunk);
            Keep(chunk);
            if (_unrecorded.Count > 0)
                Mix(_unrecorded, chunk);
        }
    }

    /// <summary>Moves what was mixed since the last call into the buffer and gives its length.</summary>
    public int TakeRecorded(ref float[] buffer)
    {
        lock (_gate)
        {
            var length = _recordedLength;
            if (buffer.Length < length)
                buffer = new float[length];
            _recorded.AsSpan(0, length).CopyTo(buffer);
            _recordedLength = 0;
            return length;
        }
    }

    private void Mix(List<IAudioStream> voices, Span<float> chunk)
    {
        for (var i = voices.Count - 1; i >= 0; i--)
            if (!voices[i].AddTo(chunk, Volume))
                voices.RemoveAt(i);
        Limit(chunk);
    }

    private void Keep(ReadOnlySpan<float> chunk)
    {
        if (_recorded is null)
            return;
        if (_recordedLength + chunk.Length > _recorded.Length)
        {
            _recorded.AsSpan(chunk.Length).CopyTo(_recorded);
            _recordedLength -= chunk.Length;
        }

        chunk.CopyTo(_recorded.AsSpan(_recordedLength));
        _recordedLength += chunk.Length;
    }

    /// <summary>Many sounds at once may exceed what a device can play. Bending the peaks is not heard, cutting them is.</summary>
    private static void Limit(Span<float> chunk)
    {
        foreach (ref var sample in chunk)
        {
            var over = MathF.Abs(sample) - LoudestClean;
            if (over > 0)
                sample = MathF.CopySign(LoudestClean + (1 - LoudestClean) * MathF.Tanh(over / (1 - LoudestClean)), sample);
        }
    }
}
