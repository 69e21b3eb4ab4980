namespace Engine;

/// <summary>Textures of one colour, which stand in where a material has none.</summary>
internal sealed class PlainTextures(GpuContext gpu)
{
    private readonly Dictionary<Vector4, GpuHandle> _textures = [];

    /// <summary>The colour of a default texture, by its name in a shader file.</summary>
    public static Vector4 ColorOf(string name) =>
        name switch
        {
            "white" => Vector4.One,
            "black" => new(0, 0, 0, 1),
            "gray" => new(0.5f, 0.5f, 0.5f, 1),
            "clear" => Vector4.Zero,
            "normal" => new(0.5f, 0.5f, 1, 1),
            _ => throw new InvalidDataException($"A texture is white, black, gray, clear or normal at first, not '{name}'."),
        };

    public uint Of(Vector4 color)
    {
        if (_textures.TryGetValue(color, out var texture))
            return texture.Id;
        var texel = color * 255;
        texture = TextureFormat.Make(gpu, 1, 1, [(byte)texel.X, (byte)texel.Y, (byte)texel.Z, (byte)texel.W], mipmaps: false);
        _textures.Add(color, texture);
        return texture.Id;
    }
}
