namespace Tesmira.Core;

/// <summary>Plays bundled sounds by their paths: one piece of music at a time, and any number of effects and jingles.</summary>
public interface ISoundRepository
{
    /// <summary>Volume of what begins from now on, as the caller's own settings say.</summary>
    AudioGroup? BgmMixerGroup { get; set; }
    AudioGroup? SeMixerGroup { get; set; }
    AudioGroup? JingleMixerGroup { get; set; }

    /// <summary>
    /// Fades from the present piece of music to this one, which repeats. Null when it was the last one asked for already, when another
    /// is asked for meanwhile, and when there is no such sound: then the music fades to silence.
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

    /// <summary>The source may be turned while it plays; it is gone when it has ended.</summary>
    Task<AudioSource> PlaySeAsync(string path, float delay, CancellationToken cancellationToken);

    /// <inheritdoc cref="PlaySeAsync"/>
    Task<AudioSource> PlayJingleAsync(string path, float delay, CancellationToken cancellationToken);

    /// <summary>Lets go of all sounds that were loaded here; they load again when they are asked for.</summary>
    void Release();
}
