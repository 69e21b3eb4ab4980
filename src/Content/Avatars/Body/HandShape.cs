namespace Tesmira.Content;

/// <summary>A hand as a solid, and where its fingers have their joints. Points are relative to the middle of the arm.</summary>
internal static class HandShape
{
    public static readonly string[] Fingers = ["Index", "Middle", "Ring", "Pinky"];
    public const float Knuckles = .556f;

    /// <summary>Depth, length, radius, and how far the tip spreads.</summary>
    private static readonly (float Depth, float Length, float Radius, float Spread)[] Sizes =
    [
        (.0212f, .058f, .0064f, .0050f),
        (.0070f, .065f, .0066f, .0012f),
        (-.0071f, .060f, .0063f, -.0026f),
        (-.0203f, .048f, .0056f, -.0068f),
    ];

    private static readonly Vector3 ThumbRoot = new(.508f, -.004f, .014f);

    /// <summary>The thumb rests at 25 degrees from the hand.</summary>
    public static readonly Vector3 ThumbDirection = new(.906f, 0, .423f);

    public static float Distance(Vector3 p)
    {
        var fingers = Enumerable.Range(0, Fingers.Length).Min(finger => Finger(p, finger));
        return SmoothUnion(SmoothUnion(Palm(p), fingers, .007f), Thumb(p), .010f);
    }

    /// <summary>Where a joint of a finger lies; joint 4 is the tip.</summary>
    public static Vector3 Joint(int finger, int joint)
    {
        ReadOnlySpan<float> share = [0, .42f, .72f, 1.05f];
        return new(Knuckles + Sizes[finger].Length * share[joint - 1], 0, Sizes[finger].Depth);
    }

    /// <summary>The middle of a finger's rounded end.</summary>
    public static Vector3 FingerTip(int finger) => new(Knuckles + Sizes[finger].Length, -.003f, Sizes[finger].Depth + Sizes[finger].Spread);

    public static Vector3 ThumbJoint(int joint)
    {
        ReadOnlySpan<float> along = [0, .026f, .045f, .062f];
        return ThumbRoot + ThumbDirection * along[joint - 1];
    }

    /// <summary>The finger to which a point belongs, and the weights of its three bones; the rest follows the hand.</summary>
    public static (string Finger, float First, float Second, float Third) FingerWeights(Vector3 p)
    {
        var nearest = Enumerable.Range(0, Fingers.Length).MinBy(finger => Finger(p, finger));
        var thumb = Thumb(p);
        var others = MathF.Min(Finger(p, nearest), Palm(p));
        return thumb < others + .003f
            ? JointWeights(
                "Thumb",
                SmoothStep(.003f, -.003f, thumb - others) * SmoothStep(.504f, .516f, p.X),
                Vector3.Dot(p - ThumbRoot, ThumbDirection) / .060f
            )
            : JointWeights(Fingers[nearest], SmoothStep(.546f, .564f, p.X), (p.X - Knuckles) / Sizes[nearest].Length);
    }

    private static (string, float, float, float) JointWeights(string finger, float share, float along)
    {
        var second = SmoothStep(.30f, .55f, along);
        var third = SmoothStep(.62f, .84f, along);
        return (finger, share * (1 - second), share * second * (1 - third), share * second * third);
    }

    private static float Finger(Vector3 p, int finger)
    {
        var (depth, length, radius, spread) = Sizes[finger];
        return Solids.Capsule(p, new(.552f, -.001f, depth), new(Knuckles + length, -.003f, depth + spread), radius * 1.08f, radius * .82f);
    }

    private static float Thumb(Vector3 p) =>
        SmoothUnion(
            Solids.Capsule(p, ThumbRoot, ThumbRoot + ThumbDirection * .028f, .0105f, .0084f),
            Solids.Capsule(p, ThumbRoot + ThumbDirection * .028f, ThumbRoot + ThumbDirection * .060f, .0082f, .0064f),
            .006f
        );

    private static float Palm(Vector3 p) =>
        SmoothUnion(
            Solids.Capsule(p, new(.470f, 0, 0), new(.505f, 0, 0), .0190f, .0185f),
            Solids.Box(p, new(.532f, .0005f, 0), new(.028f, .0115f, .0262f), .0110f),
            .018f
        );
}
