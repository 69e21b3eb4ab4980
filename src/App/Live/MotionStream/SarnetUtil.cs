/*
 * Copies the three components between a Vector3 and its message; Write changes the given message
 * in place, so it can be reused.
 */
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Vectors as they travel.</summary>
internal static class SarnetUtil
{
    public static Vector3 ToVector(this ProtobufVector3 message) => new(message.X, message.Y, message.Z);

    public static void Write(this ProtobufVector3 message, Vector3 vector) => (message.X, message.Y, message.Z) = (vector.X, vector.Y, vector.Z);
}
