namespace Engine;

/// <summary>
/// Follows every finger and sends its events to the elements. Which element handles press, release and click is decided when
/// the finger comes down; which one handles a drag, when the drag begins.
/// </summary>
internal sealed class Pointers(HitTest hitTest)
{
    /// <summary>How far a finger may tremble, in canvas units, before it drags.</summary>
    public const float DragThreshold = 8;

    /// <summary>Elements come, go and scroll under a mouse that rests, so it looks again this often.</summary>
    private const double RestingMouseSeconds = 0.2;

    /// <summary>Whoever clicks what has been in front for this long has seen it.</summary>
    private const double SecondsToNotice = 0.5;

    private readonly List<Finger> _fingers = [];
    private readonly List<SceneObject> _hits = [];
    private readonly MouseHighlight _highlight = new();

    /// <summary>Whether the user points with a mouse now, not with fingers.</summary>
    private bool _usesMouse;

    /// <inheritdoc cref="Ui.LastClicked"/>
    public SceneObject? LastClicked { get; private set; }

    /// <summary>Where the latest click was, and the element in front there, whether or not it handles clicks.</summary>
    public (SceneObject Hit, Vector2 Position)? ClickedPoint { get; private set; }

    /// <inheritdoc cref="Ui.ClickTarget"/>
    public SceneObject? ClickTarget => _fingers.Find(static finger => finger.Down)?.ClickTarget;

    /// <summary>
    /// Returns true when the press isn't for the scene behind the interface. The second press of a double click is ignored unless it hits
    /// the same element: it must not act on what the first has opened, nor on the scene if the first has closed something. A slower one is ignored
    /// if it was meant for a control, and hits what lay behind that, or the dimmed area around a sheet that has only just come.
    /// </summary>
    public bool Down(int id, Vector2 position, PressRepeat repeat)
    {
        _usesMouse = id == Input.Mouse;
        var finger = FingerOf(id);
        var hit = HitAt(position);
        // Two quick flicks of a list aren't a double click, and the second may start on another row.
        var isRepeat = repeat != PressRepeat.None && !finger.HasMoved;
        finger.Down = true;
        finger.PressNumber++;
        finger.Position = position;
        finger.PressPosition = position;
        finger.PressHit = hit;
        finger.HasMoved = false;
        finger.Dragged = null;
        UpdateHover(finger, hit);

        var clicked = PointerDispatcher.HandlerOf(hit, EventOf(finger, PointerAction.Click, hit));
        var isAccepted =
            !isRepeat
            || ReferenceEquals(clicked, finger.LastClickTarget)
            || (repeat == PressRepeat.Impatient && !HitsBehindControl(finger, hit, clicked));
        finger.LastClickTarget = clicked;
        if (!isAccepted)
        {
            // The ignored press can't start a drag either.
            finger.PressHit = null;
            return true;
        }

        finger.HasPressedControl = ControlOn(clicked) != null;
        finger.LastLayer = LayerOf(hit);
        finger.LastHits.Clear();
        finger.LastHits.AddRange(_hits);
        finger.ClickTarget = clicked;
        finger.Pressed = PointerDispatcher.HandlerOf(hit, EventOf(finger, PointerAction.Press, hit));
        if (finger.Pressed == null)
            finger.Pressed = PointerDispatcher.HandlerOf(hit, EventOf(finger, PointerAction.Release, hit));
        finger.IsClickPending = finger.ClickTarget != null;
        App.Ui.EndTypingOutside(hit);
        PointerDispatcher.Dispatch(hit, finger.Pressed, EventOf(finger, PointerAction.Press, hit));
        return !IsForScene(hit);
    }

    /// <inheritdoc cref="Ui.PassOn"/>
    public void PassOn(in PointerEvent press, Action makeWay, SceneObject? opener)
    {
        if (!IsForSomethingBehind(press, opener))
            return;
        makeWay();
        if (ReferenceEquals(HitAt(press.Position), press.Hit))
            // It makes way later. The click must not ask for that again.
            CancelClick(press.PointerId);
        else
            Down(press.PointerId, press.Position, PressRepeat.None);
    }

    public void Move(int id, Vector2 position)
    {
        _usesMouse = id == Input.Mouse;
        var finger = FingerOf(id);
        var delta = position - finger.Position;
        finger.Position = position;
        var hit = HitAt(position);
        UpdateHover(finger, hit);
        if (!finger.Down || finger.PressHit == null)
            return;

        if (finger.Dragged != null)
            PointerDispatcher.Dispatch(finger.PressHit, finger.Dragged, EventOf(finger, PointerAction.Drag, hit) with { Delta = delta });
        else if (!finger.HasMoved && IsFar(finger))
            StartDrag(finger, hit);
    }

    public void Up(int id, Vector2 position)
    {
        var finger = FingerOf(id);
        if (position != finger.Position)
            Move(id, position);
        finger.Down = false;
        var hit = HitAt(position);
        PointerDispatcher.Dispatch(finger.PressHit, finger.Pressed, EventOf(finger, PointerAction.Release, hit));

        if (finger is { PressHit: { } pressed, HasMoved: false })
            ClickedPoint = (pressed, position);
        var click = EventOf(finger, PointerAction.Click, hit);
        if (finger.ClickTarget != null && PointerDispatcher.HandlerOf(hit, click) == finger.ClickTarget)
        {
            finger.IsClickPending = finger.ClickTarget.Get<Control>() is { CanInteract: false };
            LastClicked = finger.ClickTarget;
            PointerDispatcher.Dispatch(finger.PressHit, finger.ClickTarget, click);
        }
        EndPress(finger, hit);
    }

    public void Cancel(int id)
    {
        var finger = FingerOf(id);
        finger.Down = false;
        var cancel = EventOf(finger, PointerAction.Cancel, null);
        PointerDispatcher.Dispatch(finger.PressHit, PointerDispatcher.HandlerOf(finger.PressHit, cancel), cancel);
        EndPress(finger, null);
    }

    public bool IsOverElement(Vector2 position) => HitAt(position) != null;

    /// <summary>True when the wheel turned over an element that takes it from the scene.</summary>
    public bool Wheel(Vector2 position, Vector2 turn)
    {
        var hit = HitAt(position, isForWheel: true);
        var scroll = EventOf(FingerOf(Input.Mouse), PointerAction.Scroll, hit) with { Position = position, Delta = turn };
        PointerDispatcher.Dispatch(hit, PointerDispatcher.HandlerOf(hit, scroll), scroll);
        return !IsForScene(hit);
    }

    /// <summary>
    /// Finds out what the mouse pointer should look like. While it drags something it keeps its shape. A button that shrinks under a press at its
    /// edge keeps the press.
    /// </summary>
    public PointerShape FindMouseShape()
    {
        var mouse = FingerOf(Input.Mouse);
        if (mouse.Dragged != null)
            return PointerDispatcher.ShapeOver(mouse.Dragged);
        if (!mouse.Down && App.Time.UnscaledNow - mouse.SeenAt > RestingMouseSeconds)
            UpdateHover(mouse, HitAt(mouse.Position));
        if (mouse.Over == null)
            return App.Ui.ScenePointer;
        var shape = PointerDispatcher.ShapeOver(mouse.Over);
        return shape == PointerShape.Behind ? PointerDispatcher.ShapeOver(mouse.Behind) : shape;
    }

    /// <summary>Highlights what a click would press.</summary>
    /// <param name="isInWindow">Whether the mouse is over the window.</param>
    public void HighlightUnderMouse(bool isInWindow) => _highlight.Follow(_usesMouse && isInWindow ? FingerOf(Input.Mouse).Over : null);

    /// <summary>The current press no longer leads to a click, because it already meant something else.</summary>
    public void CancelClick(int id) => FingerOf(id).CancelClick();

    /// <summary>Whether the finger's last press should lead to a click that hasn't come yet. If the press has ended, the click was lost.</summary>
    public bool IsClickPending(int id) => FingerOf(id).IsClickPending;

    /// <summary>Whether the finger drags an element.</summary>
    public bool IsDragging(int id) => FingerOf(id).Dragged != null;

    /// <summary>The number of the finger's current press.</summary>
    public int PressNumberOf(int id) => FingerOf(id).PressNumber;

    /// <summary>True while the finger has stayed where the press with this number began.</summary>
    public bool IsStillPressed(int id, int press) => FingerOf(id) is { Down: true, HasMoved: false } finger && finger.PressNumber == press;

    /// <summary>A hidden stick only takes drags. The scene gets a press there too, until it becomes one.</summary>
    private static bool IsForScene(SceneObject? hit) => hit == null || hit.GetAbove<Joystick>() is { NeedsDrag: true };

    /// <summary>
    /// Whether the last press was for a control, and this one hits something behind it, or the scene, that has only just come to the front. What lies on
    /// a lower layer was behind it, also if it was hidden meanwhile, as a live's buttons are beside a sheet.
    /// </summary>
    private static bool HitsBehindControl(Finger finger, SceneObject? hit, SceneObject? clicked) =>
        finger.HasPressedControl
        && App.Time.UnscaledNow - finger.OverSince < SecondsToNotice
        && (ControlOn(clicked) == null || finger.LastHits.Contains(hit!) || LayerOf(hit) < finger.LastLayer);

    private static UiLayer LayerOf(SceneObject? hit) =>
        hit != null && CanvasOrder.SortingCanvasOf(hit) is { Layer: { } layer } ? layer : UiLayer.Window;

    /// <summary>Whether something behind the front element handles the press or its click. What fills the screen would only close something else.</summary>
    private bool IsForSomethingBehind(in PointerEvent press, SceneObject? opener)
    {
        HitAt(press.Position);
        if (_hits.Count < 2)
            return false;
        var handler =
            PointerDispatcher.HandlerOf(_hits[1], press with { Action = PointerAction.Click }) ?? PointerDispatcher.HandlerOf(_hits[1], press);
        return handler != null && handler != opener && !HitTest.FillsScreen(handler);
    }

    private static Control? ControlOn(SceneObject? target) => target == null ? null : target.Get<Control>();

    private static void StartDrag(Finger finger, SceneObject? hit)
    {
        finger.HasMoved = true;
        // In a slow frame the finger may have moved far. Whatever exceeds the threshold is already part of the drag.
        var movement = finger.Position - finger.PressPosition;
        var withinThreshold = movement * (DragThresholdOf(finger) / movement.Length());
        var begin = EventOf(finger, PointerAction.BeginDrag, hit) with { Position = finger.PressPosition + withinThreshold, Delta = withinThreshold };
        finger.Dragged = PointerDispatcher.HandlerOf(finger.PressHit, begin);
        if (finger.Dragged == null)
            return;
        finger.CancelClick();
        if (finger.Pressed != null && finger.Pressed != finger.Dragged)
            finger.Pressed.Get<Control>()?.EndPressedState();
        PointerDispatcher.Dispatch(finger.PressHit, finger.Dragged, begin);
        PointerDispatcher.Dispatch(
            finger.PressHit,
            finger.Dragged,
            EventOf(finger, PointerAction.Drag, hit) with
            {
                Delta = movement - withinThreshold,
            }
        );
    }

    private static bool IsFar(Finger finger) => Vector2.Distance(finger.Position, finger.PressPosition) > DragThresholdOf(finger);

    private static float DragThresholdOf(Finger finger) => DragThreshold * CanvasView.Of(finger.PressHit!).Scale;

    private void EndPress(Finger finger, SceneObject? hit)
    {
        if (finger.Dragged != null)
            PointerDispatcher.Dispatch(finger.PressHit, finger.Dragged, EventOf(finger, PointerAction.EndDrag, hit));
        finger.PressHit = null;
        finger.Pressed = null;
        finger.ClickTarget = null;
        finger.Dragged = null;
        // A lifted finger is over nothing, but the mouse stays where it is.
        if (finger.Id != Input.Mouse)
            UpdateHover(finger, null);
    }

    private void UpdateHover(Finger finger, SceneObject? hit)
    {
        if (!ReferenceEquals(hit, finger.Over))
            finger.OverSince = App.Time.UnscaledNow;
        finger.Over = hit;
        finger.Behind = hit == null ? null : _hits.ElementAtOrDefault(1);
        finger.SeenAt = App.Time.UnscaledNow;
        var enter = EventOf(finger, PointerAction.Enter, hit);
        var leave = enter with { Action = PointerAction.Leave };
        var hovered = PointerDispatcher.HandlerOf(hit, enter);
        if (hovered == null)
            hovered = PointerDispatcher.HandlerOf(hit, leave);
        if (ReferenceEquals(hovered, finger.Hovered))
            return;
        var old = finger.Hovered;
        finger.Hovered = hovered;
        if (old != null)
            PointerDispatcher.Dispatch(old, old, leave);
        if (hovered != null)
            PointerDispatcher.Dispatch(hovered, hovered, enter);
    }

    private static PointerEvent EventOf(Finger finger, PointerAction action, SceneObject? hit) =>
        new(action, finger.Position)
        {
            PointerId = finger.Id,
            PressPosition = finger.PressPosition,
            Pressed = finger.Pressed,
            Hit = hit,
        };

    private SceneObject? HitAt(Vector2 position, bool isForWheel = false)
    {
        _hits.Clear();
        if (isForWheel)
            hitTest.CollectForWheel(position, _hits);
        else
            hitTest.Collect(position, _hits);
        return _hits.Count > 0 ? _hits[0] : null;
    }

    private Finger FingerOf(int id)
    {
        foreach (var finger in _fingers)
            if (finger.Id == id)
                return finger;
        _fingers.Add(new Finger(id));
        return _fingers[^1];
    }
}
