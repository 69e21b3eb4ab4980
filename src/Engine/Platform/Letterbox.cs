namespace Engine;

/// <summary>
/// How the picture lies in the window: as large as it can be without being stretched, in the middle. Places in the picture
/// count from the lower left, those in the window from the upper left.
/// </summary>
internal readonly record struct Letterbox(Vector2 Picture, Vector2 Window)
{
    private float Scale => Math.Min(Window.X / Picture.X, Window.Y / Picture.Y);

    /// <summary>The upper left corner of the picture.</summary>
    public Vector2 Corner => (Window - Size) / 2;

    public Vector2 Size => Picture * Scale;

    public Vector2 ToPicture(Vector2 window)
    {
        var point = (window - Corner) / Scale;
        return new Vector2(point.X, Picture.Y - point.Y);
    }

    public Vector2 ToWindow(Vector2 picture) => Corner + new Vector2(picture.X, Picture.Y - picture.Y) * Scale;
}
