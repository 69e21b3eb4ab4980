namespace Engine;

/// <summary>
/// A second image of the screen with fewer layers of the interface, for screenshots and movies. It branches off where the interface's
/// camera begins, so the world is drawn once and the screen keeps all that it shows. It is drawn in every frame until it is disposed.
/// </summary>
public sealed class ScreenCapture : IDisposable
{
    private readonly AppHost _host = AppHost.Current;

    /// <param name="interfaceLayers">The layers that the interface's camera draws into the capture.</param>
    public ScreenCapture(int width, int height, uint interfaceLayers)
    {
        Target = new RenderTarget(width, height) { Multisampled = false };
        InterfaceLayers = interfaceLayers;
        _host.Graphics.Captures.Add(this);
    }

    public int Width => Target.Width;
    public int Height => Target.Height;
    internal RenderTarget Target { get; }
    internal uint InterfaceLayers { get; }

    /// <summary>This frame as RGBA rows from the bottom. Call it at the end of a frame that began after the capture did.</summary>
    public void Read(Span<byte> pixels)
    {
        // Captures are drawn together with the screen's frame, which an app without a display draws only on request.
        _ = _host.Graphics.Picture;
        var gpu = _host.Window.Gpu;
        gpu.EnterScene();
        Target.Read(gpu, pixels);
    }

    public void Dispose()
    {
        if (_host.Graphics.Captures.Remove(this) && Target != null)
            Target.DestroyNow();
    }
}
