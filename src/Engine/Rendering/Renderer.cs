namespace Engine;

/// <summary>Base of everything that a camera draws.</summary>
public abstract class Renderer : Component
{
    private protected Renderer() { }

    /// <summary>
    /// The materials as given, shared with everybody who uses them. Never write into them. Setting it replaces the
    /// copies of <see cref="Materials"/> too.
    /// </summary>
    [Authored]
    public IReadOnlyList<Material> SharedMaterials
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>This renderer's own copies, made on first access. Whoever asks for them destroys them.</summary>
    public IReadOnlyList<Material> Materials
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Values that win over the materials for this renderer alone, replaced as a whole.</summary>
    public ShaderValues? Overrides { get; set; }

    /// <summary>Draws among blended things of the same queue: higher ones later.</summary>
    [Authored]
    public int Order { get; set; }

    /// <summary>The box in world space.</summary>
    public Bounds Bounds => throw null!;

    /// <summary>Hands in what this camera should draw of it.</summary>
    internal abstract void Collect(DrawList list, Camera camera);
}
