namespace Engine;

/// <summary>The outline around the field that is being edited.</summary>
internal static class FocusRing
{
    private static readonly Color Light = new(0.3f, 0.75f, 0.92f);

    /// <summary>Used where the field has no picture of its own whose corners it could follow.</summary>
    private static readonly Vector4 UsualRadius = new(14);

    public static SceneObject Around(SceneObject field)
    {
        var ring = new SceneObject("FocusRing", field);
        ring.Add<LayoutItem>().Ignore = true;
        ring.Rect.AnchorMin = Vector2.Zero;
        ring.Rect.AnchorMax = Vector2.One;
        var outline = ring.Add<Image>();
        outline.HitTarget = false;
        outline.Color = default;
        outline.Radius = field.Get<Image>() is { } picture ? picture.Radius : UsualRadius;
        outline.OutlineWidth = 2;
        outline.OutlineColor = Light;
        return ring;
    }
}
