using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>
/// Where a hand goes: centimetres from the middle of the shoulders, to the character's left, up and forwards. It points its
/// fingers and shows its palm in the given directions, and the elbow bends towards a third one. It sets out at "start", is there between "from"
/// and "to", and back at "end".
/// </summary>
internal sealed record Reach(
    string Side,
    MotionTrack Place,
    MotionTrack Fingers,
    MotionTrack Palm,
    MotionTrack Elbow,
    float Start,
    float From,
    float To,
    float End
)
{
    /// <summary>Whether the fingers are straight, as for a wave. Else they stay as the motion bends them.</summary>
    public bool IsOpen { get; private init; }

    public static Reach Read(XElement element, string side, float length)
    {
        return new Reach(
            side,
            Track("keys"),
            Track("fingers"),
            Track("palm"),
            // Down, and a little away from the body.
            Track("elbow", side == "Left" ? "0.7,-1,-0.35" : "-0.7,-1,-0.35"),
            Number("start", 0),
            Number("from", 0),
            Number("to", length),
            Number("end", length)
        )
        {
            IsOpen = (bool?)element.Attribute("open") ?? false,
        };

        float Number(string name, float fallback) =>
            element.Attribute(name) is { } given ? float.Parse(given.Value, CultureInfo.InvariantCulture) : fallback;

        MotionTrack Track(string name, string? fallback = null) => MotionTrack.Read(element.Attribute(name)?.Value ?? fallback!, null);
    }

    public bool Opens(string bone) => IsOpen && bone.StartsWith(Side + "Hand", StringComparison.Ordinal) && bone.Length > Side.Length + "Hand".Length;

    /// <summary>How much of the arm's pose comes from the reach.</summary>
    public float WeightAt(float time) => MathF.Min(Start < From ? SmoothStep(Start, From, time) : 1, To < End ? SmoothStep(End, To, time) : 1);

    /// <summary>The frames of upper arm, forearm and hand with which the hand reaches its position.</summary>
    public (Matrix4x4 Upper, Matrix4x4 Lower, Matrix4x4 Hand) Solve(float time, Vector3 shoulder, Vector3 middle, float upper, float lower)
    {
        var side = Side == "Left" ? 1 : -1;
        var offset = middle + Place.At(time) / 100 - shoulder;
        var length = Math.Clamp(offset.Length(), MathF.Abs(upper - lower) + .01f, (upper + lower) * .999f);
        var aim = Vector3.Normalize(offset);
        var along = (length * length + upper * upper - lower * lower) / (2 * length);
        var elbowSide = Rejected(Elbow.At(time), aim);
        var elbow = aim * along + elbowSide * MathF.Sqrt(MathF.Max(0, upper * upper - along * along));
        var first = Vector3.Normalize(elbow);
        var second = Vector3.Normalize(aim * length - elbow);
        // Both frames turn about the elbow's hinge, which points to the inner side of the bend.
        var bend = Rejected(second, first);
        var hinge = Vector3.Cross(first, bend);
        var palm = Rejected(Palm.At(time), Vector3.Normalize(Fingers.At(time)));
        var hand = Frame(Vector3.Normalize(Fingers.At(time)), Vector3.Cross(palm * side, Vector3.Normalize(Fingers.At(time))));
        // Half of the wrist's twist lies in the forearm.
        var plain = Vector3.Cross(hinge, second);
        var wrist = Rejected(new(hand.M21, hand.M22, hand.M23), second);
        var twist = MathF.Atan2(Vector3.Dot(Vector3.Cross(plain, wrist), second), Vector3.Dot(plain, wrist)) * .5f;
        var turned = Vector3.Transform(plain, Quaternion.CreateFromAxisAngle(second, twist));
        return (Frame(first, bend), Frame(second, turned), hand);
    }

    private static Matrix4x4 Frame(Vector3 x, Vector3 y)
    {
        var z = Vector3.Cross(x, y);
        return new(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1);
    }

    /// <summary>The part of a direction that is perpendicular to another, as a unit vector.</summary>
    private static Vector3 Rejected(Vector3 direction, Vector3 from) => Vector3.Normalize(direction - from * Vector3.Dot(direction, from));
}
