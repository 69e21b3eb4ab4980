namespace Tesmira.Worlds;

/// <summary>Has its own music played while it is enabled, in place of the stage's.</summary>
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

    /// <summary>A frame later, after another that was disabled at the same time has asked for the stage's.</summary>
    private async Task PlayAsync(CancellationToken cancel)
    {
        await App.Frame.Next(cancel);
        _soundManager.PlayTargetBgm(_bgmFileName);
    }
}

/// <summary>Sounds each time that its object is shown.</summary>
public sealed class GameObjectSoundEffect : Component
{
    [Authored]
    private readonly WorldSoundEffectParameter _seParameter;

    [Inject]
    private readonly WorldSoundManager _soundManager;

    public void PlaySe() => _soundManager.PlaySe(_seParameter.SeFileName, _seParameter.DelaySec);

    protected override void OnStart() => Owner.Activated.Prepend(Unit.Default).Subscribe(_ => PlaySe()).AddTo(this);
}

/// <summary>Sounds each time that the particle system beside it starts or starts over.</summary>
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
