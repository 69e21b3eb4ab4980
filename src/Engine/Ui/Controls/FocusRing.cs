namespace Engine;

/// <summary>The outline around the element that has the focus.</summary>
internal static class FocusRing
{
    private static readonly Color Light = new(0.3f, 0.75f, 0.92f);

    /// <summary>Between the element and the outline, which would be hard to see on a lit button.</summary>
    private const float Gap = 4;

    /// <summary>Used where the element has no picture of its own whose corners it could follow.</summary>
    private static readonly Vector4 UsualRadius = new(14);

    public static SceneObject Around(SceneObject element)
    {
        var ring = new SceneObject("FocusRing", element);
        ring.Add<LayoutItem>().Ignore = true;
        ring.Rect.AnchorMin = Vector2.Zero;
        ring.Rect.AnchorMax = Vector2.One;
        var gap = HasSpace(element) ? Gap : 0;
        var overhang = element.Get<HitArea>() is { } row ? row.Overhang : 0;
        ring.Rect.SizeDelta = 2 * new Vector2(gap + overhang, gap);
        var outline = ring.Add<Image>();
        outline.HitTarget = false;
        outline.Color = default;
        outline.Radius = (element.Get<Image>() is { } picture ? picture.Radius : UsualRadius) + new Vector4(gap);
        outline.OutlineWidth = gap > 0 ? 2 : 3;
        outline.OutlineColor = Light;
        return ring;
    }

    /// <summary>Whether neither a mask nor the next element would hide a part of the outline.</summary>
    private static bool HasSpace(SceneObject element)
    {
        var area = element.Rect.Area;
        var min = element.Rect.ToScreen(area.Min - new Vector2(Gap));
        var max = element.Rect.ToScreen(area.Max + new Vector2(Gap));
        if (element.GetAbove<Mask>() is { } mask && mask.Owner.Rect.OnScreen() is var window)
            if (min.X < window.X || min.Y < window.Y || max.X > window.Max.X || max.Y > window.Max.Y)
                return false;
        // What lies on the element itself, such as a field's button, hides nothing of an outline around it.
        var own = element.Rect.OnScreen();
        foreach (var next in element.Parent!.Children)
            if (next.SiblingIndex > element.SiblingIndex && next.Active && next.HasRect && next.Rect.OnScreen() is var other)
                if (min.X < other.Max.X && min.Y < other.Max.Y && max.X > other.X && max.Y > other.Y)
                    if (other.X < own.X || other.Y < own.Y || other.Max.X > own.Max.X || other.Max.Y > own.Max.Y)
                        return false;
        return true;
    }
}
