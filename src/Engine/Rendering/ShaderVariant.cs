namespace Engine;

/// <summary>One of the forms in which a pass is compiled.</summary>
/// <param name="Kind">How the points move.</param>
/// <param name="Keywords">The keywords that are switched on, as bits in the order of the file.</param>
/// <param name="Drawn">The textures that hold colours multiplied by their alpha, as bits in the order of the file.</param>
internal readonly record struct ShaderVariant(MeshKind Kind, uint Keywords = 0, uint Drawn = 0);

/// <summary>What moves the points of a mesh before the camera sees them.</summary>
[Flags]
internal enum MeshKind
{
    Still = 0,
    Skinned = 1,
    Shaped = 2,
}
