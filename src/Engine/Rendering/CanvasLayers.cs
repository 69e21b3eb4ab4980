namespace Engine;

/// <summary>The canvases of this frame: paints them, and sorts them from back to front.</summary>
internal sealed class CanvasLayers(Scene scene, Graphics graphics)
{
    private readonly List<CanvasLayer> _layers = [];

    /// <summary>In the order of drawing.</summary>
    public List<CanvasLayer> BackToFront => _layers;

    public bool HasLayerOver(Camera camera)
    {
        foreach (var layer in _layers)
            if (layer.IsOver(camera))
                return true;
        return false;
    }

    /// <summary>Paints all canvases that changed; those that draw into a texture first, so that others can show it.</summary>
    public void Paint(GpuContext gpu)
    {
        _layers.Clear();
        if (scene.Running<Canvas>().Count == 0)
            return;
        gpu.EnterPainting();
        Paint(gpu, textures: true);
        LayIntoTextures(gpu);
        gpu.EnterPainting();
        Paint(gpu, textures: false);
        gpu.EnterScene();
    }

    /// <summary>A canvas with an order of its own can lie inside one that draws into a texture: it is drawn over that texture.</summary>
    private void LayIntoTextures(GpuContext gpu)
    {
        foreach (var layer in _layers)
            if (layer.Canvas != layer.Root)
            {
                gpu.EnterScene();
                graphics.Blitter.Lay(layer, layer.Root.Target!);
            }
    }

    private void Paint(GpuContext gpu, bool textures)
    {
        foreach (var canvas in scene.Running<Canvas>())
        {
            var root = CanvasView.RootOf(canvas.Owner)!;
            if (CanvasOrder.SortsForItself(canvas, root) && root.Target != null == textures)
                Insert(new CanvasLayer(canvas, root, canvas.Paint(gpu)));
        }
    }

    /// <summary>Sorts by layer; canvases of one layer stay in the order of the scene tree.</summary>
    private void Insert(CanvasLayer layer)
    {
        var index = _layers.Count;
        while (index > 0 && CanvasOrder.CompareLayers(_layers[index - 1].Canvas, layer.Canvas) > 0)
            index--;
        _layers.Insert(index, layer);
    }
}
