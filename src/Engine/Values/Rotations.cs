namespace Engine;

/// <summary>
/// Rotations in degrees. The world is left-handed with Y up; angles turn about Z, then X, then Y, and are read back
/// from 0 up to 360. In a product of rotations, what is applied first stands on the right; in one of matrices, on the left.
/// </summary>
public static class Rotations
{
    private const float Radians = MathF.PI / 180;

    public static Quaternion FromAngles(Vector3 degrees) => FromAngles(degrees.X, degrees.Y, degrees.Z);

    public static Quaternion FromAngles(float x, float y, float z) => Quaternion.CreateFromYawPitchRoll(y * Radians, x * Radians, z * Radians);

    public static Vector3 ToAngles(this Quaternion rotation)
    {
        // Where the rotation takes the axes, in double precision: near the poles single precision is off by degrees.
        var x = (double)rotation.X;
        var y = (double)rotation.Y;
        var z = (double)rotation.Z;
        var w = (double)rotation.W;
        var forwardX = 2 * (x * z + w * y);
        var forwardY = 2 * (y * z - w * x);
        var forwardZ = 1 - 2 * (x * x + y * y);
        var rightY = 2 * (x * y + w * z);
        var upY = 1 - 2 * (x * x + z * z);
        var level = Math.Sqrt(rightY * rightY + upY * upY);
        var pitch = Math.Atan2(-forwardY, level);
        // Gimbal lock: looking straight up or down, Y and Z turn about the same axis, so Y gets the whole angle.
        return level < 1e-6
            ? new Vector3(Degrees(pitch), Degrees(Math.Atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z))), 0)
            : new Vector3(Degrees(pitch), Degrees(Math.Atan2(forwardX, forwardZ)), Degrees(Math.Atan2(rightY, upY)));
    }

    /// <summary>The rotation that turns +Z to the direction and +Y towards up.</summary>
    public static Quaternion Look(Vector3 direction, Vector3 up)
    {
        if (direction == Vector3.Zero)
            return Quaternion.Identity;
        var forward = Vector3.Normalize(direction);
        var right = Vector3.Cross(up, forward);
        // A direction parallel to "up" has no right-hand side.
        if (right.LengthSquared() < 1e-12f)
            return Between(Vector3.UnitZ, forward);
        right = Vector3.Normalize(right);
        var above = Vector3.Cross(forward, right);
        return Quaternion.CreateFromRotationMatrix(
            new Matrix4x4(right.X, right.Y, right.Z, 0, above.X, above.Y, above.Z, 0, forward.X, forward.Y, forward.Z, 0, 0, 0, 0, 1)
        );
    }

    /// <summary>The shortest rotation from one direction to another.</summary>
    public static Quaternion Between(Vector3 from, Vector3 to)
    {
        if (from == Vector3.Zero || to == Vector3.Zero)
            return Quaternion.Identity;
        var start = Vector3.Normalize(from);
        var end = Vector3.Normalize(to);
        var cosine = Vector3.Dot(start, end);
        if (cosine > -0.999999f)
            return Quaternion.Normalize(new Quaternion(Vector3.Cross(start, end), 1 + cosine));
        // Between opposite directions, the rotation about any perpendicular axis is equally short.
        var across = Math.Abs(start.X) < 0.9f ? Vector3.UnitX : Vector3.UnitY;
        return new Quaternion(Vector3.Normalize(Vector3.Cross(start, across)), 0);
    }

    public static Quaternion AroundAxis(Vector3 axis, float degrees) =>
        axis == Vector3.Zero ? Quaternion.Identity : Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), degrees * Radians);

    /// <summary>Angle between two rotations, 0 to 180.</summary>
    public static float AngleTo(this Quaternion from, Quaternion to)
    {
        var turn = Quaternion.Conjugate(from) * to;
        return 2 * MathF.Atan2(new Vector3(turn.X, turn.Y, turn.Z).Length(), Math.Abs(turn.W)) / Radians;
    }

    /// <summary>The difference from one angle to another by the shorter way, -180 to 180.</summary>
    public static float Difference(float fromDegrees, float toDegrees) => MathF.IEEERemainder(toDegrees - fromDegrees, 360);

    private static float Degrees(double radians)
    {
        var degrees = (float)(radians * 180 / Math.PI);
        if (degrees < 0)
            degrees += 360;
        return degrees < 360 ? degrees : 0;
    }
}
