namespace Engine;

/// <summary>A value that a material passes to its shader, as the shader's file declares it.</summary>
public readonly record struct ShaderProperty(string Name, ShaderPropertyKind Kind, Vector4 Default);

public enum ShaderPropertyKind
{
    Float,
    Vector,
    Color,
    Texture,
}
