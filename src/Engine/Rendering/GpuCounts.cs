namespace Engine;

/// <summary>Counts the work that the graphics card was given so far, for profiling.</summary>
internal sealed record GpuCounts
{
    public long Draws { get; set; }
    public long Triangles { get; set; }

    /// <summary>Changes of the program between two draws.</summary>
    public long Programs { get; set; }

    public long Textures { get; set; }

    /// <summary>Changes of a pass's fixed settings: culling, blending, depth, stencil.</summary>
    public long Settings { get; set; }

    /// <summary>For meshes, bones and textures.</summary>
    public long BytesUploaded { get; set; }
}
