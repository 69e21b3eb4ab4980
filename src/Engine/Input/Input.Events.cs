namespace Engine;

/// <summary>
/// Queues the events that the window, or a test, reports. The Begin stage of the next frame sends them on in the same order.
/// A touch has one phase per frame, so if it begins and ends within a frame, its end and all later events wait for the next
/// one. A frame takes any number of key presses, or fast typing would lag further and further behind.
/// </summary>
public sealed partial class Input
{
    /// <summary>The mouse's finger id. Those of touches count from 1.</summary>
    internal const int Mouse = 0;

    /// <summary>How far the wheel turned up in this frame over the world, not over the interface.</summary>
    internal float WorldWheel { get; private set; }

    /// <summary>Where the mouse is when it is not pressed.</summary>
    public Vector2 HoverPosition { get; private set; }

    /// <summary>A tap takes two frames. Whoever taps faster than that must not wait for long until their next click elsewhere acts.</summary>
    private const double MaxLagSeconds = 1.5;

    private readonly Queue<QueuedEvent> _waiting = new();
    private readonly List<int> _moved = [];
    private readonly HashSet<Key> _newlyHeld = [];

    /// <summary>Keys that went down while no text was edited, to steer for example. Held on, they write nothing into a field that is opened meanwhile.</summary>
    private readonly HashSet<Key> _heldBeforeText = [];

    /// <summary>The last event was the repetition of such a key, and what it would write comes next.</summary>
    private bool _dropsText;

    /// <param name="id">The finger.</param>
    /// <param name="position">Where it comes down.</param>
    /// <param name="repeat">Whether it follows another press at the same place.</param>
    internal void PointerDown(int id, Vector2 position, PressRepeat repeat = PressRepeat.None) =>
        _waiting.Enqueue(new(EventKind.Down, id, position) { Repeat = repeat, At = _host.Time.UnscaledNow });

    /// <summary>The same for a press that only the scene gets: over the interface it does nothing.</summary>
    internal void SceneDown(int id, Vector2 position) => _waiting.Enqueue(new(EventKind.SceneDown, id, position));

    /// <summary>Also for a mouse that is not pressed.</summary>
    internal void PointerMove(int id, Vector2 position) => _waiting.Enqueue(new(EventKind.Move, id, position));

    internal void PointerUp(int id, Vector2 position) => _waiting.Enqueue(new(EventKind.Up, id, position));

    /// <summary>The operating system has cancelled the touch.</summary>
    internal void PointerCancel(int id) => _waiting.Enqueue(new(EventKind.Cancel, id, default));

    /// <summary>The turn counts in notches, right and up.</summary>
    internal void Wheel(Vector2 position, Vector2 turn) => _waiting.Enqueue(new(EventKind.Wheel, Mouse, position) { Turn = turn });

    /// <summary>Also for Shift, Control, Alt and Command, from which the modifiers of other keys follow.</summary>
    internal void KeyDown(Key key) => KeyDown(key, key, repeated: false);

    /// <param name="key">What is printed on it; null for what the app doesn't react to.</param>
    /// <param name="place">Under which <see cref="IsHeld"/> knows it; null for no key of those.</param>
    /// <param name="repeated">Whether it is held down.</param>
    internal void KeyDown(Key? key, Key? place, bool repeated) =>
        _waiting.Enqueue(
            new(EventKind.KeyDown, 0, default)
            {
                Key = key,
                Place = place,
                Repeated = repeated,
            }
        );

    internal void KeyUp(Key place) => _waiting.Enqueue(new(EventKind.KeyUp, 0, default) { Place = place });

    internal void Type(string text) => _waiting.Enqueue(new(EventKind.Type, 0, default) { Text = text });

    /// <summary>The input method's current composition; empty when it ends.</summary>
    internal void Compose(string text) => _waiting.Enqueue(new(EventKind.Compose, 0, default) { Text = text });

    /// <summary>For a window that loses the keyboard: it won't be told when the keys that are down now are released.</summary>
    internal void ReleaseKeys()
    {
        for (var key = 0; key < _down.Length; key++)
            if (_down[key])
                KeyUp((Key)key);
    }

    /// <summary>Begins the frame: updates the phases of known touches, and sends on the events since the last frame.</summary>
    internal void Advance()
    {
        _newlyHeld.Clear();
        WorldWheel = 0;
        for (var i = _touches.Count - 1; i >= 0; i--)
            if (_touches[i].Phase is TouchPhase.Ended or TouchPhase.Cancelled)
                _touches.RemoveAt(i);
            else
                _touches[i] = _touches[i] with { Phase = TouchPhase.Stationary, Previous = _touches[i].Position };

        while (_waiting.TryPeek(out var next) && DispatchSafely(next))
            _waiting.Dequeue();
        DispatchMoves();
    }

    /// <summary>An event whose handler throws counts as done. Otherwise it would be sent again in every frame, and block all later ones.</summary>
    private bool DispatchSafely(in QueuedEvent next)
    {
        try
        {
            return Dispatch(next);
        }
        catch (Exception error)
        {
            _host.Log.StepError(error);
            return true;
        }
    }

    /// <summary>False when it must wait for the next frame.</summary>
    private bool Dispatch(in QueuedEvent next)
    {
        var dropsText = _dropsText;
        _dropsText = false;
        return next.Kind switch
        {
            EventKind.Down => IsOverdue(next) ? TapAtOnce(next) : Down(next.Id, next.Position, next.Repeat),
            EventKind.SceneDown => _host.Ui.Pointers.IsOverElement(next.Position) || Down(next.Id, next.Position, PressRepeat.None),
            EventKind.Move => Move(next.Id, next.Position),
            EventKind.Up => Up(next.Id, next.Position, TouchPhase.Ended),
            EventKind.Cancel => Up(next.Id, null, TouchPhase.Cancelled),
            EventKind.Wheel => TurnWheel(next.Position, next.Turn),
            EventKind.KeyDown => PressKey(next.Key, next.Place, next.Repeated),
            EventKind.KeyUp => ReleaseKey(next.Place!.Value),
            EventKind.Type => dropsText || EnterText(next.Text),
            _ => SetComposition(next.Text),
        };
    }

    /// <summary>Whether it is one of many taps at the same place that hold up those after it.</summary>
    private bool IsOverdue(in QueuedEvent press)
    {
        if (press.Repeat == PressRepeat.None || _host.Time.UnscaledNow - press.At <= MaxLagSeconds)
            return false;
        var presses = 0;
        foreach (var next in _waiting)
            if (next.Kind == EventKind.Down && next.Id == press.Id)
                presses++;
        return presses > 1;
    }

    /// <summary>
    /// The interface gets the whole tap, without a frame of its own. What the taps before it have opened has come by now, so that this one can't
    /// open it again. The scene doesn't see it.
    /// </summary>
    private bool TapAtOnce(in QueuedEvent press)
    {
        DispatchMoves();
        _host.Ui.Pointers.Down(press.Id, press.Position, press.Repeat);
        _host.Ui.Pointers.Up(press.Id, press.Position);
        return true;
    }

    private bool Down(int id, Vector2 position, PressRepeat repeat)
    {
        var index = IndexOf(id);
        if (index >= 0)
        {
            // A touch that has ended stays in the list until the next frame. One whose end was never reported is cancelled here.
            if (_touches[index].Phase is not (TouchPhase.Ended or TouchPhase.Cancelled))
                Up(id, null, TouchPhase.Cancelled);
            return false;
        }

        DispatchMoves();
        PressedAt = _host.Time.UnscaledNow;
        var taken = _host.Ui.Pointers.Down(id, position, repeat);
        _touches.Add(new Touch(id, TouchPhase.Began, position, position) { TakenByUi = taken });
        return true;
    }

    private bool Move(int id, Vector2 position)
    {
        var index = IndexOf(id);
        if (index >= 0)
        {
            // A touch begins where it was pressed, also when a slow frame holds the way from there.
            if (_touches[index].Phase is TouchPhase.Began or TouchPhase.Ended or TouchPhase.Cancelled)
                return false;
            _touches[index] = _touches[index] with { Position = position, Phase = TouchPhase.Moved };
        }
        else if (id != Mouse)
            return true;
        else
            HoverPosition = position;

        if (!_moved.Contains(id))
            _moved.Add(id);
        return true;
    }

    private bool Up(int id, Vector2? position, TouchPhase phase)
    {
        var index = IndexOf(id);
        if (index < 0 || _touches[index].Phase is TouchPhase.Ended or TouchPhase.Cancelled)
            return true;
        var touch = _touches[index];
        if (touch.Phase != TouchPhase.Stationary && touch.Phase != TouchPhase.Moved)
            return false;

        var end = position ?? touch.Position;
        _touches[index] = touch with { Phase = phase, Position = end };
        DispatchMoves();
        if (phase == TouchPhase.Ended)
            _host.Ui.Pointers.Up(id, end);
        else
            _host.Ui.Pointers.Cancel(id);
        return true;
    }

    private bool TurnWheel(Vector2 position, Vector2 turn)
    {
        DispatchMoves();
        HoverPosition = position;
        // A plain wheel turns sideways with Shift. Some systems do that themselves.
        if (IsHeld(Key.Shift) && turn.X == 0)
            turn = new(-turn.Y, 0);
        if (!_host.Ui.Pointers.Wheel(position, turn))
            WorldWheel += turn.Y;
        return true;
    }

    private bool PressKey(Key? key, Key? place, bool repeated)
    {
        PressedAt = _host.Time.UnscaledNow;
        if (Composition.Length > 0)
            return true; // the input method reads the keys now
        if (place is { } held)
        {
            if (!repeated)
            {
                _newlyHeld.Add(held);
                if (!_host.Ui.IsTyping)
                    _heldBeforeText.Add(held);
            }
            _dropsText = repeated && _heldBeforeText.Contains(held);
            _down[(int)held] = true;
        }
        if (key is { } printed)
            _keys.OnNext(new KeyPress(printed, Modifiers, repeated));
        return true;
    }

    private bool ReleaseKey(Key place)
    {
        _down[(int)place] = false;
        _heldBeforeText.Remove(place);
        return true;
    }

    private bool EnterText(string text)
    {
        PressedAt = _host.Time.UnscaledNow; // an input method may have kept the keys to itself
        Composition = "";
        _typed.OnNext(text);
        return true;
    }

    private bool SetComposition(string text)
    {
        if (text != Composition)
            PressedAt = _host.Time.UnscaledNow;
        Composition = text;
        return true;
    }

    private KeyModifiers Modifiers =>
        (_down[(int)Key.Shift] ? KeyModifiers.Shift : 0)
        | (_down[(int)Key.Control] ? KeyModifiers.Control : 0)
        | (_down[(int)Key.Alt] ? KeyModifiers.Alt : 0)
        | (_down[(int)Key.Command] ? KeyModifiers.Command : 0);

    /// <summary>A mouse may report a thousand moves a second. Elements get the latest once a frame, and before a press, release or scroll.</summary>
    private void DispatchMoves()
    {
        while (_moved.Count > 0)
        {
            var id = _moved[0];
            _moved.RemoveAt(0);
            var index = IndexOf(id);
            _host.Ui.Pointers.Move(id, index < 0 ? HoverPosition : _touches[index].Position);
            if (index >= 0 && _host.Ui.Pointers.IsDragging(id))
                _touches[index] = _touches[index] with { TakenByUi = true };
        }
    }

    private int IndexOf(int id)
    {
        for (var i = 0; i < _touches.Count; i++)
            if (_touches[i].Id == id)
                return i;
        return -1;
    }

    private enum EventKind
    {
        Down,
        SceneDown,
        Move,
        Up,
        Cancel,
        Wheel,
        KeyDown,
        KeyUp,
        Type,
        Compose,
    }

    private readonly record struct QueuedEvent(EventKind Kind, int Id, Vector2 Position)
    {
        public Vector2 Turn { get; init; }
        public Key? Key { get; init; }
        public Key? Place { get; init; }
        public bool Repeated { get; init; }
        public PressRepeat Repeat { get; init; }

        /// <summary>When the press was reported.</summary>
        public double At { get; init; }
        public string Text { get; init; } = "";
    }
}
