namespace Engine;

/// <summary>Shows and sets the scroll position of a scroll view. Its handle hides while there is nothing to scroll.</summary>
public sealed class ScrollBar : Control
{
    private float _value = 1;
    private float _length = 1;
    private float _grabOffset;

    [Authored]
    public SceneObject Handle { get; set; }

    /// <summary>0 to 1, with 1 at the top.</summary>
    public float Value
    {
        get => _value;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (value == _value)
                return;
            Show(value, _length);
            if (View != null)
                View.FollowBar(this);
        }
    }

    /// <summary>The view that uses this bar, as long as it runs.</summary>
    internal ScrollView? View { get; set; }

    internal bool Vertical { get; set; }

    /// <summary>Shows the scroll position, and how much of the content is in view.</summary>
    internal void Show(float value, float length)
    {
        _value = value;
        _length = Math.Clamp(length, 0.05f, 1);
        if (Handle == null)
            return;
        Handle.Active = _length < 1;
        var start = value * (1 - _length);
        Track.StretchBetween(Handle.Rect, Vertical, start, start + _length);
    }

    private protected override bool IsTabStop => false;

    private protected override PointerShape Shape => PointerShape.Arrow;

    private protected override Claim ClaimOf(in PointerEvent pointer) =>
        pointer.Action is PointerAction.BeginDrag or PointerAction.Drag or PointerAction.EndDrag ? Claim.Full : base.ClaimOf(pointer);

    private protected override void OnPointerEvent(in PointerEvent pointer)
    {
        if (pointer.Action == PointerAction.Press)
            _grabOffset = Track.GrabOffsetOf(Handle, pointer.Position, Vertical);
        if (pointer.Action is not (PointerAction.Press or PointerAction.BeginDrag or PointerAction.Drag) || _length >= 1)
            return;
        var middle = Track.FractionAt(Handle.Parent!, pointer.Position, Vertical, _grabOffset);
        Value = (middle - _length / 2) / (1 - _length);
    }
}
