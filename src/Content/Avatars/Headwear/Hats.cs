/*
 * Makes a beanie and a cap from solids that Tailor turns into cloth, each within a box given by
 * two corners, so a larger solid may need a larger box. Both start from Dome, the skull's
 * ellipsoid grown by some room, and Hem ends the cloth along a tilted rim. The cap's visor is
 * built vertex by vertex instead, and DrawCap prints its crown.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A knitted hat with a bobble, and a cap. Both sit outside all hair, and a lining at the rim reaches to hair that lies flat.</summary>
internal static class Hats
{
    private const float LiningDepth = .006f;
    private const float LiningLean = 4.2f;

    private const float Chin = BodyShape.Chin;

    public static IEnumerable<PartDraft> Beanie(BodyPieces body, string item)
    {
        var hat = Tailor
            .MakeCloth(Shape, new(-.17f, Chin + .12f, -.18f), new(.17f, Chin + .36f, .17f), .0080f, .0010f, .034f)
            .Hem(Edge, .003f, LiningDepth, LiningLean)
            .Color(1);
        // Grown by .0065 to lie over the hat. The two hems leave a band from 3 mm below the hat's
        // rim line to 42 mm above it.
        var fold = Tailor
            .MakeCloth(p => Shape(p) - .0065f, new(-.18f, Chin + .12f, -.19f), new(.18f, Chin + .30f, .18f), .0080f, .0010f, .030f)
            .Hem(p => Edge(p) - .003f, .006f, .010f)
            .Hem(p => -Edge(p) - .042f, .0065f, .002f)
            .Color(2);
        // The ball reaches down to .346 - .031 = .315, below the hat's top, so it sits sunk into
        // it. The sines add bumps that repeat about every 12.6 mm.
        var bobble = Tailor
            .MakeCloth(
                p =>
                    Solids.Ellipsoid(p, new(0, Chin + .346f, -.036f), new(.031f))
                    + .0015f * MathF.Sin(p.X * 500) * MathF.Sin(p.Y * 500) * MathF.Sin(p.Z * 500),
                new(-.04f, Chin + .30f, -.08f),
                new(.04f, Chin + .385f, .01f),
                .0060f,
                .0008f,
                .016f
            )
            .Color(3);
        return [new PartDraft(body, item, "ACC_FrontCenterHair").With(hat, fold, bobble)];

        // Zero on the rim and positive below it. The slope lifts the front: the rim is at .202
        // where z is .1, and at .170 where z is -.1.
        static float Edge(Vector3 p) => Chin + .186f + p.Z * .16f - p.Y;
        static float Shape(Vector3 p) =>
            SmoothUnion(Dome(p, .0350f), Solids.Ellipsoid(p, new(0, Chin + .302f, -.030f), new(.05f, .026f, .05f)), .04f);
    }

    public static IEnumerable<PartDraft> Cap(BodyPieces body, string item)
    {
        var crown = Tailor
            .MakeCloth(p => Dome(p, .0345f), new(-.17f, Chin + .12f, -.18f), new(.17f, Chin + .33f, .17f), .0080f, .0009f, .034f)
            .Hem(p => Chin + .182f + p.Z * .10f - p.Y, .003f, LiningDepth, LiningLean)
            .Printed(new Print.OnBody(DrawCap));
        // The crown's top is at .150 + .133 + .0345 = .3175, so a button centred at .3185 sinks
        // almost half into it.
        var button = Tailor
            .MakeCloth(
                p => Solids.Ellipsoid(p, new(0, Chin + .3185f, -.011f), new(.010f, .006f, .010f)),
                new(-.02f, Chin + .29f, -.03f),
                new(.02f, Chin + .335f, .01f),
                .004f
            )
            .Color(2);
        return [new PartDraft(body, item, "ACC_FrontCenterHair").With(crown, Visor().Color(2), button)];
    }

    /// <summary>The skull with some room.</summary>
    private static float Dome(Vector3 p, float room) =>
        Solids.Ellipsoid(p, new(0, Chin + .150f, -.011f), new Vector3(.1110f, .1330f, .1145f) + new Vector3(room));

    /// <summary>A curved plate of two layers with a round edge; too thin for <see cref="SurfaceNet"/>.</summary>
    private static Mesh Visor()
    {
        const int columns = 18;
        var mesh = new Mesh();
        (float Reach, float Below)[] rows =
        [
            (-.06f, 0),
            (.25f, 0),
            (.55f, 0),
            (.82f, 0),
            (.97f, 0),
            (1, -.0018f),
            (.97f, -.0036f),
            (.5f, -.0036f),
            (-.06f, -.0036f),
        ];
        // The grid needs row after row of columns + 1 vertices. The rows run outward on top, round
        // the edge and back underneath, 3.6 mm lower.
        foreach (var (reach, below) in rows)
            for (var column = 0; column <= columns; column++)
            {
                var along = Lerp(-1, 1, column / (float)columns);
                var angle = along * 1.22f;
                // At both ends it runs out into the crown.
                var outward = reach * MathF.Pow(1 - along * along, .55f);
                var length = .088f * outward;
                var x = MathF.Sin(angle) * .1460f;
                var z = -.011f + MathF.Cos(angle) * .1495f;
                // Follows the slope of the crown's rim, 5 mm higher. The middle of the front edge
                // drops by .088 * .42, about 37 mm, and the sides bend down with the square of x.
                var y = Chin + .187f + z * .10f - length * .42f - x * x * .9f * outward + below;
                mesh.Vertices.Add(new Vertex(new(x * (1 + .10f * outward), y, z + length)));
            }
        mesh.AddGrid(0, rows.Length - 1, columns);
        return mesh.SmoothNormals();
    }

    private static void DrawCap(SKCanvas canvas, bool back)
    {
        if (!back)
        {
            using var star = Outlines.Star(0, Chin + .236f, .020f);
            canvas.DrawPath(star, Ink.Fill(2));
            canvas.DrawPath(star, Ink.Line(2, .005f));
        }
        // The seam starts above the star in front, but low down at the back.
        canvas.DrawLine(0, Chin + (back ? .1f : .27f), 0, Chin + .4f, Ink.Line(3, .0018f));
    }
}
