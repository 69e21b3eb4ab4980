using System.Globalization;

namespace Benchmarks;

/// <summary>Ten numbers that change in every frame, as when gifts count up.</summary>
public sealed class TextsCount : InterfaceBenchmark
{
    private int _frame;

    public override void BeforeFrame()
    {
        _frame++;
        for (var i = 0; i < 10; i++)
            Texts[i].Text = (_frame * 7 + i).ToString(CultureInfo.InvariantCulture);
    }
}
