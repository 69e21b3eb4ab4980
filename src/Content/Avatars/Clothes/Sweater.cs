/*
 * Makes a knitted top from the jacket's solid and lets the caller choose only the drawing printed
 * on it. Make cuts the knit at waist, wrists and neck, covers those cuts with a belt, cuffs and a
 * collar in colour 3, and hands all of it to the tailor to be shaded and split into trunk and
 * arms. The drawings work in body coordinates and are called with a flag for the back.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Closed tops with long sleeves and ribbed edges, in the jacket's shape.</summary>
internal static class Sweater
{
    private const float Hem = .816f;

    public static IEnumerable<PartDraft> Nordic(BodyPieces body, string item) => Make(new(body, item), DrawSnow);

    public static IEnumerable<PartDraft> Argyle(BodyPieces body, string item) => Make(new(body, item), DrawDiamonds);

    public static IEnumerable<PartDraft> Tracksuit(BodyPieces body, string item) =>
        [.. Make(new(body, item), DrawZip), .. Trousers.Joggers(body, item)];

    private static IEnumerable<PartDraft> Make(Tailor tailor, Action<SKCanvas, bool> draw)
    {
        // The plain cuts overlap the ribbing: cloth reaches 2 mm below the top of the belt, and to
        // .466 where the cuffs start at .463. Shorter cloth would leave a gap.
        var knit = Tailor
            .MakeCloth(Cloth, new(-.50f, .77f, -.16f), new(.50f, 1.26f, .17f), .0060f)
            .Keep(p => Hem - .002f - p.Y)
            .Keep(p => MathF.Abs(p.X) - .466f)
            .Hem(p => -Neck(p))
            .Printed(new Print.OnBody(draw, Creases.LongSleevedTop));
        // The collar runs from 2 mm inside the neck hole to 16 mm outside it. The curve for short
        // edges lies between these cuts, at 10 mm: there edges are at most 7 mm long, and at the
        // outer cut, 6 mm away, 11.8 mm.
        var collar = Tailor
            .MakeCollar(p => Cloth(p) - .0045f, new(-.13f, 1.10f, -.13f), new(.13f, 1.27f, .15f), p => Neck(p) - .01f)
            .Hem(p => Neck(p) - .016f, .004f, .006f)
            .Hem(p => -Neck(p) - .002f, .0055f, .010f)
            .Color(3);
        return tailor.FinishTop(
            [knit, collar, Tailor.Belt(Cloth, Hem, .030f).Color(3), .. Tailor.Cuffs(Cloth, .463f, .032f, cuff => cuff.Color(3))],
            Neck,
            BodyShape.WristLoop - .002f,
            Cloth
        );

        float Cloth(Vector3 p) => Jacket.Shape(tailor, p);
        static float Neck(Vector3 p) => Tailor.NeckHole(p, 1.240f, -.002f, new(.054f, .040f, .056f));
    }

    private static void DrawSnow(SKCanvas canvas, bool back)
    {
        foreach (var y in (float[])[.985f, 1.065f])
        {
            // Bit 0 is also 1 for odd negative numbers, so the points alternate evenly on both
            // sides of the middle; i % 2 would give -1 there.
            using var zigzag = Outlines.Lines([.. Enumerable.Range(-14, 29).Select(i => new Vector2(i * .011f, y + (i & 1) * .010f))]);
            canvas.DrawPath(zigzag, Ink.Line(2, .004f));
        }
        for (var i = -2; i <= 2; i++)
        {
            using var flake = Outlines.Star(i * .052f, 1.03f, .022f, 8, .5f);
            canvas.DrawPath(flake, Ink.Fill(2));
            canvas.DrawCircle(i * .052f, 1.03f, .005f, Ink.Fill(4));
        }
        // These are left edges, and each band grows .008 to the right, so .392 on one side mirrors
        // -.40 on the other.
        foreach (var x in (float[])[-.42f, -.40f, .392f, .412f])
            canvas.DrawRect(x, 1, .008f, .4f, Ink.Fill(2));
    }

    private static void DrawDiamonds(SKCanvas canvas, bool back)
    {
        for (var row = 0; row < 3; row++)
        for (var column = -1; column <= 1; column++)
        {
            // The steps are twice the half sizes, .033 and .046, so neighbouring diamonds meet
            // exactly at their corners.
            var x = column * .066f;
            var y = .89f + row * .092f;
            using var diamond = Outlines.Polygon(new(x - .033f, y), new(x, y + .046f), new(x + .033f, y), new(x, y - .046f));
            canvas.DrawPath(diamond, Ink.Fill(((row + column) & 1) == 0 ? 2 : 4));
            // Both lines run from corner to corner of the cell and continue in the next one
            // diagonally, which makes long crossing lines over the whole pattern.
            canvas.DrawLine(x - .033f, y - .046f, x + .033f, y + .046f, Ink.Line(3, .0016f));
            canvas.DrawLine(x + .033f, y - .046f, x - .033f, y + .046f, Ink.Line(3, .0016f));
        }
    }

    private static void DrawZip(SKCanvas canvas, bool back)
    {
        using var chevron = Outlines.Lines([new(-.14f, 1.07f), new(0, 1.02f), new(.14f, 1.07f)]);
        canvas.DrawPath(chevron, Ink.Line(2, .024f));
        foreach (var x in (float[])[-.5f, .11f])
            canvas.DrawRect(x, BodyShape.ArmHeight - .008f, .39f, .012f, Ink.Fill(2));
        // Drawn last, so the zip crosses the chevron; it starts at .8, below the cut edge of the
        // knit, and so reaches all the way down.
        if (!back)
            canvas.DrawLine(0, .8f, 0, 1.22f, Ink.Line(3, .005f));
    }
}
