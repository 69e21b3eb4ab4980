namespace Engine;

/// <summary>Plays sounds. Its object's position does not matter.</summary>
public sealed class AudioSource : Component
{
    private readonly List<(Voice Voice, float Volume)> _oneShots = [];
    private Voice? _voice;
    private float _position;

    [Authored]
    public AudioClip? Clip { get; set; }

    [Authored]
    public AudioGroup? Group
    {
        get;
        set
        {
            field = value;
            UpdateVoices();
        }
    }

    /// <summary>Whether it is turned down while somebody speaks. A change applies from the next start of a sound.</summary>
    [Authored]
    public bool IsMusic { get; set; }

    [Authored]
    public bool PlayOnEnable { get; set; }

    [Authored]
    public bool Loop
    {
        get;
        set
        {
            field = value;
            UpdateVoices();
        }
    }

    [Authored]
    public float Volume
    {
        get;
        set
        {
            field = value;
            UpdateVoices();
        }
    } = 1;

    /// <summary>The speed, which also changes the pitch.</summary>
    [Authored]
    public float Pitch
    {
        get;
        set
        {
            field = value;
            UpdateVoices();
        }
    } = 1;

    /// <summary>Position within the clip, in seconds.</summary>
    public float Position
    {
        get => _voice is { Playing: true } ? (float)_voice.Position : _position;
        set
        {
            _position = value;
            if (_voice is { Playing: true })
                Begin(0);
        }
    }

    /// <summary>True from the call of <see cref="Play"/>, its delay included, to the end.</summary>
    public bool IsPlaying => _voice is { Playing: true } || _oneShots.Exists(static sound => sound.Voice.Playing);

    /// <summary>Plays from <see cref="Position"/>, which is the beginning unless it was set or the source pauses.</summary>
    public void Play(float delay = 0)
    {
        if (_voice is { Playing: true })
            _position = 0;
        Begin(delay);
    }

    /// <summary>Plays another sound over this one.</summary>
    public void PlayOnce(AudioClip clip, float volume = 1)
    {
        _oneShots.RemoveAll(static sound => !sound.Voice.Playing);
        var voice = new Voice(clip);
        _oneShots.Add((voice, volume));
        UpdateVoices();
        App.Audio.Play(voice, IsMusic);
    }

    public void Pause()
    {
        _position = Position;
        _voice?.Stop();
    }

    public void Stop()
    {
        _position = 0;
        _voice?.Stop();
        foreach (var (voice, _) in _oneShots)
            voice.Stop();
        _oneShots.Clear();
    }

    protected override void OnEnable()
    {
        if (PlayOnEnable)
            Play();
    }

    protected override void OnDisable() => Stop();

    private void Begin(float delay)
    {
        _voice?.Stop();
        _voice = null;
        if (Clip == null)
            return;
        _voice = new Voice(Clip);
        _voice.Start(_position, delay);
        _position = 0;
        UpdateVoices();
        App.Audio.Play(_voice, IsMusic);
    }

    /// <summary>Passes group, volume, pitch and loop on to the sounds that are playing.</summary>
    private void UpdateVoices()
    {
        if (_voice is not null)
        {
            _voice.Group = Group;
            _voice.Volume = Volume;
            _voice.Pitch = Pitch;
            _voice.Loop = Loop;
        }
        foreach (var (voice, volume) in _oneShots)
        {
            voice.Group = Group;
            voice.Volume = Volume * volume;
            voice.Pitch = Pitch;
        }
    }
}
