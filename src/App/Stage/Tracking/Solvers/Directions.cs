namespace Tesmira.Features;

/// <summary>Vector arithmetic that returns zero, not NaN, when landmarks coincide.</summary>
internal static class Directions
{
    public static Vector3 Unit(Vector3 vector) => vector.Length() > 1e-5f ? Vector3.Normalize(vector) : Vector3.Zero;

    /// <summary>In degrees, 0 to 180.</summary>
    public static float Angle(Vector3 from, Vector3 to) =>
        float.RadiansToDegrees(MathF.Atan2(Vector3.Cross(from, to).Length(), Vector3.Dot(from, to)));

    public static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) =>
        Vector3.Dot(axis, Vector3.Cross(from, to)) < 0 ? -Angle(from, to) : Angle(from, to);

    /// <summary>Each from -180 to 180.</summary>
    public static Vector3 SignedAngles(this Quaternion rotation)
    {
        var angles = rotation.ToAngles();
        return new Vector3(Rotations.Difference(0, angles.X), Rotations.Difference(0, angles.Y), Rotations.Difference(0, angles.Z));
    }
}
