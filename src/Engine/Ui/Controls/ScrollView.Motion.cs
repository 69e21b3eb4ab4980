namespace Engine;

// Movement: dragging, flinging, the mouse wheel, and scrolling to a given position.
public partial class ScrollView : IPointerHandler, IMoving
{
    /// <summary>Canvas units for one notch of the wheel.</summary>
    internal const float UnitsPerNotch = 60;

    /// <summary>In canvas units per second. A touch on content that moves faster than this only stops it, and clicks nothing.</summary>
    private const float MaxClickSpeed = 50;

    private readonly VelocityTracker _velocityTracker = new();
    private ScrollInertia _inertiaX;
    private ScrollInertia _inertiaY;
    private Vector2 _wheel;
    private int _finger;
    private Vector2 _fingerPosition;
    private Vector2 _grabOffset;
    private Slide? _slide;

    Claim IPointerHandler.ClaimOf(in PointerEvent pointer) =>
        pointer.Action switch
        {
            _ when Content == null => Claim.None,
            PointerAction.BeginDrag or PointerAction.Scroll => CanScroll(DragAxis.IsAlong(pointer.Delta, vertical: true) ? 1 : 0)
                ? Claim.Full
                : Claim.Fallback,
            PointerAction.Drag or PointerAction.EndDrag => Claim.Full,
            _ => Claim.None,
        };

    void IPointerHandler.Handle(in PointerEvent pointer)
    {
        if (pointer.Action == PointerAction.Scroll)
            ScrollByWheel(pointer.Delta);
        else if (pointer.Action == PointerAction.BeginDrag && !Dragging)
            BeginDrag(pointer);
        else if (Dragging && pointer.PointerId == _finger)
        {
            _fingerPosition = Window.Rect.FromScreen(pointer.Position);
            if (pointer.Action == PointerAction.EndDrag)
                EndDrag();
        }
    }

    /// <summary>A press stops content that is still moving. If it was moving fast, the press won't be a click.</summary>
    void IPointerHandler.Watch(in PointerEvent pointer)
    {
        if (pointer.Action != PointerAction.Press || _slide is not null || Velocity == Vector2.Zero)
            return;
        if (Velocity.Length() > MaxClickSpeed)
            App.Ui.Pointers.CancelClick(pointer.PointerId);
        _inertiaX.Velocity = 0;
        _inertiaY.Velocity = 0;
    }

    bool IMoving.Move(float seconds)
    {
        if (Content == null)
            return false;
        var busy =
            Dragging ? FollowFinger()
            : _slide is { } slide ? AdvanceSlide(slide, seconds)
            : MoveFree(seconds);
        EmitMoved();
        return busy;
    }

    /// <summary>The position of the content when its upper left corner is at that of the window.</summary>
    internal Vector2 StartPosition
    {
        get
        {
            var window = Window.Rect.Area;
            var content = Content.Rect;
            var corner = content.LocalPosition + new Vector2(content.Area.Min.X, content.Area.Max.Y);
            return content.Position + new Vector2(window.Min.X, window.Max.Y) - corner;
        }
    }

    /// <summary>How far the content is scrolled to the right and down.</summary>
    public Vector2 Offset
    {
        get => (StartPosition - Content.Rect.Position) * new Vector2(1, -1);
        set
        {
            App.Ui.LayoutNow();
            var distance = value - Offset;
            MoveBy(0, distance.X);
            MoveBy(1, distance.Y);
        }
    }

    /// <summary>Scrolls on at once by this much, to the right or down, as far as the content goes.</summary>
    public void MoveBy(int axis, float distance)
    {
        var (min, max) = EndsOf(axis);
        var position = Content.Rect.Position[axis] + (axis == 0 ? -distance : distance);
        SetPosition(axis, Edge == ScrollEdge.Free ? position : Math.Clamp(position, min, max));
        StopScrolling();
        EmitMoved();
    }

    /// <summary>
    /// Scrolls at once until the element is as near the middle as the content goes, unless it is in view with what lies next to it: a
    /// <see cref="CellList"/> has no further cells.
    /// </summary>
    internal void Reveal(SceneObject element)
    {
        if (Content == null || !element.IsBelow(Content))
            return;
        App.Ui.LayoutNow();
        var window = Window.Rect.Area;
        var first = Window.Rect.FromScreen(element.Rect.ToScreen(element.Rect.Area.Min));
        var last = Window.Rect.FromScreen(element.Rect.ToScreen(element.Rect.Area.Max));
        var size = last - first;
        var way = (first + last) / 2 - window.Center;
        for (var axis = 0; axis < 2; axis++)
            if (ScrollsAlong(axis) && (first[axis] - size[axis] / 2 < window.Min[axis] || last[axis] + size[axis] / 2 > window.Max[axis]))
                MoveBy(axis, axis == 0 ? way.X : -way.Y);
    }

    /// <summary>Moves the content to a position in this time, and then calls back. If it is thrown, it begins at full speed.</summary>
    internal void SlideTo(Vector2 position, float seconds, bool thrown, Action arrived)
    {
        StopScrolling();
        _slide = new Slide(Content.Rect.Position, position, seconds, thrown, arrived);
        if (seconds <= 0)
            AdvanceSlide(_slide, 0);
        else
            Motor.Start(this);
    }

    /// <summary>Ends what a finger or the wheel has set going.</summary>
    private void StopScrolling()
    {
        _inertiaX = default;
        _inertiaY = default;
        _wheel = default;
    }

    private void BeginDrag(in PointerEvent pointer)
    {
        Dragging = true;
        _finger = pointer.PointerId;
        _slide = null;
        _wheel = default;
        _fingerPosition = Window.Rect.FromScreen(pointer.Position);
        _grabOffset = _fingerPosition - new Vector2(PulledTo(0), PulledTo(1));
        _velocityTracker.Start();
        _velocityTracker.Add(App.Time.UnscaledNow, _fingerPosition);
        Motor.Start(this);
    }

    private void EndDrag()
    {
        FollowFinger();
        Dragging = false;
        var velocity = _velocityTracker.VelocityAt(App.Time.UnscaledNow);
        _inertiaX.Velocity = ScrollsAlong(0) ? velocity.X : 0;
        _inertiaY.Velocity = ScrollsAlong(1) ? velocity.Y : 0;
        if (Owner.Get<Pager>() is { Running: true } pager)
            pager.SnapToPage(Velocity);
    }

    private float PulledTo(int axis)
    {
        var (min, max) = EndsOf(axis);
        var at = Content.Rect.Position[axis];
        return Edge == ScrollEdge.Elastic ? ScrollInertia.Unstretch(at, min, max, Window.Rect.Area.Size[axis]) : at;
    }

    /// <summary>Keeps the content under the finger.</summary>
    private bool FollowFinger()
    {
        _velocityTracker.Add(App.Time.UnscaledNow, _fingerPosition);
        for (var axis = 0; axis < 2; axis++)
            if (ScrollsAlong(axis))
            {
                var (min, max) = EndsOf(axis);
                var pulled = (_fingerPosition - _grabOffset)[axis];
                SetPosition(
                    axis,
                    Edge switch
                    {
                        ScrollEdge.Free => pulled,
                        ScrollEdge.Clamped => Math.Clamp(pulled, min, max),
                        _ => ScrollInertia.Stretch(pulled, min, max, Window.Rect.Area.Size[axis]),
                    }
                );
            }
        return true;
    }

    private bool MoveFree(float seconds)
    {
        // The wheel's distance is covered within about a tenth of a second, so that several notches become one smooth movement.
        var part = _wheel * (1 - MathF.Exp(-20 * seconds));
        _wheel = (_wheel - part).LengthSquared() < 0.25f ? default : _wheel - part;
        var x = Move(0, ref _inertiaX, part.X, seconds);
        var y = Move(1, ref _inertiaY, part.Y, seconds);
        return x | y | _wheel != default;
    }

    private bool Move(int axis, ref ScrollInertia inertia, float wheel, float seconds)
    {
        if (!ScrollsAlong(axis) && !IsBeyond(axis))
            return false;
        var (min, max) = EndsOf(axis);
        inertia.Position = Content.Rect.Position[axis];
        if (wheel != 0)
            inertia.Position = Edge == ScrollEdge.Free ? inertia.Position + wheel : Math.Clamp(inertia.Position + wheel, min, max);
        var busy = inertia.Step(seconds, min, max, Edge, Deceleration);
        SetPosition(axis, inertia.Position);
        return busy;
    }

    private void ScrollByWheel(Vector2 notches)
    {
        // Only a turn along its pages turns them: one up or down may be meant for a list on the page.
        if (Owner.Get<Pager>() is { Running: true } pager)
        {
            pager.Turn(Horizontal ? notches.X : -notches.Y);
            return;
        }
        // A plain wheel only turns up and down, so it also scrolls content that only moves sideways.
        if (!ScrollsAlong(1) && notches.X == 0)
            notches = new(-notches.Y, 0);
        _inertiaX.Velocity = 0;
        _inertiaY.Velocity = 0;
        _slide = null;
        _wheel -= notches * UnitsPerNotch;
        Motor.Start(this);
    }

    private bool AdvanceSlide(Slide slide, float seconds)
    {
        slide.Elapsed += seconds;
        var part = slide.Seconds > 0 ? Math.Min(1, slide.Elapsed / slide.Seconds) : 1;
        var eased = slide.Thrown ? MathF.Sin(part * MathF.PI / 2) : (1 - MathF.Cos(part * MathF.PI)) / 2;
        Content.Rect.Position = Vector2.Lerp(slide.From, slide.To, eased);
        if (part < 1)
            return true;
        _slide = null;
        slide.Arrived();
        return _slide is not null;
    }

    private bool ScrollsAlong(int axis) => axis == 0 ? Horizontal : Vertical;

    /// <summary>Whether there is more content than its window shows.</summary>
    public bool HidesContent => Content != null && (CanScroll(0) || CanScroll(1));

    /// <summary>Whether a swipe along this axis would move anything.</summary>
    private bool CanScroll(int axis) =>
        ScrollsAlong(axis) && (Edge == ScrollEdge.Free || IsBeyond(axis) || EndsOf(axis) is var ends && ends.Max - ends.Min > 0.5f);

    private bool IsBeyond(int axis)
    {
        var (min, max) = EndsOf(axis);
        var at = Content.Rect.Position[axis];
        return at < min - 0.01f || at > max + 0.01f;
    }

    private void SetPosition(int axis, float position)
    {
        var newPosition = Content.Rect.Position;
        newPosition[axis] = position;
        Content.Rect.Position = newPosition;
    }

    /// <summary>
    /// The range of the content's position: at the maximum its left or lower edge is in view, at the minimum the opposite one.
    /// Content smaller than the window has a single position, which depends on its pivot.
    /// </summary>
    private (float Min, float Max) EndsOf(int axis)
    {
        var window = Window.Rect.Area;
        var content = Content.Rect;
        var toPosition = content.Position[axis] - content.LocalPosition[axis] - content.Area.Min[axis];
        var near = window.Min[axis] + toPosition;
        var spare = window.Size[axis] - content.Area.Size[axis];
        return spare >= 0 ? (near + spare * content.Pivot[axis], near + spare * content.Pivot[axis]) : (near + spare, near);
    }

    private float FractionOf(int axis)
    {
        var (min, max) = EndsOf(axis);
        return max > min ? (max - Content.Rect.Position[axis]) / (max - min) : axis;
    }

    private sealed class Slide(Vector2 from, Vector2 to, float seconds, bool thrown, Action arrived)
    {
        public Vector2 From => from;
        public Vector2 To => to;
        public float Seconds => seconds;
        public bool Thrown => thrown;
        public Action Arrived => arrived;
        public float Elapsed { get; set; }
    }
}
