/*
 * Keeps a long list in motion. This class is the source of the CellList, which takes the count,
 * the sizes and the cells from it, while BeforeFrame gives the view a new push whenever it has
 * come to rest.
 */
namespace Benchmarks;

/// <summary>A list of 10,000 rows flies past, with a text in each.</summary>
public sealed class ScrollingList : Benchmark, ICellSource
{
    private readonly string[] _texts = [.. Enumerable.Range(0, 10_000).Select(i => $"Row {i}")];
    private PlainText _row = null!;
    private ScrollView _view = null!;

    public override bool Draws => true;

    public int Count => _texts.Length;

    public override void SetUp()
    {
        _view = new SceneObject("List", new SceneObject("Canvas").Add<Canvas>().Owner).Add<ScrollView>();
        _view.Owner.Rect.SetSize(new(300, 600));
        _view.Content = new SceneObject("Content", _view.Owner);
        _view.Content.Rect.AnchorMin = new(0, 1);
        _view.Content.Rect.AnchorMax = Vector2.One;
        _view.Content.Rect.Pivot = new(0.5f, 1);
        // The template that CellFor hands to Take. It is inactive so that it does not show as a
        // row itself.
        _row = new SceneObject("Row", _view.Owner) { Active = false }.Add<PlainText>();
        var list = _view.Owner.Add<CellList>();
        list.Source = this;
        list.Reload();
        _view.Deceleration = 1;
    }

    public override void BeforeFrame()
    {
        // A moving view is left alone. One at rest turns round: with a fraction of 1 it gets 3000,
        // with 0 it gets -3000.
        if (_view.Velocity == Vector2.Zero)
            _view.Velocity = new(0, _view.Fraction.Y > 0.5f ? 3000 : -3000);
    }

    public float SizeOf(int index) => 40;

    public Component CellFor(int index, CellList list)
    {
        var row = list.Take(_row);
        row.Text = _texts[index];
        return row;
    }
}
