namespace Engine;

/// <summary>Draws a mesh that bones move. The bones may be any scene objects and may be given at any time.</summary>
public sealed class SkinnedRenderer : Renderer
{
    [Authored]
    public Mesh? Mesh { get; set; }

    /// <summary>The bones in the mesh's own order. A missing one leaves its points to <see cref="RootBone"/>.</summary>
    [Authored]
    public IReadOnlyList<SceneObject?> Bones
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public SceneObject? RootBone { get; set; }

    /// <summary>Keeps moving while no camera sees it.</summary>
    [Authored]
    public bool UpdateOffScreen { get; set; }

    /// <summary>Weight of a blend shape, 0 to 100; an unknown name reads 0 and ignores the write.</summary>
    public float GetBlendShape(string name) => throw null!;

    public void SetBlendShape(string name, float weight) => throw null!;

    internal override void Collect(DrawList list, Camera camera) => throw null!;
}
