namespace Engine;

/// <summary>
/// One thing on the graphics card. It goes when it is disposed, or when nobody holds it any more; either way the card hears
/// of it on the main thread.
/// </summary>
internal sealed class GpuHandle(GpuContext gpu, GpuKind kind, uint id) : IDisposable
{
    private bool _disposed;

    ~GpuHandle() => gpu.Release(kind, id);

    /// <summary>The context it belongs to. Its owner makes it again when another context has taken over.</summary>
    public GpuContext Gpu => gpu;

    public uint Id => id;

    public void Dispose()
    {
        if (_disposed)
            return;
        _disposed = true;
        gpu.Release(kind, id);
        GC.SuppressFinalize(this);
    }
}

internal enum GpuKind
{
    Texture,
    Buffer,
    VertexArray,
    Framebuffer,
    Renderbuffer,
    Program,
}
