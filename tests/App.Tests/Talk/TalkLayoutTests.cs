/*
 * Compares the cells that VosselPresenter calculates for up to five members with text that is easy
 * to read. Write turns each normalized cell into whole parts of the window, so "0 3 6 3" in sixths
 * is x 0, y 0.5, full width and half height.
 */
namespace Tesmira.Features;

public class TalkLayoutTests
{
    [Theory]
    [InlineData(0, "")]
    [InlineData(1, "0 0 6 6")]
    [InlineData(2, "0 3 6 3, 0 0 6 3")]
    [InlineData(3, "0 3 6 3, 0 0 3 3, 3 0 3 3")]
    [InlineData(4, "0 3 3 3, 3 3 3 3, 0 0 3 3, 3 0 3 3")]
    [InlineData(5, "0 4 6 2, 0 2 3 2, 3 2 3 2, 0 0 3 2, 3 0 3 2")]
    public void The_cells_tile_the_window(int members, string sixths) =>
        Assert.Equal(sixths, Write(VosselPresenter.CalcViewNormalizedRects(members), 6));

    /// <summary>
    /// The shape of the window decides on the rows: four members share one row at 1280 by 800, but
    /// stand two by two at 1000 by 900. A shorter last row is centred, so the third of three cells
    /// starts at 3 of 12.
    /// </summary>
    [Theory]
    [InlineData(1920, 1080, 0, "")]
    [InlineData(1920, 1080, 1, "0 0 12 12")]
    [InlineData(1920, 1080, 2, "0 0 6 12, 6 0 6 12")]
    [InlineData(1920, 1080, 3, "0 0 4 12, 4 0 4 12, 8 0 4 12")]
    [InlineData(1280, 800, 4, "0 0 3 12, 3 0 3 12, 6 0 3 12, 9 0 3 12")]
    [InlineData(1920, 1080, 5, "0 6 4 6, 4 6 4 6, 8 6 4 6, 2 0 4 6, 6 0 4 6")]
    [InlineData(1000, 900, 4, "0 6 6 6, 6 6 6 6, 0 0 6 6, 6 0 6 6")]
    [InlineData(1000, 900, 3, "0 6 6 6, 6 6 6 6, 3 0 6 6")]
    public void In_a_wide_window_all_are_equally_large(int width, int height, int members, string twelfths) =>
        Assert.Equal(twelfths, Write(VosselPresenter.CalcWideViewNormalizedRects(members, (float)width / height), 12));

    /// <summary>
    /// Rounding is needed because thirds are not exact as floats.
    /// </summary>
    private static string Write(IEnumerable<Rect> cells, int parts) =>
        string.Join(
            ", ",
            cells.Select(cell => string.Join(' ', new[] { cell.X, cell.Y, cell.Width, cell.Height }.Select(part => (int)MathF.Round(part * parts))))
        );
}
