namespace Engine;

/// <summary>
/// How the picture lies in the window: as large as it can be without being stretched, in the middle. Positions in the picture
/// are measured from the lower left, those in the window from the upper left.
/// </summary>
/// <param name="Side">The share of the window's width that is kept free at its right, for <see cref="Screen.Side"/>.</param>
internal readonly record struct Letterbox(Vector2 Picture, Vector2 Window, float Side = 0)
{
    private float SideStart => Window.X * (1 - Side);

    private float Scale => Math.Min(SideStart / Picture.X, Window.Y / Picture.Y);

    /// <summary>How many pixels of the picture would fit beside and above it, rounded up.</summary>
    public (int X, int Y) Beside => ((int)MathF.Ceiling(Corner.X / Scale - 0.5f), (int)MathF.Ceiling(Corner.Y / Scale - 0.5f));

    /// <summary>The upper left corner of the picture.</summary>
    public Vector2 Corner => (new Vector2(SideStart, Window.Y) - Size) / 2;

    public Vector2 Size => Picture * Scale;

    public Vector2 ToPicture(Vector2 window)
    {
        var point = (window - Corner) / Scale;
        return new Vector2(point.X, Picture.Y - point.Y);
    }

    public Vector2 ToWindow(Vector2 picture) => Corner + new Vector2(picture.X, Picture.Y - picture.Y) * Scale;

    /// <summary>Converts a position in the picture to one in the free part, measured from that part's lower left. Left of it, X is negative.</summary>
    public Vector2 ToSide(Vector2 picture)
    {
        var window = ToWindow(picture);
        return new Vector2(window.X - SideStart, Window.Y - window.Y);
    }

    public Vector2 FromSide(Vector2 side) => ToPicture(new Vector2(side.X + SideStart, Window.Y - side.Y));
}
