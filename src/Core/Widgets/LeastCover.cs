namespace Tesmira.Core;

/// <summary>Something that the user looks at.</summary>
/// <param name="Weight">How much they miss it while something covers it.</param>
public readonly record struct SeenThing(Rect Area, float Weight);

/// <summary>Finds the place for a short message at which the user misses least of what they see. There is always one, also in a full window.</summary>
public static class LeastCover
{
    /// <summary>Places that lie these parts of the message's height apart are compared. Free strips between a title and the people below it are narrow.</summary>
    private const float StepAside = 0.25f;
    private const float StepUp = 0.0625f;

    /// <summary>How much less a place far away is liked than the usual one, for each height of the window. Only one that covers less is worth it.</summary>
    private const float Distance = 0.2f;

    /// <param name="usual">Where the message would be if nothing were there.</param>
    public static Rect FindPlace(in Rect usual, IReadOnlyCollection<SeenThing> seen, in Rect window)
    {
        SeenThing[] things = [.. seen];
        var best = KeepInside(usual, window);
        var least = WayCost(best, usual, window) + CoverOf(best, things, enough: float.MaxValue);
        var aside = Math.Max(usual.Height * StepAside, 1);
        var up = Math.Max(usual.Height * StepUp, 1);
        // Straight above, below and beside it are among them.
        for (var y = best.Y - MathF.Floor((best.Y - window.Y) / up) * up; y + usual.Height <= window.Max.Y; y += up)
        for (var x = best.X - MathF.Floor((best.X - window.X) / aside) * aside; x + usual.Width <= window.Max.X; x += aside)
        {
            var place = usual with { X = x, Y = y };
            // Nothing that it covers could make up for the way.
            var wayCost = WayCost(place, usual, window);
            var enough = least - wayCost;
            if (enough <= 0)
                continue;
            var cover = CoverOf(place, things, enough);
            if (cover >= enough)
                continue;
            best = place;
            least = wayCost + cover;
        }
        return best;
    }

    /// <summary>What the user misses at the place: 1 for each thing of weight 1 that is covered whole.</summary>
    public static float CoverOf(in Rect place, IReadOnlyCollection<SeenThing> things) => CoverOf(place, [.. things], enough: float.MaxValue);

    /// <summary>Stops counting once it is enough to rule the place out.</summary>
    private static float CoverOf(in Rect place, SeenThing[] things, float enough)
    {
        var sum = 0f;
        foreach (var (area, weight) in things)
        {
            var width = Math.Min(place.Max.X, area.Max.X) - Math.Max(place.X, area.X);
            var height = Math.Min(place.Max.Y, area.Max.Y) - Math.Max(place.Y, area.Y);
            if (width > 0 && height > 0)
                sum += weight * width * height / Math.Min(area.Width * area.Height, place.Width * place.Height);
            if (sum >= enough)
                break;
        }
        return sum;
    }

    private static float WayCost(in Rect place, in Rect usual, in Rect window) => Distance * (place.Min - usual.Min).Length() / window.Height;

    private static Rect KeepInside(in Rect box, in Rect window)
    {
        var farthest = Vector2.Max(window.Min, window.Max - box.Size);
        var corner = Vector2.Clamp(box.Min, window.Min, farthest);
        return box with { X = corner.X, Y = corner.Y };
    }
}
