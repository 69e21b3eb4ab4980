/*
 * Adds the finger's movement to an angle and, when the swipe ends, animates that angle to the
 * nearest step and then publishes it. Swipes and animations both go through Turn, which keeps
 * _inputRotation equal to the Z angle of the target.
 */
namespace Tesmira.Fishing;

/// <summary>Turns a wheel with the finger, and lets it snap to the nearest step.</summary>
public sealed class SwipeStepRotator : Component
{
    [Authored]
    private readonly SwipeController _swipeController;

    [Authored]
    private readonly SceneObject? _targetTransform;

    [Authored]
    private readonly float _stepRotation = 60;

    private readonly Subject<int> _adjusted = new();
    private float _inputRotation;
    private Tween? _adjusting;

    /// <summary>The angle that a swipe has snapped to.</summary>
    public Observable<int> OnSwipeAdjustedAsObservable => _adjusted;

    /// <summary>
    /// With a step of 60, 95 becomes 125 and then 2 whole steps, so 120. An angle of 340 becomes
    /// 370, which the remainder brings to 10, so 0.
    /// </summary>
    public static float NearestStep(float angle, float step) => (int)((int)(Wrap(angle) + step / 2) % 360 / step) * step;

    /// <summary>
    /// Does nothing while an earlier rotation is playing, and doesn't publish the angle as a swipe
    /// does.
    /// </summary>
    public Task SelectManual(int angle, float fixedDuration = 0) =>
        _adjusting is { IsPlaying: true } ? Task.CompletedTask : Rotate(angle, fixedDuration > 0.001f ? fixedDuration : 0.5f).Finished(Lifetime);

    protected override void OnStart()
    {
        // A snap that went on would pull the wheel away from the finger.
        _swipeController.OnSwipeStartAsObservable.Subscribe(_ => _adjusting?.Kill()).AddTo(this);
        _swipeController.OnSwipeMovingAsObservable.Subscribe(swipe => Turn(_inputRotation + swipe.DeltaAngle * 1.2f)).AddTo(this);
        _swipeController.OnSwipeEndAsObservable.Subscribe(_ => Adjust(NearestStep(_inputRotation, _stepRotation))).AddTo(this);
    }

    private static float Wrap(float angle) => angle - MathF.Floor(angle / 360) * 360;

    private void Adjust(float angle) => Rotate(angle, 0.3f).Then(() => _adjusted.OnNext((int)angle));

    private Tween Rotate(float angle, float duration)
    {
        // The end is the start plus a difference, so _inputRotation may leave the range from 0 to
        // 360; NearestStep wraps it.
        _adjusting = Tween
            .Value(_inputRotation, _inputRotation + Rotations.Difference(_inputRotation, angle), duration, Turn)
            .With(Ease.OutBounce)
            .BoundTo(this);
        return _adjusting;
    }

    private void Turn(float angle)
    {
        var target = _targetTransform != null ? _targetTransform : Owner;
        _inputRotation = angle;
        target.LocalAngles = target.LocalAngles with { Z = angle };
    }
}

/// <summary>Stays upright on a wheel.</summary>
public sealed class KeepAngle : Component
{
    protected override void OnLate() => Owner.Rotation = Quaternion.Identity;
}
