namespace Engine;

/// <summary>Plays sounds. Where it stands does not matter.</summary>
public sealed class AudioSource : Component
{
    [Authored]
    public AudioClip? Clip { get; set; }

    [Authored]
    public AudioGroup? Group { get; set; }

    [Authored]
    public bool PlayOnEnable { get; set; }

    [Authored]
    public bool Loop { get; set; }

    [Authored]
    public float Volume { get; set; } = 1;

    /// <summary>Speed and height together.</summary>
    [Authored]
    public float Pitch { get; set; } = 1;

    /// <summary>Place within the clip, in seconds.</summary>
    public float Position
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>True from the call of <see cref="Play"/>, its delay included, to the end.</summary>
    public bool IsPlaying => throw null!;

    public void Play(float delay = 0) => throw null!;

    /// <summary>Plays another sound over this one.</summary>
    public void PlayOnce(AudioClip clip, float volume = 1) => throw null!;

    public void Pause() => throw null!;

    public void Stop() => throw null!;
}
