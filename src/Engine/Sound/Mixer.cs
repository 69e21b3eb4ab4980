namespace Engine;

/// <summary>Adds up all voices, in stereo. It allocates nothing while it mixes, so its thread never has to wait for memory.</summary>
internal sealed class Mixer
{
    public const int SampleRate = 48000;

    /// <summary>Samples of both channels that are mixed at once: ten milliseconds, over which changes of volume are spread.</summary>
    public const int ChunkLength = SampleRate / 100 * 2;

    /// <summary>The maximum number of samples that wait for <see cref="TakeRecorded"/>: five seconds. Then the oldest are lost.</summary>
    private const int MaxRecorded = SampleRate * 2 * 5;
    private const float LimiterThreshold = 0.9f;

    /// <summary>Microphones are set so loud that a voice would leave no room for any other sound.</summary>
    private const float SpeechVolume = 0.75f;

    /// <summary>Seconds within which equal sounds are heard as one.</summary>
    private const double Together = 0.08;
    private readonly Lock _gate = new();
    private readonly List<IAudioStream>[] _tracks =
    [
        [],
        [],
        [],
    ];
    private readonly float[] _music = new float[ChunkLength];
    private readonly float[] _speech = new float[ChunkLength];
    private readonly Ducking _ducking = new();
    private float[]? _recorded;
    private int _recordedLength;
    private float _lastVolume = 1;

    /// <summary>The volume of the loudspeakers. It does not change what is recorded.</summary>
    public float Volume { get; set; } = 1;

    public void Add(IAudioStream stream, AudioTrack track = AudioTrack.Effects)
    {
        lock (_gate)
        {
            if (stream is Voice voice)
                voice.Share = ShareOf(voice, _tracks[(int)track]);
            _tracks[(int)track].Add(stream);
        }
    }

    /// <summary>From now on what is mixed can be taken with <see cref="TakeRecorded"/>.</summary>
    public void Record()
    {
        lock (_gate)
            _recorded ??= new float[MaxRecorded];
    }

    /// <param name="chunk">Receives <see cref="ChunkLength"/> samples.</param>
    public void Mix(Span<float> chunk)
    {
        lock (_gate)
        {
            Mix(AudioTrack.Effects, chunk);
            Mix(AudioTrack.Music, _music);
            Mix(AudioTrack.Speech, _speech);
            if (_recorded is not null)
                Keep(chunk, _recorded);
            _ducking.Listen(_speech);
            var volume = _lastVolume;
            _lastVolume = Volume;
            var step = (_lastVolume - volume) / chunk.Length;
            for (var i = 0; i < chunk.Length; i++)
            {
                volume += step;
                chunk[i] = Limit(volume * (chunk[i] + _music[i] * _ducking.GainAt(i) + _speech[i] * SpeechVolume));
            }
        }
    }

    /// <summary>Moves what was mixed since the last call into the buffer and returns its length.</summary>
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

    /// <summary>The volume of a sound that begins together with equal ones. However many there are, they add less than 5 dB to one.</summary>
    private static float ShareOf(Voice voice, List<IAudioStream> others)
    {
        var count = 1;
        foreach (var other in others)
            if (
                other is Voice { Playing: true } equal
                && equal.Clip == voice.Clip
                && Math.Abs(equal.SecondsToStart - voice.SecondsToStart) < Together
            )
                count++;
        return 1f / (count * count);
    }

    private void Mix(AudioTrack track, Span<float> chunk)
    {
        chunk.Clear();
        var streams = _tracks[(int)track];
        for (var i = streams.Count - 1; i >= 0; i--)
            if (!streams[i].AddTo(chunk))
                streams.RemoveAt(i);
    }

    /// <summary>Records effects and music, the latter as if nobody had spoken.</summary>
    private void Keep(ReadOnlySpan<float> effects, float[] recorded)
    {
        if (_recordedLength + effects.Length > recorded.Length)
        {
            recorded.AsSpan(effects.Length).CopyTo(recorded);
            _recordedLength -= effects.Length;
        }
        for (var i = 0; i < effects.Length; i++)
            recorded[_recordedLength++] = Limit(effects[i] + _music[i]);
    }

    /// <summary>Many sounds at once may exceed what a device can play. Bending the peaks is not heard, cutting them is.</summary>
    private static float Limit(float sample)
    {
        var over = MathF.Abs(sample) - LimiterThreshold;
        return over <= 0 ? sample : MathF.CopySign(LimiterThreshold + (1 - LimiterThreshold) * MathF.Tanh(over / (1 - LimiterThreshold)), sample);
    }
}
