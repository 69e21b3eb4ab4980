namespace Engine;

/// <summary>How much of a thing is worth drawing, by its height on the screen in pixels.</summary>
public static class LevelOfDetail
{
    /// <summary>Below these heights on the screen, in pixels, a mesh is drawn with its first coarse level, its second …</summary>
    public static readonly IReadOnlyList<float> CoarseBelow = [800, 450, 250, 130];

    /// <summary>In pixels on the screen: lower things have no outline, and those above <see cref="FullOutlineHeight"/> a full one.</summary>
    private const float NoOutlineHeight = 200;
    private const float FullOutlineHeight = 260;

    /// <summary>An estimate, since it takes the diagonal of the mesh's bounding box for its height.</summary>
    internal static float ScreenHeightOf(in DrawItem item, in CameraView view, float distance)
    {
        var size = Math.Max(item.Mesh.Bounds.Size.Length(), item.Material.Shader.File.FigureHeight);
        var scale = new Vector3(item.World.M11, item.World.M12, item.World.M13).Length();
        return size * scale * view.PixelsPerMetre(distance);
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
    internal static bool HasSameDetails(float height, float other) =>
        LevelOf(height) == LevelOf(other) && OutlineStrengthOf(height) == OutlineStrengthOf(other);

    /// <summary>The strength of the outline, from 0 for none to 1. It fades, so that nobody sees it disappear.</summary>
    internal static float OutlineStrengthOf(float height) => Math.Clamp((height - NoOutlineHeight) / (FullOutlineHeight - NoOutlineHeight), 0, 1);
}
