namespace Engine;

/// <summary>The values of the scene's light. They reach every shader without being declared.</summary>
internal static class Light
{
    public static readonly NameHash Color = "_LightColor0";

    /// <summary>Where the light comes from, of length 1.</summary>
    public static readonly NameHash Direction = "_LightDirection";

    public static readonly NameHash Ambient = "_AmbientColor";

    public static readonly ShaderProperty[] Properties =
    [
        new("_LightColor0", ShaderPropertyKind.Color, Vector4.One),
        new("_LightDirection", ShaderPropertyKind.Vector, Vector4.UnitY),
        new("_AmbientColor", ShaderPropertyKind.Color, Vector4.One),
    ];
}
