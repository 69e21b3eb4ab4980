namespace Engine;

/// <summary>The user interface as a whole: hit tests, focus, keys and layout.</summary>
public sealed class Ui
{
    private readonly HitTest _hitTest;
    private SceneObject? _focus;
    private int _typingEndedAt = -1;

    internal Ui(AppHost host)
    {
        _hitTest = new HitTest(host);
        Pointers = new Pointers(_hitTest);
        Layout = new Layout(host);
        host.Frame.Join(Stage.Layout, 0, Layout.Run);
        host.Frame.Join(Stage.Destroy, 2, Layout.ComputeRects); // so that destroyed elements leave no gap in this frame
        host.Assets.Register<StyleSheet>("css", static (file, path, _) => StyleSheetReader.Read(file, path));
        host.Input.Keys.Subscribe(this, static (press, ui) => ui.HandleKey(press));
        host.Input.Typed.Subscribe(this, static (text, ui) => ui.EditingField()?.Type(text));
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

    /// <summary>The element that receives typed text, or null.</summary>
    public SceneObject? Focus
    {
        get => _focus == null ? null : _focus;
        set
        {
            if (ReferenceEquals(value, _focus))
                return;
            var previousField = FieldOn(_focus);
            _focus = value;
            previousField?.EndEditing();
            if (!ReferenceEquals(value, _focus))
                return; // a subscriber of the field that ended has chosen another element
            FieldOn(value)?.BeginEditing();
        }
    }

    /// <summary>Whether the last key press went to a field in which the user types. All others that get the press too should ignore it.</summary>
    public bool TookKey { get; private set; }

    /// <summary>Lays out everything now, so that sizes can be read in the same call.</summary>
    public void LayoutNow() => Layout.ComputeRects();

    internal Pointers Pointers { get; }
    internal Layout Layout { get; }

    /// <summary>The field that is being edited.</summary>
    private InputField? EditingField() => FieldOn(_focus) is { Editing: true } editing ? editing : null;

    /// <summary>What now lies over the field that was being edited, such as a question, gets the key instead.</summary>
    private void HandleKey(in KeyPress press)
    {
        if (EditingField() is { } edited && edited.Owner.IsCovered())
            Focus = null;
        var field = EditingField();
        var isForPage = press.Key is Key.Escape or Key.Enter && field is { IsOnlyAutoFocused: true };
        TookKey = field != null && !isForPage;
        if (TookKey || press.Key == Key.Escape)
            field?.HandleKey(press);
        else if (press.Key == Key.Tab)
            FocusNext(null, back: press.Modifiers.HasFlag(KeyModifiers.Shift));
    }

    /// <summary>
    /// Focuses the next or previous field of the same canvas. After the last comes the first. While nobody types, it begins with the first or
    /// last field in front.
    /// </summary>
    internal void FocusNext(InputField? from, bool back)
    {
        var fields = App.Scene.GetAll<InputField>().Where(field => field == from || (field.CanInteract && IsBeside(field, from))).ToList();
        if (fields.Count == 0)
            return;
        var start =
            from != null ? fields.IndexOf(from)
            : back ? 0
            : -1;
        var chosen = fields[(start + (back ? fields.Count - 1 : 1)) % fields.Count].Owner;
        chosen.GetAbove<ScrollView>()?.Reveal(chosen);
        Focus = chosen;
    }

    private static bool IsBeside(InputField field, InputField? other)
    {
        if (other != null)
            return CanvasView.RootOf(field.Owner) == CanvasView.RootOf(other.Owner);
        // Of a list in front, it may be scrolled out of view.
        var list = field.Owner.GetAbove<ScrollView>();
        return (list == null ? field.Owner : list.Owner).IsInReach();
    }

    private static InputField? FieldOn(SceneObject? element) => element == null ? null : element.Get<InputField>();

    /// <summary>Whether a press in this frame has ended the typing. Such a tap should do nothing else.</summary>
    internal bool HasPressEndedTyping => _typingEndedAt == App.Time.FrameCount;

    /// <summary>A press outside the focused element ends the typing.</summary>
    internal void EndTypingOutside(SceneObject? hit)
    {
        if (_focus == null || (hit != null && hit.IsBelow(_focus)))
            return;
        if (EditingField() is { IsOnlyAutoFocused: false })
            _typingEndedAt = App.Time.FrameCount;
        Focus = null;
    }
}
