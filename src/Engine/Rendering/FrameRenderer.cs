namespace Engine;

/// <summary>
/// Draws each frame from its cameras and canvases. Without a display, or while the window is hidden, a frame is drawn only when code
/// requests it.
/// </summary>
internal sealed class FrameRenderer(AppHost host, Graphics graphics)
{
    private readonly CanvasLayers _canvases = new(host.Scene, graphics);
    private readonly CameraDrawer _drawer = new(host, graphics);

    /// <summary>The cameras of this frame by rising depth, with the target that each had at the Render stage.</summary>
    private readonly List<(Camera Camera, RenderTarget? Target)> _cameras = [];
    private readonly ScreenPlan _plan = new(host.Scene);
    private readonly Surround _surround = new(host, graphics);
    private RenderTarget? _screen;
    private bool _targetsDue;
    private bool _screenDue;

    public Surround Surround => _surround;

    /// <summary>Runs at the Render stage: notes what is to be drawn, and draws it if the window shows it.</summary>
    public void Begin()
    {
        graphics.Targets.Trim();
        _cameras.Clear();
        foreach (var camera in host.Scene.Running<Camera>())
            Insert(camera);
        _targetsDue = true;
        _screenDue = true;
        if (host.Options.Offscreen || host.Lifecycle.Paused.CurrentValue)
            return;
        ReplaceLostContext();
        var timer = host.Window.Gpu.Timer;
        timer.Begin();
        try
        {
            Finish();
        }
        finally
        {
            timer.End();
        }
    }

    /// <summary>Draws what cameras with a target see in this frame, unless that was done before.</summary>
    public void FinishTargets()
    {
        if (!_targetsDue)
            return;
        _targetsDue = false;
        ReplaceLostContext();
        var gpu = host.Window.Gpu;
        SetLightGlobals();
        _canvases.Paint(gpu);
        gpu.EnterScene();
        // Canvases may show what the first cameras saw, and the others may see those canvases.
        if (DrawIntoTargets(gpu, withCanvases: false))
            _canvases.Paint(gpu);
        DrawIntoTargets(gpu, withCanvases: true);
    }

    public RenderTarget Finish()
    {
        FinishTargets();
        if (_screen == null)
            _screen = new RenderTarget(host.Screen.Width, host.Screen.Height) { Multisampled = true };
        if (!_screenDue)
            return _screen;
        _screenDue = false;
        _screen.Samples = graphics.AntiAliasing;
        _screen.Resize(host.Screen.Width, host.Screen.Height);
        DrawScreen(host.Window.Gpu, _screen);
        return _screen;
    }

    /// <summary>Draws one camera outside of any frame.</summary>
    public void Draw(Camera camera, RenderTarget target, bool withCanvases)
    {
        ReplaceLostContext();
        var gpu = host.Window.Gpu;
        SetLightGlobals();
        if (withCanvases)
            _canvases.Paint(gpu);
        gpu.EnterScene();
        _drawer.DrawScene(gpu, camera, target, withCanvases ? _canvases.BackToFront : [], forceClear: true, isPhoto: true);
        target.Resolve(gpu);
    }

    /// <summary>Drops a lost graphics context. Everything on the card is created again when it is next used.</summary>
    private void ReplaceLostContext()
    {
        if (!host.Window.IsContextLost)
            return;
        host.Log.Warning("The graphics device was lost. Everything on it is made again.");
        host.Window.DropContext();
    }

    private void DrawScreen(GpuContext gpu, RenderTarget screen)
    {
        _plan.Make(_cameras, _canvases.BackToFront, keepHidden: graphics.IsCaptured);
        if (!_surround.Fit() && _plan.IsDrawnOn(screen, gpu))
            return;
        gpu.EnterScene();
        // The world is drawn for the whole window. Its middle is then copied into the screen's own target, over which the interface is drawn.
        var ground = _surround.Picture != null && _plan.BeginsWithCamera ? _surround.Picture : screen;
        ground.Samples = screen.Samples;
        var forceClear = true;
        var hasBranched = false;
        if (!_plan.BeginsWithCamera)
            _drawer.Empty(gpu, screen);
        foreach (var (camera, layer) in _plan.Steps)
        {
            if (ground != screen && (camera == null || camera == App.Ui.Camera))
            {
                screen.CopyCenterOf(ground, gpu);
                ground = screen;
            }
            // From here on captures are drawn on their own, since they see fewer layers of the interface.
            if (!hasBranched && (camera == null ? layer.IsOverScreen : camera == App.Ui.Camera))
            {
                CopyToCaptures(screen);
                hasBranched = true;
            }
            if (camera == null)
                graphics.Blitter.Lay(layer, screen);
            else
                _drawer.DrawScene(gpu, camera, ground, _canvases.BackToFront, forceClear, isPhoto: false);
            if (camera != null && hasBranched)
                DrawIntoCaptures(gpu, camera, forceClear);
            forceClear = false;
        }
        if (ground != screen)
            screen.CopyCenterOf(ground, gpu);
        if (!hasBranched)
            CopyToCaptures(screen);
        _surround.Cover(gpu, _plan);
        _plan.NoteDrawn(screen, gpu);
    }

    private void CopyToCaptures(RenderTarget screen)
    {
        foreach (var capture in graphics.Captures)
        {
            // The window may have been made wider or narrower since a movie began, which keeps its size.
            graphics.Blitter.DrawUnstretched(screen, capture.Target);
            capture.Target.InvalidateDepth();
        }
    }

    private void DrawIntoCaptures(GpuContext gpu, Camera camera, bool forceClear)
    {
        var layers = camera.LayerSet;
        foreach (var capture in graphics.Captures)
        {
            camera.LayerSet = camera == App.Ui.Camera ? layers & capture.InterfaceLayers : layers;
            _drawer.Draw(gpu, camera, capture.Target, _canvases.BackToFront, forceClear);
        }
        camera.LayerSet = layers;
    }

    private bool DrawIntoTargets(GpuContext gpu, bool withCanvases)
    {
        var any = false;
        foreach (var (camera, target) in _cameras)
        {
            if (target == null || camera == null || _canvases.HasLayerOver(camera) != withCanvases)
                continue;
            _drawer.Draw(gpu, camera, target, _canvases.BackToFront, forceClear: false);
            target.Resolve(gpu);
            any = true;
        }
        return any;
    }

    private void Insert(Camera camera)
    {
        var index = _cameras.Count;
        while (index > 0 && _cameras[index - 1].Camera.Depth > camera.Depth)
            index--;
        _cameras.Insert(index, (camera, camera.Target));
    }

    private void SetLightGlobals()
    {
        graphics.Globals.Set(Light.Color, graphics.LightColor);
        graphics.Globals.Set(Light.Direction, new Vector4(Vector3.Normalize(graphics.LightDirection), 0));
        graphics.Globals.Set(Light.Ambient, graphics.AmbientColor);
    }
}
