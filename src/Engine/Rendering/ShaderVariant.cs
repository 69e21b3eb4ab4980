namespace Engine;

/// <summary>One of the forms in which a pass is compiled.</summary>
/// <param name="Kind">How the points move.</param>
/// <param name="Keywords">The keywords that are switched on, as bits in the order of the file.</param>
/// <param name="Textures">What the textures hold.</param>
internal readonly record struct ShaderVariant(MeshKind Kind, uint Keywords, TextureSources Textures);

/// <summary>Sets of a shader's textures, as bits in the order of its inputs.</summary>
/// <param name="Drawn">They hold colours multiplied by their alpha.</param>
/// <param name="Missing">One plain colour stands in, so that nothing needs to be read.</param>
internal readonly record struct TextureSources(ulong Drawn, ulong Missing);

/// <summary>What moves the points of a mesh before the camera sees them.</summary>
[Flags]
internal enum MeshKind
{
    Still = 0,
    Skinned = 1,
    Shaped = 2,

    /// <summary>One draw call shows it at several places.</summary>
    Copied = 4,
}
