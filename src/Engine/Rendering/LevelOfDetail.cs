namespace Engine;

/// <summary>How much of a thing is worth drawing, by its height on the screen in pixels.</summary>
public static class LevelOfDetail
{
    /// <summary>Things lower than these are drawn with the triangles of the first level of <see cref="Mesh.CoarseLevels"/>, of the second …</summary>
    public static readonly IReadOnlyList<float> CoarseBelow = [800, 450, 250, 130];

    /// <summary>Lower things have no outline, higher ones than the second a full one.</summary>
    private const float Unlined = 200;
    private const float Lined = 260;

    /// <summary>About; things are taken for as high as their longest way across.</summary>
    internal static float HeightOf(in DrawItem item, in CameraView view, float distance)
    {
        var size = Math.Max(item.Mesh.Bounds.Size.Length(), item.Material.Shader.File.FigureHeight);
        var scale = new Vector3(item.World.M11, item.World.M12, item.World.M13).Length();
        return size * scale * view.PixelsOfMetre(distance);
    }

    /// <summary>0 for all triangles, then the number of the coarse level.</summary>
    internal static int LevelOf(float height)
    {
        var level = 0;
        while (level < CoarseBelow.Count && height < CoarseBelow[level])
            level++;
        return level;
    }

    /// <summary>Whether things of these heights have the same details.</summary>
    internal static bool IsEqual(float height, float other) => LevelOf(height) == LevelOf(other) && LineOf(height) == LineOf(other);

    /// <summary>From 0 for no outline to 1. It fades, so that nobody sees it go.</summary>
    internal static float LineOf(float height) => Math.Clamp((height - Unlined) / (Lined - Unlined), 0, 1);
}
