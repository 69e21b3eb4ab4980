namespace Engine;

/// <summary>A shader with its values: how a surface looks. Copy it with <see cref="Copying.Copy{T}"/>.</summary>
public sealed class Material : ShaderValues
{
    public Material(Shader shader) => throw null!;

    /// <summary>Changing it keeps all values; those that the new shader declares take effect.</summary>
    public Shader Shader
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Whether the shader declares the property.</summary>
    public bool Has(NameHash property) => throw null!;

    /// <summary>Drawing order: below 2500 solid and front to back, above it blended and back to front.</summary>
    public int Queue
    {
        get => throw null!;
        set => throw null!;
    }
}
