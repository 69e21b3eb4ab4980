using Silk.NET.OpenGL;

namespace Engine;

/// <summary>
/// The blend shapes of a mesh as a texture for the vertex shader: for each shape and each vertex that any shape moves, the offset of its
/// position and of its normal.
/// </summary>
internal sealed class BlendShapeTexture : IDisposable
{
    /// <summary>The shader applies at most this many shapes at a time.</summary>
    public const int MaxActiveShapes = 128;

    /// <summary>Texels in a row. Common.glsl relies on this width, and on two texels for each vertex.</summary>
    private const int Width = 2048;

    private const int Texels = 2;

    private readonly GpuHandle _texture;

    public BlendShapeTexture(GpuContext gpu, Mesh mesh)
    {
        Rows = RowsOf(mesh, out var count);
        Count = count;
        _texture = Send(gpu, Fill(mesh));
    }

    public uint Id => _texture.Id;

    /// <summary>For each vertex of the mesh its index among those that shapes move, -1 for a vertex that no shape moves.</summary>
    public int[] Rows { get; }

    public int Count { get; }

    public void Dispose() => _texture.Dispose();

    private static int[] RowsOf(Mesh mesh, out int count)
    {
        var rows = new int[mesh.Positions.Length];
        count = 0;
        for (var i = 0; i < rows.Length; i++)
            rows[i] = mesh.BlendShapes.Exists(shape => shape.Positions[i] != Vector3.Zero) ? count++ : -1;
        return rows;
    }

    private Half[] Fill(Mesh mesh)
    {
        var texels = mesh.BlendShapes.Count * Count * Texels;
        var values = new Half[(texels + Width - 1) / Width * Width * 4];
        var at = 0;
        foreach (var shape in mesh.BlendShapes)
            for (var vertex = 0; vertex < Rows.Length; vertex++)
            {
                if (Rows[vertex] < 0)
                    continue;
                Put(shape.Positions[vertex]);
                Put(shape.Normals.Length > 0 ? shape.Normals[vertex] : Vector3.Zero);
            }
        return values;

        void Put(Vector3 value)
        {
            values[at] = (Half)value.X;
            values[at + 1] = (Half)value.Y;
            values[at + 2] = (Half)value.Z;
            at += 4;
        }
    }

    private static GpuHandle Send(GpuContext gpu, Half[] values)
    {
        var gl = gpu.Gl;
        var texture = new GpuHandle(gpu, GpuKind.Texture, gl.GenTexture());
        gpu.Bindings.BindForChange(texture.Id);
        // Set before the upload: otherwise drivers allocate memory for mipmaps, too.
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Nearest);
        gl.TexImage2D<Half>(
            TextureTarget.Texture2D,
            0,
            InternalFormat.Rgba16f,
            Width,
            (uint)Math.Max(1, values.Length / 4 / Width),
            0,
            PixelFormat.Rgba,
            PixelType.HalfFloat,
            values
        );
        return texture;
    }
}
