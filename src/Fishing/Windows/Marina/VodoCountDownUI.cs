namespace Tesmira.Fishing;

/// <summary>Three, two, one, with a bell for each.</summary>
public sealed class VodoCountDownUI : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Authored]
    private readonly Animator _countDownAnimator;

    [Authored]
    private readonly string _countDownKey = "count";

    [Authored]
    private readonly string _countDownEndKey = "go";

    public bool IsPlayingCountdown => _countDownAnimator.Running && _countDownAnimator.State().NormalizedTime != 0;

    /// <summary>To be called once: each call would add another bell.</summary>
    public void SetupEvents()
    {
        var events = _countDownAnimator.Owner.Require<AnimationEventReceiver>();
        events.On(_countDownKey).Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeCountdownBell01)).AddTo(this);
        events.On(_countDownEndKey).Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeWindowPopup01)).AddTo(this);
    }

    /// <summary>Emits once, when the count is nearly over.</summary>
    public Observable<Unit> PlayCountDown()
    {
        _countDownAnimator.Owner.Restart();
        return _countDownAnimator
            .States()
            .Where(static state => state.NormalizedTime >= Defines.MarinaTriggerTimeCountdownAnimationEnd)
            .Take(1)
            .AsUnitObservable();
    }

    public void Hide() => _countDownAnimator.Owner.Active = false;
}
