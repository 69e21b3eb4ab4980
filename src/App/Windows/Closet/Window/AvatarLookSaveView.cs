/*
 * Shows a list of looks that opens and closes by switching rows on and off and animating the
 * height of _lookList. SetupLookButtons has to run first: it creates the rows, and a row's index
 * in _lookButtons is the look that clicks report and selection compares. Open shows the permitted
 * rows and buttons, while Close shrinks the list to one row and then lets CloseImmediate hide the
 * rest. The screen button is active only while the list is open, the background button only while
 * it is closed.
 */
namespace Tesmira.Features;

/// <summary>The list of saved looks. Closed, it shows the one that is being edited; open, all of them, with Add and Delete.</summary>
public sealed class AvatarLookSaveView : Component
{
    private const float TweenDuration = 0.1f;

    private readonly List<AvatarLookButton> _lookButtons = [];

    [Authored]
    private readonly Button _screenButton;

    [Authored]
    private readonly Button _backgroundButton;

    [Authored]
    private readonly SceneObject _lookList;

    [Authored]
    private readonly SceneObject _lookRows;

    [Authored]
    private readonly AvatarLookButton _addButton;

    [Authored]
    private readonly AvatarLookButton _deleteButton;

    [Authored]
    private readonly ObjectTemplate _lookRow;

    public Observable<Unit> OnClickScreen => _screenButton.ClickedOrBackKey();
    public Observable<Unit> OnClickBackground => _backgroundButton.Clicked;
    /// <summary>
    /// Read and subscribe to this after SetupLookButtons, since rows that are added later are not
    /// covered.
    /// </summary>
    public Observable<int> OnClickLook => _lookButtons.Select(static (row, look) => row.Clicked.Select(_ => look)).Merge();
    public Observable<Unit> OnClickAdd => _addButton.Clicked;
    public Observable<Unit> OnClickDelete => _deleteButton.Clicked;

    /// <summary>
    /// The add button stands for all rows here, so the rows have to be as high as it is.
    /// </summary>
    private float RowHeight => _addButton.Owner.Rect.SizeDelta.Y;

    public void SetupLookButtons(int maxLookCount)
    {
        // Makes one row even for a count of 0, because CloseImmediate needs one to show. Rows are
        // only ever added, so a second call would append another set.
        for (var look = 0; look < Math.Max(1, maxLookCount); look++)
        {
            var row = _lookRow.Create(_lookRows).Require<AvatarLookButton>();
            row.Owner.Name = $"Look{look + 1}";
            row.Owner.SiblingIndex = look;
            row.Text = Localizer.GetFormattedString(Label.ClosetLook, look + 1);
            _lookButtons.Add(row);
        }
        _addButton.Text = Localizer.GetString(Label.ClosetAvatarLookAdd);
        _deleteButton.Text = Localizer.GetString(Label.ClosetAvatarLookDelete);
    }

    public void Open(int enableLookCount, bool enableAddButton, bool enableDeleteButton)
    {
        foreach (var (look, row) in _lookButtons.Index())
        {
            row.Owner.Active = look < enableLookCount;
            // Restores the row's own number, which CloseImmediate may have replaced with that of a
            // look beyond the list.
            row.Text = Localizer.GetFormattedString(Label.ClosetLook, look + 1);
        }
        _addButton.Owner.Active = enableAddButton;
        _deleteButton.Owner.Active = enableDeleteButton;
        _backgroundButton.Owner.Active = false;
        _screenButton.Owner.Active = true;
        // Counts only after the rows and buttons above have been switched. Four active children
        // give four row heights.
        ResizeToRows(_lookRows.Children.Count(static row => row.Active));
    }

    public void Close(int look)
    {
        _backgroundButton.Owner.Active = true;
        // The back key means what is behind the closing list.
        _screenButton.Owner.Active = false;
        // The other rows stay visible while the list shrinks, and are hidden at its end.
        ResizeToRows(1).Then(() => CloseImmediate(look));
    }

    public void CloseImmediate(int look)
    {
        // A command in a comment can select a look that this list does not have.
        var shown = Math.Min(look, _lookButtons.Count - 1);
        foreach (var (index, row) in _lookButtons.Index())
        {
            row.Owner.Active = index == shown;
            // With 10 rows and look 11, shown is 9, and that last row is labelled 12. The other
            // rows keep their own numbers.
            row.Text = Localizer.GetFormattedString(Label.ClosetLook, (index == shown ? look : index) + 1);
        }
        SelectLookButton(shown);
        _screenButton.Owner.Active = false;
        _deleteButton.Owner.Active = false;
        _addButton.Owner.Active = false;
        _backgroundButton.Owner.Active = true;
        // Needed for callers that come here directly, without the animation of Close.
        SetHeight(RowHeight);
    }

    public void SelectLookButton(int lookIndex)
    {
        foreach (var (look, row) in _lookButtons.Index())
            row.IsSelected = look == lookIndex;
    }

    private Tween ResizeToRows(int rows)
    {
        // Two animations would fight over the height. The new one starts from the current height,
        // so a list that is closed while still opening doesn't jump.
        this.KillTweens();
        _lookList.Require<CanvasGroup>().IgnoreDoubleClick();
        return Tween.Value(_lookList.Rect.SizeDelta.Y, RowHeight * rows, TweenDuration, SetHeight).BoundTo(this);
    }

    private void SetHeight(float height) => _lookList.Rect.SizeDelta = _lookList.Rect.SizeDelta with { Y = height };
}

/// <summary>One row of the list of looks.</summary>
public sealed class AvatarLookButton : Component
{
    [Authored]
    private readonly TextGraphic _label;

    [Authored]
    private readonly SceneObject _selectFrame;

    public Observable<Unit> Clicked => Owner.Require<Button>().Clicked;

    public string Text
    {
        get => _label.Text;
        set => _label.Text = value;
    }

    public bool IsSelected
    {
        get => _selectFrame.Active;
        set => _selectFrame.Active = value;
    }
}
