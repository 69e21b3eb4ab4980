using System.Runtime.CompilerServices;
using Google.Protobuf;

namespace Tesmira.Avatars;

/// <summary>One sample of a head, as trackers give it and the motion stream carries it.</summary>
/// <param name="Position">In the space of the avatar's head.</param>
/// <param name="Euler">In degrees.</param>
public readonly record struct AvatarMotionData(Vector3 Position, Vector3 Euler, ARKitBlendShapeLocation BlendShape)
{
    public Quaternion GetQuaternionEuler() => Rotations.FromAngles(Euler);

    /// <summary>Each angle takes the shorter way round.</summary>
    public static AvatarMotionData Lerp(AvatarMotionData a, AvatarMotionData b, float ratio)
    {
        ratio = Math.Clamp(ratio, 0, 1);
        var turn = new Vector3(
            Rotations.Difference(a.Euler.X, b.Euler.X),
            Rotations.Difference(a.Euler.Y, b.Euler.Y),
            Rotations.Difference(a.Euler.Z, b.Euler.Z)
        );
        return new(
            Vector3.Lerp(a.Position, b.Position, ratio),
            a.Euler + turn * ratio,
            ARKitBlendShapeLocation.Lerp(a.BlendShape, b.BlendShape, ratio)
        );
    }

    public bool Equals(AvatarMotionData other) =>
        Vector3.DistanceSquared(Position, other.Position) < 1e-10f
        && Vector3.DistanceSquared(Euler, other.Euler) < 1e-10f
        && BlendShape.Equals(other.BlendShape);

    /// <summary>Samples that are nearly the same are equal, so all of them need the same hash.</summary>
    public override int GetHashCode() => 0;
}

/// <summary>The weights of a face that are streamed, in the order of <see cref="BlendShapeLocation.SupportedNameList"/>.</summary>
[InlineArray(Count)]
public struct ARKitBlendShapeLocation : IEquatable<ARKitBlendShapeLocation>
{
    public const int Count = 17;
    private float _weight;

    /// <summary>The weight of one of the names that are streamed.</summary>
    public float this[string name]
    {
        readonly get => this[BlendShapeLocation.IndexOf(name)];
        set => this[BlendShapeLocation.IndexOf(name)] = value;
    }

    /// <summary>A missing weight is 0.</summary>
    public static ARKitBlendShapeLocation From(IReadOnlyDictionary<string, float> weights)
    {
        var face = new ARKitBlendShapeLocation();
        for (var i = 0; i < Count; i++)
            face[i] = weights.GetValueOrDefault(BlendShapeLocation.SupportedNameList[i]);
        return face;
    }

    public static ARKitBlendShapeLocation Lerp(ARKitBlendShapeLocation a, ARKitBlendShapeLocation b, float ratio)
    {
        for (var i = 0; i < Count; i++)
            a[i] = float.Lerp(a[i], b[i], Math.Clamp(ratio, 0, 1));
        return a;
    }

    public readonly Dictionary<string, float> ToDictionary()
    {
        var weights = new Dictionary<string, float>(Count);
        CopyTo(weights);
        return weights;
    }

    public readonly void CopyTo(Dictionary<string, float> weights)
    {
        for (var i = 0; i < Count; i++)
            weights[BlendShapeLocation.SupportedNameList[i]] = this[i];
    }

    public readonly bool Equals(ARKitBlendShapeLocation other)
    {
        for (var i = 0; i < Count; i++)
            if (!(MathF.Abs(other[i] - this[i]) < MathF.Max(1e-6f * MathF.Max(MathF.Abs(this[i]), MathF.Abs(other[i])), 8 * float.Epsilon)))
                return false;
        return true;
    }

    public override readonly bool Equals(object? other) => other is ARKitBlendShapeLocation face && Equals(face);

    /// <inheritdoc cref="AvatarMotionData.GetHashCode"/>
    public override readonly int GetHashCode() => 0;
}

/// <summary>How a body is turned, in degrees. Only the turn about the vertical axis is used.</summary>
public readonly record struct AvatarBodyMotionData(Vector3 Euler);

/// <summary>The look that somebody elsewhere wears: as a message where there are bytes, else as JSON.</summary>
public sealed record UserAvatarData(string UserJson, ByteString UserBytes);
