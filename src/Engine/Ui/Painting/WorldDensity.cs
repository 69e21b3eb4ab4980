namespace Engine;

/// <summary>
/// The resolution of a canvas in the world. It follows the size at which the camera sees the canvas, in powers of two, so that
/// a canvas that comes nearer is painted again only now and then.
/// </summary>
internal sealed class WorldDensity
{
    private float _density;

    /// <summary>Pixels per canvas unit.</summary>
    public float Of(Canvas canvas)
    {
        var view = CanvasView.Of(canvas.Owner);
        if (!view.InWorld || view.ViewCamera is not { } camera)
            return 1;
        var owner = view.Canvas!.Owner;
        var distance = Math.Max(camera.Near, Vector3.Distance(camera.Owner.Position, owner.Position));
        var visibleHeight = camera.OrthographicSize is { } half ? 2 * half : 2 * distance * MathF.Tan(camera.FieldOfView * MathF.PI / 360);
        var needed = owner.Scale.Y * camera.PixelSize.Y / visibleHeight;
        // A little blur is harmless, and so are some extra pixels. With well over twice as many as needed, the canvas would flicker.
        if (needed > 0 && (needed > _density * 1.2f || needed < _density / 2.4f))
            _density = MathF.Pow(2, MathF.Ceiling(MathF.Log2(needed)));
        return _density;
    }
}
