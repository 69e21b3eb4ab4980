namespace Engine;

/// <summary>
/// A line or a page of text to type into. It edits while it has the focus (<see cref="Ui.Focus"/>), keeps the caret in
/// view and shows what an input method composes. Positions in the text are counted in UTF-16 units.
/// </summary>
public partial class InputField : Control
{
    private readonly TextEdit _edit = new();
    private readonly Listeners<string> _changed = new();
    private readonly Listeners<string> _shown = new();
    private readonly Listeners<string> _submitted = new();
    private readonly Listeners<string> _ended = new();

    [Authored]
    public PlainText Label { get; set; }

    /// <summary>Shows while the field is empty.</summary>
    [Authored]
    public Graphic? Placeholder { get; set; }

    [Authored]
    public string Text
    {
        get => _edit.Text;
        set => Set(value, notify: true);
    }

    /// <summary>The most UTF-16 units that it takes; 0 for no limit.</summary>
    [Authored]
    public int Limit { get; set; }

    [Authored]
    public bool Multiline { get; set; }

    [Authored]
    public InputContent Content { get; set; }

    /// <summary>Keeps the focus after the enter key, for the next line.</summary>
    [Authored]
    public bool StaysOpen { get; set; }

    /// <summary>
    /// Set it while the field is only open in case that another line follows. A tap on the scene then leaves it and means the scene, too, and a letter that
    /// is held while the field is left goes on to steer.
    /// </summary>
    public bool AwaitsNextLine { get; set; }

    /// <summary>Lets the user select and copy only.</summary>
    [Authored]
    public bool ReadOnly { get; set; }

    /// <summary>
    /// Judges each new character in place of <see cref="Content"/>: receives the text around it, its position and the
    /// character, and returns what to insert, or '\0' for nothing.
    /// </summary>
    public Func<string, int, char, char>? Filter { get; set; }

    /// <summary>Where the selection began; equal to <see cref="Caret"/> when nothing is selected.</summary>
    public int Anchor
    {
        get => _edit.Anchor;
        set => Select(value, _edit.Caret);
    }

    /// <summary>Where the caret stands. Setting it moves this end of the selection only.</summary>
    public int Caret
    {
        get => _edit.Caret;
        set => Select(_edit.Anchor, value);
    }

    public bool Editing { get; private set; }

    /// <summary>Whether the user has written something since the field got the focus.</summary>
    public bool HasDraft => Editing && (App.Input.Composition != "" || (Text != "" && Text != _textAtFocus));

    public Observable<string> Changed => _changed;

    /// <summary>Emits what the user reads in the field whenever it changes: the text with what an input method still composes.</summary>
    public Observable<string> Shown => _shown;

    /// <summary>Emits on the enter key of a single line.</summary>
    public Observable<string> Submitted => _submitted;

    /// <summary>Emits whenever editing ends.</summary>
    public Observable<string> Ended => _ended;

    /// <summary>
    /// Focuses the field without a tap, on a page that is opened for typing. As long as nothing was typed, the escape key still acts on the page,
    /// and so does the return key, unless this is a field for one line after the other.
    /// </summary>
    public void AutoFocus()
    {
        App.Ui.Focus = Owner;
        _textAtFocus = Text;
        _isAutoFocused = Editing;
    }

    /// <summary>Focuses the field without a tap, for whoever was called away in the middle of a text and adds to it.</summary>
    public void GoOn()
    {
        App.Ui.Focus = Owner;
        Select(Text.Length, Text.Length);
    }

    internal bool IsOnlyAutoFocused => _isAutoFocused && Text == _textAtFocus;

    public void SetWithoutNotice(string text) => Set(text, notify: false);

    internal override void EnableCore()
    {
        base.EnableCore();
        Show();
    }

    private void Set(string text, bool notify)
    {
        text = FilterText(TypedText.Clean(text ?? "", Multiline), "", 0);
        if (Limit > 0 && text.Length > Limit)
            text = TypedText.Cut(text, Limit);
        if (text == _edit.Text)
            return;
        _edit.SetText(text);
        if (notify)
            _changed.Emit(text);
        Show();
    }

    private void Select(int anchor, int caret)
    {
        _edit.Select(anchor, caret);
        Show();
    }
}
