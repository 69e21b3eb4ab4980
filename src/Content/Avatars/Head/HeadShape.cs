namespace Tesmira.Content;

/// <summary>
/// The head as one loft from the crown (0) to the throat (15). At every step a closed curve passes through a front, a side
/// and a back point; the curves tilt, so the jaw rises from the chin to the ears by itself. Heights count from the chin.
/// </summary>
internal sealed class HeadShape(float jawWidth)
{
    private const int Steps = 15;

    // Height and depth of the three lines.
    private static readonly Vector2[] Front = Points.Of(
        "265,-12 258.5,30 236,66 200,88 162,96.5 132,96 106,92.5 80,93 59,94.5 43,94 27,90.5 12,87 1.5,78 -1.5,60 5,33 7,20"
    );
    private static readonly Vector2[] Side = Points.Of(
        "265,-12 257,-12 236,-12 203,-12 165,-10 135,-6 112,-2 92,2 73,6 59,9 46,12 35,14 27,14 24,8 22,0 20,-6"
    );
    private static readonly Vector2[] Back = Points.Of(
        "265,-12 258,-52 238,-84 208,-106 172,-118 142,-119 118,-114 98,-104 80,-92 66,-81 55,-72 47,-65 40,-59 34,-54 30,-50 26,-47"
    );

    // How far the side line lies from the middle, as the second number of each point.
    private static readonly Vector2[] Width = Points.Of("0,0 0,45 0,77 0,97.5 0,106 0,106 0,103 0,98.5 0,91.6 0,83 0,71 0,56.5 0,44 0,39 0,35 0,33");

    /// <summary>Above 2 the front is flatter, which seats the eyes.</summary>
    private static readonly Profile Flatness = new((0, 2), (3, 2.05f), (5, 2.25f), (7, 2.35f), (9, 2.25f), (11, 2), (15, 2));

    /// <summary>A point of the surface; the angle runs from 0 in front to half a turn behind.</summary>
    public Vector3 At(float step, float angle)
    {
        var t = MathF.Max(step, .005f) / Steps;
        var front = SplineAt(Front, t);
        var side = SplineAt(Side, t);
        var back = SplineAt(Back, t);
        var width = SplineAt(Width, t).Y * Lerp(1, jawWidth, SmoothStep(.45f, .8f, t));
        var (sin, cos) = MathF.SinCos(angle);
        var power = cos > 0 ? Lerp(2, Flatness[t * Steps], cos * cos * (3 - 2 * cos)) : 2;
        var radius = MathF.Pow(MathF.Pow(MathF.Abs(cos), power) + MathF.Pow(MathF.Abs(sin), power), -1 / power);
        var end = cos > 0 ? front : back;
        var share = MathF.Abs(cos) * radius;
        var p = new Vector3(width * sin * radius, Lerp(side.X, end.X, share), Lerp(side.Y, end.Y, share));
        return p.Z < .03f ? p : p with { Z = p.Z + Relief(MathF.Abs(p.X), p.Y) };
    }

    /// <summary>Normals of an egg: toon light then sees a smooth face, and the true relief only shows in its outline.</summary>
    public static Vector3 SoftNormal(Vector3 p, Vector3 normal)
    {
        var egg = Vector3.Normalize((p - new Vector3(0, .120f, -.020f)) / new Vector3(.95f, 1.35f, 1.05f));
        return Vector3.Normalize(Vector3.Lerp(normal, egg, SmoothStep(.02f, .07f, p.Z) * SmoothStep(.004f, .03f, p.Y) * .88f));
    }

    private static float Relief(float x, float y)
    {
        var socket = -.0042f * Gaussian(x - .046f, .018f) * Gaussian(y - .101f, .017f);
        var cheek = .0024f * Gaussian(x - .048f, .020f) * Gaussian(y - .054f, .016f);
        var nose = .0088f * Gaussian(y - .060f, y > .060f ? .0125f : .0045f) * Gaussian(x, .0046f + .0012f * Clamp01((.080f - y) / .02f));
        var lips = .0018f * Gaussian(x, .010f) * (Gaussian(y - .0425f, .0035f) + .9f * Gaussian(y - .0305f, .0035f));
        return socket + cheek + nose + lips;
    }
}
