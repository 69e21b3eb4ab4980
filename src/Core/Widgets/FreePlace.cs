namespace Tesmira.Core;

/// <summary>Finds room for what comes over a window, such as a message, beside what must stay free.</summary>
public static class FreePlace
{
    private const float Rounding = 0.1f;

    /// <summary>The shortest way from where a box would be to a place where it covers nothing. Null if the window has none.</summary>
    /// <param name="margin">Kept free between the box and what it must not cover.</param>
    public static Vector2? FindShift(Rect box, IReadOnlyList<Rect> taken, in Rect window, float margin)
    {
        // It stays, or it touches something to its side, above or below it.
        var gap = new Vector2(margin);
        var corners = taken.SelectMany(one => (Vector2[])[one.Min - gap - box.Size, one.Max + gap]).Prepend(box.Min).ToList();
        var min = window.Min - new Vector2(Rounding);
        var max = window.Max - box.Size + new Vector2(Rounding);
        var shifts =
            from x in corners.Select(static corner => corner.X)
            where x >= min.X && x <= max.X
            from y in corners.Select(static corner => corner.Y)
            where y >= min.Y && y <= max.Y
            where !taken.Any(one => Overlap(one, box with { X = x, Y = y }, margin - Rounding))
            select (Vector2?)(new Vector2(x, y) - box.Min);
        return shifts.MinBy(static shift => shift!.Value.LengthSquared());
    }

    /// <param name="margin">Two boxes that are nearer than this overlap, too.</param>
    public static bool Overlap(in Rect one, in Rect other, float margin = 0) =>
        one.X - margin < other.Max.X && other.X - margin < one.Max.X && one.Y - margin < other.Max.Y && other.Y - margin < one.Max.Y;
}
