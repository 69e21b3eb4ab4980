/*
 * Recolours images 5, 42, 79, 116 and 153 in every frame, through ten shades.
 */
namespace Benchmarks;

public sealed class FiveElementsChange : InterfaceBenchmark
{
    private int _frame;

    public override void BeforeFrame()
    {
        _frame++;
        for (var i = 0; i < 5; i++)
            Images[i * 37 + 5].Color = new Color(_frame % 10 / 10f, 0.5f, 0.5f);
    }
}
