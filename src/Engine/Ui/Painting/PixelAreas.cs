using SkiaSharp;

namespace Engine;

/// <summary>Pixels that must be painted again, as a few rectangles that do not overlap.</summary>
internal sealed class PixelAreas
{
    private const int MaxAreas = 6;

    // Painting an area costs something however small it is.
    private const float CostOfOneArea = 4000;

    private readonly List<SKRectI> _areas = new(MaxAreas + 1);

    /// <summary>Not to be changed by others.</summary>
    public List<SKRectI> All => _areas;

    public void Clear() => _areas.Clear();

    public void Add(SKRect pixels)
    {
        if (pixels.IsEmpty)
            return;
        var area = SKRectI.Ceiling(pixels, outwards: true);
        for (var i = FindMergeCandidate(area); i >= 0; i = FindMergeCandidate(area))
        {
            area = SKRectI.Union(area, _areas[i]);
            _areas.RemoveAt(i);
        }
        _areas.Add(area);
    }

    /// <summary>The index of an area that is cheaper to paint together with this one, or -1.</summary>
    private int FindMergeCandidate(SKRectI area)
    {
        var best = -1;
        var least = float.MaxValue;
        for (var i = 0; i < _areas.Count; i++)
        {
            var more = SizeOf(SKRectI.Union(area, _areas[i])) - SizeOf(area) - SizeOf(_areas[i]);
            if (more < least)
            {
                best = i;
                least = more;
            }
            if (area.IntersectsWith(_areas[i]))
                return i;
        }
        return least < CostOfOneArea || _areas.Count == MaxAreas ? best : -1;
    }

    private static float SizeOf(SKRectI area) => (float)area.Width * area.Height;
}
