namespace Engine;

/// <summary>A canvas that sorts for itself, with what was painted for it. Its place is that of the canvas around it, if there is one.</summary>
internal readonly record struct CanvasLayer(Canvas Canvas, Canvas Root, RenderTarget Picture)
{
    public bool IsOver(Camera camera) =>
        Root.Place == CanvasPlace.Camera && Root.Camera == camera && Root.Target == null && camera.SeesLayerOf(Canvas.Owner);

    public bool IsInWorldOf(Camera camera) => Root.Place == CanvasPlace.World && Root.Target == null && camera.SeesLayerOf(Canvas.Owner);

    public bool IsOverScreen =>
        Root.Target == null && (Root.Place == CanvasPlace.Screen || (Root.Place == CanvasPlace.Camera && Root.Camera == null));
}
