namespace Tesmira.Features;

/// <summary>Where films are in the picture, so that no gift covers what people watch.</summary>
public static class FilmsOnScreen
{
    /// <summary>The corners of the quad that shows it.</summary>
    private static readonly Vector3[] Film = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, -0.5f, 0), new(0.5f, 0.5f, 0)];

    public static IEnumerable<Rect> Find(Camera camera) =>
        from film in App.Scene.GetAll<MediaOutput>()
        where camera.ToScreen(film.Owner.Position).Z > 0
        select AreaOf(Film, film.Owner, camera);

    /// <summary>The box in the picture around some points of a thing.</summary>
    public static Rect AreaOf(Vector3[] points, SceneObject thing, Camera camera)
    {
        var seen = Array.ConvertAll(points, point => camera.ToScreen(Vector3.Transform(point, thing.LocalToWorld)).AsVector2());
        var min = seen.Aggregate(Vector2.Min);
        var size = seen.Aggregate(Vector2.Max) - min;
        return new(min.X, min.Y, size.X, size.Y);
    }
}
