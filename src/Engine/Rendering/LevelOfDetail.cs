namespace Engine;

/// <summary>How much of a thing is worth drawing, by its height on the screen in pixels.</summary>
internal static class LevelOfDetail
{
    /// <summary>Lower things have no outline, higher ones than the second a full one.</summary>
    private const float Unlined = 200;
    private const float Lined = 260;

    /// <summary>Lower things are drawn with fewer triangles.</summary>
    private const float Fine = 400;

    /// <summary>About; things are taken for as high as their longest way across.</summary>
    public static float HeightOf(in DrawItem item, in CameraView view, float distance)
    {
        var size = Math.Max(item.Mesh.Bounds.Size.Length(), item.Material.Shader.File.FigureHeight);
        var scale = new Vector3(item.World.M11, item.World.M12, item.World.M13).Length();
        return size * scale * view.PixelsOfMetre(distance);
    }

    public static bool IsCoarse(float height) => height < Fine;

    /// <summary>Whether things of these heights have the same details.</summary>
    public static bool IsEqual(float height, float other) => IsCoarse(height) == IsCoarse(other) && LineOf(height) == LineOf(other);

    /// <summary>From 0 for no outline to 1. It fades, so that nobody sees it go.</summary>
    public static float LineOf(float height) => Math.Clamp((height - Unlined) / (Lined - Unlined), 0, 1);
}
