namespace Tesmira.Features;

/// <summary>Where films are in the picture, so that no gift covers what people watch.</summary>
public static class FilmsOnScreen
{
    /// <summary>The corners of the quad that shows it.</summary>
    private static readonly Vector3[] Film = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, -0.5f, 0), new(0.5f, 0.5f, 0)];

    /// <summary>Without those that reach behind the camera: they are beside it, and their corners would span the whole picture.</summary>
    public static IEnumerable<Rect> Find(Camera camera) =>
        from film in App.Scene.GetAll<MediaOutput>()
        where Array.TrueForAll(Film, corner => camera.ToScreen(Vector3.Transform(corner, film.Owner.LocalToWorld)).Z > 0)
        select camera.AreaOf(Film, film.Owner);
}
