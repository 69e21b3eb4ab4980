namespace Engine;

/// <summary>
/// Converts between the screen and an element's canvas. A canvas of the screen or of a camera lies flat on the drawn image; one in
/// the world is seen through its camera; one with a target is seen through the image that shows the target.
/// </summary>
internal readonly record struct CanvasView(Canvas? Canvas)
{
    public static CanvasView Of(SceneObject element) => new(RootOf(element));

    /// <summary>The canvas that gives the element its position on the screen: the outermost one, or the nearest with a target.</summary>
    public static Canvas? RootOf(SceneObject element)
    {
        Canvas? root = null;
        for (var above = element; above != null && above.HasRect; above = above.Parent)
            if (above.Get<Canvas>() is { } canvas)
            {
                root = canvas;
                if (canvas.Target != null)
                    break;
            }
        return root;
    }

    /// <summary>The size of what the canvas is drawn into, in pixels.</summary>
    public Vector2 PixelSize =>
        Canvas == null ? Vector2.Zero
        : Canvas.Target != null ? new(Canvas.Target.Width, Canvas.Target.Height)
        : Canvas.Place == CanvasPlace.Camera && Canvas.Camera != null ? Canvas.Camera.PixelSize
        : new(App.Screen.Width, App.Screen.Height);

    /// <summary>Pixels of one canvas unit. Between width and height, the factor is interpolated geometrically, not linearly.</summary>
    public float Scale
    {
        get
        {
            if (Canvas == null || InWorld || Canvas.ReferenceSize.X <= 0 || Canvas.ReferenceSize.Y <= 0)
                return 1;
            var ratio = PixelSize / Canvas.ReferenceSize;
            if (ratio.X <= 0 || ratio.Y <= 0)
                return 1;
            if (Canvas.MatchHeight is { } height)
                return MathF.Pow(ratio.X, 1 - height) * MathF.Pow(ratio.Y, height);
            return Canvas.Target == null ? Canvas.ScaleInWindow(PixelSize, Canvas.ReferenceSize) : Math.Min(ratio.X, ratio.Y);
        }
    }

    public bool InWorld => Canvas != null && Canvas.Place == CanvasPlace.World && Canvas.Target == null;

    /// <summary>The camera through which a canvas in the world is seen and touched.</summary>
    public Camera? ViewCamera => Canvas != null && Canvas.Camera != null ? Canvas.Camera : App.Scene.MainCamera;

    /// <summary>Gives the canvas the size of what it is drawn into, unless it is in the world or part of another canvas.</summary>
    public void FitToTarget()
    {
        var canvas = Canvas!.Owner;
        if (InWorld || RootOf(canvas) != Canvas)
            return;
        var size = PixelSize / Scale;
        if (canvas.Rect.Area.Size != size)
            canvas.Rect.SetSize(size);
    }

    /// <summary>The line of sight through this point of the screen. It passes through the elements that are seen there.</summary>
    public ViewRay RayThrough(Vector2 screenPoint)
    {
        if (Canvas == null)
            return new(new(screenPoint, -1), Vector3.UnitZ);
        if (InWorld)
            return ViewCamera is { } eye && eye.RayThrough(screenPoint) is var ray ? new(ray.Origin, ray.Direction) : default;
        if (Canvas == App.Screen.Side)
            return RayThroughPixel(App.Screen.Fit.ToSide(screenPoint));
        return RayThroughPixel(ImageOf(Canvas) is { } image ? ToPixel(image, image.Owner.Rect.FromScreen(screenPoint)) : screenPoint);
    }

    /// <summary>The same for a pixel of what a flat canvas is drawn into.</summary>
    public ViewRay RayThroughPixel(Vector2 pixel)
    {
        var canvas = Canvas!.Owner;
        var point = pixel / Scale + canvas.Rect.Area.Min;
        var matrix = canvas.LocalToWorld;
        return new(Vector3.Transform(new Vector3(point, -1), matrix), Vector3.TransformNormal(Vector3.UnitZ, matrix));
    }

    public Vector2 ToScreen(Vector3 world)
    {
        if (Canvas == null)
            return new(world.X, world.Y);
        if (InWorld)
            return ViewCamera is { } eye && eye.ToScreen(world) is var seen ? new(seen.X, seen.Y) : default;
        var point = Vector3.Transform(world, Canvas.Owner.WorldToLocal);
        var pixel = (new Vector2(point.X, point.Y) - Canvas.Owner.Rect.Area.Min) * Scale;
        if (Canvas == App.Screen.Side)
            return App.Screen.Fit.FromSide(pixel);
        return ImageOf(Canvas) is { } image ? FromPixel(image, pixel) : pixel;
    }

    /// <summary>A point on an image that shows a texture, as a pixel of the texture.</summary>
    public static Vector2 ToPixel(TextureImage image, Vector2 point)
    {
        var area = image.Owner.Rect.Area;
        var fraction = (point - area.Min) / area.Size;
        return (image.Part.Min + fraction * image.Part.Size) * new Vector2(image.Texture!.Width, image.Texture.Height);
    }

    private static Vector2 FromPixel(TextureImage image, Vector2 pixel)
    {
        var area = image.Owner.Rect.Area;
        var fraction = (pixel / new Vector2(image.Texture!.Width, image.Texture.Height) - image.Part.Min) / image.Part.Size;
        return image.Owner.Rect.ToScreen(area.Min + fraction * area.Size);
    }

    private static TextureImage? ImageOf(Canvas canvas)
    {
        if (canvas.Target == null)
            return null;
        foreach (var image in App.Scene.Running<TextureImage>())
            if (image.Texture == canvas.Target)
                return image;
        return null;
    }
}
