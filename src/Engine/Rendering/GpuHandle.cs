namespace Engine;

/// <summary>
/// An object on the graphics card. It is deleted after it has been disposed or garbage collected, in either case on the main thread.
/// </summary>
internal sealed class GpuHandle(GpuContext gpu, GpuKind kind, uint id) : IDisposable
{
    private bool _disposed;

    ~GpuHandle() => gpu.Release(kind, id);

    /// <summary>The context it belongs to. When a new context has replaced this one, the owner creates the object again.</summary>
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
