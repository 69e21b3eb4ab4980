namespace Engine;

/// <summary>Highlights the button or toggle that a click of the mouse would press.</summary>
internal sealed class MouseHighlight
{
    /// <summary>How much smaller or larger than its control the face may be. Icons are smaller, shadows larger.</summary>
    private const float MinCover = 0.7f;
    private const float MaxCover = 1.4f;

    private Graphic? _face;

    /// <param name="under">What lies under the mouse; null if that is elsewhere.</param>
    public void Follow(SceneObject? under)
    {
        // Looked up in every frame: a toggle that is clicked shows another face.
        var face = FindControl(under) is { } control ? FaceOf(control.Owner) : null;
        if (ReferenceEquals(face, _face))
            return;
        if (_face != null)
            _face.IsHighlighted = false;
        _face = face;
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

    /// <summary>The front-most plain area of the control's size. Without one a picture, or as in a list's rows what takes the touches.</summary>
    private static Graphic? FaceOf(SceneObject control)
    {
        var size = control.Rect.OnScreen().Size;
        Graphic? face = null;
        var best = 1;
        foreach (var graphic in control.GetAllBelow<Graphic>())
        {
            var rank = RankOf(graphic);
            var covered = graphic.Owner.Rect.OnScreen().Size;
            if (rank < best || covered.X * covered.Y / (size.X * size.Y) is not (> MinCover and < MaxCover))
                continue;
            best = rank;
            face = graphic;
        }
        return face;
    }

    private static int RankOf(Graphic graphic) =>
        graphic switch
        {
            { Running: false } => 0,
            HitArea => 1,
            // A mere outline, such as the focus ring, is no face.
            { IsVisible: false } or { Color.A: 0 } => 0,
            Image { Sprite: null } => 3,
            Image or TextureImage => 2,
            _ => 0,
        };
}
