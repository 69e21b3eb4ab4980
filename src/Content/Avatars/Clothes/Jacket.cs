/*
 * Makes an open jacket and the front of a shirt as separate cloths over the same body. Shape and
 * ShirtBelow take the tailor as an argument, so that other clothes can use them. In Bomber one
 * function, Opening, decides where the jacket ends, how far the shirt goes on below it, where
 * collar and belt part, and which of the two cloths counts as the surface. Change it and all of
 * these move together.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>An open bomber jacket over a striped shirt, and the shape that it shares with the blazer.</summary>
internal static class Jacket
{
    /// <summary>
    /// Both list the same heights. Hoodie.Envelope stands for the outermost surface of any top, so
    /// check against it before widening these.
    /// </summary>
    private static readonly Profile Width = Profile.Of("79:142 82.5:148 87:145 95:136 104:130 110:124 114:115 117.5:95 120.5:69 122.5:56");
    private static readonly Profile Depth = Profile.Of("79:115 82.5:121 87:118 95:108 104:101 110:96 114:86 117.5:70 120.5:57 122.5:51");
    private static readonly Profile Sleeve = Profile.Of("5:66 12:62 18:55 25:50 31:49 37:48 42:50 45:47 46.8:40 48:33");

    public static float Shape(Tailor tailor, Vector3 point)
    {
        var p = OnLeftSide(point);
        var loose = SmoothUnion(
            Solids.ColumnY(p, .785f, 1.222f, Width, Depth, null, BodyShape.TrunkMiddle, 2.25f),
            Solids.ColumnX(Tailor.InSleeve(point), .05f, .478f, Sleeve, Sleeve),
            .050f
        );
        // The body is padded by 14 mm here and by 5 mm in ShirtBelow, which leaves 9 mm for the
        // shirt where the body decides both surfaces.
        return SmoothUnion(loose, tailor.PaddedBody(point, .014f), .01f)
            + Tailor.Fold(p.Y + p.X * .35f, point.X, 105, .0016f, Gaussian(p.Y - .875f, .030f))
            + Tailor.Fold(p.X - p.Y * .5f + p.Z * .4f, p.Z, 110, .0014f, Gaussian(p.X - .315f, .040f))
            + Tailor.Fold(p.X + p.Z * .2f, p.Y, 130, .0012f, Gaussian(p.X - .430f, .022f))
            + Tailor.Fold(p.X * .8f - p.Y * .6f, p.Z, 85, .0018f, Gaussian(p.X - .145f, .035f) * Gaussian(p.Y - 1.105f, .035f));
    }

    /// <summary>A thin shirt below an open jacket.</summary>
    public static float ShirtBelow(Tailor tailor, Vector3 p) =>
        MathF.Min(TeeShirt.Shape(tailor, p, TeeShirt.Sleeve) + .0115f, tailor.PaddedBody(p, .005f));

    public static IEnumerable<PartDraft> Bomber(BodyPieces body, string item)
    {
        var tailor = new Tailor(body, item);
        const float hem = .816f;
        // Keep and Hem leave what is negative, hence -Neck for the hole, while Opening is already
        // negative on the cloth.
        var jacket = Tailor
            .MakeCloth(Cloth, new(-.50f, .77f, -.16f), new(.50f, 1.26f, .17f), .0060f)
            .Keep(p => hem - .002f - p.Y)
            .Keep(p => MathF.Abs(p.X) - .466f)
            .Keep(p => -Neck(p))
            .Hem(Opening, .004f, .016f)
            .Printed(new Print.OnBody(Draw, Creases.LongSleevedTop));
        // Only the front half is made, and only to 30 mm beyond the jacket's edge: at the waist,
        // where the opening is .024 to each side, the shirt ends at x = .054, hidden by the
        // jacket.
        var shirt = Tailor
            .MakeCloth(Shirt, new(-.14f, .78f, -.13f), new(.14f, 1.25f, .15f), .0062f)
            .Keep(p => -Opening(p) - .030f)
            .Hem(p => -Tailor.RoundNeck(p))
            .Keep(p => .838f - p.Y)
            .Keep(p => -p.Z)
            .Printed(new Print.OnBody(DrawShirt));
        // Lies 5.5 mm above the jacket and reaches 20 mm out from the neck hole. It goes 2 mm
        // further into the hole and 1 mm further into the opening than the jacket, and so covers
        // its edges.
        var collar = Tailor
            .MakeCollar(
                p => Cloth(p) - .0055f,
                new(-.13f, 1.10f, -.13f),
                new(.13f, 1.27f, .15f),
                p => MathF.Min(MathF.Abs(Neck(p) - .01f), MathF.Abs(Opening(p)))
            )
            .Hem(p => SmoothIntersection(Neck(p) - .020f, Opening(p) - .001f, .014f), .004f, .006f)
            .Hem(p => -Neck(p) - .002f, .0055f, .010f)
            .Color(4);
        // The neck is the shirt's, as the jacket's hole is cut separately. The surface is the
        // shirt in the opening and over the first 4 mm of the jacket's edge, and the jacket
        // elsewhere.
        return tailor.FinishTop(
            [jacket, shirt, Ribbed(Tailor.Belt(Cloth, hem, .030f).Hem(Opening, .004f, .012f)), collar, .. Tailor.Cuffs(Cloth, .463f, .032f, Ribbed)],
            Tailor.RoundNeck,
            BodyShape.WristLoop - .002f,
            p => p.Z > 0 && Opening(p) > -.004f ? Shirt(p) : Cloth(p)
        );

        float Cloth(Vector3 p) => Shape(tailor, p);
        float Shirt(Vector3 p) => ShirtBelow(tailor, p);
        static float Neck(Vector3 p) => Tailor.NeckHole(p, 1.240f, -.002f, new(.054f, .040f, .056f));
        // Positive in the gap. Half its width is .024 up to y = .95 and .050 from 1.22, so at .95
        // x = .010 gives +.014, open, and x = .030 gives -.006, cloth. Behind, -1 keeps
        // everything.
        static float Opening(Vector3 p) => p.Z < -.01f ? -1 : .024f + .026f * SmoothStep(.95f, 1.22f, p.Y) - MathF.Abs(p.X);
        static Mesh Ribbed(Mesh mesh) =>
            mesh.Printed(
                new Print.Swatch(
                    256,
                    8,
                    canvas =>
                    {
                        canvas.DrawRect(-4, -4, 264, 16, Ink.Fill(4));
                        // 32 ribs of 8 fill the width of 256 exactly, so the pattern meets itself
                        // when repeated.
                        for (var i = 0; i < 32; i++)
                            canvas.DrawRect(i * 8 + 5, -4, 2, 16, Ink.Fill(1, .6f));
                    }
                )
            );
    }

    private static void Draw(SKCanvas canvas, bool back)
    {
        foreach (var side in (int[])[-1, 1])
        {
            // A rectangle is given by its left edge, so the mirrored stripe from -.249 to -.225
            // starts at its outer end.
            canvas.DrawRect(side > 0 ? .225f : -.249f, 1.0f, .024f, .4f, Ink.Fill(2));
            canvas.DrawRect(side > 0 ? .255f : -.263f, 1.0f, .008f, .4f, Ink.Fill(3));
            if (!back)
                canvas.DrawLine(side * .078f, .935f, side * .104f, .880f, Ink.Line(4, .0034f));
        }
        if (!back)
            return;
        using var star = Outlines.Star(0, 1.06f, .040f);
        canvas.DrawPath(star, Ink.Fill(3));
        canvas.DrawPath(star, Ink.Line(3, .008f));
        canvas.DrawCircle(0, 1.06f, .062f, Ink.Line(2, .004f));
    }

    private static void DrawShirt(SKCanvas canvas, bool back)
    {
        canvas.DrawRect(-.3f, .7f, .6f, .7f, Ink.Fill(2));
        // Sixteen stripes, the last at 1.115; above it the shirt stays plain.
        for (var y = .80f; y < 1.13f; y += .021f)
            canvas.DrawRect(-.3f, y, .6f, .0068f, Ink.Fill(1));
    }
}
