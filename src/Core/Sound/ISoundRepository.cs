namespace Tesmira.Core;

/// <summary>Plays bundled sounds by their paths: one piece of music at a time, and any number of effects and jingles.</summary>
public interface ISoundRepository
{
    /// <summary>The volume group for music that starts from now on; null for none.</summary>
    AudioGroup? BgmMixerGroup { get; set; }
    AudioGroup? SeMixerGroup { get; set; }
    AudioGroup? JingleMixerGroup { get; set; }

    /// <summary>
    /// Cross-fades from the current music to this one, which loops. Returns null if this music was the last one requested, if
    /// another is requested meanwhile, or if there is no such sound: then the music fades to silence.
    /// </summary>
    Task<AudioSource?> PlayBgmAsync(
        string path,
        float delay,
        float volume,
        float playAtTime,
        float crossFadeDuration,
        CancellationToken cancellationToken
    );

    Task<AudioSource?> PlayBgmAsync(string path, float delay, CancellationToken cancellationToken) =>
        PlayBgmAsync(path, delay, volume: 1, cancellationToken);

    Task<AudioSource?> PlayBgmAsync(string path, float delay, float volume, CancellationToken cancellationToken) =>
        PlayBgmAsync(path, delay, volume, playAtTime: 0, crossFadeDuration: 0.5f, cancellationToken);

    /// <summary>Ends the music, at once unless it is told to fade.</summary>
    void StopBgm(float fadeDuration = 0);

    /// <summary>The caller may adjust the source while it plays. It is destroyed when the sound has ended.</summary>
    Task<AudioSource> PlaySeAsync(string path, float delay, CancellationToken cancellationToken);

    /// <inheritdoc cref="PlaySeAsync"/>
    Task<AudioSource> PlayJingleAsync(string path, float delay, CancellationToken cancellationToken);

    /// <summary>Unloads all sounds that were loaded here. They load again when they are next played.</summary>
    void Release();
}
