/*
 * Builds a blazer, lapels, shirt, collar and tie as five shells over one body, then adds trousers
 * made with the same tailor. Each shell is a solid turned into a mesh and cut by functions of
 * position; what lies below zero stays. Opening is positive inside its gap but the neck holes are
 * negative inside theirs, so the blazer is cut by Opening itself and by Neck negated. Small
 * offsets to the solids decide which layer lies on top.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A blazer with shirt and tie, and trousers of the same cloth.</summary>
internal static class Suit
{
    /// <summary>
    /// It starts at x -20, past the middle, so that no edge of the polygon runs along the centre
    /// line when both sides are looked up by |X|.
    /// </summary>
    private static readonly Vector2[] Lapel = Points.Of("-20,975 12,985 62,1090 88,1120 64,1135 78,1160 72,1260 -20,1260");
    private static readonly Vector2[] ShirtCollar = Points.Of("2,1255 64,1255 56,1195 34,1158 2,1192");
    private static readonly Vector2[] TieShape = Points.Of("0,1186 12.5,1186 8.5,1163 19,1010 0,985");

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var tailor = new Tailor(body, item);
        var blazer = Tailor
            .MakeCloth(Cloth, new(-.50f, .76f, -.16f), new(.50f, 1.26f, .17f), .0060f)
            .Hem(p => .815f - p.Y)
            .Hem(p => MathF.Abs(p.X) - .470f, .003f, .014f)
            .Keep(p => -Neck(p))
            .Hem(Opening, .004f, .014f)
            .Printed(new Print.OnBody(Draw, Creases.LongSleevedTop));
        // These lie 4.5 mm outside the blazer and reach 2 mm into its opening and neck hole, which
        // covers the blazer's cut edge.
        var lapels = Tailor
            .MakeCloth(p => Cloth(p) - .0045f, new(-.13f, .96f, -.13f), new(.13f, 1.26f, .16f), .0050f, .0006f, .023f, Lapels)
            .Hem(Lapels, .003f, .006f)
            .Hem(p => MathF.Max(Opening(p), -Neck(p)) - .002f, .004f, .006f)
            .Color(1);
        // The front is kept to 30 mm beyond the blazer's edges. Opening is -1 at the back, so
        // without the test of Z the first cut would also take the cloth behind the neck; the last
        // cut removes the back only below 1.13.
        var shirt = Tailor
            .MakeCloth(Shirt, new(-.14f, .94f, -.13f), new(.14f, 1.25f, .15f), .0060f)
            .Keep(p => p.Z < 0 ? -1 : -Opening(p) - .030f)
            .Keep(p => -ShirtNeck(p))
            .Keep(p => .955f - p.Y)
            .Keep(p => p.Y < 1.13f ? -p.Z : -1)
            .Color(2);
        var collar = Tailor
            .MakeCloth(p => Shirt(p) - .0055f, new(-.10f, 1.13f, -.11f), new(.10f, 1.26f, .12f), .0050f, .0005f, .012f, ShirtPoints)
            .Hem(ShirtPoints, .0035f, .006f)
            .Hem(p => -ShirtNeck(p) - .0015f, .004f, .006f)
            .Color(2);
        // The blade lies 4.5 mm off the shirt, below the collar's 5.5 mm; above 1.168 the knot
        // stands 7.5 mm off and comes out over the collar.
        var tie = Tailor
            .MakeCloth(
                p => Shirt(p) - .0045f - .003f * SmoothStep(1.160f, 1.168f, p.Y),
                new(-.035f, .97f, 0),
                new(.035f, 1.20f, .15f),
                .0046f,
                .0005f,
                .018f
            )
            .Hem(p => p.Z < 0 ? 1 : Solids.Polygon(new(MathF.Abs(p.X), p.Y), TieShape), .004f, .003f)
            .Color(3);
        // Shadow in the opening is measured from the shirt, because the blazer's solid is uncut
        // there and would darken the shirt beneath it.
        return
        [
            .. tailor.FinishTop(
                [blazer, lapels, shirt, collar, tie],
                ShirtNeck,
                BodyShape.WristLoop - .014f,
                p => p.Z > 0 && Opening(p) > -.004f ? Shirt(p) : Cloth(p)
            ),
            .. Trousers.OfSuit(tailor),
        ];

        float Cloth(Vector3 p) => Jacket.Shape(tailor, p) + .003f;
        float Shirt(Vector3 p) => Jacket.ShirtBelow(tailor, p);
    }

    private static float Neck(Vector3 p) => Tailor.NeckHole(p, 1.238f, -.002f, new(.054f, .038f, .056f));

    /// <summary>
    /// The nape starts at 1.222 against the blazer's 1.214, and the radii are smaller, so a rim of
    /// shirt shows above the blazer.
    /// </summary>
    private static float ShirtNeck(Vector3 p) => Tailor.NeckHole(p, 1.240f, .002f, new(.047f, .036f, .050f), 1.222f);

    /// <summary>Open above the upper button, nearly shut below.</summary>
    private static float Opening(Vector3 p)
    {
        if (p.Z < -.01f)
            return -1;
        // Half the gap's width: 2.2 mm from .90 to .985, 58 mm from 1.20 up, and 44.7 mm at the
        // hem at .815, where the fronts part.
        var half = p.Y > .985f ? .004f + .054f * SmoothStep(.985f, 1.20f, p.Y) : .0022f + .5f * MathF.Max(0, .90f - p.Y);
        return half - MathF.Abs(p.X);
    }

    /// <summary>
    /// Behind the arms' depth a plain band replaces the polygon: above 1.178 and within 85 mm of
    /// the middle.
    /// </summary>
    private static float Lapels(Vector3 p) =>
        p.Z > BodyShape.ArmDepth ? Solids.Polygon(new(MathF.Abs(p.X), p.Y), Lapel) : MathF.Max(1.178f - p.Y, MathF.Abs(p.X) - .085f);

    private static float ShirtPoints(Vector3 p) =>
        p.Z > BodyShape.ArmDepth ? Solids.Polygon(new(MathF.Abs(p.X), p.Y), ShirtCollar) : MathF.Max(1.190f - p.Y, MathF.Abs(p.X) - .07f);

    private static void Draw(SKCanvas canvas, bool back)
    {
        if (back)
        {
            canvas.DrawLine(0, .7f, 0, .90f, Ink.Line(4, .0018f));
            return;
        }
        foreach (var side in (int[])[-1, 1])
            canvas.DrawLine(side * .066f, .895f, side * .108f, .895f, Ink.Line(4, .0050f));
        canvas.DrawLine(.050f, 1.075f, .082f, 1.080f, Ink.Line(4, .0040f));
        using var handkerchief = Outlines.Polygon(new(.054f, 1.078f), new(.066f, 1.098f), new(.078f, 1.080f));
        canvas.DrawPath(handkerchief, Ink.Fill(3));
        canvas.DrawCircle(.013f, .965f, .0062f, Ink.Fill(3));
        canvas.DrawCircle(.013f, .920f, .0062f, Ink.Fill(3));
    }
}
