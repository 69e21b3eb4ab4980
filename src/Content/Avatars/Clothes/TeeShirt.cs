/*
 * Defines a loose solid for short-sleeved tops and makes T-shirts from it that differ only in
 * their print. Shape joins a trunk column, sleeves and a padded body, then adds folds; it takes
 * the sleeve profile as an argument so that other garments can pass their own. Make turns the
 * solid into cloth, cuts it at hem, sleeves and neck, prints the chosen drawing with stitching
 * over it, and adds a ribbed collar before the tailor splits the top into parts.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A T-shirt with a ribbed neck, and the loose shape that blouses and shirts share.</summary>
internal static class TeeShirt
{
    public const float Hem = .848f;

    /// <summary>
    /// Positions are in centimetres and radii in millimetres: 20.5:54 means 54 mm at .205 along the
    /// arm.
    /// </summary>
    public static readonly Profile Sleeve = Profile.Of("6:56 12:56 17:55 20.5:54 24:53");
    private static readonly Profile Width = Profile.Of("80:143 84:143 90:132 96:121 102:117 108:118 113:112 117:95 120:70 122.5:50");
    private static readonly Profile Depth = Profile.Of("80:110 84:110 90:99 96:90 102:88 108:88 113:83 117:68 120:55 122.5:46");

    /// <summary>
    /// The folds are added after the union, so they also move cloth that rests on the padded body.
    /// At their deepest they take 2.4 mm at the waist or 2.6 mm at the armpit from its 8 mm of
    /// room; much deeper folds would let skin through.
    /// </summary>
    public static float Shape(Tailor tailor, Vector3 p, Profile sleeve) =>
        SmoothUnion(
            SmoothUnion(
                Solids.ColumnY(OnLeftSide(p), .81f, 1.222f, Width, Depth, null, BodyShape.TrunkMiddle, 2.2f),
                Solids.ColumnX(Tailor.InSleeve(p), .06f, .26f, sleeve, sleeve),
                .045f
            ),
            tailor.PaddedBody(p, .008f),
            .012f
        )
        + Tailor.Fold(p.Y + MathF.Abs(p.X) * .4f, p.X, 95, .0024f, Gaussian(p.Y - .93f, .04f))
        + Tailor.Fold(MathF.Abs(p.X) * .8f - p.Y * .6f, p.Z, 90, .0026f, Gaussian(MathF.Abs(p.X) - .135f, .03f) * Gaussian(p.Y - 1.10f, .035f));

    public static IEnumerable<PartDraft> Plain(BodyPieces body, string item) => Make(body, item, static (_, _) => { });

    public static IEnumerable<PartDraft> WithHeart(BodyPieces body, string item) => Make(body, item, DrawHeart);

    public static IEnumerable<PartDraft> Striped(BodyPieces body, string item) => Make(body, item, DrawStripes);

    public static IEnumerable<PartDraft> Dotted(BodyPieces body, string item) => Make(body, item, DrawDots);

    public static IEnumerable<PartDraft> WithCat(BodyPieces body, string item) => Make(body, item, DrawCat);

    public static void DrawDots(SKCanvas canvas, bool back)
    {
        // Even rows have seven dots, from -3 to 3, and odd rows six, shifted by half a step to run
        // from -2.5 to 2.5, so each row is centred.
        for (var row = 0; row < 11; row++)
        for (var column = -3; column < 3 + (row + 1) % 2; column++)
            canvas.DrawCircle((column + row % 2 * .5f) * .034f, .875f + row * .028f, .0058f, Ink.Fill(2));
    }

    private static void DrawCat(SKCanvas canvas, bool back)
    {
        if (back)
            return;
        canvas.DrawOval(0, 1.02f, .052f, .040f, Ink.Fill(2));
        foreach (var side in (int[])[-1, 1])
        {
            // The two lower corners lie inside the oval of the head, so no gap shows between head
            // and ear.
            using var ear = Outlines.Polygon(new(side * .010f, 1.05f), new(side * .046f, 1.082f), new(side * .050f, 1.03f));
            canvas.DrawPath(ear, Ink.Fill(2));
            // Colour 1 is the cloth's own, so the eyes look like holes in the head.
            canvas.DrawOval(side * .021f, 1.024f, .006f, .009f, Ink.Fill(1));
            canvas.DrawLine(side * .036f, 1.008f, side * .072f, 1.013f, Ink.Line(3, .0024f));
            canvas.DrawLine(side * .036f, 1.002f, side * .069f, .994f, Ink.Line(3, .0024f));
        }
        canvas.DrawOval(0, 1.009f, .006f, .004f, Ink.Fill(3));
    }

    private static IEnumerable<PartDraft> Make(BodyPieces body, string item, Action<SKCanvas, bool> draw)
    {
        var tailor = new Tailor(body, item);
        // The sleeve's solid goes on to .26, so this cut passes through the tube and not through
        // its closed end.
        const float end = .215f;
        var shirt = Tailor
            .MakeCloth(Cloth, new(-.28f, .79f, -.15f), new(.28f, 1.26f, .16f), .0060f)
            .Keep(p => Hem - p.Y)
            .Hem(p => Hem + .0001f - p.Y)
            .Hem(p => MathF.Abs(p.X) - end)
            .Hem(p => -Tailor.RoundNeck(p))
            .Printed(
                new Print.OnBody(
                    (canvas, back) =>
                    {
                        // The drawing comes first so that the stitching stays visible on top of
                        // it, 11 mm inside the sleeve's edge and 12 mm above the hem.
                        draw(canvas, back);
                        foreach (var side in (int[])[-1, 1])
                            canvas.DrawLine(side * (end - .011f), 1, side * (end - .011f), 1.4f, Ink.Line(4, .0012f));
                        canvas.DrawLine(-.3f, Hem + .012f, .3f, Hem + .012f, Ink.Line(4, .0012f));
                    },
                    Creases.Top
                )
            );
        // A band of about 11 mm around the neck, 1.6 mm proud of the shirt; it reaches .6 mm into
        // the hole and so covers the shirt's edge.
        var collar = Tailor
            .MakeCollar(p => Cloth(p) - .0016f, new(-.12f, 1.10f, -.12f), new(.12f, 1.26f, .13f), p => Tailor.RoundNeck(p) - .005f)
            .Hem(p => Tailor.RoundNeck(p) - .0105f, .002f, .004f)
            .Hem(p => -Tailor.RoundNeck(p) - .0006f, .003f, .008f)
            .Color(2);
        // The tailor keeps the arm's skin from 22 mm inside this sleeve end, at .193, so the
        // sleeve does not look empty from its opening.
        return tailor.FinishTop([shirt, collar], Tailor.RoundNeck, end, Cloth);

        float Cloth(Vector3 p) => Shape(tailor, p, Sleeve);
    }

    private static void DrawHeart(SKCanvas canvas, bool back)
    {
        if (back)
            return;
        using var heart = Outlines.Heart(0, 1.035f, .040f);
        canvas.DrawPath(heart, Ink.Fill(2));
        using var star = Outlines.Star(.024f, 1.018f, .018f);
        canvas.DrawPath(star, Ink.Fill(3));
        // An outline in the star's own colour makes it 2 mm larger all round.
        canvas.DrawPath(star, Ink.Line(3, .004f));
    }

    private static void DrawStripes(SKCanvas canvas, bool back)
    {
        // The stripes at .80 and .824 fall below the hem and are cut away with the cloth; those at
        // 1.088 and 1.112 are the narrow ones.
        for (var y = .80f; y < 1.13f; y += .024f)
        {
            var half = y < 1.08f ? .3f : .122f; // above, on the trunk only, since the sleeves begin beside it
            canvas.DrawRect(-half, y, 2 * half, .0085f, Ink.Fill(2));
        }
    }
}
