namespace Engine;

/// <summary>
/// Rotations in degrees. The world is left-handed with Y up; angles turn about Z, then X, then Y, and are read back
/// from 0 up to 360. In a product of rotations, what is applied first stands right; in one of matrices, left.
/// </summary>
public static class Rotations
{
    public static Quaternion FromAngles(Vector3 degrees) => throw null!;

    public static Quaternion FromAngles(float x, float y, float z) => throw null!;

    public static Vector3 ToAngles(this Quaternion rotation) => throw null!;

    /// <summary>The rotation that turns +Z to the direction and +Y towards up.</summary>
    public static Quaternion Look(Vector3 direction, Vector3 up) => throw null!;

    /// <summary>The shortest rotation from one direction to another.</summary>
    public static Quaternion Between(Vector3 from, Vector3 to) => throw null!;

    public static Quaternion AroundAxis(Vector3 axis, float degrees) => throw null!;

    /// <summary>Angle between two rotations, 0 to 180.</summary>
    public static float AngleTo(this Quaternion from, Quaternion to) => throw null!;

    /// <summary>The difference from one angle to another by the shorter way, -180 to 180.</summary>
    public static float Difference(float fromDegrees, float toDegrees) => throw null!;
}
