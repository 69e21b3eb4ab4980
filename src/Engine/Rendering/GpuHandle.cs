using SkiaSharp;

namespace Engine;

/// <summary>
/// An object on the graphics card. It is deleted after it has been disposed or garbage collected, in either case on the main thread.
/// </summary>
internal sealed class GpuHandle(GpuContext gpu, GpuKind kind, uint id) : IDisposable
{
    private readonly List<SKObject> _views = [];
    private bool _disposed;

    ~GpuHandle() => gpu.Release(kind, id, _views);

    /// <summary>The context it belongs to. When a new context has replaced this one, the owner creates the object again.</summary>
    public GpuContext Gpu => gpu;

    public uint Id => id;

    public void Dispose()
    {
        if (_disposed)
            return;
        _disposed = true;
        gpu.Release(kind, id, _views);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Lets go of the 2D library's view of this object together with it. Its own finalizer would do so on another thread, which the library's cache
    /// does not survive.
    /// </summary>
    public T Own<T>(T view)
        where T : SKObject
    {
        GC.SuppressFinalize(view);
        _views.Add(view);
        return view;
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
