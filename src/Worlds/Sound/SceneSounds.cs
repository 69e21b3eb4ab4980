namespace Tesmira.Worlds;

/// <summary>Plays its own music instead of the stage's while it is enabled.</summary>
public sealed class WorldBgmPlayComponent : Component
{
    [Authored]
    private readonly string _bgmFileName = "";

    [Inject]
    private readonly WorldSoundManager _soundManager;

    private CancellationTokenSource? _start;

    protected override void OnEnable() => PlayAsync(CancellationTokenSourceHelper.Recreate(ref _start)).Forget();

    protected override void OnDisable()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _start);
        _soundManager.PlayDefaultBgm();
    }

    /// <summary>Starts a frame later, because another one that is disabled in this frame switches back to the stage's music.</summary>
    private async Task PlayAsync(CancellationToken cancel)
    {
        await App.Frame.Next(cancel);
        _soundManager.PlayTargetBgm(_bgmFileName);
    }
}

/// <summary>Plays a sound each time that its object is shown.</summary>
public sealed class GameObjectSoundEffect : Component
{
    [Authored]
    private readonly WorldSoundEffectParameter _seParameter;

    [Inject]
    private readonly WorldSoundManager _soundManager;

    public void PlaySe() => _soundManager.PlaySe(_seParameter.SeFileName, _seParameter.DelaySec);

    protected override void OnStart() => Owner.Activated.Prepend(Unit.Default).Subscribe(_ => PlaySe()).AddTo(this);
}

/// <summary>Plays a sound each time that the particle system on the same object starts or starts over.</summary>
public sealed class ParticleSoundEffect : Component
{
    [Authored]
    private readonly WorldSoundEffectParameter _seParameter;

    [Inject]
    private readonly WorldSoundManager _soundManager;

    private bool _wasStarting;

    protected override void OnUpdate()
    {
        var isStarting = Owner.Get<ParticleSystem>() is { IsPlaying: true } particles && particles.Time <= _seParameter.Threshold;
        if (isStarting && !_wasStarting)
            _soundManager.PlaySe(_seParameter.SeFileName, _seParameter.DelaySec);
        _wasStarting = isStarting;
    }
}
