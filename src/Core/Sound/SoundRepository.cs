/*
 * Loads sounds by path and plays each through a source of its own. Music goes through
 * PlayBgmAsync, which numbers its requests so that a load overtaken by a newer request, a stop or
 * the end of this object is dropped. Effects and jingles share PlayOnceAsync, which remembers
 * nothing about them: each source is destroyed once it stops playing. OnCreate has to run before
 * any music starts, since it makes the object that holds the music's sources.
 */
namespace Tesmira.Core;

/// <summary>Every sound has a source of its own below this object, the music below another, so that all of it can end together.</summary>
public sealed class SoundRepository : Component, ISoundRepository
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private SceneObject _music = null!;
    private AudioSource? _bgm;
    /// <summary>
    /// The music last requested, set before it has loaded. Empty after a stop or a failed load, so
    /// that the same path is accepted again.
    /// </summary>
    private string _bgmPath = "";
    /// <summary>
    /// The number of the latest request. A load remembers its own number and gives up when the two
    /// differ after waiting.
    /// </summary>
    private int _bgmRequest;

    public AudioGroup? BgmMixerGroup { get; set; }
    public AudioGroup? SeMixerGroup { get; set; }
    public AudioGroup? JingleMixerGroup { get; set; }

    public async Task<AudioSource?> PlayBgmAsync(
        string path,
        float delay,
        float volume,
        float playAtTime,
        float crossFadeDuration,
        CancellationToken cancellationToken
    )
    {
        // This also holds while that music is still loading, so a second call neither restarts it
        // nor loads it twice.
        if (path == _bgmPath)
            return null;
        _bgmPath = path;
        var request = ++_bgmRequest;
        AudioClip? clip;
        try
        {
            // Stops at a clip, at a newer request, or when CheckAssetBundle is false for the path.
            // In the last two cases the clip may be null.
            clip = await NetworkUtil.RepeatUntilAsync(
                clip => clip != null || request != _bgmRequest || !MyResources.CheckAssetBundle(path),
                () => LoadAsync(path, cancellationToken),
                cancellationToken
            );
        }
        catch when (request == _bgmRequest)
        {
            // Music that failed to load may be requested again.
            _bgmPath = "";
            // The filter above keeps overtaken requests out of this block. They throw as well, but
            // must not clear the path, which by then belongs to the newer request.
            throw;
        }
        // This check comes before _bgm is touched, so an overtaken request can't fade out the
        // music that replaced it.
        if (request != _bgmRequest)
            return null;
        // The old music is faded only now, so it keeps playing while the new clip loads.
        FadeOut(crossFadeDuration);
        if (clip == null)
        {
            _bgm = null;
            return null;
        }
        _bgm = MakeSource(clip, _music, BgmMixerGroup);
        _bgm.Loop = true;
        _bgm.IsMusic = true;
        // The fade below starts from the source's current volume, so it has to be 0 before
        // playback begins.
        _bgm.Volume = 0;
        _bgm.Position = Math.Max(playAtTime, 0);
        _bgm.Play(delay);
        FadeTo(_bgm, volume, crossFadeDuration);
        return _bgm;
    }

    /// <summary>
    /// Raising the number discards music that is still loading. Without a fade, every source below
    /// the music object goes at once, including earlier ones that are still fading out; with one,
    /// the current source is destroyed when its fade ends.
    /// </summary>
    public void StopBgm(float fadeDuration)
    {
        _bgmPath = "";
        _bgmRequest++;
        if (fadeDuration <= 0)
            _music.DestroyChildren();
        else
            FadeOut(fadeDuration);
    }

    public Task<AudioSource> PlaySeAsync(string path, float delay, CancellationToken cancellationToken) =>
        PlayOnceAsync(path, SeMixerGroup, delay, cancellationToken);

    public Task<AudioSource> PlayJingleAsync(string path, float delay, CancellationToken cancellationToken) =>
        PlayOnceAsync(path, JingleMixerGroup, delay, cancellationToken);

    public void Release() => _unLoader.UnloadAll();

    protected override void OnCreate() => _music = new SceneObject("Music", Owner);

    protected override void OnDestroy()
    {
        // Discards music that is still loading.
        _bgmRequest++;
        Release();
    }

    /// <summary>
    /// The source is kept in a local because _bgm already refers to the next music by the time the
    /// fade ends and the old source is destroyed.
    /// </summary>
    private void FadeOut(float seconds)
    {
        var last = _bgm;
        if (last != null)
            FadeTo(last, 0, seconds).Then(() => last.Owner.Destroy());
    }

    private static Tween FadeTo(AudioSource source, float volume, float seconds)
    {
        // A fade-in may still be running when the fade-out starts. Both would set the volume, so
        // the earlier one is ended first.
        source.KillTweens();
        return Tween.To(() => source.Volume, value => source.Volume = value, volume, seconds).BoundTo(source);
    }

    private static AudioSource MakeSource(AudioClip? clip, SceneObject parent, AudioGroup? group)
    {
        var source = new SceneObject("Sound", parent).Add<AudioSource>();
        source.Clip = clip;
        source.Group = group;
        return source;
    }

    private async Task<AudioSource> PlayOnceAsync(string path, AudioGroup? group, float delay, CancellationToken cancellationToken)
    {
        var clip = await LoadAsync(path, cancellationToken);
        Lifetime.ThrowIfCancellationRequested();
        var source = MakeSource(clip, Owner, group);
        source.Play(delay);
        // Not awaited, so the caller gets the source as soon as it has started and not when the
        // sound is over.
        DestroyAtEndAsync(source).Forget();
        return source;
    }

    private static async Task DestroyAtEndAsync(AudioSource source)
    {
        // The source's lifetime ends the wait if the source is destroyed before its sound is over.
        await App.Frame.Until(() => !source.IsPlaying, source.Lifetime);
        source.Owner.Destroy();
    }

    /// <summary>Throws if this object was destroyed while the sound was loading, which can happen on a slow connection.</summary>
    private async Task<AudioClip?> LoadAsync(string path, CancellationToken cancellationToken)
    {
        var clip = await MyResources.LoadAudioClipAsync(path, _unLoader, cancellationToken);
        Lifetime.ThrowIfCancellationRequested();
        return clip;
    }
}
