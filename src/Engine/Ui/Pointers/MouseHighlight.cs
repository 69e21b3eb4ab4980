namespace Engine;

/// <summary>Highlights the button or toggle that a click of the mouse would press.</summary>
internal sealed class MouseHighlight
{
    /// <summary>How much smaller or larger than its control the face may be. Icons are smaller, shadows larger.</summary>
    private const float MinCover = 0.7f;
    private const float MaxCover = 1.4f;

    private Control? _control;
    private Graphic? _face;

    /// <param name="under">What lies under the mouse; null if that is elsewhere.</param>
    public void Follow(SceneObject? under)
    {
        var control = FindControl(under);
        if (ReferenceEquals(control, _control))
            return;
        if (_face != null)
            _face.IsHighlighted = false;
        _control = control;
        _face = control == null ? null : FaceOf(control.Owner);
        if (_face != null)
            _face.IsHighlighted = true;
    }

    /// <summary>Null over a control that fills the screen: a click there only closes something.</summary>
    private static Control? FindControl(SceneObject? under)
    {
        for (var at = under; at != null; at = at.Parent)
            if (at.Get<Control>() is { } control)
                return control is Button or Toggle && control.CanInteract && !HitTest.FillsScreen(at) ? control : null;
        return null;
    }

    /// <summary>The front-most picture of the control's size. Without one, as in a list's rows, the area that takes the touches.</summary>
    private static Graphic? FaceOf(SceneObject control)
    {
        var size = control.Rect.OnScreen().Size;
        Graphic? face = null;
        foreach (var graphic in control.GetAllBelow<Graphic>())
        {
            if (graphic is not (HitArea or Image or TextureImage) || !graphic.Running || (graphic is HitArea && face is not (null or HitArea)))
                continue;
            var covered = graphic.Owner.Rect.OnScreen().Size;
            if (covered.X * covered.Y / (size.X * size.Y) is > MinCover and < MaxCover && (graphic is HitArea || graphic.IsVisible))
                face = graphic;
        }
        return face;
    }
}
