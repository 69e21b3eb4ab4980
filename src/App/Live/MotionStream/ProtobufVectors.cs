using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Vectors as they travel.</summary>
internal static class ProtobufVectors
{
    /// <summary>Whether the sender has given this, and in numbers. Anything else would stay in what is built on it.</summary>
    public static bool IsGiven(this ProtobufVector3? message) =>
        message is not null && float.IsFinite(message.X) && float.IsFinite(message.Y) && float.IsFinite(message.Z);

    public static Vector3 ToVector(this ProtobufVector3 message) => new(message.X, message.Y, message.Z);

    public static void Write(this ProtobufVector3 message, Vector3 vector) => (message.X, message.Y, message.Z) = (vector.X, vector.Y, vector.Z);
}
