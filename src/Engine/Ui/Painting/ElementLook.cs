namespace Engine;

/// <summary>How one element is drawn, as its components say.</summary>
/// <param name="Graphic">What it draws, or null if that is invisible.</param>
/// <param name="Alpha">For the element and all below it; 0 when they are hidden or drawn by another canvas.</param>
/// <param name="Mask">How it clips what is below it; <see cref="PaintAction.Paint"/> when it does not.</param>
/// <param name="SoftTop">Height of the strip at the top in which the clipped content fades out.</param>
internal readonly record struct ElementLook(Graphic? Graphic, float Alpha, PaintAction Mask, float SoftTop = 0)
{
    public static ElementLook Of(SceneObject element, Canvas canvas)
    {
        var look = new ElementLook(null, 1, PaintAction.Paint);
        foreach (var component in element.Components)
        {
            if (component is Canvas other && other != canvas && (!other.Running || other.Layer != null || other.Target != null))
                return default;
            if (component.Running)
                look = look.With(component);
        }
        // A mask that clips to a graphic hides everything when that graphic is invisible.
        return look is { Mask: PaintAction.ClipByGraphic, Graphic: null } ? default : look;
    }

    private ElementLook With(Component component) =>
        component switch
        {
            ScrollElement scroll => this with { Graphic = scroll, Alpha = Alpha * scroll.Opacity, Mask = PaintAction.Clip },
            Element styled => this with { Graphic = styled, Alpha = Alpha * styled.Opacity },
            Graphic { IsVisible: true } graphic => this with { Graphic = graphic },
            CanvasGroup group => this with { Alpha = Alpha * group.Alpha },
            Mask mask => this with { Mask = mask.ByGraphic ? PaintAction.ClipByGraphic : PaintAction.Clip, SoftTop = mask.SoftTop },
            _ => this,
        };
}
