/*
 * Models a hoodie as two distance solids, the body with its sleeves and the hood, and meshes each
 * on its own. Make cuts away the cloth that the hood surrounds or covers, then adds cords, belt
 * and cuffs that are placed on the same cloth solid. Hood and InsideHood both measure from InRing,
 * so a moved ring takes its cut along. Envelope offers the shape without folds or padding to code
 * that has to stay inside or outside it.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A wide hoodie with coloured sleeves. It is the thickest of all tops: others stay inside it, and long hair hangs outside.</summary>
internal static class Hoodie
{
    /// <summary>
    /// Width and Depth list the same heights, 77 to 122.5 for the column from .765 to 1.222. The
    /// cloth bulges most at 79, just above the belt, and closes towards the neck.
    /// </summary>
    private static readonly Profile Width = Profile.Of("77:143 79:150 84.5:146 91:136 100:130 108:128 113:120 117:98 120:70 122.5:56");
    private static readonly Profile Depth = Profile.Of("77:116 79:123 84.5:118 91:108 100:104 108:103 113:92 117:72 120:58 122.5:52");
    private static readonly Profile Sleeve = Profile.Of("5:66 12:63 18:56 25:51 31:50 37:49 42:51 45:48 46.8:40 48:33");

    /// <summary>Distance to the outermost surface that any top may have.</summary>
    public static float Envelope(Vector3 p) => MathF.Min(Shape(p), Hood(p));

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var tailor = new Tailor(body, item);
        const float hem = .812f;
        // The cloth runs 2 mm past the hem and 3 mm past the start of the cuffs, so that belt and
        // cuffs cover its cut edges.
        var cloth = Tailor
            .MakeCloth(Cloth, new(-.50f, .75f, -.16f), new(.50f, 1.26f, .16f), .0062f)
            .Keep(p => hem - .002f - p.Y)
            .Keep(p => MathF.Abs(p.X) - .466f)
            .Keep(p => -InsideHood(p))
            .Printed(new Print.OnBody(Draw, Creases.LongSleevedTop));
        var hood = Tailor.MakeCloth(Hood, new(-.15f, 1.05f, -.18f), new(.15f, 1.30f, .11f), .0050f, .0007f).Color(2);
        return tailor.FinishTop(
            [cloth, hood, Cords(Cloth), Ribbed(Tailor.Belt(Cloth, hem, .030f)), .. Tailor.Cuffs(Cloth, .463f, .032f, Ribbed)],
            p => Solids.Ellipsoid(p, new(0, 1.232f, 0), new(.046f, .040f, .050f)),
            BodyShape.WristLoop - .002f,
            p => MathF.Min(Cloth(p), Hood(p))
        );

        float Cloth(Vector3 point)
        {
            var p = OnLeftSide(point);
            // The padded body is joined in so that the cloth still covers it where it is wider
            // than the profiles. Each fold fades out around its own place: hem, elbow, cuff and
            // armpit. The hem's takes point.X, not the mirrored p.X, so it need not be alike on
            // both sides.
            return SmoothUnion(Shape(point), tailor.PaddedBody(point, .008f), .01f)
                + Tailor.Fold(p.Y + p.X * .35f, point.X, 95, .0020f, Gaussian(p.Y - .850f, .030f))
                + Tailor.Fold(p.X - p.Y * .5f + p.Z * .4f, p.Z, 110, .0014f, Gaussian(p.X - .315f, .034f))
                + Tailor.Fold(p.X + p.Z * .2f, p.Y, 130, .0012f, Gaussian(p.X - .430f, .022f))
                + Tailor.Fold(p.X * .8f - p.Y * .6f, p.Z, 85, .0018f, Gaussian(p.X - .145f, .035f) * Gaussian(p.Y - 1.105f, .035f));
        }
    }

    /// <summary>
    /// Printed also sets colour 1 on the whole mesh, so a colour given before this is lost.
    /// </summary>
    private static Mesh Ribbed(Mesh mesh) => mesh.Printed(Tailor.Ribs);

    public static float Shape(Vector3 p) =>
        SmoothUnion(
            Solids.ColumnY(OnLeftSide(p), .765f, 1.222f, Width, Depth, null, BodyShape.TrunkMiddle, 2.2f),
            Solids.ColumnX(Tailor.InSleeve(p), .05f, .478f, Sleeve, Sleeve),
            .055f
        );

    /// <summary>A ring around the neck, thicker behind, joined to the hood that lies on the back.</summary>
    private static float Hood(Vector3 point)
    {
        var p = OnLeftSide(point);
        var (radius, height, back) = InRing(p);
        // A smaller factor on height makes the ring taller than it is thick: in front it reaches
        // .0155 outwards but .0155 / sqrt(.80) = .017 up, behind .023 and .030.
        return SmoothUnion(
            MathF.Sqrt(radius * radius + height * height * Lerp(.80f, .60f, back)) - Lerp(.0155f, .023f, back),
            Solids.Ellipsoid(p, new(0, 1.150f, -.092f), new(.084f, .062f, .022f)),
            .030f
        );
    }

    /// <summary>What the hood's ring surrounds or covers.</summary>
    private static float InsideHood(Vector3 point)
    {
        var p = OnLeftSide(point);
        var (radius, height, _) = InRing(p);
        // The smaller of two regions is their union: all within the ring from 14 mm below its
        // middle upwards, and all up to 10 mm outside it from 2 mm above its middle. Make keeps
        // the cloth where this is positive.
        return MathF.Min(MathF.Max(radius, -.014f - height), MathF.Max(radius - .010f, .002f - height));
    }

    private static (float Radius, float Height, float Back) InRing(Vector3 p)
    {
        var c = Vector3.Transform(p - new Vector3(0, 1.226f, -.006f), Matrix4x4.CreateRotationX(-.32f));
        // The angle is 0 in front and pi behind. It is negative for negative x, which would count
        // as front all the way round, so callers mirror the point to the left side first.
        var back = SmoothStep(.6f, 2.6f, MathF.Atan2(c.X, c.Z));
        var width = .064f + .018f * back;
        var depth = .060f + .019f * back;
        // Zero on the ring's middle line and only roughly a distance elsewhere. With c = (0, 0,
        // .070) in front it gives (.070 / .060 - 1) * .060 = .010.
        return ((MathF.Sqrt(c.X * c.X / (width * width) + c.Z * c.Z / (depth * depth)) - 1) * MathF.Min(width, depth), c.Y, back);
    }

    private static Mesh Cords(Solid cloth)
    {
        var cords = new Mesh();
        foreach (var side in (int[])[1, -1])
        {
            // The depth of each point comes from the cloth itself, so the cords follow its folds.
            // The two ends differ by 10 mm in height.
            Vector3[] path = [On(.027f, 1.168f), On(.032f, 1.135f), On(.035f, 1.10f), On(.036f, side > 0 ? 1.058f : 1.068f)];
            cords.AddTube(along => SplineAt(path, along), Thickness, 16, 6);

            Vector3 On(float x, float y) => new(side * x, y, Tailor.FrontOf(cloth, side * x, y, .0030f));
        }
        // Outlines would break into dots on what is hardly wider than a pixel.
        return cords.Color(3).Each(vertex => vertex with { Outline = 0 });

        // Zero thickness at both ends closes the tube.
        static float Thickness(float along) =>
            along is <= 0 or >= 1 ? 0
            : along > .86f ? .0052f
            : .0036f; // with a knot at the end
    }

    private static void Draw(SKCanvas canvas, bool back)
    {
        // Coloured on front and back alike, and out to .60, well past the end of the sleeves, so
        // that no edge of the patch shows on the arm.
        foreach (var side in (int[])[-1, 1])
        {
            using var sleeve = Outlines.Of(path =>
            {
                path.MoveTo(side * .066f, 1.30f);
                path.QuadTo(side * .088f, 1.15f, side * .128f, 1.09f);
                path.QuadTo(side * .150f, 1.06f, side * .200f, 1.04f);
                path.LineTo(side * .60f, 1.04f);
                path.LineTo(side * .60f, 1.30f);
                path.Close();
            });
            canvas.DrawPath(sleeve, Ink.Fill(2));
        }
        if (back)
            return;
        using var pocket = Outlines.Polygon(
            new(-.056f, .935f),
            new(.056f, .935f),
            new(.088f, .872f),
            new(.088f, .824f),
            new(-.088f, .824f),
            new(-.088f, .872f)
        );
        canvas.DrawPath(pocket, Ink.Fill(3));
        canvas.DrawPath(pocket, Ink.Line(2, .0022f));
        using var disc = Outlines.Of(path => path.AddCircle(0, 1.018f, .040f));
        using var bite = Outlines.Of(path => path.AddCircle(.019f, 1.029f, .033f));
        // The bite lies to the right and above the disc's centre, which leaves a crescent open to
        // that side. The star is drawn into the opening.
        using var moon = disc.Op(bite, SKPathOp.Difference);
        canvas.DrawPath(moon, Ink.Fill(3));
        using var star = Outlines.Star(.018f, 1.027f, .0155f);
        canvas.DrawPath(star, Ink.Fill(4));
        canvas.DrawPath(star, Ink.Line(4, .004f));
        using var spark = Outlines.Star(-.046f, .986f, .0060f, 4, .35f);
        canvas.DrawPath(spark, Ink.Fill(4));
    }
}
