/*
 * Builds each kind of shoe from two solids, Upper and Sole, whose sizes come from the fields that
 * the public methods set. Make meshes them for the left foot, cuts the upper with the given
 * opening, adds the details and mirrors all of it for the right foot. Toe cap, saddle and strap
 * are laid on Upper, so they follow its shape. Solids are worked out in the foot's own space,
 * through BodyShape.InFoot, while the meshing boxes are in the body's.
 */
namespace Tesmira.Content;

/// <summary>Shoes are larger than the socked foot, never higher than 16 cm, and at the top never wider than a trouser leg.</summary>
internal sealed class Shoes
{
    /// <summary>
    /// Above .06 the upper gets a shaft. The visible rim comes from the opening passed to Make, so
    /// the two heights have to fit each other.
    /// </summary>
    private readonly float _top;
    /// <summary>
    /// Taken off the toe in full and off the heel's width by half.
    /// </summary>
    private readonly float _slim;
    /// <summary>
    /// Half the sole's thickness: Sole spans this much to either side of this height, so .013 gives
    /// a sole from 0 to .026.
    /// </summary>
    private readonly float _soleHeight;

    private Shoes(float top, float soleHeight, float slim = 0)
    {
        _top = top;
        _soleHeight = soleHeight;
        _slim = slim;
    }

    public static IEnumerable<PartDraft> Sneakers(BodyPieces body, string item)
    {
        var shoes = new Shoes(.098f, .013f);
        return shoes.Make(body, item, p => p.Y - .098f, shoes.Laces(), shoes.ToeCap());
    }

    public static IEnumerable<PartDraft> Loafers(BodyPieces body, string item)
    {
        var shoes = new Shoes(.060f, .012f, .002f);
        return shoes.Make(body, item, Throat, shoes.Saddle());
    }

    public static IEnumerable<PartDraft> HighTops(BodyPieces body, string item)
    {
        var shoes = new Shoes(.152f, .014f);
        return shoes.Make(body, item, p => p.Y - .150f, shoes.Laces(), shoes.ToeCap());
    }

    public static IEnumerable<PartDraft> Slippers(BodyPieces body, string item)
    {
        var bobble = Tailor.MakeCloth(
            p => Solids.Ellipsoid(BodyShape.InFoot(p), new(0, .066f, .080f), new(.019f)),
            new(.01f, .03f, .04f),
            new(.12f, .10f, .12f),
            .004f,
            .0006f,
            .012f
        );
        return new Shoes(.060f, .010f).Make(body, item, Throat, bobble.Color(3));
    }

    /// <summary>Drawn flat, with the heel below the floor: it comes up when the program tilts the foot.</summary>
    public static IEnumerable<PartDraft> Heels(BodyPieces body, string item)
    {
        var shoes = new Shoes(.060f, .008f, .002f) { HeelAngle = 16 };
        // The heel's underside is cut along the line that will be level once the foot is tilted.
        // It meets the floor at z = .055, and at z = -.040 it lies .095 * tan(16°) = .027 below
        // it.
        var slope = MathF.Tan(shoes.HeelAngle * MathF.PI / 180);
        var heel = Tailor.MakeCloth(p => Block(BodyShape.InFoot(p)), new(.01f, -.05f, -.09f), new(.11f, .03f, .01f), .0035f, .0006f, .016f);
        return shoes.Make(body, item, Throat, shoes.Saddle(), heel.Color(2));

        float Block(Vector3 p) =>
            SmoothIntersection(
                SmoothIntersection(Solids.Capsule(p, new(0, .01f, -.040f), new(0, -.05f, -.038f), .026f, .013f), (p.Z - .055f) * slope - p.Y, .003f),
                p.Y - .012f,
                .003f
            );
    }

    /// <summary>
    /// Stays 0 for flat shoes. Make hands it on with the part, and Heels cuts its block by the same
    /// angle.
    /// </summary>
    private float HeelAngle { get; init; }

    private static float Throat(Vector3 point)
    {
        var p = BodyShape.InFoot(point);
        // Negative where shoe remains. The rim is lowest, .052, at z = .012 and rises both ways,
        // to .070 at z = -.048. In front of .045 the 1 keeps the toe closed at any height.
        return p.Y - .052f - .30f * MathF.Abs(p.Z - .012f) - (p.Z > .045f ? 1 : 0);
    }

    public static IEnumerable<PartDraft> Boots(BodyPieces body, string item)
    {
        var shoes = new Shoes(.152f, .016f);
        return shoes.Make(body, item, p => p.Y - .152f, shoes.Strap());
    }

    private IEnumerable<PartDraft> Make(BodyPieces body, string item, Solid opening, params IEnumerable<Mesh> details)
    {
        var upper = Tailor.MakeCloth(Upper, Low, High, .0042f, .0009f, .026f).Hem(opening, .004f, .012f).Color(1);
        var sole = Tailor.MakeCloth(Sole, Low, new(.12f, .05f, .13f), .0044f, .0010f, .030f).Color(2);
        // A list, because the pieces are gone through twice, once as they are and once mirrored.
        var left = details.Prepend(sole).Prepend(upper).ToList();
        return
        [
            new PartDraft(body, item, "Shoes") { HeelAngle = HeelAngle }
                .With(left)
                .With(left.Select(piece => piece.Mirror())),
        ];
    }

    /// <summary>Two cells below the floor: the net leaves out what lies in its first cell, and soles would be open.</summary>
    private static Vector3 Low => new(.005f, -.010f, -.09f);
    /// <summary>
    /// The box ends 20 mm above _top, so that the opening and not the box makes the rim.
    /// </summary>
    private Vector3 High => new(.12f, _top + .02f, .13f);

    private float Upper(Vector3 point)
    {
        var p = BodyShape.InFoot(point);
        // Has to be read before p.Y is raised: afterwards it could not exceed .010 - .026 = -.016
        // and would cut nothing off below. The cut at .010 lies inside the sole, which hides it.
        var belowFloor = .010f - p.Y;
        // Upright sides down to the sole: round ones would leave the sock bare beside a thin sole.
        p.Y = MathF.Max(p.Y, .026f);
        var shoe = SmoothUnion(
            Solids.Ellipsoid(p, new(0, .034f, .060f), new(.0385f - _slim, .031f - _slim, .050f)),
            Solids.Ellipsoid(p, new(0, .046f, -.018f), new(.0365f - _slim * .5f, .046f, .042f)),
            .040f
        );
        // Blends in a shaft around the ankle. Shoes with a _top of exactly .060 go without it.
        if (_top > .06f)
            shoe = SmoothUnion(shoe, Solids.Capsule(p, new(0, .05f, -.018f), new(0, _top + .03f, -.019f), .0365f, .0385f), .02f);
        return SmoothIntersection(shoe, belowFloor, .004f);
    }

    private float Sole(Vector3 point)
    {
        var p = BodyShape.InFoot(point);
        // Only the boots, with .016, pass this limit; the high tops' .014 does not.
        var wide = _soleHeight > .014f ? .002f : 0;
        var x = MathF.Abs(p.X) / (.0415f + wide - .004f * Gaussian(p.Z - .015f, .03f));
        var z = MathF.Abs(p.Z - .020f) / (.092f + wide);
        // A rounded outline, 0 on the edge and -1 in the middle, without a unit. The factor .04
        // below, about half the sole's width, turns it into a rough distance that can be combined
        // with the height. The sole also rises by 6 mm towards the toe.
        var outline = MathF.Pow(MathF.Pow(x, 2.5f) + MathF.Pow(z, 2.8f), 1 / 2.6f) - 1;
        return SmoothIntersection(outline * .04f, MathF.Abs(p.Y - _soleHeight - .006f * SmoothStep(.06f, .12f, p.Z)) - _soleHeight, .007f);
    }

    /// <summary>Without outlines: on what is hardly wider than a pixel these would break into dots.</summary>
    private Mesh Laces()
    {
        return Tailor
            .MakeCloth(Shape, new(.03f, .03f, -.02f), new(.09f, .105f, .07f), .0025f, .0006f, .014f)
            .Color(3)
            .Each(vertex => vertex with { Outline = 0 });

        static float Shape(Vector3 point)
        {
            // Mirrored about the middle of the foot, so half of each lace is enough.
            var p = OnLeftSide(BodyShape.InFoot(point));
            var distance = 9f;
            for (var i = 0; i < 4; i++)
            {
                // Each lace is higher and further back than the one before: the first at y =
                // .0585, z = .050, the last at .086 and .011, with 2 mm extra.
                var y = .0585f + i * .0085f + (i == 3 ? .002f : 0);
                var z = .050f - i * .013f;
                distance = MathF.Min(distance, Solids.Capsule(p, new(0, y + .004f, z), new(.017f, y - .002f, z - .002f), .0030f, .0028f));
            }
            return distance;
        }
    }

    private Mesh ToeCap() =>
        Tailor
            .MakeCloth(p => Upper(p) - .0022f, new(.005f, .01f, .05f), new(.12f, .07f, .13f), .0042f, .0008f, .018f)
            .Hem(p => .083f + .25f * BodyShape.InFoot(p).X * BodyShape.InFoot(p).X / .04f - BodyShape.InFoot(p).Z, .002f, .002f)
            .Color(2);

    private Mesh Saddle() =>
        Tailor
            .MakeCloth(p => Upper(p) - .0028f, Low, High, .0042f, .0008f, .020f)
            .Hem(p => MathF.Max(MathF.Abs(BodyShape.InFoot(p).Z - .038f) - .0085f, .030f - p.Y), .002f, .002f)
            .Color(3);

    private Mesh Strap() =>
        Bands
            .Around(
                Upper,
                new(.058f, .136f, -.018f),
                -Vector3.UnitY,
                Vector3.UnitZ,
                [(0, -.002f), (.001f, .0035f), (.012f, .0035f), (.013f, -.002f)],
                18,
                .056f
            )
            .Color(3);
}
