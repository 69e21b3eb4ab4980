namespace Tesmira.Content;

/// <summary>What a surface is like. The first three share one material, and their numbers are read by the prop shader.</summary>
internal enum SurfaceFinish
{
    Matte,
    Gloss,
    Glow,
    Glass,
    Water,
}

/// <summary>What a shape is covered with. <see cref="Picture"/> is the path of a texture, whose transparent parts are cut out.</summary>
internal sealed record PieceMaterial(Vector3 Color, SurfaceFinish Finish = SurfaceFinish.Matte, float Outline = 1, string? Picture = null)
{
    public bool IsOpaque => Finish < SurfaceFinish.Glass && Picture == null;

    /// <summary>Pieces of one material become one mesh.</summary>
    public string Name => Picture ?? (IsOpaque ? "Prop" : Finish.ToString());

    /// <summary>The integer part of a vertex's group is its finish; the fraction is how many metres it sways.</summary>
    public Vertex Apply(Vertex vertex) => vertex with { Tint = Color, Outline = Outline, Group = (int)Finish + vertex.Group % 1 };
}
