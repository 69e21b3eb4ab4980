namespace Engine;

/// <summary>How a canvas is mapped to its layer, the texture that is drawn over the screen or into the world.</summary>
/// <param name="Width">Of the layer, in pixels.</param>
/// <param name="Height">Of the layer, in pixels.</param>
/// <param name="Matrix">From the canvas, seen from its pivot with y growing upwards, to pixels from the upper left.</param>
/// <param name="Alpha">Of the groups around the canvas.</param>
internal readonly record struct LayerTransform(int Width, int Height, Matrix3x2 Matrix, float Alpha)
{
    private const int MaxWorldLayerSize = 2048;

    /// <param name="canvas">The canvas.</param>
    /// <param name="density">Pixels per canvas unit, for a canvas that stands in the world.</param>
    public static LayerTransform Of(Canvas canvas, float density)
    {
        var root = CanvasView.Of(canvas.Owner);
        var area = root.Canvas!.Owner.Rect.Area;
        var size = root.PixelSize;
        var scale = root.Scale;
        if (root.InWorld)
        {
            scale = Math.Min(density, MaxWorldLayerSize / Math.Max(1, Math.Max(area.Width, area.Height)));
            size = area.Size * scale;
        }
        var matrix = new Matrix3x2(scale, 0, 0, -scale, -area.X * scale, area.Max.Y * scale);
        var alpha = 1f;
        Descend(canvas.Owner, root.Canvas.Owner, ref matrix, ref alpha);
        return new LayerTransform(Math.Max(1, (int)MathF.Ceiling(size.X)), Math.Max(1, (int)MathF.Ceiling(size.Y)), matrix, alpha);
    }

    /// <summary>From an element to its parent, each seen from its pivot.</summary>
    public static Matrix3x2 InParent(SceneObject element)
    {
        var position = element.LocalPosition;
        var scale = element.LocalScale;
        var rotation = element.LocalRotation;
        if (rotation.IsIdentity)
            return new Matrix3x2(scale.X, 0, 0, scale.Y, position.X, position.Y);
        var rotationMatrix = Matrix4x4.CreateFromQuaternion(rotation);
        return new Matrix3x2(
            rotationMatrix.M11 * scale.X,
            rotationMatrix.M12 * scale.X,
            rotationMatrix.M21 * scale.Y,
            rotationMatrix.M22 * scale.Y,
            position.X,
            position.Y
        );
    }

    private static void Descend(SceneObject element, SceneObject root, ref Matrix3x2 matrix, ref float alpha)
    {
        if (element == root)
            return;
        Descend(element.Parent!, root, ref matrix, ref alpha);
        matrix = InParent(element) * matrix;
        if (element.Parent!.Get<CanvasGroup>() is { Running: true } group)
            alpha *= group.Alpha;
    }
}
