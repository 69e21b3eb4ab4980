/*
 * Writes the text into the label, keeps the caret in view and turns pointer positions into caret
 * positions. Edits and caret moves end in Show, which joins typed and composed text, lays it out,
 * scrolls to the caret and tells the input method where it is. While the field is edited, Move
 * continues a drag, blinks the caret and calls Show when the composition or the label's width has
 * changed. The line helpers and IndexAt read the label's layout, so they need it to match the
 * text.
 */
namespace Engine;

// Showing: the label, the caret, and what the finger points at.
public partial class InputField : IMoving
{
    private const double BlinksPerSecond = 0.85;

    /// <summary>The longest time between the presses of a double tap, in seconds.</summary>
    private const float DoubleTapSeconds = 0.4f;

    /// <summary>How far apart its two presses may be, in pixels.</summary>
    private const float DoubleTapDistance = 20;

    private CaretGraphic? _caretGraphic;
    private string _composed = "";
    private string _shownText = "";
    private double _shownAt;
    private float _shownWidth;
    /// <summary>
    /// Starts so far back that the first press can't count as a double tap.
    /// </summary>
    private (double Time, Vector2 Point) _lastPress = (double.MinValue, default);
    private Vector2? _dragPosition;

    /// <summary>The caret in the shown text, which may hold a composed part.</summary>
    private int ShownCaret => _composed.Length > 0 ? _edit.Start + _composed.Length : _edit.Caret;

    private int LineStart => Label.Layout.Lines[LineOf(Caret)].FirstCharacter;

    private int LineEnd
    {
        get
        {
            var layout = Label.Layout;
            var line = LineOf(Caret) + 1;
            // One step back from the next line's start keeps the caret on this line: if that line
            // starts at 3 after a line break, the result is 2, before the break.
            return line >= layout.Lines.Length ? Text.Length : _edit.Previous(layout.Lines[line].FirstCharacter);
        }
    }

    bool IMoving.Move(float seconds)
    {
        if (!Editing)
            return false;
        if (_dragPosition is { } point)
            MoveCaret(IndexAt(point), select: true); // keeps scrolling while the finger stays outside
        if (_composed != App.Input.Composition || _shownWidth != Label.Owner.Rect.Area.Width)
            Show();
        Blink();
        return true;
    }

    private protected override PointerShape Shape => PointerShape.Text;

    private protected override Claim ClaimOf(in PointerEvent pointer) =>
        pointer.Action switch
        {
            PointerAction.Click => Claim.Full,
            // Until it edits, a swipe over it scrolls the page around it.
            PointerAction.BeginDrag or PointerAction.Drag or PointerAction.EndDrag => Editing ? Claim.Full : Claim.None,
            _ => base.ClaimOf(pointer),
        };

    private protected override void OnPointerEvent(in PointerEvent pointer)
    {
        switch (pointer.Action)
        {
            // In something that scrolls, an idle field waits for the click, since the press may
            // become a swipe. Where the press already started the editing, the click is ignored.
            case PointerAction.Press when Editing || Owner.GetAbove<ScrollView>() is null:
            case PointerAction.Click when !Editing:
                PlaceCaret(pointer.Position);
                break;
            case PointerAction.BeginDrag or PointerAction.Drag:
                _dragPosition = pointer.Position;
                break;
            case PointerAction.EndDrag:
                _dragPosition = null;
                break;
        }
    }

    private void PlaceCaret(Vector2 screenPoint)
    {
        var isDoubleTap =
            App.Time.UnscaledNow - _lastPress.Time < DoubleTapSeconds && Vector2.Distance(screenPoint, _lastPress.Point) < DoubleTapDistance;
        _lastPress = (App.Time.UnscaledNow, screenPoint);
        _isAutoFocused = false;
        // Must precede IndexAt: while a composed part is in the label, its indices don't match
        // those of the text.
        KeepComposition();
        // Before the focus, which scrolls a long text to its end and may move or widen the field: the caret goes to the letter that the user has tapped.
        var index = IndexAt(screenPoint);
        var offset = Label.ScrollOffset;
        if (!Editing)
            App.Ui.Focus = Owner;
        if (!Editing)
            return;
        // Getting the focus has scrolled the label; this puts the tapped letter back under the
        // finger, and Show then scrolls only as far as the caret needs.
        Label.ScrollOffset = offset;
        if (isDoubleTap)
            _edit.SelectWord(index);
        else
            _edit.MoveTo(index, App.Input.IsHeld(Key.Shift));
        _column = null;
        Show();
    }

    private int IndexAt(Vector2 screenPoint)
    {
        var area = Label.Owner.Rect.Area;
        var point = Label.Owner.Rect.FromScreen(screenPoint) - new Vector2(area.X, area.Max.Y);
        // The rect counts upwards and the layout downwards from the top: with the top at 50, a
        // point at 30 lies 20 down, plus the scroll offset. The limit matters while composed
        // letters make the label longer than the text.
        return Math.Min(Text.Length, Label.Layout.IndexAt(new Vector2(point.X, -point.Y) + (Label.ScrollOffset ?? default)));
    }

    private void MoveCaretByLine(int step, bool select)
    {
        var layout = Label.Layout;
        var column = _column ?? layout.Characters[Caret].X;
        var line = LineOf(Caret) + step;
        var index =
            line < 0 ? 0
            : line >= layout.Lines.Length ? Text.Length
            : layout.IndexAt(new(column, layout.Lines[line].Top + 0.5f));
        MoveCaret(index, select);
        // MoveCaret clears the column, so it is set again afterwards; passing a short line then
        // doesn't lose the original distance.
        _column = column;
    }

    private int LineOf(int index) => Label.Layout.Characters[index].Line;

    /// <summary>Writes the label and brings the caret into view.</summary>
    private void Show()
    {
        if (!Running || Label == null)
            return;
        _composed = Editing ? App.Input.Composition : "";
        // The composed part stands in for the selection: "abcd" with "bc" selected and "x"
        // composed shows "axd".
        var text = _composed.Length == 0 ? Text : string.Concat(Text.AsSpan(0, _edit.Start), _composed, Text.AsSpan(_edit.End));
        // One dot for each character keeps the layout's indices valid for the text.
        Label.Text = Content == InputContent.Password ? new string('•', text.Length) : text;
        if (Placeholder != null)
            Placeholder.Enabled = text.Length == 0;
        if (text != _shownText)
        {
            _shownText = text;
            _shown.Emit(text);
        }
        if (!Editing)
        {
            Label.ScrollOffset = Vector2.Zero;
            if (_caretGraphic != null)
                _caretGraphic.Hide();
            return;
        }
        // The caret is measured from the finished layout, and OnScreen needs the new scroll
        // offset, so the order of these steps matters.
        App.Ui.LayoutNow();
        _shownWidth = Label.Owner.Rect.Area.Width;
        var caret = FieldView.CaretOf(Label, ShownCaret);
        Label.ScrollOffset = FieldView.ScrollOffsetFor(Label, caret);
        _shownAt = App.Time.UnscaledNow;
        Blink();
        App.Input.StartText(FieldView.OnScreen(Label, caret));
    }

    private void Blink()
    {
        if (_caretGraphic == null)
            _caretGraphic = CaretGraphic.GetOrAdd(Label);
        // One blink takes about 1.18 seconds, with the caret visible for the first half, so it
        // shows at once after every Show.
        var on = (App.Time.UnscaledNow - _shownAt) * BlinksPerSecond % 1 < 0.5;
        if (_composed.Length > 0)
            _caretGraphic.Show(ShownCaret, ShownCaret, on, (_edit.Start, ShownCaret));
        else
            _caretGraphic.Show(_edit.Start, _edit.End, on, default);
    }
}
