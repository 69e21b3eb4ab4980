namespace Tesmira.Features;

/// <summary>One sample of a face tracker. The neutral face is at (0, 0, 0.6), turned by 90 degrees about Z.</summary>
public readonly record struct TrackingFace(Vector3 Position, Quaternion FaceQuaternion, IReadOnlyDictionary<string, float>? BlendShapeDictionary)
{
    public const float DefaultPosZ = 0.6f;

    /// <summary>In degrees.</summary>
    public static readonly Vector3 DefaultRot = new(0, 0, 90);

    public static TrackingFace CreateDefault() =>
        new(new Vector3(0, 0, DefaultPosZ), Rotations.FromAngles(DefaultRot), new Dictionary<string, float>());
}

/// <summary>Treats two faces as equal if the difference is too small to see.</summary>
public sealed class TrackingFaceComparer(
    float positionAllowedError = 0.001f,
    float rotationAllowedError = 0.05f,
    float blendShapeAllowedError = 0.001f
) : IEqualityComparer<TrackingFace>
{
    public static TrackingFaceComparer Instance { get; } = new();

    public static bool Equals(float x, float y, float allowedError) => Math.Abs(x - y) <= allowedError;

    public static bool Equals(Vector3 x, Vector3 y, float allowedError) => Vector3.Sum(Vector3.Abs(x - y)) <= allowedError;

    public static bool Equals(Quaternion x, Quaternion y, float allowedError) => Equals(x.ToAngles(), y.ToAngles(), allowedError);

    /// <summary>Compares only the blend shapes that <paramref name="y"/> has.</summary>
    public static bool Equals(IReadOnlyDictionary<string, float>? x, IReadOnlyDictionary<string, float>? y, float allowedError) =>
        x is null || y is null ? x == y : y.All(weight => Equals(x.GetValueOrDefault(weight.Key), weight.Value, allowedError));

    public bool Equals(TrackingFace x, TrackingFace y) =>
        Equals(x.Position, y.Position, positionAllowedError)
        && Equals(x.FaceQuaternion, y.FaceQuaternion, rotationAllowedError)
        && Equals(x.BlendShapeDictionary, y.BlendShapeDictionary, blendShapeAllowedError);

    public int GetHashCode(TrackingFace face) => face.GetHashCode();
}
