namespace Engine;

/// <summary>
/// A line or a page of text to type into. It edits while it has the focus (<see cref="Ui.Focus"/>), keeps the caret in
/// view and shows what an input method composes. Places in the text are counted in UTF-16 units.
/// </summary>
public class InputField : Control
{
    [Authored]
    public PlainText Label { get; set; } = null!;

    /// <summary>Shows while the field is empty.</summary>
    [Authored]
    public Graphic? Placeholder { get; set; }

    [Authored]
    public string Text
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Most UTF-16 units that it takes; 0 takes any number.</summary>
    [Authored]
    public int Limit { get; set; }

    [Authored]
    public bool Multiline { get; set; }

    [Authored]
    public InputContent Content { get; set; }

    /// <summary>Lets the user select and copy only.</summary>
    [Authored]
    public bool ReadOnly { get; set; }

    /// <summary>
    /// Judges each new character in place of <see cref="Content"/>: gets the text before it, its place and itself, and
    /// gives what to insert, or '\0' for nothing.
    /// </summary>
    public Func<string, int, char, char>? Filter { get; set; }

    /// <summary>Where the selection began; equal to <see cref="Caret"/> when nothing is selected.</summary>
    public int Anchor
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Where the caret stands. Setting it moves this end of the selection only.</summary>
    public int Caret
    {
        get => throw null!;
        set => throw null!;
    }

    public bool Editing => throw null!;
    public Observable<string> Changed => throw null!;

    /// <summary>Emits on the enter key of a single line.</summary>
    public Observable<string> Submitted => throw null!;

    /// <summary>Emits whenever editing ends; after the escape key, with the text from before.</summary>
    public Observable<string> Ended => throw null!;

    public void SetWithoutNotice(string text) => throw null!;
}

public enum InputContent
{
    Any,
    Integer,
    Decimal,
    Alphanumeric,
    Email,
    Password,
}
