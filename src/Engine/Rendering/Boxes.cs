namespace Engine;

/// <summary>Transforms bounding boxes from one space into another.</summary>
internal static class Boxes
{
    /// <summary>The smallest axis-aligned box around a transformed box.</summary>
    public static (Vector3 Center, Vector3 Reach) Transform(Vector3 center, Vector3 reach, in Matrix4x4 matrix)
    {
        var x = Vector3.Abs(new Vector3(matrix.M11, matrix.M12, matrix.M13)) * reach.X;
        var y = Vector3.Abs(new Vector3(matrix.M21, matrix.M22, matrix.M23)) * reach.Y;
        var z = Vector3.Abs(new Vector3(matrix.M31, matrix.M32, matrix.M33)) * reach.Z;
        return (Vector3.Transform(center, matrix), x + y + z);
    }

    public static Bounds Transform(Bounds box, in Matrix4x4 matrix)
    {
        var (center, reach) = Transform(box.Center, box.Size / 2, matrix);
        return new Bounds(center - reach, center + reach);
    }
}
