namespace Engine;

/// <summary>Turns music down while somebody speaks, and slowly up again when they have finished.</summary>
internal sealed class Ducking
{
    private const float DuckedGain = 0.35f;

    /// <summary>Mean square of the quietest speech; anything below is breath or room noise.</summary>
    private const float SpeechThreshold = 1e-4f;
    private const float AttackChunks = 15;
    private const float ReleaseChunks = 120;

    /// <summary>Chunks that a pause between two words may last.</summary>
    private const int HoldChunks = 60;
    private float _gain = 1;
    private float _step;
    private int _silence = HoldChunks;

    /// <summary>Receives the speech of the chunk that is being mixed.</summary>
    public void Listen(ReadOnlySpan<float> speech)
    {
        var energy = 0f;
        foreach (var sample in speech)
            energy += sample * sample;
        _silence = energy > SpeechThreshold * speech.Length ? 0 : Math.Min(_silence + 1, HoldChunks);
        _gain += _step;
        var goal =
            _silence < HoldChunks
                ? Math.Max(_gain - (1 - DuckedGain) / AttackChunks, DuckedGain)
                : Math.Min(_gain + (1 - DuckedGain) / ReleaseChunks, 1);
        _step = goal - _gain;
    }

    /// <summary>The music's volume at this sample of the chunk.</summary>
    public float GainAt(int index) => _gain + _step * index / Mixer.ChunkLength;
}
