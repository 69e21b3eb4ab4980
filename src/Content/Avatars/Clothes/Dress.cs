/*
 * Builds a dress from one cloth solid, the trunk pushed out and joined to puffed sleeves, which is
 * meshed, cut and printed as the top. The two public variants differ only in the drawing, hem and
 * pleats they hand to the private Make. The collar is measured from the same neck hole that cuts
 * the cloth, and the bow searches for the cloth's back. The skirt overlaps the top at the waist,
 * so their heights have to change together.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A dress with puffed sleeves, a round collar and a large bow behind.</summary>
internal static class Dress
{
    private const float SleeveEnd = .208f;
    private const float Waist = .934f;

    /// <summary>
    /// Swells from 56 at 6 to 64 at 16.5 and draws in to 46 at 22, so the cut at SleeveEnd falls
    /// where the puff is closing.
    /// </summary>
    private static readonly Profile Sleeve = Profile.Of("6:56 12:61 16.5:64 19.5:58 22:46");

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item) => Make(body, item, DrawButtons, .575f, 0);

    /// <summary>With dots, and pleats to the knee.</summary>
    public static IEnumerable<PartDraft> Dotted(BodyPieces body, string item) => Make(body, item, TeeShirt.DrawDots, .480f, 24);

    private static void DrawButtons(SKCanvas canvas, bool back)
    {
        for (var y = .970f; y < 1.14f && !back; y += .036f)
            canvas.DrawCircle(0, y, .0046f, Ink.Fill(2));
    }

    private static IEnumerable<PartDraft> Make(BodyPieces body, string item, Action<SKCanvas, bool> draw, float hem, int pleats)
    {
        var tailor = new Tailor(body, item);
        // Keep and Hem leave what is negative, so Neck, negative inside the hole, is negated. The
        // cloth reaches down to .925 and the skirt up to .930, which leaves no gap.
        var top = Tailor
            .MakeCloth(Cloth, new(-.28f, .88f, -.15f), new(.28f, 1.26f, .16f), .0060f)
            .Keep(p => .925f - p.Y)
            .Keep(p => MathF.Abs(p.X) - SleeveEnd)
            .Hem(p => -Neck(p))
            .Printed(new Print.OnBody(draw, Creases.Top));
        var collar = Tailor
            .MakeCollar(p => Cloth(p) - .0048f, new(-.12f, 1.12f, -.13f), new(.12f, 1.27f, .14f), Collar)
            .Hem(Collar, .0035f, .006f)
            .Hem(p => -Neck(p) - .0015f, .004f, .006f)
            .Color(2);
        var skirt = new Skirt
        {
            Top = .930f,
            Hem = hem,
            Pleats = pleats,
            Flare = .104f,
            FlareTop = .915f,
            Clearance = .0095f,
        };
        return
        [
            .. tailor.FinishTop(
                [
                    top,
                    collar,
                    Tailor.Belt(Cloth, .944f, .026f, .0035f, 36).Color(4),
                    Bow(Cloth),
                    .. Tailor.Cuffs(Cloth, SleeveEnd - .002f, .012f, cuff => cuff.Color(2)),
                ],
                Neck,
                SleeveEnd,
                Cloth
            ),
            .. skirt.Finish(tailor, Legwear.BelowSkirt(body, 2, .21f, 1)),
        ];

        float Cloth(Vector3 point)
        {
            var p = OnLeftSide(point);
            var close = SmoothUnion(body.Shape.Trunk(p) - .0095f, Solids.ColumnX(Tailor.InSleeve(point), .06f, .26f, Sleeve, Sleeve), .040f);
            return SmoothUnion(close, tailor.PaddedBody(point, .007f), .01f)
                + Tailor.Fold(p.X * .8f - p.Y * .6f, p.Z, 90, .0022f, Gaussian(p.X - .135f, .03f) * Gaussian(p.Y - 1.10f, .035f));
        }
    }

    private static float Neck(Vector3 p) => Tailor.NeckHole(p, 1.236f, .008f, new(.054f, .042f, .056f));

    /// <summary>A band around the neck, parted and rounded in front.</summary>
    private static float Collar(Vector3 p)
    {
        var band = Neck(p) - .034f;
        // The second term is positive within 2 mm of the middle, +.001 at x = .001, and so parts
        // the band. Its smoothing rounds the corners beside the gap.
        return p.Z < .02f ? band : SmoothIntersection(band, .0020f - MathF.Abs(p.X), .022f);
    }

    private static Mesh Bow(Solid cloth)
    {
        var loop = Points.Of("2,6 30,30 62,36 72,14 66,-12 30,-12 2,-8");
        var tail = Points.Of("1,-2 12,-4 46,-120 28,-112 14,-124");
        var back = -.2f;
        // Steps forward by 1 mm from behind until the cloth is within 10 mm. The cloth has to come
        // that near on this line, as nothing else ends the loop.
        while (cloth(new(0, Waist, back)) > .010f)
            back += .001f;
        return Tailor.MakeCloth(Shape, new(-.09f, .79f, back - .10f), new(.09f, .99f, back + .03f), .0034f, .0007f, .024f).Color(4);

        float Shape(Vector3 point)
        {
            var p = OnLeftSide(point) - new Vector3(0, Waist, back);
            var flat = new Vector2(p.X, p.Y);
            var loops = SmoothIntersection(Solids.Polygon(flat, loop) - .002f, MathF.Abs(p.Z) - .004f - .007f * SmoothStep(0, .04f, p.X), .008f);
            // The tails lean back as they fall: .12 below the knot they are .066 behind it, inside
            // the .10 that the box leaves there.
            var tails = SmoothIntersection(Solids.Polygon(flat, tail) - .0015f, MathF.Abs(p.Z - p.Y * .55f) - .003f, .003f);
            return SmoothUnion(MathF.Min(loops, tails), Solids.Ellipsoid(p, default, new(.012f, .013f, .010f)), .003f);
        }
    }
}
