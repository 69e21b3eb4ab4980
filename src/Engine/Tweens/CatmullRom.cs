namespace Engine;

/// <summary>A smooth curve through all of its points.</summary>
internal static class CatmullRom
{
    /// <summary>The point on the curve, for a part from 0 to 1; each section between two points takes an equal share of it.</summary>
    public static Vector3 At(ReadOnlySpan<Vector3> points, float part)
    {
        var segments = points.Length - 1;
        if (segments < 1)
            return points[0];
        var index = Math.Clamp((int)(part * segments), 0, segments - 1);
        var from = points[index];
        var to = points[index + 1];
        // Beyond the first and the last point, the curve continues in a straight line.
        var before = index > 0 ? points[index - 1] : 2 * from - to;
        var after = index + 2 < points.Length ? points[index + 2] : 2 * to - from;
        var rest = part * segments - index;
        return from + 0.5f * rest * (to - before + rest * (2 * before - 5 * from + 4 * to - after + rest * (3 * (from - to) + after - before)));
    }
}
