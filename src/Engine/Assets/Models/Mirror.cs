namespace Engine;

/// <summary>
/// Model files are right-handed, the engine is left-handed: everything is mirrored in X on its way in and out, so what faces +Z keeps facing it.
/// Images begin at the top there, at the bottom here. Each of these methods is its own inverse.
/// </summary>
internal static class Mirror
{
    public static Vector3 Point(Vector3 point) => point with { X = -point.X };

    public static Quaternion Rotation(Quaternion rotation) => new(rotation.X, -rotation.Y, -rotation.Z, rotation.W);

    /// <summary>W changes its sign, too: it says to which side the bitangent points.</summary>
    public static Vector4 Tangent(Vector4 tangent) => new(-tangent.X, tangent.Y, tangent.Z, -tangent.W);

    public static Vector2 Uv(Vector2 uv) => uv with { Y = 1 - uv.Y };

    public static Matrix4x4 Matrix(Matrix4x4 matrix)
    {
        var flip = Matrix4x4.CreateScale(-1, 1, 1);
        return flip * matrix * flip;
    }

    /// <summary>Reverses the winding order of each triangle: otherwise mirrored triangles would show their backs.</summary>
    public static int[] Triangles(int[] points)
    {
        var indices = (int[])points.Clone();
        for (var i = 0; i + 2 < indices.Length; i += 3)
            (indices[i + 1], indices[i + 2]) = (indices[i + 2], indices[i + 1]);
        return indices;
    }
}
