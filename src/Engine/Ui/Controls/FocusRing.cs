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
        // A mask on the element would hide what lies outside.
        var gap = element.Get<Mask>() == null ? Gap : 0;
        ring.Rect.SizeDelta = new Vector2(2 * gap);
        var outline = ring.Add<Image>();
        outline.HitTarget = false;
        outline.Color = default;
        outline.Radius = (element.Get<Image>() is { } picture ? picture.Radius : UsualRadius) + new Vector4(gap);
        outline.OutlineWidth = gap > 0 ? 2 : 3;
        outline.OutlineColor = Light;
        return ring;
    }
}
