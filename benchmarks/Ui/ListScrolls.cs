/*
 * Moves the list's rows by 3 in each frame and turns round every 100 frames, so they are back
 * after 200.
 */
namespace Benchmarks;

public sealed class ListScrolls : InterfaceBenchmark
{
    private int _frame;

    public override void BeforeFrame()
    {
        var step = new Vector2(0, _frame++ / 100 % 2 == 0 ? 3 : -3);
        foreach (var row in List.Children)
            row.Rect.Position += step;
        base.BeforeFrame();
    }
}
