namespace Tesmira.Avatars;

/// <summary>How a finger bends.</summary>
internal static class FingerAngles
{
    // Angles of the joints of the left hand, bent and stretched.
    private static readonly (Vector3 Bent, Vector3 Stretched)[] Thumb =
    [
        (new(8, 23, -22), new(-1, 10, -35)),
        (new(3, -2, 24), new(3, -3, -24)),
        (new(-5, 4, 42), new(-3, 5, 3)),
    ];
    private static readonly (Vector3 Bent, Vector3 Stretched)[] OtherFingers =
    [
        (new(2, 63, 4), new(-1, 13, 1)),
        (new(-1, 82, -2), new(-2, 11, 1)),
        (new(-1, 82, -2), new(-1, 13, 2)),
    ];

    /// <summary>Angles of a joint in degrees, for a value from 0 (bent) to 1 (stretched).</summary>
    public static Vector3 Of(HandType hand, FingerType finger, int joint, float value)
    {
        var (bent, stretched) = (finger == FingerType.Thumb ? Thumb : OtherFingers)[joint];
        var mirror = hand == HandType.RightHand ? new Vector3(-1, -1, 1) : Vector3.One;
        return Vector3.Lerp(bent, stretched, Math.Clamp(value, 0, 1)) * mirror;
    }
}
