namespace Engine;

/// <summary>A canvas with an order of its own, and the texture it was painted into. Its root canvas decides where it is shown.</summary>
internal readonly record struct CanvasLayer(Canvas Canvas, Canvas Root, RenderTarget Picture)
{
    public bool IsOver(Camera camera) => Root.FlatCamera == camera && Root.Target == null && (camera.VisibleLayers & 1u << LayerFor(camera)) != 0;

    public bool IsInWorldOf(Camera camera) => Root.Place == CanvasPlace.World && Root.Target == null && camera.SeesLayerOf(Canvas.Owner);

    public bool IsOverScreen => Root.Target == null && Root.Place != CanvasPlace.World && Root.FlatCamera == null;

    /// <summary>Canvases that name no layer count as interface, so that the interface's camera sees them.</summary>
    private int LayerFor(Camera camera) => Canvas.Owner.Layer == 0 && camera == App.Ui.Camera ? App.Layers.IndexOf("UI") : Canvas.Owner.Layer;
}
