namespace Engine;

/// <summary>One part of a mesh with all that its draw calls need.</summary>
internal readonly record struct DrawItem(Mesh Mesh, Matrix4x4 World, Vector3 Center)
{
    public int Part { get; init; }
    public Material Material { get; init; } = null!;
    public ShaderValues? Overrides { get; init; }

    /// <summary>Matrices of the bones, from the mesh at rest to the world; they place the vertices instead of <see cref="World"/>.</summary>
    public Matrix4x4[]? Bones { get; init; }

    /// <summary>Weights of the mesh's blend shapes, 0 to 100.</summary>
    public float[]? BlendWeights { get; init; }

    public int Order { get; init; }
    public int? Limb { get; init; }
    public float Opacity { get; init; } = 1;

    /// <summary>Where the material says, but a solid thing that fades is among the blended ones.</summary>
    public int Queue => Opacity < 1 ? Math.Max(Material.Queue, ShaderFile.BlendedQueue) : Material.Queue;

    /// <summary>Whether the <see cref="StillPicture"/> shows it.</summary>
    public bool IsStill { get; init; }

    /// <summary>Whether one draw call can show both.</summary>
    public bool CanBeInstancedWith(in DrawItem other) =>
        ReferenceEquals(Mesh, other.Mesh)
        && (Part, Limb, Opacity) == (other.Part, other.Limb, other.Opacity)
        && ReferenceEquals(Material, other.Material)
        && (Overrides, Bones, BlendWeights) == (null, null, null)
        && (other.Overrides, other.Bones, other.BlendWeights) == (null, null, null)
        && World.GetDeterminant() < 0 == other.World.GetDeterminant() < 0;
}
