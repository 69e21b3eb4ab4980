/*
 * Plays a world's music and sound effects through the sound service, under the service name of the
 * current live game. Setup has to run first, since CanPlay refuses all requests until that name is
 * stored. The wanted track and the permission to play it are separate state: PlayTargetBgm changes
 * the one, SetAllowBgm the other, and PlayCurrentSetBgm brings them together. Sound effects don't
 * depend on the permission.
 */
namespace Tesmira.Worlds;

/// <summary>The music and the sound effects of the world's bundle. While music isn't allowed, the requested one is remembered.</summary>
public sealed class WorldSoundManager(MultiGameSoundService soundService, WorldGameContextHolder contextHolder) : IDisposable
{
    private const float FadeDuration = 1;

    private readonly CancellationTokenSource _disposed = new();
    private string? _serviceName;
    private string _currentBgm = "";
    private string _defaultBgm = "";
    private bool _allowPlayBgm;

    public bool IsDisposed => _disposed.IsCancellationRequested;

    public void Setup(AudioGroup? bgmMixerGroup, AudioGroup? seMixerGroup, string defaultSoundName)
    {
        soundService.SetBgmMixerGroup(bgmMixerGroup);
        soundService.SetSeMixerGroup(seMixerGroup);
        _serviceName = contextHolder.GameContext.LiveGame.ServiceName;
        _defaultBgm = defaultSoundName;
        // Permission is off at first, so before SetAllowBgm(true) this only remembers the default
        // track.
        PlayDefaultBgm();
    }

    public void SetAllowBgm(bool isAllow)
    {
        _allowPlayBgm = isAllow;
        if (isAllow)
            PlayCurrentSetBgm(0);
        else
            StopBgm();
    }

    public void PlayTargetBgm(string fileName)
    {
        _currentBgm = fileName;
        PlayCurrentSetBgm(0);
    }

    public void PlayDefaultBgm() => PlayTargetBgm(_defaultBgm);

    public void PlayCurrentSetBgm(int delaySec)
    {
        if (_allowPlayBgm)
            PlayBgm(_currentBgm, delaySec);
    }

    /// <summary>
    /// Neither asks for the permission nor changes the remembered track, so a later
    /// SetAllowBgm(true) starts the remembered one, not this.
    /// </summary>
    public void PlayBgm(string fileName, int delaySec)
    {
        if (CanPlay(fileName))
            soundService.PlayBgmAsync(_serviceName!, fileName, delaySec, _disposed.Token).Forget();
    }

    public void PlaySe(string fileName, int delaySec)
    {
        if (CanPlay(fileName))
            soundService.PlaySeAsync(_serviceName!, fileName, delaySec, _disposed.Token).Forget();
    }

    public void StopBgm()
    {
        if (!IsDisposed)
            soundService.StopBgm(FadeDuration);
    }

    public void Dispose()
    {
        // Has to come before the cancellation, which makes IsDisposed true and StopBgm do nothing.
        StopBgm();
        soundService.Release();
        _disposed.Cancel();
    }

    private bool CanPlay(string fileName) => !IsDisposed && _serviceName is not null && fileName != "";
}

public sealed class WorldSoundEffectParameter : DataAsset
{
    [Authored]
    public string SeFileName { get; private set; } = "";

    [Authored]
    public int DelaySec { get; private set; }

    /// <summary>A particle system counts as starting during this many seconds.</summary>
    [Authored]
    public float Threshold { get; private set; } = 0.3f;
}
