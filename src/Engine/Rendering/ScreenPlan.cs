namespace Engine;

/// <summary>
/// The steps in which the screen's frame is drawn, from back to front: what each camera sees, then the canvases over that. Steps that a canvas
/// hides completely, as a page does, are left out. A frame of canvases alone is drawn again only when one of them has changed.
/// </summary>
internal sealed class ScreenPlan(Scene scene)
{
    private readonly List<(Camera? Camera, CanvasLayer Layer)> _steps = [];

    /// <summary>The canvases that the last frame was made of, with their versions; none if a camera took part.</summary>
    private readonly List<(CanvasLayer Layer, int Version)> _drawn = [];
    private (GpuContext Gpu, int Width, int Height) _drawnOn;

    /// <summary>Each is a camera, whose world is to be drawn, or else a canvas.</summary>
    public List<(Camera? Camera, CanvasLayer Layer)> Steps => _steps;

    public bool BeginsWithCamera => _steps.Count > 0 && _steps[0].Camera != null;

    /// <param name="cameras">By rising depth, with their targets.</param>
    /// <param name="canvases">Back to front.</param>
    /// <param name="keepHidden">Keeps the steps that a canvas hides, for captures, which may leave that canvas out.</param>
    public void Make(List<(Camera Camera, RenderTarget? Target)> cameras, List<CanvasLayer> canvases, bool keepHidden)
    {
        _steps.Clear();
        foreach (var (camera, target) in cameras)
        {
            if (target != null || camera == null)
                continue;
            if (keepHidden || _steps.Count == 0 || DrawsAnything(camera, canvases))
                _steps.Add((camera, default));
            foreach (var layer in canvases)
                if (layer.IsOver(camera))
                    Add(layer, keepHidden);
        }
        foreach (var layer in canvases)
            if (layer.IsOverScreen)
                Add(layer, keepHidden);
    }

    /// <summary>Whether the screen shows this plan already, so that drawing it again would change nothing.</summary>
    public bool IsDrawnOn(RenderTarget screen, GpuContext gpu)
    {
        if (_drawn.Count == 0 || _drawn.Count != _steps.Count || _drawnOn != (gpu, screen.Width, screen.Height))
            return false;
        for (var i = 0; i < _steps.Count; i++)
            if (_steps[i].Camera != null || _drawn[i] != (_steps[i].Layer, _steps[i].Layer.Picture.Version))
                return false;
        return true;
    }

    public void NoteDrawn(RenderTarget screen, GpuContext gpu)
    {
        _drawnOn = (gpu, screen.Width, screen.Height);
        _drawn.Clear();
        foreach (var (camera, layer) in _steps)
        {
            if (camera != null)
            {
                _drawn.Clear();
                return;
            }
            _drawn.Add((layer, layer.Picture.Version));
        }
    }

    /// <summary>Whether the camera draws anything itself. The interface's cameras mostly show only the canvases that lie flat before them.</summary>
    private bool DrawsAnything(Camera camera, List<CanvasLayer> canvases)
    {
        if (camera.Clear != CameraClear.Nothing || camera.DepthTexture || camera.Commands.Count > 0)
            return true;
        foreach (var renderer in scene.Running<Renderer>())
            if (camera.SeesLayerOf(renderer.Owner))
                return true;
        foreach (var layer in canvases)
            if (layer.IsInWorldOf(camera))
                return true;
        return false;
    }

    private void Add(in CanvasLayer layer, bool keepHidden)
    {
        if (!keepHidden && layer.Canvas.HidesAll)
            _steps.Clear();
        _steps.Add((null, layer));
    }
}
