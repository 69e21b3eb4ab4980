/*
 * Places children row by row in cells that share one size. ContentSize reports the room the grid
 * wants and PlaceChildren sets the children along one axis; both use ColumnsIn, so the rows follow
 * from the width.
 */
namespace Engine;

/// <summary>Children in cells of one size.</summary>
public sealed class GridLayout : LayoutGroup
{
    [Authored]
    public Vector2 CellSize
    {
        get;
        set => Set(ref field, value);
    }

    [Authored]
    public Vector2 Spacing
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Cells in a row; 0 takes as many as fit.</summary>
    [Authored]
    public int Columns
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Widens the cells until they fill the width, with equally many in each row.</summary>
    [Authored]
    public bool Fills
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Shares what a full row leaves of the width among its cells, which keep their size.</summary>
    [Authored]
    public bool Spreads
    {
        get;
        set => Set(ref field, value);
    }

    internal override float ContentSize(int axis)
    {
        var count = CountChildren();
        // With no fixed count, the wanted width is that of a single row. The height depends on the
        // width, which must be settled by then.
        var columns = axis == 0 && Columns == 0 ? count : ColumnsIn(Owner.Rect.Area.Width - PaddingAlong(0), count);
        return PaddingAlong(axis) + Length(axis, axis == 0 ? Math.Min(columns, count) : Rows(count, columns));
    }

    private protected override void PlaceChildren(int axis, float inner)
    {
        var count = CountChildren();
        var columns = ColumnsIn(ArrangedSize.X - PaddingAlong(0), count);
        var used = Length(axis, axis == 0 ? Math.Min(columns, count) : Rows(count, columns));
        var widening = Fills && axis == 0 ? (inner - used) / columns : 0;
        var size = CellSize[axis] + widening;
        var room = Spreads && axis == 0 ? Math.Max(0, inner - Length(axis, columns)) / columns : 0;
        // Half a share goes before the first cell and a whole one between cells: a width of 340
        // with cells of 100 and gaps of 10 leaves 20 for 3 columns, so they start at 3.3, 120 and
        // 236.7.
        var start = room > 0 ? room / 2 : (inner - used - widening * columns) * ChildAlign[axis];
        var index = 0;
        foreach (var child in Owner.Children)
            if (Includes(child))
            {
                var cell = axis == 0 ? index % columns : index / columns;
                PlaceChild(child, axis, start + cell * (size + Spacing[axis] + room), size);
                index++;
            }
    }

    private int ColumnsIn(float width, int count)
    {
        if (Columns > 0)
            return Columns;
        // The added gap makes up for the last cell having none after it, and 0.01 absorbs
        // rounding. At least one column keeps later divisions from dividing by zero.
        var maxColumns = Math.Max(1, (int)((width + Spacing.X + 0.01f) / Math.Max(0.01f, CellSize.X + Spacing.X)));
        // 5 children where 4 would fit need 2 rows, so 3 columns are enough and the cells can
        // widen more.
        return Fills && count > 0 ? Rows(count, Rows(count, maxColumns)) : maxColumns;
    }

    private float Length(int axis, int cells) => cells == 0 ? 0 : cells * (CellSize[axis] + Spacing[axis]) - Spacing[axis];

    private static int Rows(int count, int columns) => (count + columns - 1) / columns;
}
