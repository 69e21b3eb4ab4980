namespace Tesmira.Content;

/// <summary>Which of an item's seven colours a piece of cloth has. The colours themselves are data, so one table recolours the whole item.</summary>
internal static class ClothColor
{
    /// <summary>Makes the piece cloth in the colour 1 to 7. A printed piece begins with colour 1 and takes others from its print.</summary>
    public static Mesh Color(this Mesh mesh, int number)
    {
        // The shader reads black as colour 1, and red, green and blue as 2 to 4, or in the second group as 5 to 7.
        var group = number > 4 ? 1 : 0;
        var channel = number > 4 ? number - 5 : number - 2;
        var tint = new Vector3(channel == 0 ? 1 : 0, channel == 1 ? 1 : 0, channel == 2 ? 1 : 0);
        return mesh.WithSurface(Surface.Cloth).Each(vertex => vertex with { Tint = tint, Group = group });
    }

    public static Mesh Printed(this Mesh mesh, Print print)
    {
        mesh.Color(1).Print = print;
        return mesh;
    }
}
