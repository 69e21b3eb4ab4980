namespace Engine;

/// <summary>Raw input of this frame, in render pixels from the lower left.</summary>
public sealed class Input
{
    internal Input(AppHost host) { }

    /// <summary>Fingers on the screen, and those that left it in this frame; the pressed mouse counts as one.</summary>
    public IReadOnlyList<Touch> Touches => throw null!;

    public bool IsHeld(Key key) => throw null!;

    /// <summary>
    /// Key presses, repeats included, in one order with <see cref="Typed"/>. Keys that an input method takes for itself
    /// do not come.
    /// </summary>
    public Observable<KeyPress> Keys => throw null!;

    /// <summary>Finished text from the keyboard or an input method.</summary>
    public Observable<string> Typed => throw null!;

    /// <summary>Text that an input method still composes; empty when there is none.</summary>
    public string Composition => throw null!;

    /// <summary>Turns on text input, and tells the input method where the caret is; call it again when that moves.</summary>
    public void StartText(Rect caret) => throw null!;

    public void EndText() => throw null!;

    public string Clipboard
    {
        get => throw null!;
        set => throw null!;
    }
}
