namespace Engine;

// Which cells are visible, and where they are placed.
public sealed partial class CellList
{
    /// <summary>Where each cell begins, counted from the near end of the rows; the last entry is where the cells end.</summary>
    private float[] _starts = [0];
    private Component?[] _cells = [];

    private void Measure(int count)
    {
        if (_cells.Length != count)
        {
            _cells = new Component?[count];
            _starts = new float[count + 1];
        }
        _starts[0] = Padding.X;
        for (var i = 0; i < count; i++)
            _starts[i + 1] = _starts[i] + Source!.SizeOf(i);

        var length = _starts[count] + Padding.Y;
        Rows.Rect.SetSizeAlong(Axis, length);
        if (Rows.Parent == View.Content && View.Content.Get<LayoutGroup>() is null)
            View.Content.Rect.SetSizeAlong(Axis, length);
    }

    /// <summary>Returns the cells that left the window to the pool, and gets from the source those that entered it.</summary>
    private void UpdateVisible()
    {
        var (first, last) = FindVisibleRange();
        if ((first, last) == Visible)
            return;
        for (var i = Visible.First; i >= 0 && i <= Visible.Last; i++)
            if (i < first || i > last)
                Return(i);
        Visible = (first, last);
        for (var i = first; i >= 0 && i <= last; i++)
            if (_cells[i] is null)
            {
                _cells[i] = Source!.CellFor(i, this);
                Place(i);
            }
        _pool.DeactivateUnused();
    }

    private (int First, int Last) FindVisibleRange()
    {
        var (from, to) = WindowInRows();
        if (_cells.Length == 0 || to <= _starts[0] || from >= _starts[^1])
            return (-1, -1);
        return (IndexAt(from), IndexAt(to));
    }

    /// <summary>The cell at this distance, or the one nearest to it.</summary>
    private int IndexAt(float distance)
    {
        var index = Array.BinarySearch(_starts, distance);
        return Math.Clamp(index < 0 ? ~index - 1 : index, 0, _cells.Length - 1);
    }

    /// <summary>Where the window of the scroll view begins and ends, counted like the cells.</summary>
    private (float From, float To) WindowInRows()
    {
        var window = View.Window;
        var rows = Rows;
        var toRows = window.LocalToWorld * rows.WorldToLocal;
        var near = Vector3.Transform(new Vector3(window.Rect.Area.X, window.Rect.Area.Max.Y, 0), toRows);
        var from = Vertical ? rows.Rect.Area.Max.Y - near.Y : near.X - rows.Rect.Area.X;
        return (from, from + window.Rect.Area.Size[Axis]);
    }

    private void PlaceCells()
    {
        for (var i = Visible.First; i >= 0 && i <= Visible.Last; i++)
            if (_cells[i] is not null)
                Place(i);
        UpdateVisible();
    }

    private void Place(int index)
    {
        var cell = _cells[index]!.Owner;
        var size = _starts[index + 1] - _starts[index];
        if (cell.Parent != Rows)
            cell.SetParent(Rows, Keep.Local);
        cell.Rect.LayOut(Axis, Vertical ? Rows.Rect.Area.Height - _starts[index] - size : _starts[index], size);
    }

    private void ReturnAll()
    {
        for (var i = Visible.First; i >= 0 && i <= Visible.Last; i++)
            Return(i);
        Visible = (-1, -1);
    }

    private void Return(int index)
    {
        _pool.Return(_cells[index]!);
        _cells[index] = null;
    }
}
