/*
 * Turns the touches of each frame into one TransformStep and reports it between Began and Ended.
 * OnUpdate lets the base count the fingers, measures the step, and emits it if anything changed.
 * The gesture stays active while fingers rest and ends when none is left or the component is
 * disabled.
 */
namespace Engine;

/// <summary>Moving, pinching and rotating with one or more fingers. The mouse wheel pinches too.</summary>
public sealed class TransformGesture : Gesture
{
    /// <summary>Scale factor for one notch of the wheel.</summary>
    private const float ScalePerNotch = 1.1f;

    private readonly Listeners<Unit> _began = new();
    private readonly Listeners<TransformStep> _moved = new();
    private readonly Listeners<Unit> _ended = new();
    private bool _active;

    public Observable<Unit> Began => _began;
    public Observable<TransformStep> Moved => _moved;
    public Observable<Unit> Ended => _ended;

    /// <summary>The wheel counts as a pinch of two fingers.</summary>
    public static TransformStep PinchOf(Vector2 pointer, float notches) => new(2, pointer, Vector2.Zero, MathF.Pow(ScalePerNotch, notches), 0);

    protected override void OnUpdate()
    {
        // Comes first because it refreshes TouchCount, which decides below whether the gesture is
        // over.
        base.OnUpdate();
        var step = Measure();
        // The wheel replaces what the fingers did in this frame. With no finger down, Began, Moved
        // and Ended all come in the same frame.
        if (App.Input.WorldWheel != 0)
            step = PinchOf(App.Input.HoverPosition, App.Input.WorldWheel);

        if (step.Movement != Vector2.Zero || step.Scale != 1 || step.Angle != 0)
        {
            if (!_active)
                _began.Emit(Unit.Default);
            _active = true;
            _moved.Emit(step);
        }
        if (_active && TouchCount == 0)
            Finish();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        // Whoever got Began must also get Ended, and no further update may come to send it.
        if (_active)
            Finish();
    }

    private void Finish()
    {
        _active = false;
        _ended.Emit(Unit.Default);
    }

    /// <summary>Compares only fingers that were down in the last frame too, so that adding or lifting a finger causes no jump.</summary>
    private static TransformStep Measure()
    {
        var count = 0;
        var now = Vector2.Zero;
        var before = Vector2.Zero;
        foreach (var touch in App.Input.TouchList)
            if (WasDownBefore(touch))
            {
                count++;
                now += touch.Position;
                before += touch.Previous;
            }
        // Avoids dividing by zero below. A scale of 1 means no change, so this step isn't emitted.
        if (count == 0)
            return new(0, default, default, 1, 0);

        now /= count;
        before /= count;
        var spread = 0f;
        var spreadBefore = 0f;
        var turn = 0f;
        foreach (var touch in App.Input.TouchList)
            if (count > 1 && WasDownBefore(touch))
            {
                var arm = touch.Position - now;
                var armBefore = touch.Previous - before;
                spread += arm.Length();
                spreadBefore += armBefore.Length();
                // Each finger adds its share of the average: if two fingers differ by 10 degrees
                // each, the turn is 5 + 5 = 10.
                turn += Rotations.Difference(Degrees(armBefore), Degrees(arm)) / count;
            }
        // Two fingers 100 pixels apart have arms of 50 each, so moving to 150 apart gives 150 /
        // 100 = 1.5. Fingers almost on the centre would give wild ratios, so the scale stays 1.
        return new(count, now, now - before, spread > 1 && spreadBefore > 1 ? spread / spreadBefore : 1, turn);
    }

    private static bool WasDownBefore(in Touch touch) => !touch.TakenByUi && touch.Phase is TouchPhase.Moved or TouchPhase.Stationary;

    private static float Degrees(Vector2 arm) => MathF.Atan2(arm.Y, arm.X) * 180 / MathF.PI;
}
