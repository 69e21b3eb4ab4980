namespace Tesmira.Content;

/// <summary>
/// A bare body as a solid, standing in the T-pose with palms down: metres, facing +Z, its left towards +X. Everything is
/// drawn on the smaller body; <see cref="Fit"/> bends it into the requested one, as the very last step.
/// </summary>
internal sealed class BodyShape
{
    public const float Chin = 1.268f;
    public const float ArmHeight = 1.172f;
    public const float ArmDepth = -.008f;

    // The fixed loops at which parts meet. Whatever shows skin ends exactly here.
    public const float NeckLoop = 1.236f;
    public const float ShoulderLoop = .150f;
    public const float WristLoop = .486f;
    public const float WaistLoop = .885f;
    public const float ThighLoop = .620f;

    public static readonly BodyShape F001 = new("F001")
    {
        Bust = true,
        Shoulders = .96f,
        HeadSize = 1.12f,
    };

    public static readonly BodyShape M001 = new("M001")
    {
        Tall = 1.075f,
        Shoulders = 1.06f,
        Hips = .95f,
        HeadSize = 1.11f,
        NeckToHead = .08082906f,
        HeadToMouth = .003999941f,
    };

    public static readonly Profile TrunkWidth = Profile.Of(
        "66:85 70:122 76:138 82:129 88:106 94:87 100:91 106:101 112:104 116.5:93 119.5:66 122.2:41 125:33.5 133:33"
    );
    public static readonly Profile TrunkDepth = Profile.Of(
        "66:60 70:82 76:94 82:88 88:75 94:66 100:68 106:73 112:72 116.5:62 119.5:50 122.2:40 125:34.5 133:34"
    );
    public static readonly Profile TrunkMiddle = Profile.Of("66:-6 76:-12 88:-4 96:3 106:2 116.5:-8 125:-10 133:-2");
    public static readonly Profile LegSide = Profile.Of("3:58 42:64 70:69 76:66 84:56");
    public static readonly Profile LegMiddle = Profile.Of("3:-18 8.5:-18 25:-20 33:-14 42:2 55:4 76:-8");

    public static readonly Profile LegRadius = Profile.Of("3:27 8.5:27.5 16:32.5 25:44 32:47.5 38:44 42:44 50:53 60:65.5 70:76 76:72 84:56");
    private static readonly Profile ArmThickness = Profile.Of("6:46 12:43 17:38.5 24:33.5 31:30 36:30 42:26.2 50:20");
    private static readonly Profile ArmBreadth = Profile.Of("6:46 12:42 17:37.5 24:33.5 31:29.5 36:30 42:27 50:22.5");

    private BodyShape(string code) => Code = code;

    /// <summary>Its name in files and in the catalogue.</summary>
    public string Code { get; }

    public bool Bust { get; private init; }

    /// <summary>The factor by which head, hair and headwear are larger than they are drawn.</summary>
    public float HeadSize { get; private init; }

    /// <summary>Distance from the neck's joint to the head's; the program restores it in every frame.</summary>
    public float NeckToHead { get; private init; } = .06582431f;

    /// <summary>Height of the mouth's locator above the head's joint, restored likewise.</summary>
    public float HeadToMouth { get; private init; } = .008999941f;

    private float Tall { get; init; } = 1;
    private float Shoulders { get; init; } = 1;
    private float Hips { get; init; } = 1;

    /// <summary>Moves a point of the drawn body to its position on this one.</summary>
    public Vector3 Fit(Vector3 p)
    {
        var upper = SmoothStep(.95f, 1.12f, p.Y) * (1 - SmoothStep(1.20f, 1.25f, p.Y));
        var lower = 1 - SmoothStep(.80f, .98f, p.Y);
        p.X *= 1 + (Shoulders - 1) * upper + (Hips - 1) * lower;
        p.Z *= 1 + (Shoulders - 1) * .5f * upper;
        p.Y = p.Y < 1.20f ? p.Y * Tall : p.Y + 1.20f * (Tall - 1);
        return p;
    }

    /// <summary>Like <see cref="Fit"/>, for a point of the head or of what it wears.</summary>
    public Vector3 FitHead(Vector3 p) => Fit(EnlargeHead(p));

    /// <summary>From the drawn head to its worn size; long locks fade back to the size of the body.</summary>
    public Vector3 EnlargeHead(Vector3 p)
    {
        var center = new Vector3(0, Chin + .012f, -.006f);
        return center + (p - center) * Lerp(1, HeadSize, SmoothStep(Chin - .26f, Chin - .06f, p.Y));
    }

    public float Distance(Vector3 p)
    {
        if (MathF.Abs(p.X) > .40f && p.Y > 1)
            return SmoothUnion(HandShape.Distance(InArm(p)), Arm(p), .012f);
        var distance = Torso(p);
        if (p.Y < .95f)
            distance = SmoothUnion(distance, Leg(p), .03f);
        return p.Y < .2f ? SmoothUnion(distance, Foot(p), .012f) : distance;
    }

    public float Torso(Vector3 p) => SmoothUnion(Trunk(p), Arm(p), .05f);

    public float Trunk(Vector3 p)
    {
        var trunk = Solids.ColumnY(p, .66f, 1.33f, TrunkWidth, TrunkDepth, null, TrunkMiddle, 2.15f);
        return Bust ? SmoothUnion(trunk, Solids.Ellipsoid(OnLeftSide(p), new(.046f, 1.078f, .046f), new(.048f, .046f, .044f)), .035f) : trunk;
    }

    public static float Arm(Vector3 p) => Solids.ColumnX(InArm(p), .06f, .50f, ArmThickness, ArmBreadth);

    public static float Leg(Vector3 p) => Solids.ColumnY(OnLeftSide(p), .05f, .83f, LegRadius, LegRadius, LegSide, LegMiddle);

    /// <summary>A point relative to the middle of the left arm.</summary>
    public static Vector3 InArm(Vector3 p) => OnLeftSide(p) - new Vector3(0, ArmHeight, ArmDepth);

    /// <summary>A point relative to the floor below the left ankle; feet point a little outwards.</summary>
    public static Vector3 InFoot(Vector3 p)
    {
        p = OnLeftSide(p);
        p.X -= .058f + MathF.Max(p.Z, 0) * .08f;
        return p;
    }

    /// <summary>A foot in a sock; every shoe is larger.</summary>
    private static float Foot(Vector3 point)
    {
        var p = InFoot(point);
        var foot = SmoothUnion(
            Solids.Ellipsoid(p, new(0, .024f, .056f), new(.031f, .020f, .044f)),
            Solids.Ellipsoid(p, new(0, .032f, -.018f), new(.028f, .030f, .034f)),
            .035f
        );
        var ankle = Solids.Capsule(p, new(0, .05f, -.018f), new(0, .10f, -.018f), .0275f, .0275f);
        return SmoothIntersection(SmoothUnion(foot, ankle, .02f), .006f - p.Y, .006f);
    }
}
