namespace Tesmira.Content;

/// <summary>Where the copies of a Mirror, Row, Ring or Scatter go.</summary>
internal static class Repeats
{
    private const int MaxCount = 2000;

    /// <summary>Null for an element that repeats nothing.</summary>
    public static IReadOnlyList<Matrix4x4>? Of(ModelElement element)
    {
        if (element.Kind == "Mirror")
            return [Matrix4x4.Identity, Matrix4x4.CreateScale(MirrorScale(element))];
        if (element.Kind is not ("Row" or "Ring" or "Scatter"))
            return null;
        var count = element.Count("count", MaxCount);
        var random = new SeededRandom((int)element.Number("seed", 1));
        var transforms = element.Kind switch
        {
            "Row" => Row(count, element.Vector("step", null)),
            "Ring" => Ring(count, element.Number("radius", 0), element.Number("arc", 360)),
            _ => Scatter(count, element, random),
        };
        // Copies may differ a little, as if each were made by hand.
        var vary = element.Numbers("vary", 3, 0);
        var tilt = element.Vector("tilt");
        var shift = element.Vector("shift");
        return
        [
            .. transforms
                .ToList()
                .Select(transform =>
                    Matrix4x4.CreateScale(Vector3.One + new Vector3(vary) * random.Range(-1f, 1f))
                    * Matrix4x4.CreateFromQuaternion(Engine.Rotations.FromAngles(tilt * RandomVector(random)))
                    * Matrix4x4.CreateTranslation(shift * RandomVector(random))
                    * transform
                ),
        ];
    }

    private static Vector3 MirrorScale(ModelElement element) =>
        element.Text("axis") switch
        {
            null or "x" => new(-1, 1, 1),
            "y" => new(1, -1, 1),
            "z" => new(1, 1, -1),
            _ => throw element.Fault("\"axis\" is x, y or z."),
        };

    private static IEnumerable<Matrix4x4> Row(int count, Vector3 step) =>
        Enumerable.Range(0, count).Select(i => Matrix4x4.CreateTranslation(step * (i - (count - 1) / 2f)));

    /// <summary>Each copy faces outwards. Less than a whole circle is spread to both sides of the front.</summary>
    private static IEnumerable<Matrix4x4> Ring(int count, float radius, float arc) =>
        from i in Enumerable.Range(0, count)
        let degrees = arc >= 360 || count == 1 ? 360f * i / count : arc * (i / (count - 1f) - .5f)
        select Matrix4x4.CreateTranslation(0, 0, radius) * Matrix4x4.CreateRotationY(float.DegreesToRadians(degrees));

    /// <summary>In a box or on a disc. Of several random points, each copy takes the one farthest from the others, so there are no clumps.</summary>
    private static IEnumerable<Matrix4x4> Scatter(int count, ModelElement element, SeededRandom random)
    {
        var radius = element.Number("radius", 0);
        var size = element.Vector("size", radius > 0 ? 0 : null);
        var points = new List<Vector3>();
        while (points.Count < count)
            points.Add(
                Enumerable
                    .Range(0, 8)
                    .Select(_ => random.InCircle() * radius)
                    .Select(disc => new Vector3(disc.X, 0, disc.Y) + size / 2 * RandomVector(random))
                    .MaxBy(point => points.Select(other => Vector3.DistanceSquared(point, other)).DefaultIfEmpty().Min())
            );
        return points.Select(Matrix4x4.CreateTranslation);
    }

    private static Vector3 RandomVector(SeededRandom random) => new(random.Range(-1f, 1f), random.Range(-1f, 1f), random.Range(-1f, 1f));
}
