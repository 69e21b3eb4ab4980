/*
 * Draws one circle for each colour and a plus button after them, and turns taps into the callbacks
 * for select, edit and delete. It changes no colours itself: the owner does that in the callbacks,
 * then calls Show for a new list or SetColor for a single circle. Indexes in calls and callbacks
 * start at 1, while the list of circles starts at 0.
 */
namespace Tesmira.DevTools;

/// <summary>An item's colour circles, counted from 1: a tap selects one, a double tap edits it, a long press deletes it.</summary>
internal sealed class CreatorClosetColorsUI(SceneObject parent, Action<int> select, Action<int> edit, Action<int> delete, Action add)
{
    private const float DoubleTapSeconds = 0.3f;

    private readonly SceneObject _grid = parent.AddGrid(columns: 8, cellHeight: 36, "ClosetColors");
    private readonly List<Button> _circles = [];
    private int _colorIndex;
    private (int Index, double Time) _lastTap;

    /// <summary>Shows these colours, with the first one selected.</summary>
    public void Show(IReadOnlyList<string> colors)
    {
        // This removes the plus button too, which is why it is added again after the circles.
        _grid.DestroyChildren();
        _circles.Clear();
        foreach (var index in Enumerable.Range(1, colors.Count))
        {
            var circle = _grid.AddPiece("Circle", $"ClosetColor{index}").Require<Button>();
            circle.Clicked.Subscribe(_ => Tap(index)).AddTo(circle);
            circle.Owner.OnLongTapAsObservable().Subscribe(_ => delete(index)).AddTo(circle);
            _circles.Add(circle);
            SetColor(index, colors[index - 1]);
        }
        _grid.AddButton("AddColorButton", "+", add);
        // Only marks the circle. The select callback isn't called, so the owner must switch to the
        // first colour itself.
        ChangeColorIndex(1);
    }

    public void SetColor(int index, string html) =>
        _circles[index - 1].Owner.Find("Color")!.Require<Image>().Color = Color.TryParse(html, out var color) ? color : Color.Clear;

    private void Tap(int index)
    {
        // On an unselected circle, the first tap selects at once and a second within 0.3 seconds
        // also edits; selecting never waits to see whether another tap follows.
        var isDouble = _lastTap.Index == index && App.Time.Now - _lastTap.Time <= DoubleTapSeconds;
        // After a double tap the memory is cleared to index 0, which no circle has, so a quick
        // third tap counts as a first one.
        _lastTap = isDouble ? default : (index, App.Time.Now);
        if (isDouble)
            edit(index);
        else if (index != _colorIndex)
        {
            ChangeColorIndex(index);
            select(index);
        }
    }

    private void ChangeColorIndex(int index)
    {
        _colorIndex = index;
        foreach (var (position, circle) in _circles.Index())
            circle.SetChosen(position + 1 == index);
    }
}
