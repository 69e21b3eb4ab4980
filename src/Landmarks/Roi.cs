namespace Tesmira.Landmarks;

/// <summary>A region of interest: a square in the image's pixels, turned clockwise by an angle in radians.</summary>
public readonly record struct Roi(Vector2 Center, float Size, float Angle)
{
    /// <summary>The angle at which one point is to the right of the other.</summary>
    internal static float AngleFromHorizontal(Vector2 left, Vector2 right) => MathF.Atan2(right.Y - left.Y, right.X - left.X);

    /// <summary>The angle at which one point is above the other.</summary>
    internal static float AngleFromVertical(Vector2 bottom, Vector2 top) => AngleFromHorizontal(bottom, top) + MathF.PI / 2;

    /// <summary>The region around the points' bounding box, larger by a factor, and raised by a fraction of the box's height.</summary>
    internal static Roi Around(ReadOnlySpan<Vector3> points, float angle, float growth, float raise = 0)
    {
        var min = new Vector2(float.MaxValue);
        var max = new Vector2(float.MinValue);
        var straighten = Matrix3x2.CreateRotation(-angle);
        foreach (var point in points)
        {
            var straight = Vector2.Transform(point.AsVector2(), straighten);
            min = Vector2.Min(min, straight);
            max = Vector2.Max(max, straight);
        }
        var size = max - min;
        var center = Vector2.Transform((min + max) / 2 - new Vector2(0, raise * size.Y), Matrix3x2.CreateRotation(angle));
        return new Roi(center, growth * Math.Max(size.X, size.Y), angle);
    }

    /// <summary>Transforms pixels of a crop with this side length to those of the image.</summary>
    internal Matrix3x2 FromCrop(int side) =>
        Matrix3x2.CreateTranslation(new Vector2(-side / 2f))
        * Matrix3x2.CreateScale(Size / side)
        * Matrix3x2.CreateRotation(Angle)
        * Matrix3x2.CreateTranslation(Center);
}
