/*
 * A press sets a time that OnUpdate checks, sending ticks to the subject given to
 * AttachButtonBehaviour until release, leaving, cancelling or disabling clears _pressedAt.
 */
namespace Tesmira.Fishing;

/// <summary>Makes an image tick once when tapped, and again and again while it is held. One image is held at a time.</summary>
public sealed class CommonHoldImageTrigger : Component
{
    private const double DelayFirst = 1;
    private const double DelaySecondAndMore = 0.2;

    private Subject<Unit>? _onTick;
    private double? _pressedAt;
    private double _nextTickAt;

    /// <summary>
    /// Reuses the image's trigger if it has one, so a second call replaces the subject and doesn't
    /// double the ticks.
    /// </summary>
    public static void AttachButtonBehaviour(Graphic targetImage, Subject<Unit> onTickEvent) =>
        (targetImage.Owner.Get<CommonHoldImageTrigger>() ?? targetImage.Owner.Add<CommonHoldImageTrigger>())._onTick = onTickEvent;

    protected override void OnCreate()
    {
        Owner.On(PointerAction.Press).Subscribe(_ => Press()).AddTo(this);
        Owner.On(PointerAction.Release).Subscribe(_ => Release()).AddTo(this);
        Owner.On(PointerAction.Leave).Merge(Owner.On(PointerAction.Cancel)).Subscribe(_ => _pressedAt = null).AddTo(this);
    }

    protected override void OnUpdate()
    {
        if (_pressedAt is null || App.Time.Now < _nextTickAt)
            return;
        // Counted from now, so a slow frame gives one tick, not a burst to catch up.
        _nextTickAt = App.Time.Now + DelaySecondAndMore;
        _onTick?.OnNext(default);
    }

    protected override void OnDisable() => _pressedAt = null;

    private void Press()
    {
        if (!App.Scene.GetAll<CommonHoldImageTrigger>().Any(other => other._pressedAt is not null))
        {
            _pressedAt = App.Time.Now;
            _nextTickAt = App.Time.Now + DelayFirst;
        }
    }

    private void Release()
    {
        // With _pressedAt null the comparison is false. A press at 10 s released at 10.4 s ticks
        // here; one held to 11.1 s has ticked in OnUpdate and adds nothing.
        var isTap = App.Time.Now - _pressedAt < DelayFirst;
        _pressedAt = null;
        if (isTap)
            _onTick?.OnNext(default);
    }
}
