namespace Tesmira.Content;

/// <summary>The small shapes that accessories are put together from.</summary>
internal static class Trinket
{
    public static Mesh Ball(Vector3 center, float radius) => Lump(p => Solids.Ellipsoid(p, center, new(radius)), center, radius, radius / 3);

    /// <summary>The mesh of a solid that extends no further than "reach" from the centre.</summary>
    public static Mesh Lump(Solid solid, Vector3 center, float reach, float cell) =>
        Tailor.MakeCloth(solid, center - new Vector3(reach + 2 * cell), center + new Vector3(reach + 2 * cell), cell, cell / 12, cell * 4);

    public static Mesh Cord(Func<float, Vector3> path, Func<float, float> radius, int steps)
    {
        var cord = new Mesh();
        cord.AddTube(path, radius, steps, 8);
        return cord;
    }

    public static Mesh ThinOutline(this Mesh mesh) => mesh.Each(vertex => vertex with { Outline = .35f });
}
