namespace Engine;

/// <summary>A scrolling list that creates only the visible cells and reuses them. It belongs on the same object as its scroll view.</summary>
public sealed partial class CellList : Component
{
    private readonly Listeners<Component> _made = new();
    private readonly CellPool _pool = new();
    private SceneObject? _rows;
    private IDisposable? _watch;

    public ICellSource? Source { get; set; }

    /// <summary>Free space before the first and after the last cell.</summary>
    public Vector2 Padding
    {
        get;
        set
        {
            field = value;
            Measure(_cells.Length);
            PlaceCells();
        }
    }

    /// <summary>The object that holds the cells; it can be moved to another parent.</summary>
    public SceneObject Rows => _rows == null ? _rows = MakeRows() : _rows;

    /// <summary>Indices of the first and the last visible cell; -1 if there is none.</summary>
    public (int First, int Last) Visible { get; private set; } = (-1, -1);

    /// <summary>Emits each newly created cell, but not the reused ones.</summary>
    public Observable<Component> Made => _made;

    /// <summary>A cell of this template from the pool, or a new copy of the template.</summary>
    public T Take<T>(T template)
        where T : Component
    {
        if (_pool.Take(template) is T reused)
            return reused;
        var cell = template.Copy(Rows);
        cell.Owner.Active = true;
        _pool.Add(cell, template);
        _made.Emit(cell);
        return cell;
    }

    /// <summary>Gets all cells from the source again, and scrolls to this fraction from the top. The same control of the same cell keeps the focus.</summary>
    public void Reload(float fraction = 0)
    {
        var focus = App.Ui.Focus;
        var focusedCell = focus == null ? -1 : Array.FindIndex(_cells, cell => cell != null && focus.IsBelow(cell.Owner));
        var focusedControl = focusedCell < 0 ? -1 : ControlsIn(focusedCell).FindIndex(control => control.Owner == focus);
        ReturnAll();
        Measure(Source?.Count ?? 0);
        View.Fraction = Vertical ? View.Fraction with { Y = 1 - fraction } : View.Fraction with { X = fraction };
        UpdateVisible();
        _pool.DeactivateUnused();
        if (focusedControl >= 0 && focusedCell < _cells.Length && _cells[focusedCell] != null)
            App.Ui.Focus = ControlsIn(focusedCell)[focusedControl].Owner;
    }

    /// <summary>Scrolls to the cell without animation.</summary>
    public void JumpTo(int index)
    {
        if (index < 0 || index >= _cells.Length)
            return;
        App.Ui.LayoutNow();
        View.MoveBy(Axis, (index == 0 ? 0 : _starts[index]) - WindowInRows().From);
        UpdateVisible();
    }

    internal override void EnableCore() =>
        _watch = View
            .Moved.Merge(View.Window.Rect.Changed.Select(static _ => Vector2.Zero))
            .Subscribe(this, static (_, list) => list.UpdateVisible());

    internal override void DisableCore() => _watch?.Dispose();

    /// <summary>
    /// Puts the visible cells into the tree in the order of the list, as the keys go through them. They get out of order when they are used again.
    /// </summary>
    internal void SortCells()
    {
        for (var i = Visible.First; i >= 0 && i <= Visible.Last; i++)
            _cells[i]!.Owner.SiblingIndex = i - Visible.First;
    }

    /// <summary>
    /// Scrolls on, one view after the other, to the next cell with a control at which the keys stop, and returns that. Without one, the list stays where
    /// it is.
    /// </summary>
    internal Control? ScrollToStop(bool back)
    {
        var before = WindowInRows().From;
        var index = back ? Visible.First - 1 : Visible.Last + 1;
        while (index >= 0 && index < _cells.Length)
        {
            App.Ui.LayoutNow();
            var (from, to) = WindowInRows();
            View.MoveBy(Axis, back ? _starts[index + 1] - to : _starts[index] - from);
            UpdateVisible();
            for (var i = index; i >= Visible.First && i <= Visible.Last; i += back ? -1 : 1)
            {
                var stops = ControlsIn(i).Where(static control => control.Running && control.TakesTab);
                if ((back ? stops.LastOrDefault() : stops.FirstOrDefault()) is { } stop)
                    return stop;
            }
            index = back ? Math.Min(index, Visible.First) - 1 : Math.Max(index, Visible.Last) + 1;
        }
        View.MoveBy(Axis, before - WindowInRows().From);
        UpdateVisible();
        return null;
    }

    private List<Control> ControlsIn(int index) => _cells[index]!.Owner.GetAllBelow<Control>(inactiveToo: true).ToList();

    private ScrollView View => Owner.Require<ScrollView>();

    private bool Vertical => View.Vertical;

    private int Axis => Vertical ? 1 : 0;

    /// <summary>As wide as the content in a vertical list, as high in a horizontal one. The first cell is at the top or at the left.</summary>
    private SceneObject MakeRows()
    {
        var rows = new SceneObject("Rows", View.Content);
        rows.Rect.AnchorMin = Vertical ? new Vector2(0, 1) : Vector2.Zero;
        rows.Rect.AnchorMax = Vertical ? Vector2.One : new Vector2(0, 1);
        rows.Rect.Pivot = Vertical ? new Vector2(0.5f, 1) : new Vector2(0, 0.5f);
        return rows;
    }
}
