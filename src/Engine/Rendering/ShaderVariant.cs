namespace Engine;

/// <summary>One of the forms in which a pass is compiled.</summary>
/// <param name="Kind">How the vertices move.</param>
/// <param name="Keywords">The keywords that are switched on, as bits in the order of the file.</param>
/// <param name="Textures">Which of the textures are render targets, and which are missing.</param>
internal readonly record struct ShaderVariant(MeshKind Kind, uint Keywords, TextureSources Textures);

/// <summary>Sets of a shader's textures, as bits in the order of its inputs.</summary>
/// <param name="RenderTargets">Render targets, which hold colours multiplied by their alpha.</param>
/// <param name="Missing">Textures that the material lacks. A plain colour stands in, so that nothing needs to be read.</param>
internal readonly record struct TextureSources(ulong RenderTargets, ulong Missing);

/// <summary>What moves the vertices of a mesh before the camera sees them.</summary>
[Flags]
internal enum MeshKind
{
    Still = 0,
    Skinned = 1,
    Shaped = 2,

    /// <summary>One draw call draws the mesh at several positions.</summary>
    Instanced = 4,
}
