namespace Engine;

/// <summary>What was asked of the graphics card so far, for whoever looks for what a frame costs.</summary>
internal sealed record GpuCounts
{
    public long Draws { get; set; }
    public long Triangles { get; set; }

    /// <summary>Changes of the program between two draws.</summary>
    public long Programs { get; set; }

    public long Textures { get; set; }

    /// <summary>Changes of what a pass fixes: culling, blending, depth, marks.</summary>
    public long Settings { get; set; }

    /// <summary>Of meshes, bones and pixels.</summary>
    public long BytesSent { get; set; }
}
