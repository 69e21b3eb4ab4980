namespace Tesmira.Fishing;

/// <summary>A list of rows of one kind and height, of which only the visible ones exist. Its template is the inactive object "Row".</summary>
[Needs(typeof(ScrollView))]
[Needs(typeof(CellList))]
public sealed class RowList : Component, ICellSource
{
    [Authored]
    private readonly SceneObject _row;

    private Func<int, CellList, Component> _fill = null!;

    public int Count { get; private set; }
    public ScrollView Scroll => Owner.Require<ScrollView>();

    /// <summary>The index of the last visible row; -1 if there is none.</summary>
    public int LastVisible => Cells.Visible.Last;

    /// <summary>How far it has been scrolled down.</summary>
    public float Offset
    {
        get => (1 - Scroll.Fraction.Y) * Range;
        set => Scroll.Fraction = new Vector2(0, 1 - FractionAt(value));
    }

    /// <summary>How far it can still be scrolled down.</summary>
    public float Remaining => Range - Offset;

    private CellList Cells => Owner.Require<CellList>();
    private float Range => Math.Max(0, Count * SizeOf(0) - Owner.Rect.Area.Height);

    /// <param name="onCreated">Called once for each row object, for example to subscribe to its buttons.</param>
    public void Bind<TRow>(Action<TRow, int> show, Action<TRow>? onCreated = null)
        where TRow : Component
    {
        var template = _row.Require<TRow>();
        Cells.Made.Subscribe(row => onCreated?.Invoke((TRow)row)).AddTo(this);
        _fill = (index, cells) =>
        {
            var row = cells.Take(template);
            show(row, index);
            return row;
        };
    }

    /// <summary>Fills the rows again. The list keeps its position, and goes on scrolling.</summary>
    public void Show(int count, bool fromTop = false)
    {
        var (offset, velocity) = fromTop ? (0, default) : (Offset, Scroll.Velocity);
        Count = count;
        Cells.Source = this;
        Cells.Reload(FractionAt(offset));
        Scroll.Velocity = velocity;
    }

    /// <summary>A player publishes where the scroll bar stands; a viewer's list follows, and takes no touches.</summary>
    public void ShareScrollBar(string key, bool isPlayer)
    {
        var position = Synchronized.Retained<float>(key);
        if (isPlayer)
        {
            App.Frame.Watch(() => Scroll.Fraction.Y).Subscribe(position.SetValue).AddTo(this);
            return;
        }
        BlockTouches();
        position.GetReactivePropertyOfHost().Subscribe(y => Scroll.Fraction = new Vector2(0, y)).AddTo(this);
    }

    public void BlockTouches() => Owner.GetOrAdd<CanvasGroup>().TakesTouches = false;

    public float SizeOf(int index) => _row.Rect.SizeDelta.Y;

    public Component CellFor(int index, CellList list) => _fill(index, list);

    private float FractionAt(float offset) => Range > 0 ? Math.Clamp(offset / Range, 0, 1) : 0;
}
