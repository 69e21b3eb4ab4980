namespace Engine;

/// <summary>How one element is drawn, as its components say.</summary>
/// <param name="Graphic">What it shows, if that can be seen.</param>
/// <param name="Alpha">For the element and all below; 0 when all of it is hidden or shown by another canvas.</param>
/// <param name="Mask">How it cuts what is below; <see cref="PaintAction.Paint"/> for not at all.</param>
/// <param name="SoftTop">Over which height a cut fades.</param>
internal readonly record struct ElementLook(Graphic? Graphic, float Alpha, PaintAction Mask, float SoftTop = 0)
{
    public static ElementLook Of(SceneObject element, Canvas canvas)
    {
        var look = new ElementLook(null, 1, PaintAction.Paint);
        foreach (var component in element.Components)
        {
            if (component is Canvas other && other != canvas && (!other.Running || other.OwnOrder || other.Target != null))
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
