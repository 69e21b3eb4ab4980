/*
 * Stacks 300 rows in a column that fits its height to them. Resizing rows 0, 50, 100, 150 and 200
 * moves all rows below the first.
 */
namespace Benchmarks;

/// <summary>Five rows of a long column change their height in every frame.</summary>
public sealed class FiveRowsChangeHeight : Benchmark
{
    private readonly List<SceneObject> _rows = [];
    private int _frame;

    public override void SetUp()
    {
        var column = new SceneObject("Column", new SceneObject("Canvas").Add<Canvas>().Owner).Add<LinearLayout>();
        column.Vertical = true;
        column.Owner.Add<SizeToContent>().Height = true;
        for (var i = 0; i < 300; i++)
            _rows.Add(new SceneObject("Row", column.Owner).Add<Image>().Owner);
    }

    public override void BeforeFrame()
    {
        _frame++;
        // Heights run from 20 to 26 and start again, so two frames in a row never have the same.
        for (var i = 0; i < 5; i++)
            _rows[i * 50].Rect.SetSize(new(100, 20 + _frame % 7));
    }
}
