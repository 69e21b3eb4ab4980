namespace Engine;

/// <summary>Raw input of this frame, in render pixels from the lower left.</summary>
public sealed partial class Input
{
    private readonly AppHost _host;
    private readonly List<Touch> _touches = [];
    private readonly bool[] _down = new bool[Enum.GetValues<Key>().Length];
    private readonly Subject<KeyPress> _keys = new();
    private readonly Subject<string> _typed = new();
    private string _clipboard = "";

    internal Input(AppHost host)
    {
        _host = host;
        host.Frame.Join(Stage.Begin, 10, Advance);
    }

    /// <summary>Fingers on the screen, and those that left it in this frame; the pressed mouse counts as one.</summary>
    public IReadOnlyList<Touch> Touches => _touches;

    /// <summary>The same as a <see cref="List{T}"/>, so that a loop over it in every frame allocates nothing.</summary>
    internal List<Touch> TouchList => _touches;

    /// <summary>
    /// Whether the key is down, or was at some time since the last frame. A letter stands for the key that lies where an English keyboard has it,
    /// since a hand finds keys for steering by their place.
    /// </summary>
    public bool IsHeld(Key key) => _down[(int)key] || _newlyHeld.Contains(key);

    /// <summary>
    /// Key presses, repeats included, in one order with <see cref="Typed"/>. Keys that an input method takes for itself
    /// are not reported.
    /// </summary>
    public Observable<KeyPress> Keys => _keys;

    /// <summary>When the user last pressed a finger or a key, or wrote with an input method, by <see cref="Time.UnscaledNow"/>.</summary>
    public double PressedAt
    {
        get;
        private set
        {
            PauseBeforePress = value - field;
            field = value;
        }
    } = double.NegativeInfinity;

    /// <summary>How many seconds the user had done nothing before that.</summary>
    public double PauseBeforePress { get; private set; }

    /// <summary>Finished text from the keyboard or an input method.</summary>
    public Observable<string> Typed => _typed;

    /// <summary>Text that an input method still composes; empty when there is none.</summary>
    public string Composition { get; private set; } = "";

    /// <summary>Turns on text input, and tells the input method where the caret is; call it again when that moves.</summary>
    public void StartText(Rect caret) => Keyboard?.StartText(caret);

    /// <summary>Turns off text input.</summary>
    /// <param name="keepsLetters">
    /// Whether the letters that are down steer what takes the keys next. The last ones of a message must not, since a hand may still lie on them.
    /// </param>
    public void EndText(bool keepsLetters = false)
    {
        Composition = "";
        Keyboard?.EndText();
        if (keepsLetters)
            return;
        _newlyHeld.RemoveWhere(IsLetter);
        for (var key = Key.A; key <= Key.Z; key++)
            _down[(int)key] = false;
    }

    public string Clipboard
    {
        get => Keyboard is null ? _clipboard : Keyboard.Clipboard;
        set
        {
            _clipboard = value;
            Keyboard?.Clipboard = value;
        }
    }

    private static bool IsLetter(Key key) => key <= Key.Z;

    /// <summary>What the window offers for typing; without one, the clipboard belongs to this app alone.</summary>
    internal IKeyboard? Keyboard { get; set; }
}

/// <summary>The part of the operating system that typing needs. The window gives it to <see cref="Input.Keyboard"/>.</summary>
internal interface IKeyboard
{
    string Clipboard { get; set; }

    /// <summary>The caret is given in render pixels.</summary>
    void StartText(Rect caret);

    void EndText();
}
