/// <summary>
/// Simplifies a flat grid and checks that a line marked in it is kept. As the grid is flat, its
/// shape gives no reason to keep any inner point, so only isLine can protect the edge at X 3.
/// </summary>
public class MeshSimplifierTests
{
    /// <summary>Points on each side of the flat square.</summary>
    private const int Side = 9;

    /// <summary>Where two colours meet, at this X.</summary>
    private const int Line = 3;

    [Fact]
    public void A_marked_edge_survives_simplification()
    {
        Vector3[] points = [.. Enumerable.Range(0, Side * Side).Select(i => new Vector3(i % Side, 0, i / Side))];
        // Two triangles for each of the 8 * 8 cells, 384 corners in all; the last row and column
        // start no cell.
        int[] corners =
        [
            .. Enumerable
                .Range(0, Side * Side)
                .Where(i => i % Side < Side - 1 && i / Side < Side - 1)
                .SelectMany(i => (int[])[i, i + Side, i + 1, i + 1, i + Side, i + Side + 1]),
        ];

        var left = MeshSimplifier.ToError(
            points,
            [.. points.Select(_ => Vector3.UnitY)],
            corners,
            error: 0.1f,
            longestEdge: _ => float.PositiveInfinity,
            care: _ => 1,
            isLine: (a, b) => points[a].X == Line && points[b].X == Line
        );

        Assert.True(left.Length < corners.Length * 0.7f);
        // A triangle may touch the line but not have corners on both sides of it, as it would then
        // mix the two colours.
        Assert.DoesNotContain(left.Chunk(3), triangle => triangle.Min(i => points[i].X) < Line && triangle.Max(i => points[i].X) > Line);
    }
}
