namespace Engine;

/// <summary>A value between two ends, drawn as a filled bar with an optional handle.</summary>
public class Slider : Control
{
    private readonly Listeners<float> _changed;

    /// <summary>The part of the way that an arrow key moves it.</summary>
    private const float KeyStep = 0.05f;

    private float _min;
    private float _max = 1;
    private float _value;
    private float _grabOffset;

    public Slider() => _changed = new(() => _value);

    [Authored]
    public float Min
    {
        get => _min;
        set
        {
            _min = value;
            Set(_value, notify: true);
        }
    }

    [Authored]
    public float Max
    {
        get => _max;
        set
        {
            _max = value;
            Set(_value, notify: true);
        }
    }

    [Authored]
    public bool WholeNumbers { get; set; }

    /// <summary>Kept between the ends; setting it notifies the subscribers of <see cref="Changed"/>.</summary>
    [Authored]
    public float Value
    {
        get => _value;
        set => Set(value, notify: true);
    }

    /// <summary>The value as 0 to 1.</summary>
    public float Fraction
    {
        get => _max > _min ? (_value - _min) / (_max - _min) : 0;
        set => Value = _min + (_max - _min) * value;
    }

    [Authored]
    public bool Vertical { get; set; }

    [Authored]
    public SceneObject? FillRect { get; set; }

    [Authored]
    public SceneObject? Handle { get; set; }

    /// <summary>Emits the current value, then every change.</summary>
    public Observable<float> Changed => _changed;

    public void SetWithoutNotice(float value) => Set(value, notify: false);

    internal override void EnableCore()
    {
        base.EnableCore();
        Show();
    }

    private protected override Claim ClaimOf(in PointerEvent pointer) =>
        pointer.Action switch
        {
            // A swipe across the slider may be meant to scroll the page around it.
            PointerAction.BeginDrag => DragAxis.IsAlong(pointer.Delta, Vertical) ? Claim.Full : Claim.Fallback,
            PointerAction.Drag or PointerAction.EndDrag or PointerAction.Click => Claim.Full,
            _ => base.ClaimOf(pointer),
        };

    private protected override void OnPointerEvent(in PointerEvent pointer)
    {
        if (pointer.Action == PointerAction.Press)
            _grabOffset = Track.GrabOffsetOf(Handle, pointer.Position, Vertical);

        // In something that scrolls, a press alone may still become a swipe.
        var waits = pointer.Action == PointerAction.Press && Owner.GetAbove<ScrollView>() is not null;
        if (!waits && pointer.Action is PointerAction.Press or PointerAction.BeginDrag or PointerAction.Drag or PointerAction.Click)
            Fraction = Track.FractionAt(TrackElement, pointer.Position, Vertical, _grabOffset);
    }

    internal override bool TakeKey(in KeyPress press)
    {
        // The arrows across it move the focus.
        var direction =
            press.Key == (Vertical ? Key.Down : Key.Left) ? -1
            : press.Key == (Vertical ? Key.Up : Key.Right) ? 1
            : 0;
        Value += direction * (WholeNumbers ? 1 : (_max - _min) * KeyStep);
        return direction != 0;
    }

    /// <summary>The element along which the handle moves.</summary>
    private SceneObject TrackElement =>
        (
            Handle != null ? Handle.Parent
            : FillRect != null ? FillRect.Parent
            : null
        ) ?? Owner;

    private void Set(float value, bool notify)
    {
        value = Math.Max(_min, Math.Min(_max, WholeNumbers ? MathF.Round(value) : value));
        if (value == _value)
        {
            Show();
            return;
        }
        _value = value;
        Show();
        if (notify)
            _changed.Emit(value);
    }

    private void Show()
    {
        if (!Running)
            return;
        if (FillRect != null)
            Track.StretchBetween(FillRect.Rect, Vertical, 0, Fraction);
        if (Handle != null)
            Track.AnchorAt(Handle.Rect, Vertical, Fraction);
    }
}
