/*
 * Builds a sailor blouse or a polo shirt from shape functions that are negative inside. The two
 * entry points set one flag, which picks outlines, sleeves and prints. Make cuts the cloth at hem,
 * sleeve ends and neckline, lays the collar over it, adds cuffs and, for the sailor, a panel and a
 * bow, then hands all to the tailor. Cloth and Neck are shared by these steps, so a change to
 * either moves whatever is fitted to it.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Blouses whose collar is cut from a drawn outline: a sailor's flap with a bow, or the small points of a polo shirt.</summary>
internal sealed class Blouse
{
    private const float Hem = TeeShirt.Hem + .004f;

    private static readonly Profile PuffedSleeve = Profile.Of("6:56 12:58 17:60 20.5:56 23:50");

    /// <summary>
    /// Outlines are in thousandths. A lapel is drawn for one side and mirrored by Collar; it starts
    /// at x = -20 so that the middle line lies inside it and gets no edge.
    /// </summary>
    private static readonly Vector2[] SailorLapel = Points.Of("-20,1270 94,1270 102,1185 66,1120 0,1067 -20,1084");
    private static readonly Vector2[] SailorFlap = Points.Of("-94,1300 94,1300 105,1075 -105,1075");
    private static readonly Vector2[] SailorNeck = Points.Of("-60,1250 60,1250 0,1096");
    private static readonly Vector2[] PoloLapel = Points.Of("-20,1270 70,1270 66,1190 46,1142 -20,1142");
    private static readonly Vector2[] PoloFlap = Points.Of("-75,1300 75,1300 68,1172 -68,1172");
    private static readonly Vector2[] PoloNeck = Points.Of("-64,1250 64,1250 0,1138");

    private readonly Tailor _tailor;
    private readonly bool _sailor;
    private readonly float _sleeveEnd;

    private Blouse(Tailor tailor, bool sailor)
    {
        _tailor = tailor;
        _sailor = sailor;
        _sleeveEnd = sailor ? .222f : .210f;
    }

    public static IEnumerable<PartDraft> Sailor(BodyPieces body, string item) => new Blouse(new(body, item), true).Make();

    public static IEnumerable<PartDraft> Polo(BodyPieces body, string item) => new Blouse(new(body, item), false).Make();

    private IEnumerable<PartDraft> Make()
    {
        // Cuts keep the side where the function is negative: with the sailor's sleeve end at .222,
        // a point at x = .2 gives -.022 and stays. Negating Neck therefore removes the opening.
        var blouse = Tailor
            .MakeCloth(Cloth, new(-.28f, .79f, -.15f), new(.28f, 1.26f, .16f), .0060f, .0006f, .009f, Neck)
            .Hem(p => Hem - p.Y)
            .Keep(p => MathF.Abs(p.X) - _sleeveEnd)
            .Hem(p => -Neck(p))
            .Printed(new Print.OnBody(_sailor ? DrawButtons : DrawPolo, Creases.Top));
        // Subtracting .0052 swells the cloth's shape, so the collar lies over the blouse and
        // follows it.
        var collar = Tailor
            .MakeCollar(
                p => Cloth(p) - .0052f,
                new(-.13f, 1.05f, -.13f),
                new(.13f, 1.27f, .14f),
                p => MathF.Min(MathF.Abs(Collar(p)), MathF.Abs(Neck(p)))
            )
            .Hem(Collar, .0035f, .006f)
            .Hem(p => -Neck(p) - .0015f, .004f, .006f);
        var pieces = new List<Mesh> { blouse, _sailor ? collar.Printed(new Print.OnBody(DrawBraid)) : collar.Color(2) };
        pieces.AddRange(Tailor.Cuffs(Cloth, _sleeveEnd - .002f, .014f, cuff => cuff.Color(2)));
        if (_sailor)
            pieces.AddRange([Panel(), Bow()]);
        return _tailor.FinishTop(pieces, Neck, _sleeveEnd, Cloth);
    }

    private float Cloth(Vector3 p) => TeeShirt.Shape(_tailor, p, _sailor ? PuffedSleeve : TeeShirt.Sleeve);

    private float Neck(Vector3 p)
    {
        // Behind z = .01 the value 1 is far outside, so the pointed opening shapes only the front
        // and the back keeps the plain neck hole.
        var opening = p.Z < .01f ? 1 : Solids.Polygon(new(p.X, p.Y), _sailor ? SailorNeck : PoloNeck);
        return SmoothUnion(Tailor.NeckHole(p, 1.236f, .006f, new(.052f, .040f, .052f)), opening, .016f);
    }

    /// <summary>
    /// In front of the arms' depth the absolute X mirrors the lapel; behind it the flap's outline
    /// spans both sides.
    /// </summary>
    private float Collar(Vector3 p) =>
        p.Z > BodyShape.ArmDepth
            ? Solids.Polygon(new(MathF.Abs(p.X), p.Y), _sailor ? SailorLapel : PoloLapel)
            : Solids.Polygon(new(p.X, p.Y), _sailor ? SailorFlap : PoloFlap);

    /// <summary>The piece of cloth behind a sailor's neckline.</summary>
    private Mesh Panel() =>
        Tailor
            .MakeCloth(p => _tailor.Shape.Trunk(p) - .0040f, new(-.06f, 1.06f, .02f), new(.06f, 1.18f, .14f), .0055f, .0006f, .016f)
            .Keep(p => Neck(p) - .018f)
            .Hem(p => p.Y - 1.147f, .002f, .004f)
            .Keep(p => .03f - p.Z)
            .Printed(new Print.OnBody((canvas, _) => canvas.DrawLine(-.1f, 1.136f, .1f, 1.136f, Ink.Line(2, .0035f))));

    private Mesh Bow()
    {
        var loop = Points.Of("2,0 16,11 34,16.5 38,11 38.5,-2 34,-8 16,-4 2,-1");
        var tail = Points.Of("1,-2 10,-4 40,-52 27,-54 20,-62");
        var front = Tailor.FrontOf(Cloth, 0, 1.076f, .0095f);
        // The box must hold the whole bow: the loops reach .0385 + .0065 = .045 of its .05 in x,
        // and the tails end near y = 1.080 - .0635 = 1.0165, above 1.01.
        return Tailor.MakeCloth(Shape, new(-.05f, 1.01f, front - .03f), new(.05f, 1.11f, front + .03f), .0018f, .0005f, .011f).Color(4);

        float Shape(Vector3 point)
        {
            var p = OnLeftSide(point) - new Vector3(0, 1.080f, front);
            var flat = new Vector2(p.X, p.Y);
            // The loops swell from a half thickness of .0035 at the knot to .010 at x = .03.
            var loops = SmoothIntersection(Solids.Polygon(flat, loop) - .0065f, MathF.Abs(p.Z) - .0035f - .0065f * SmoothStep(0, .03f, p.X), .007f);
            // The tails are a thin sheet that leans forward as it falls: its middle is at z =
            // -.003 beside the knot and at 0 for y = -.05.
            var tails = SmoothIntersection(Solids.Polygon(flat, tail) - .0015f, MathF.Abs(p.Z + .003f + p.Y * .06f) - .0028f, .003f);
            return SmoothUnion(MathF.Min(loops, tails), Solids.Ellipsoid(p, new(0, 0, .005f), new(.0095f, .0110f, .0095f)), .002f);
        }
    }

    private static void DrawButtons(SKCanvas canvas, bool back)
    {
        // Five buttons, at .87, .915, .96, 1.005 and 1.05, on the front only.
        for (var y = .87f; y < 1.06f && !back; y += .045f)
            canvas.DrawCircle(0, y, .0042f, Ink.Fill(4));
    }

    private static void DrawPolo(SKCanvas canvas, bool back)
    {
        canvas.DrawLine(-.3f, 1.02f, .3f, 1.02f, Ink.Line(2, .013f));
        canvas.DrawLine(-.3f, 1.003f, .3f, 1.003f, Ink.Line(3, .005f));
        if (back)
            return;
        canvas.DrawRect(-.0085f, 1.045f, .017f, .12f, Ink.Fill(1));
        canvas.DrawLine(.0085f, 1.045f, .0085f, 1.16f, Ink.Line(4, .0011f));
        // Three buttons, at 1.065, 1.095 and 1.125, drawn last so that they lie on the strip.
        for (var y = 1.065f; y < 1.14f; y += .030f)
            canvas.DrawCircle(0, y, .0042f, Ink.Fill(2));
    }

    /// <summary>Two lines of white braid along the edge of a sailor's collar.</summary>
    private static void DrawBraid(SKCanvas canvas, bool back)
    {
        // The ground comes first, because the braid is painted over it.
        canvas.DrawRect(-.3f, 1, .6f, .4f, Ink.Fill(2));
        foreach (var inset in (float[])[.008f, .015f])
        {
            if (back)
            {
                // Follows the flap's outline, moved inwards: for the first line the lower corner
                // (.105, 1.075) becomes (.097, 1.083).
                Draw(new(-.094f + inset, 1.30f), new(-.105f + inset, 1.075f + inset), new(.105f - inset, 1.075f + inset), new(.094f - inset, 1.30f));
                continue;
            }
            foreach (var side in (int[])[-1, 1])
                Draw(
                    new(side * (.097f - inset), 1.27f),
                    new(side * (.102f - inset), 1.187f),
                    new(side * (.066f - inset * .8f), 1.122f + inset * .5f),
                    new(side * .004f, 1.072f + inset * 1.2f)
                );
        }

        void Draw(params ReadOnlySpan<Vector2> line)
        {
            using var braid = Outlines.Lines(line);
            canvas.DrawPath(braid, Ink.Line(3, .0026f));
        }
    }
}
