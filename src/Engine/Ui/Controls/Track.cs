namespace Engine;

/// <summary>The line along which sliders and scroll bars move their parts.</summary>
internal static class Track
{
    /// <summary>Where the point lies along the element, 0 to 1 from the left or from below.</summary>
    public static float FractionAt(SceneObject element, Vector2 screenPoint, bool vertical, float grabOffset)
    {
        var axis = vertical ? 1 : 0;
        var area = element.Rect.Area;
        var along = element.Rect.FromScreen(screenPoint)[axis] - area.Min[axis] - grabOffset;
        return area.Size[axis] > 0 ? Math.Clamp(along / area.Size[axis], 0, 1) : 0;
    }

    /// <summary>How far from its middle the handle was grabbed. 0 for a press beside the handle, which then jumps under the finger.</summary>
    public static float GrabOffsetOf(SceneObject? handle, Vector2 screenPoint, bool vertical)
    {
        if (handle == null)
            return 0;
        var point = handle.Rect.FromScreen(screenPoint);
        return handle.Rect.Area.Contains(point) ? (point - handle.Rect.Area.Center)[vertical ? 1 : 0] : 0;
    }

    /// <summary>Stretches a part from one fraction to another.</summary>
    public static void StretchBetween(AnchoredRect part, bool vertical, float from, float to)
    {
        part.AnchorMin = With(part.AnchorMin, vertical, from);
        part.AnchorMax = With(part.AnchorMax, vertical, to);
        part.SizeDelta = With(part.SizeDelta, vertical, 0);
        part.Position = With(part.Position, vertical, 0);
    }

    /// <summary>Anchors the middle of a part with a fixed size to a fraction.</summary>
    public static void AnchorAt(AnchoredRect part, bool vertical, float at)
    {
        part.AnchorMin = With(part.AnchorMin, vertical, at);
        part.AnchorMax = With(part.AnchorMax, vertical, at);
        part.Pivot = With(part.Pivot, vertical, 0.5f);
        part.Position = With(part.Position, vertical, 0);
    }

    private static Vector2 With(Vector2 point, bool vertical, float value) => vertical ? point with { Y = value } : point with { X = value };
}
