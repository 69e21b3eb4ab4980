namespace Tesmira.Fishing;

/// <summary>A spark that flies from a catch to the boss gauge.</summary>
public sealed class PowerBall : Component
{
    [Inject]
    private readonly StageObjects _stage;

    private Action? _callback;

    /// <summary>Seconds until it arrives.</summary>
    [Authored]
    private readonly float _invokeTime = 0.5f;

    public async Task PlayPowerBall(Action callback)
    {
        _callback = callback;
        Owner.Restart();
        await App.Frame.Delay(_invokeTime, Lifetime);
        RequestInvoke();
        var flash = _stage.BossGaugeUp;
        await App.Frame.Until(() => !flash.Owner.Active, Lifetime);
        await flash.ShowOnce(Lifetime);
    }

    /// <summary>Makes the ball arrive now, unless it already has.</summary>
    public void RequestInvoke()
    {
        var callback = _callback;
        _callback = null;
        callback?.Invoke();
    }

    protected override void OnCreate() =>
        App
            .Lifecycle.Paused.Skip(1)
            .Subscribe(_ =>
            {
                Owner.Active = false;
                RequestInvoke();
            })
            .AddTo(this);
}
