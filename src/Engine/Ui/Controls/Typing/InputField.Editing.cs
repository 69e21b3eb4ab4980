using System.Text;

namespace Engine;

// Editing: what the keyboard and the input method do to the text.
public partial class InputField
{
    /// <summary>The limit of a field that sets none, since laying out a whole book that was pasted by mistake would take too long.</summary>
    private const int MaxLength = 16382;

    private string _textAtFocus = "";
    private bool _isAutoFocused;

    /// <summary>The caret's distance from the left, which the up and down keys try to keep.</summary>
    private float? _column;

    /// <summary>Called when the field gets the focus. Selects all; if a finger has tapped the field, the caret then moves there.</summary>
    internal void BeginEditing()
    {
        if (!CanInteract || Label == null)
            return;
        Editing = true;
        _textAtFocus = _edit.Text;
        _column = null;
        _edit.Select(0, _edit.Text.Length);
        Show();
        Motor.Start(this);
    }

    internal void EndEditing()
    {
        if (!Editing)
            return;
        Editing = false;
        _isAutoFocused = false;
        _dragPosition = null; // if a finger is still dragging, its EndDrag won't reach the field any more
        KeepComposition();
        App.Input.EndText(keepsLetters: AwaitsNextLine);
        _edit.Select(0, 0);
        Show();
        _ended.Emit(_edit.Text);
    }

    /// <summary>Makes what is being composed part of the text: the user already sees it there.</summary>
    private void KeepComposition()
    {
        var composed = App.Input.Composition;
        if (composed.Length == 0)
            return;
        App.Input.EndText(keepsLetters: AwaitsNextLine);
        Type(composed);
    }

    internal void Type(string text)
    {
        if (ReadOnly)
            return;
        var rest = _edit.Text.Remove(_edit.Start, _edit.End - _edit.Start);
        text = TypedText.Cut(TypedText.Clean(text, Multiline), MaxLength);
        text = FilterText(text, rest, _edit.Start);
        text = TypedText.Cut(text, Math.Max(0, (Limit > 0 ? Limit : MaxLength) - rest.Length));
        if (text.Length > 0)
            _edit.Replace(text);
        OnEdited(changed: text.Length > 0);
    }

    internal void HandleKey(in KeyPress press)
    {
        var shift = press.Modifiers.HasFlag(KeyModifiers.Shift);
        // Some keyboard layouts type letters with Control and Alt, such as the Polish one on Windows.
        var control = (press.Modifiers & (KeyModifiers.Control | KeyModifiers.Command)) != 0 && !press.Modifiers.HasFlag(KeyModifiers.Alt);
        var word = (press.Modifiers & (KeyModifiers.Control | KeyModifiers.Alt)) != 0;
        var line = press.Modifiers.HasFlag(KeyModifiers.Command);
        switch (press.Key)
        {
            case Key.Left when _edit.Anchor != _edit.Caret && !shift && !word && !line:
                MoveCaret(_edit.Start, false);
                break;
            case Key.Right when _edit.Anchor != _edit.Caret && !shift && !word && !line:
                MoveCaret(_edit.End, false);
                break;
            case Key.Left:
                MoveCaret(
                    line ? LineStart
                        : word ? _edit.PreviousWord(Caret)
                        : _edit.Previous(Caret),
                    shift
                );
                break;
            case Key.Right:
                MoveCaret(
                    line ? LineEnd
                        : word ? _edit.NextWord(Caret)
                        : _edit.Next(Caret),
                    shift
                );
                break;
            case Key.Home:
                MoveCaret(control ? 0 : LineStart, shift);
                break;
            case Key.End:
                MoveCaret(control ? Text.Length : LineEnd, shift);
                break;
            case Key.Up:
                MoveCaretByLine(-1, shift);
                break;
            case Key.Down:
                MoveCaretByLine(1, shift);
                break;
            case Key.Backspace when !ReadOnly:
                OnEdited(_edit.Delete(word ? _edit.PreviousWord(Caret) : _edit.Previous(Caret)));
                break;
            case Key.Delete when !ReadOnly:
                OnEdited(_edit.Delete(word ? _edit.NextWord(Caret) : _edit.Next(Caret)));
                break;
            case Key.A when control:
                Select(0, Text.Length);
                break;
            case Key.C or Key.X or Key.Insert when control:
                Copy(cut: press.Key == Key.X);
                break;
            case Key.Y when control && !ReadOnly:
            case Key.Z when control && shift && !ReadOnly:
                OnEdited(_edit.Redo());
                break;
            case Key.Z when control && !ReadOnly:
                OnEdited(_edit.Undo());
                break;
            case Key.V when control:
            case Key.Insert when shift:
                Type(App.Input.Clipboard);
                break;
            case Key.Enter when Multiline:
                Type("\n");
                break;
            case Key.Enter:
                Submit();
                break;
            case Key.Escape: // what was typed stays
                App.Ui.Focus = null;
                break;
        }
    }

    /// <summary>The characters of the text that may be inserted at this position of the rest.</summary>
    private string FilterText(string text, string rest, int start)
    {
        if (Filter is null && Content is InputContent.Any or InputContent.Password)
            return text;
        var around = new StringBuilder(rest);
        var at = start;
        foreach (var character in text)
        {
            var filtered = Filter?.Invoke(around.ToString(), at, character) ?? InputFilter.FilterCharacter(Content, around.ToString(), at, character);
            if (filtered != '\0')
                around.Insert(at++, filtered);
        }
        return around.ToString(start, at - start);
    }

    private void Copy(bool cut)
    {
        if (Content == InputContent.Password || _edit.Anchor == _edit.Caret)
            return;
        App.Input.Clipboard = _edit.Selected;
        if (cut && !ReadOnly)
            OnEdited(_edit.Delete(Caret));
    }

    private void Submit()
    {
        _submitted.Emit(Text);
        if (!StaysOpen && Editing && App.Ui.Focus == Owner)
            App.Ui.Focus = null;
    }

    private void MoveCaret(int index, bool select)
    {
        _column = null;
        _edit.MoveTo(index, select);
        Show();
    }

    private void OnEdited(bool changed)
    {
        _column = null;
        if (changed)
            _changed.Emit(Text);
        Show();
    }
}
