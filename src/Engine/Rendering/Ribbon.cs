namespace Engine;

/// <summary>A band through points of the world that always shows its broad side to the camera.</summary>
internal sealed class Ribbon
{
    private readonly QuadMesh _quads = new();

    public Mesh Mesh => _quads.Mesh;

    /// <summary>Lays the band through the points; width and colour run along it from 0 to 1.</summary>
    public void Draw(ReadOnlySpan<Vector3> points, ReadOnlySpan<float> along, Curve width, Gradient color, Camera camera)
    {
        _quads.Begin(points.Length - 1);
        var (low, high) = EdgesAt(points, 0, width.At(along[0]), camera);
        var shade = color.At(along[0]);
        for (var i = 1; i < points.Length; i++)
        {
            var (nextLow, nextHigh) = EdgesAt(points, i, width.At(along[i]), camera);
            var nextShade = color.At(along[i]);
            _quads.Add([low, high, nextHigh, nextLow], new(along[i - 1], 0), new(along[i], 1), shade, nextShade);
            low = nextLow;
            high = nextHigh;
            shade = nextShade;
        }
        _quads.End();
    }

    private static (Vector3 Low, Vector3 High) EdgesAt(ReadOnlySpan<Vector3> points, int index, float width, Camera camera)
    {
        var direction = points[Math.Min(index + 1, points.Length - 1)] - points[Math.Max(index - 1, 0)];
        var sight = camera.OrthographicSize is null ? points[index] - camera.Owner.Position : camera.Owner.Forward;
        var side = Vector3.Cross(sight, direction);
        if (side != Vector3.Zero)
            side = Vector3.Normalize(side) * width / 2;
        return (points[index] - side, points[index] + side);
    }
}
