namespace Engine;

/// <summary>Sound that is made while it plays.</summary>
public interface IAudioStream
{
    /// <summary>Adds the next samples to the output, 48 kHz stereo; false when it has ended. Runs on the sound thread, and must not wait.</summary>
    bool AddTo(Span<float> output);
}
