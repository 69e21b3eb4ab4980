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
        Assert.Equal(
            sixths,
            string.Join(
                ", ",
                VosselPresenter
                    .CalcViewNormalizedRects(members)
                    .Select(cell => string.Join(' ', new[] { cell.X, cell.Y, cell.Width, cell.Height }.Select(part => (int)MathF.Round(part * 6))))
            )
        );
}
