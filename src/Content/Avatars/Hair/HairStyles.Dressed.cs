/*
 * Builds finished hair parts: the first three styles only pass settings to shared builders, while
 * the others start from hair gathered to one or two knots and add buns, tails or coiled tubes,
 * with ornaments. Locks and ornaments must be in the builder before Finish, which binds the locks
 * to bones and returns the part. Only the curls of the ringlets join afterwards, as meshes of
 * their own.
 */
namespace Tesmira.Content;

// Other lengths of the basic cuts, and hair that is coiled or tied low.
internal static partial class HairStyles
{
    public static PartDraft Medium(BodyPieces body, string item) => Loose(body, item, Swept, .36f, 0);

    public static PartDraft Wavy(BodyPieces body, string item) => Loose(body, item, Parted, 1.1f, 6);

    public static PartDraft ShortSwept(BodyPieces body, string item) => Short(body, item, .6f, Swept);

    public static PartDraft Buns(BodyPieces body, string item)
    {
        // Outside and above the cups of headphones, so that they can be seen from the front.
        var knot = new Vector3(.086f, Chin + .132f, -.064f);
        var end = new Vector3(.170f, Chin + .146f, -.108f);
        var hair = Gathered(body, item, Soft, side => knot with { X = side * knot.X }, parted: true);
        var ribbon = Ribbon(knot, end);
        hair.AddBun(knot, end, .050f);
        // This bun is built anew, not mirrored as a mesh, because buns go into the builder's own
        // mesh. AddBun winds by the sign of the axis' X, so the two still turn as mirror images.
        hair.AddBun(knot with { X = -knot.X }, end with { X = -end.X }, .050f);
        hair.Ornaments.AddRange([ribbon, ribbon.Mirror()]);
        return hair.Finish();
    }

    public static PartDraft Chignon(BodyPieces body, string item)
    {
        var knot = new Vector3(0, Chin + .100f, -.112f);
        var end = new Vector3(0, Chin + .096f, -.205f);
        var hair = Gathered(body, item, Soft, _ => knot, parted: false);
        var pin = new Mesh();
        // The pin runs through the bun: the ball's middle is at Z -.154 and its radius is .058, so
        // a pin at Z -.160 from X -.085 to .105 shows at both ends. Its radius starts at 0,
        // reaches 3 mm after a tenth of the length and swells to a head around nine tenths.
        pin.AddTube(
            along => new(Lerp(-.085f, .105f, along), Chin + Lerp(.070f, .135f, along), -.160f),
            along => .003f * SmoothStep(0, .1f, along) + .009f * Gaussian(along - .9f, .05f) - .003f * SmoothStep(.95f, 1, along),
            30,
            8
        );
        hair.Ornaments.Add(pin.Color(1));
        hair.AddBun(knot, end, .058f);
        return hair.Finish();
    }

    public static PartDraft Ringlets(BodyPieces body, string item)
    {
        var knot = new Vector3(.086f, Chin + .136f, -.064f);
        var top = new Vector3(.150f, Chin + .128f, -.084f);
        var hair = Gathered(body, item, Swept, side => knot with { X = side * knot.X }, parted: true);
        // The colours that one chooses from are those of the bows: the hair keeps the user's own.
        var bow = Bow(Vector3.Lerp(knot, top, .62f));
        hair.Ornaments.AddRange([bow, bow.Mirror()]);
        // The square root closes the tip: the radius is 0 at the end of the path. 80 steps over
        // 4.5 turns leave about 18 for each turn.
        var curl = Strand(Path, along => .025f * SmoothStep(-.05f, .08f, along) * MathF.Sqrt(1 - along * along), 80);
        return hair.Finish().With(curl, curl.Mirror());

        Vector3 Path(float along)
        {
            var (sin, cos) = MathF.SinCos(along * MathF.Tau * 4.5f);
            // The coil narrows from 24 mm to 9.6 mm while it drops 185 mm and drifts 12 mm
            // outwards. The blend below leads the first 7 % over from the knot.
            var spiral = top + new Vector3(-cos, 0, sin) * .024f * (1 - .6f * along) + new Vector3(.012f, -.185f, 0) * along;
            return Vector3.Lerp(knot, spiral, SmoothStep(-.02f, .07f, along));
        }
    }

    /// <summary>A large bow around the beginning of a tail at the left side. Its loops stand up and down, and it faces forwards and outwards.</summary>
    private static Mesh Bow(Vector3 middle)
    {
        var loop = Points.Of("0,5 20,17 40,24 52,17 54,0 50,-15 38,-22 20,-15 0,-5");
        var facing = Vector3.Normalize(new(.5f, .2f, .85f));
        var across = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, facing));
        var up = Vector3.Cross(facing, across);
        // Half the box that is sampled for the surface. The whole bow must fit inside, so a larger
        // outline needs a larger size.
        var size = new Vector3(.066f);
        return Simplifier.Run(SurfaceNet.Make(Shape, middle - size, middle + size, .0024f), .0004f, _ => .014f, _ => 1).Color(1);

        float Shape(Vector3 point)
        {
            var p = point - middle;
            // The absolute value folds the upper and lower half together, so the outline describes
            // only one loop.
            var along = MathF.Abs(Vector3.Dot(p, up));
            // Moves the bow 26 mm forwards, out of the hair that it sits on.
            var depth = Vector3.Dot(p, facing) - .026f;
            var flat = new Vector2(along, Vector3.Dot(p, across));
            // The loops are 4 mm thick to either side at the knot and 13 mm from 40 mm outwards,
            // which makes them look puffed.
            var loops = SmoothIntersection(Solids.Polygon(flat, loop) - .002f, MathF.Abs(depth) - .004f - .009f * SmoothStep(0, .04f, along), .008f);
            var knot = Solids.Ellipsoid(new(flat, depth), default, new(.013f, .012f, .014f));
            return SmoothUnion(loops, knot, .004f);
        }
    }

    public static PartDraft LowTails(BodyPieces body, string item)
    {
        var hair = Gathered(body, item, Swept, side => new(side * .066f, Chin + .070f, -.070f), parted: true);
        foreach (var side in (int[])[-1, 1])
        {
            // The first point is the knot to which the hair is gathered above; move both together,
            // or the tail comes loose from it.
            Vector3[] path =
            [
                At(.066f, .070f, -.070f),
                At(.104f, .040f, -.098f),
                At(.122f, -.010f, -.118f),
                At(.128f, -.060f, -.130f),
                At(.126f, -.110f, -.136f),
                At(.116f, -.165f, -.138f),
            ];
            // HairChain looks for "Tail" in this name: it lets the chain begin at the top of the
            // tail and gives it the swing of tails.
            hair.AddTail(side > 0 ? "TailHairL" : "TailHairR", path, .030f, 8, Vector3.UnitZ);
            hair.Ornaments.Add(Ribbon(path[0], path[1]));

            Vector3 At(float x, float y, float z) => new(side * x, Chin + y, z);
        }
        return hair.Finish();
    }

    private static Mesh Strand(Func<float, Vector3> path, Func<float, float> radius, int steps)
    {
        var strand = new Mesh(Surface.Hair);
        strand.AddTube(path, radius, steps, 7);
        // Replaces the tube's own coordinates with those of the locks: V is the height above the
        // chin, and U runs from .1 to .9 as the normal turns from down to up.
        return strand.Each(vertex => vertex with { Uv = new(.5f + .4f * vertex.Normal.Y, vertex.Position.Y - Chin) });
    }
}
