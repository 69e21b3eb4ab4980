namespace Tesmira.Worlds;

/// <summary>What <see cref="WorldPlaySoundEffect.Play"/> does while the sound is already playing.</summary>
public enum DuplicateSoundPlayType
{
    None,
    Overlap,
    Overwrite,
}

/// <summary>A sound of the scene, played on request.</summary>
public sealed class WorldPlaySoundEffect : Component
{
    private readonly Subject<Unit> _onPlay = new();

    [Authored]
    private readonly AudioSource _audioSource;

    [Authored]
    private readonly DuplicateSoundPlayType _duplicateType;

    /// <summary>Emits at each start, unless the sound was already playing.</summary>
    public Observable<Unit> OnPlay => _onPlay;

    public bool IsPlaying => _audioSource.IsPlaying;

    public float GetPlayTime() => _audioSource.Position;

    public void Play()
    {
        if (!IsPlaying || _duplicateType == DuplicateSoundPlayType.Overwrite)
            OnPlaySync(0);
        else if (_duplicateType == DuplicateSoundPlayType.Overlap && _audioSource.Clip != null)
            _audioSource.PlayOnce(_audioSource.Clip);
    }

    /// <summary>Jumps to that time, and starts the sound unless it is already playing.</summary>
    public void OnPlaySync(float specifiedTime)
    {
        _audioSource.Position = specifiedTime;
        if (IsPlaying)
            return;
        _audioSource.Play();
        _onPlay.OnNext(default);
    }

    public void Stop() => _audioSource.Stop();
}
