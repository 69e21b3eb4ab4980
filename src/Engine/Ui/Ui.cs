namespace Engine;

/// <summary>The user interface as a whole: hit tests, focus, keys and layout.</summary>
public sealed class Ui
{
    /// <summary>Whoever walks by clicks makes one a second. Only after a longer pause is a click surely meant for what is there by then.</summary>
    public const double PauseSeconds = 1.1;

    /// <summary>A second press of a key within this time is one of a double press.</summary>
    public const double DoublePressSeconds = 0.4;

    private readonly HitTest _hitTest;
    private SceneObject? _focus;
    private SceneObject? _ring;
    private SurpriseGuard? _guard;
    private int _typingEndedAt = -1;
    private double _focusReturnedAt = double.NegativeInfinity;

    internal Ui(AppHost host)
    {
        _hitTest = new HitTest(host);
        Pointers = new Pointers(_hitTest);
        Layout = new Layout(host);
        host.Frame.Join(Stage.Layout, 0, Layout.Run);
        host.Frame.Join(Stage.Destroy, 2, Layout.ComputeRects); // so that destroyed elements leave no gap in this frame
        host.Assets.Register<StyleSheet>("css", static (file, path, _) => StyleSheetReader.Read(file, path));
        host.Input.Keys.Subscribe(this, static (press, ui) => ui.HandleKey(press));
        host.Input.Typed.Subscribe(this, static (text, ui) => ui.EditedField?.Type(text));
    }

    /// <summary>
    /// Draws the canvases of the screen, as far as it sees their layers; a canvas on the first layer counts as "UI". Without
    /// it, they all lie over every camera's image.
    /// </summary>
    public Camera? Camera { get; set; }

    /// <summary>What the mouse pointer looks like over the scene, where no element takes touches.</summary>
    public PointerShape ScenePointer { get; set; }

    /// <summary>Collects everything under the point that takes touches, front to back.</summary>
    public void Hit(Vector2 screenPoint, List<SceneObject> hits) => _hitTest.Collect(screenPoint, hits);

    /// <summary>Whether a page fills the screen, so that nothing of the scene can be seen.</summary>
    public bool HidesScene
    {
        get
        {
            foreach (var image in App.Scene.Running<Image>())
                if (image.SolidColor is { A: >= 1 } && HitTest.FillsScreen(image.Owner) && CanvasGroup.AlphaOf(image.Owner) >= 1)
                    return true;
            return false;
        }
    }

    /// <summary>Sends the event to the listeners of exactly this object; false when it has none.</summary>
    public bool Send(SceneObject target, PointerEvent pointer) => PointerDispatcher.Send(target, pointer);

    /// <summary>
    /// For the clear area around something that is open. If the press was aimed at an element behind that area, <paramref name="makeWay"/> closes
    /// what is open, and the element gets the press. Otherwise nothing happens.
    /// </summary>
    /// <param name="press">What the clear area received.</param>
    /// <param name="makeWay">Called during this call, or not at all.</param>
    /// <param name="opener">The element whose click has opened it. A second click there only closes it.</param>
    public void PassOn(in PointerEvent press, Action makeWay, SceneObject? opener = null) => Pointers.PassOn(press, makeWay, opener);

    /// <summary>The element that got the latest click, which may be destroyed by now.</summary>
    public SceneObject? LastClicked => Pointers.LastClicked;

    /// <summary>The element that gets a click if the finger that is down is lifted now; null if there is none.</summary>
    public SceneObject? ClickTarget => Pointers.ClickTarget;

    /// <summary>The element that receives keys and typed text, or null.</summary>
    public SceneObject? Focus
    {
        get => _focus == null ? null : _focus;
        set
        {
            if (ReferenceEquals(value, _focus))
                return;
            var previousField = FieldOn(_focus);
            _focus = value;
            if (_ring != null)
                _ring.Destroy();
            _ring = null;
            previousField?.EndEditing();
            if (!ReferenceEquals(value, _focus))
                return; // a subscriber of the field that ended has chosen another element
            if (ControlOn(value) is { CanInteract: true })
                _ring = FocusRing.Around(value!);
            FieldOn(value)?.BeginEditing();
        }
    }

    /// <summary>
    /// Gives the focus back to what had it before something opened. If a double press of a key has closed that, the second press does nothing: it would
    /// open it again.
    /// </summary>
    public void ReturnFocus(SceneObject element)
    {
        Focus = element;
        _focusReturnedAt = App.Time.UnscaledNow;
    }

    /// <summary>Whether keys go into a text.</summary>
    public bool IsTyping => EditedField != null;

    /// <summary>The field whose text the user is editing, or null.</summary>
    public InputField? EditedField => FieldOn(_focus) is { Editing: true } editing ? editing : null;

    /// <summary>Whether a list is open to choose from before a scene. Enter then presses only what has the focus.</summary>
    public bool IsChoosing => OpenList != null;

    /// <summary>Whether the last key press went to what has the focus. All others that get the press too should ignore it.</summary>
    public bool TookKey { get; private set; }

    /// <summary>
    /// Call it when something comes by itself, such as a question: nobody should answer it by a tap or key that was meant for something else.
    /// A field that has the focus still gets the keys until the user pauses.
    /// </summary>
    /// <param name="awaitsPause">False when the user goes on with what lies beneath or beside it, which may be played with quick taps.</param>
    /// <param name="seconds">Longer where the user repeats something at a slower pace.</param>
    /// <param name="over">What has come, if the user can go on around it at once: only taps there and the back key are held back, also after it has gone.
    /// Null for the whole window.</param>
    public void GuardFirstMoment(bool awaitsPause = true, double seconds = SurpriseGuard.MinSeconds, SceneObject? over = null)
    {
        if (_guard == null)
            _guard = SurpriseGuard.Make(over);
        _guard.Begin(awaitsPause, seconds, over);
    }

    /// <summary>Whether taps and keys are still held back from what has just come.</summary>
    internal bool IsGuarded => _guard != null;

    /// <summary>Whether this is what holds them back. It lies over everything, but hides nothing.</summary>
    public bool IsGuard(SceneObject element) => _guard != null && _guard.Owner == element;

    /// <summary>Lays out everything now, so that sizes can be read in the same call.</summary>
    public void LayoutNow() => Layout.ComputeRects();

    internal Pointers Pointers { get; }
    internal Layout Layout { get; }

    /// <summary>What now lies over the element that had the focus, such as a question, gets the key instead.</summary>
    private void HandleKey(in KeyPress press)
    {
        if (_guard != null && _guard.HoldsBack(press.Key))
        {
            // Who walks holds a key down for long.
            if (!press.Repeated)
                _guard.AwaitPause();
            EditedField?.HandleKey(press);
            TookKey = true;
            return;
        }
        if (_focus != null && _focus.IsCovered(countsGuard: false))
            Focus = null;
        var field = EditedField;
        if (field == null)
        {
            // It may have been scrolled out of view, where nobody would see what the key does.
            var isSecondPress = press.Key is Key.Enter or Key.Space && App.Time.UnscaledNow - _focusReturnedAt < DoublePressSeconds;
            TookKey = isSecondPress || (ControlOn(_focus) is { CanInteract: true } control && control.Owner.IsInReach() && control.TakeKey(press));
            if (press.Key == Key.Escape)
                Focus = null;
        }
        else
        {
            TookKey = !field.IsOnlyAutoFocused || !(press.Key == Key.Escape || (press.Key == Key.Enter && !field.StaysOpen));
            if (TookKey || press.Key == Key.Escape)
                field.HandleKey(press);
        }
        if (press.Key == Key.Tab)
            FocusNext(back: press.Modifiers.HasFlag(KeyModifiers.Shift));
        else if (!TookKey && field == null && DirectionOf(press.Key) is { } direction && !HasArrowReader)
        {
            if (_focus != null || HidesScene)
                FocusTowards(direction);
            // Before a scene, an arrow may be meant for something else.
            else if (OpenList is { } list)
                FocusIn(list, direction);
            TookKey = _focus != null && _focus.IsInReach();
        }
    }

    private static SceneObject? OpenList =>
        App.Scene.GetAll<IArrowList>().Select(static list => list.ArrowList).FirstOrDefault(static list => list != null);

    private static bool HasArrowReader => App.Scene.GetAll<IArrowReader>().Any(static reader => reader.ReadsArrows);

    /// <summary>The control that was clicked last, as long as it is in view.</summary>
    private Control? ClickedStop => ControlOn(LastClicked) is { TakesTab: true } clicked && clicked.Owner.IsInReach() ? clicked : null;

    /// <summary>Goes on from what was clicked last in the list. Otherwise it begins with the first control in view.</summary>
    private void FocusIn(SceneObject list, Vector2 direction)
    {
        if (ClickedStop is { } clicked && clicked.Owner.IsBelow(list))
            FocusTowards(direction);
        else
            _ = FindStops().Where(stop => stop.Owner.IsBelow(list) && stop.Owner.IsInReach()).Any(TryFocus);
    }

    /// <summary>Focuses the next or previous control at which the tab key stops. After the last comes the first.</summary>
    private void FocusNext(bool back)
    {
        var stops = FindStops();
        if (back)
            stops.Reverse();
        var from = ControlOn(_focus);
        // The one that had the focus may be hidden by now, such as a button that can be used once.
        var start = from == null ? 0 : stops.FindIndex(stop => CompareStops(stop, from) * (back ? -1 : 1) > 0);
        var following = start < 0 ? [] : stops.Skip(start);
        // Of a long list, only the rows in view are there.
        if (from != null && from.Owner.GetAbove<CellList>() is { } list && !following.Any(stop => stop.Owner.IsBelow(list.Owner)))
            if (list.ScrollToStop(back) is { } hidden && TryFocus(hidden))
                return;
        _ = following.Concat(stops).Any(TryFocus);
    }

    /// <summary>What is in front comes first. Within a canvas the order is that of the tree, but the way out of a page comes last.</summary>
    private static int CompareStops(Control first, Control second)
    {
        var canvas = CanvasView.RootOf(first.Owner)!;
        var other = CanvasView.RootOf(second.Owner)!;
        if (canvas != other)
            return CanvasOrder.Compare(other, canvas);
        var byExit = LeavesPage(first).CompareTo(LeavesPage(second));
        return byExit != 0 ? byExit : SceneObject.CompareOrder(first.Owner, second.Owner);
    }

    /// <summary>
    /// Focuses the nearest control in this direction, if there is one. Without a focus, it goes on from the control that was clicked last. If that isn't
    /// in view, it begins with the control nearest to the last click, or on a page that has opened since then, with the first.
    /// </summary>
    private void FocusTowards(Vector2 direction)
    {
        if (ControlOn(_focus) == null && ClickedStop is { } clicked)
            Focus = clicked.Owner;
        if (ControlOn(_focus) is not { } from)
        {
            if (Pointers.ClickedPoint is not { } click || click.Hit == null || !click.Hit.IsInReach())
                FocusNext(back: false);
            else
                _ = FindStops()
                    .OrderBy(LeavesPage)
                    .ThenBy(stop => DistanceTo(click.Position, stop.Owner.Rect.OnScreen()))
                    .Where(static stop => stop.Owner.IsInReach())
                    .Any(TryFocus);
            return;
        }
        var start = from.Owner.Rect.OnScreen();
        var canvas = CanvasView.RootOf(from.Owner);
        _ = FindStops()
            .Where(stop => stop != from && CanvasView.RootOf(stop.Owner) == canvas)
            .Select(stop => (Stop: stop, Way: WayBetween(start, stop.Owner.Rect.OnScreen(), direction)))
            .Where(static found => found.Way is not null)
            .OrderBy(static found => found.Way)
            .Any(found => TryFocus(found.Stop));
    }

    private static float DistanceTo(Vector2 point, in Rect area) => Vector2.Distance(point, Vector2.Clamp(point, area.Min, area.Max));

    /// <summary>How far it is from one element to another in this direction; null if the other lies elsewhere.</summary>
    private static float? WayBetween(in Rect from, in Rect to, Vector2 direction)
    {
        const float detourCost = 3;
        var way = to.Center - from.Center;
        var sizes = (from.Size + to.Size) / 2;
        var gap = Vector2.Max(Vector2.Zero, Vector2.Abs(way) - sizes);
        var across = new Vector2(direction.Y, direction.X);
        // An element of the same row isn't above or below, even if it is a little higher.
        if (Vector2.Dot(way, direction) <= Vector2.Dot(sizes, Vector2.Abs(direction)) / 2)
            return null;
        var middles = MathF.Abs(Vector2.Dot(way, across));
        return Vector2.Dot(gap, Vector2.Abs(direction)) + detourCost * Vector2.Dot(gap, Vector2.Abs(across)) + middles / 10;
    }

    private static Vector2? DirectionOf(Key key) =>
        key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => Vector2.UnitY,
            Key.Down => -Vector2.UnitY,
            _ => null,
        };

    /// <summary>Brings the control into view and focuses it; false if a tap couldn't reach it there.</summary>
    private bool TryFocus(Control control)
    {
        Reveal(control.Owner);
        if (!control.Owner.IsInReach())
            return false;
        Focus = control.Owner;
        return true;
    }

    /// <summary>Scrolls the list around the element, after those around that list. The other pages of a pager stay out of reach.</summary>
    private static void Reveal(SceneObject element)
    {
        if (element.Parent is not { } parent || parent.GetAbove<ScrollView>() is not { } list || list.Owner.Get<Pager>() is not null)
            return;
        Reveal(list.Owner);
        if (list.Owner.IsInReach())
            list.Reveal(element);
    }

    /// <summary>The controls at which the keys may stop, in the order of the tab key.</summary>
    private static List<Control> FindStops()
    {
        foreach (var list in App.Scene.GetAll<CellList>())
            list.SortCells();
        var stops = App.Scene.GetAll<Control>().Where(static control => control.TakesTab && CanvasView.RootOf(control.Owner) != null).ToList();
        stops.Sort(CompareStops);
        return stops;
    }

    private static bool LeavesPage(Control control) => control is Button { LeavesPage: true };

    private static Control? ControlOn(SceneObject? element) => element == null ? null : element.Get<Control>();

    private static InputField? FieldOn(SceneObject? element) => ControlOn(element) as InputField;

    /// <summary>Whether a press in this frame has ended the typing.</summary>
    internal bool HasPressEndedTyping => _typingEndedAt == App.Time.FrameCount;

    /// <summary>A press outside the focused element ends the typing.</summary>
    internal void EndTypingOutside(SceneObject? hit)
    {
        if (_focus == null || (hit != null && hit.IsBelow(_focus)))
            return;
        if (EditedField is { IsOnlyAutoFocused: false, AwaitsNextLine: false })
            _typingEndedAt = App.Time.FrameCount;
        Focus = null;
    }
}
