namespace Engine;

/// <summary>
/// Follows every finger and sends its events to the elements. Which element handles press, release and click is decided when
/// the finger comes down; which one handles a drag, when the drag begins.
/// </summary>
internal sealed class Pointers(HitTest hitTest)
{
    /// <summary>How far a finger may tremble, in canvas units, before it drags.</summary>
    public const float DragThreshold = 8;

    private readonly List<Finger> _fingers = [];
    private readonly List<SceneObject> _hits = [];

    /// <summary>
    /// Returns true when the press isn't for the scene behind the interface. The second press of a double click is ignored unless it hits
    /// the same element: it must not act on what the first has opened, nor on the scene if the first has closed something.
    /// </summary>
    public bool Down(int id, Vector2 position, bool repeated)
    {
        var finger = FingerOf(id);
        var hit = HitAt(position);
        // Two quick flicks of a list aren't a double click, and the second may start on another row.
        var isDoubleClick = repeated && !finger.Strayed;
        finger.Down = true;
        finger.Press++;
        finger.Position = position;
        finger.PressPosition = position;
        finger.PressHit = hit;
        finger.Strayed = false;
        finger.Dragged = null;
        GoOver(finger, hit);

        var clicked = Delivery.HandlerOf(hit, EventOf(finger, PointerAction.Click, hit));
        var isMeant = !isDoubleClick || ReferenceEquals(clicked, finger.Meant);
        finger.Meant = clicked;
        if (!isMeant)
        {
            // The ignored press can't start a drag either.
            finger.PressHit = null;
            return true;
        }

        finger.Clicked = clicked;
        finger.Pressed = Delivery.HandlerOf(hit, EventOf(finger, PointerAction.Press, hit));
        if (finger.Pressed == null)
            finger.Pressed = Delivery.HandlerOf(hit, EventOf(finger, PointerAction.Release, hit));
        finger.OwesClick = finger.Clicked != null;
        App.Ui.PressedElsewhere(hit);
        Delivery.Bring(hit, finger.Pressed, EventOf(finger, PointerAction.Press, hit));
        return hit != null;
    }

    public void Move(int id, Vector2 position)
    {
        var finger = FingerOf(id);
        var delta = position - finger.Position;
        finger.Position = position;
        var hit = HitAt(position);
        GoOver(finger, hit);
        if (!finger.Down || finger.PressHit == null)
            return;

        if (finger.Dragged != null)
            Delivery.Bring(finger.PressHit, finger.Dragged, EventOf(finger, PointerAction.Drag, hit) with { Delta = delta });
        else if (!finger.Strayed && IsFar(finger))
            Stray(finger, hit);
    }

    public void Up(int id, Vector2 position)
    {
        var finger = FingerOf(id);
        if (position != finger.Position)
            Move(id, position);
        finger.Down = false;
        var hit = HitAt(position);
        Delivery.Bring(finger.PressHit, finger.Pressed, EventOf(finger, PointerAction.Release, hit));

        var click = EventOf(finger, PointerAction.Click, hit);
        if (finger.Clicked != null && Delivery.HandlerOf(hit, click) == finger.Clicked)
        {
            finger.OwesClick = finger.Clicked.Get<Control>() is { CanInteract: false };
            Delivery.Bring(finger.PressHit, finger.Clicked, click);
        }
        EndPress(finger, hit);
    }

    public void Cancel(int id)
    {
        var finger = FingerOf(id);
        finger.Down = false;
        var cancel = EventOf(finger, PointerAction.Cancel, null);
        Delivery.Bring(finger.PressHit, Delivery.HandlerOf(finger.PressHit, cancel), cancel);
        EndPress(finger, null);
    }

    /// <summary>True when the wheel turned over an element.</summary>
    public bool Wheel(Vector2 position, Vector2 turn)
    {
        var hit = HitAt(position);
        var scroll = EventOf(FingerOf(Input.Mouse), PointerAction.Scroll, hit) with { Position = position, Delta = turn };
        Delivery.Bring(hit, Delivery.HandlerOf(hit, scroll), scroll);
        return hit != null;
    }

    /// <summary>The present press gives no click any more, because it already meant something else.</summary>
    public void NoClick(int id) => FingerOf(id).TakeBackClick();

    /// <summary>Whether the finger's last press should lead to a click that hasn't come yet. If the press has ended, the click was lost.</summary>
    public bool OwesClick(int id) => FingerOf(id).OwesClick;

    /// <summary>The number of the finger's present press.</summary>
    public int PressOf(int id) => FingerOf(id).Press;

    /// <summary>True while the finger has stayed where that press began.</summary>
    public bool Rests(int id, int press) => FingerOf(id) is { Down: true, Strayed: false } finger && finger.Press == press;

    private static void Stray(Finger finger, SceneObject? hit)
    {
        finger.Strayed = true;
        // In a slow frame the finger may have moved far. Whatever exceeds the threshold is already part of the drag.
        var way = finger.Position - finger.PressPosition;
        var withinThreshold = way * (DragThresholdOf(finger) / way.Length());
        var begin = EventOf(finger, PointerAction.BeginDrag, hit) with { Position = finger.PressPosition + withinThreshold, Delta = withinThreshold };
        finger.Dragged = Delivery.HandlerOf(finger.PressHit, begin);
        if (finger.Dragged == null)
            return;
        finger.TakeBackClick();
        if (finger.Pressed != null && finger.Pressed != finger.Dragged)
            finger.Pressed.Get<Control>()?.LetGo();
        Delivery.Bring(finger.PressHit, finger.Dragged, begin);
        Delivery.Bring(finger.PressHit, finger.Dragged, EventOf(finger, PointerAction.Drag, hit) with { Delta = way - withinThreshold });
    }

    private static bool IsFar(Finger finger) => Vector2.Distance(finger.Position, finger.PressPosition) > DragThresholdOf(finger);

    private static float DragThresholdOf(Finger finger) => DragThreshold * CanvasView.Of(finger.PressHit!).Scale;

    private static void EndPress(Finger finger, SceneObject? hit)
    {
        if (finger.Dragged != null)
            Delivery.Bring(finger.PressHit, finger.Dragged, EventOf(finger, PointerAction.EndDrag, hit));
        finger.PressHit = null;
        finger.Pressed = null;
        finger.Clicked = null;
        finger.Dragged = null;
        // A lifted finger is over nothing, but the mouse stays where it is.
        if (finger.Id != Input.Mouse)
            GoOver(finger, null);
    }

    private static void GoOver(Finger finger, SceneObject? hit)
    {
        var enter = EventOf(finger, PointerAction.Enter, hit);
        var leave = enter with { Action = PointerAction.Leave };
        var over = Delivery.HandlerOf(hit, enter);
        if (over == null)
            over = Delivery.HandlerOf(hit, leave);
        if (ReferenceEquals(over, finger.Over))
            return;
        var old = finger.Over;
        finger.Over = over;
        if (old != null)
            Delivery.Bring(old, old, leave);
        if (over != null)
            Delivery.Bring(over, over, enter);
    }

    private static PointerEvent EventOf(Finger finger, PointerAction action, SceneObject? hit) =>
        new(action, finger.Position)
        {
            PointerId = finger.Id,
            PressPosition = finger.PressPosition,
            Pressed = finger.Pressed,
            Hit = hit,
        };

    private SceneObject? HitAt(Vector2 position)
    {
        _hits.Clear();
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
