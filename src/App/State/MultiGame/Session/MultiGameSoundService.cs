/*
 * Builds the asset path of a sound from the game's service name, a folder for its kind and the
 * file name, then leaves the playing to the sound repository. Volume, mixer groups and running
 * sounds aren't tracked here, so stopping and releasing act on the repository as a whole and not
 * on one game's sounds.
 */
namespace Tesmira.Features;

/// <summary>Plays a game's music, effects and jingles from its bundle, by file name.</summary>
public sealed class MultiGameSoundService(ISoundRepository sounds)
{
    /// <summary>
    /// The name needs its extension: "theme.mp3" becomes "Sounds/BGM/theme.wav" below the game's
    /// folder, while "theme" would stay without one.
    /// </summary>
    public Task<AudioSource?> PlayBgmAsync(string serviceName, string name, float delay, CancellationToken cancel) =>
        sounds.PlayBgmAsync(PathOf(serviceName, "Sounds/BGM", name), delay, cancel);

    /// <summary>
    /// The repository takes delay before volume, the reverse of this signature. Both are floats, so
    /// a swapped pair would still compile.
    /// </summary>
    public Task<AudioSource?> PlayBgmAsync(
        string serviceName,
        string name,
        float volume,
        float delay,
        float playAtTime,
        float crossFadeDuration,
        CancellationToken cancel
    ) => sounds.PlayBgmAsync(PathOf(serviceName, "Sounds/BGM", name), delay, volume, playAtTime, crossFadeDuration, cancel);

    /// <summary>
    /// Plays as background music like the overload above, but from the folder that additional music
    /// and effects share.
    /// </summary>
    public Task<AudioSource?> PlayAdditionalBgmAsync(
        string serviceName,
        string name,
        float volume,
        float delay,
        float playAtTime,
        float crossFadeDuration,
        CancellationToken cancel
    ) => sounds.PlayBgmAsync(PathOf(serviceName, "Additional/Sound", name), delay, volume, playAtTime, crossFadeDuration, cancel);

    public Task<AudioSource> PlaySeAsync(string serviceName, string name, float delay, CancellationToken cancel) =>
        sounds.PlaySeAsync(PathOf(serviceName, "Sounds/SE", name), delay, cancel);

    public Task<AudioSource> PlayAdditionalSeAsync(string serviceName, string name, float delay, CancellationToken cancel) =>
        sounds.PlaySeAsync(PathOf(serviceName, "Additional/Sound", name), delay, cancel);

    public Task<AudioSource> PlayJingleAsync(string serviceName, string name, float delay, CancellationToken cancel) =>
        sounds.PlayJingleAsync(PathOf(serviceName, "Sounds/Jingle", name), delay, cancel);

    /// <summary>
    /// With the default of 0 the repository is asked for a stop without a fade.
    /// </summary>
    public void StopBgm(float fadeDuration = 0) => sounds.StopBgm(fadeDuration);

    public void SetBgmMixerGroup(AudioGroup? mixerGroup) => sounds.BgmMixerGroup = mixerGroup;

    public void SetSeMixerGroup(AudioGroup? mixerGroup) => sounds.SeMixerGroup = mixerGroup;

    public void SetJingleMixerGroup(AudioGroup? mixerGroup) => sounds.JingleMixerGroup = mixerGroup;

    public void Release() => sounds.Release();

    /// <summary>Every sound is a WAV file, even those that a game calls MP3.</summary>
    private static string PathOf(string serviceName, string folder, string name) =>
        $"{MyResources.Root}MultiGames/{serviceName}/{folder}/{name.Replace(".mp3", ".wav")}";
}
