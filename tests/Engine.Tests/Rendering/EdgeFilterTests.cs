/// <summary>
/// Runs EdgeFilter over generated pictures and checks what it smooths and what it leaves alone.
/// Smooth builds a square picture from a function of X and Y, filters it and returns it indexed by
/// column and row.
/// </summary>
public sealed class EdgeFilterTests
{
    private const uint Black = 0xFF000000;
    private const uint White = 0xFFFFFFFF;
    private const int Side = 60;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Steep_and_flat_edges_are_smoothed(bool isUpright)
    {
        // Integer division makes stairs of five pixels: at 34 across, 34 > 30 + along / 5 holds up
        // to along 19.
        var picture = Smooth((x, y) => (isUpright ? x > 30 + y / 5 : y > 30 + x / 5) ? White : Black);

        // Along one stair, whose step lies at 20: it was white up to there, and black from there on.
        var stair = Enumerable.Range(17, 6).Select(along => At(along, 34) & 0xFF).ToList();
        Assert.Equal(stair.OrderDescending(), stair);
        // Unfiltered, the six pixels from 17 to 22 hold only two values, so four prove a gradual
        // change.
        Assert.True(stair.Distinct().Count() >= 4, string.Join(' ', stair));
        // Three pixels to either side of the edge the colours must be untouched.
        Assert.Equal((Black, White), (At(20, 31), At(20, 37)));

        uint At(int along, int across) => isUpright ? picture[across, along] : picture[along, across];
    }

    [Fact]
    public void A_picture_without_edges_and_a_narrow_one_stay_as_they_are()
    {
        uint[] narrow = [Black, White, White, Black, Black, White, Black, White, Black];
        var result = new uint[narrow.Length];
        EdgeFilter.Run(narrow, result, 3);
        Assert.Equal(narrow, result);

        // Neighbours differ by 3 in each channel, too little for an edge. The largest value is 59
        // * 3 = 177, so no channel overflows into the next.
        var soft = Smooth((x, _) => Black | (uint)(x * 0x030303));
        for (var x = 0; x < Side; x++)
            Assert.Equal(Black | (uint)(x * 0x030303), soft[x, 20]);
    }

    private static uint[,] Smooth(Func<int, int, uint> pixel)
    {
        var pixels = new uint[Side * Side];
        for (var i = 0; i < pixels.Length; i++)
            pixels[i] = pixel(i % Side, i / Side);
        var result = new uint[pixels.Length];
        EdgeFilter.Run(pixels, result, Side);
        var picture = new uint[Side, Side];
        for (var i = 0; i < result.Length; i++)
            picture[i % Side, i / Side] = result[i];
        return picture;
    }
}
