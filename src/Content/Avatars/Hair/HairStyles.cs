/*
 * Builds avatar hair out of rows of locks and returns it as part drafts. A loose style makes a
 * HairBuilder, gives it a cap that ends at a hairline, adds back rows from the lowest layer up,
 * then the locks beside the face and the fringe, and calls Finish. Gathered returns its builder
 * unfinished, so that tails and ribbons can be added before Finish. Back rows use angles around
 * 180, the back of the head, while sides and fringe use signed angles around 0.
 */
using Fringe = (float Root, float Tip, float TipHeight, float Width, float Layer, float Hook)[];

namespace Tesmira.Content;

/// <summary>
/// The styles. Each is a few rows of locks in staggered layers; fringe tips alternate and have mixed lengths, or they
/// would look like a row of teeth.
/// </summary>
internal static partial class HairStyles
{
    /// <summary>
    /// Knots and tail paths are positions in the body's space and need this added; heights in locks
    /// and tables already count from the chin.
    /// </summary>
    private const float Chin = BodyShape.Chin;

    // Fringes: root, tip, height of the tip, width, layer, hook.
    private static readonly Fringe Soft =
    [
        (-42, -50, .092f, .044f, 1.6f, 8),
        (43, 51, .094f, .044f, 1.6f, -8),
        (-27, -34, .117f, .050f, 2.4f, 9),
        (28, 36, .114f, .050f, 2.6f, -9),
        (-11, -16, .124f, .046f, 1.7f, -7),
        (13, 18, .127f, .046f, 1.8f, 7),
        (0, 1, .108f, .040f, 3.2f, -6),
        (-36, -43, .122f, .028f, 3.4f, -8),
        (20, 26, .130f, .026f, 3.4f, 7),
    ];
    /// <summary>
    /// Roots at 22 and above send their tips further left, roots at 18 and below further right, so
    /// the hair parts at about 20 degrees on the character's left.
    /// </summary>
    private static readonly Fringe Swept =
    [
        (30, 52, .090f, .044f, 1.4f, 8),
        (26, 40, .116f, .046f, 2.2f, 9),
        (18, 14, .126f, .048f, 1.8f, -8),
        (14, -4, .118f, .050f, 2.8f, -9),
        (10, -20, .116f, .050f, 2.2f, -9),
        (4, -35, .104f, .050f, 2.9f, -9),
        (-14, -50, .088f, .046f, 2.0f, -8),
        (-34, -54, .084f, .048f, 1.5f, -8),
        (22, 27, .128f, .028f, 3.4f, 8),
    ];
    private static readonly Fringe Spiky =
    [
        (-46, -54, .098f, .040f, 1.6f, -12),
        (44, 54, .100f, .040f, 1.6f, 12),
        (-26, -38, .112f, .044f, 2.6f, -12),
        (-14, -20, .120f, .042f, 1.8f, 10),
        (-4, -6, .104f, .040f, 3.2f, 12),
        (8, 12, .122f, .040f, 2.0f, 12),
        (18, 27, .112f, .042f, 2.8f, 12),
        (30, 42, .122f, .034f, 3.4f, 12),
        (-34, -46, .126f, .028f, 3.6f, -14),
    ];
    /// <summary>
    /// Roots stay within 8 degrees of the middle and tips reach out to 52 on the same side, which
    /// opens the parting. The narrow last lock has no partner and breaks the symmetry.
    /// </summary>
    private static readonly Fringe Parted =
    [
        (-6, -40, .100f, .050f, 2.4f, -10),
        (-4, -28, .116f, .046f, 3.2f, -12),
        (-8, -52, .084f, .044f, 1.6f, -8),
        (6, 40, .100f, .050f, 2.6f, 10),
        (4, 27, .114f, .046f, 3.4f, 12),
        (8, 52, .086f, .044f, 1.6f, 8),
        (1, 9, .128f, .026f, 3.8f, 12),
    ];

    // What is too short to be tied: before and behind the ear, and along the nape. Angle, top, tip, width, hook.
    private static readonly (float Angle, float Top, float Tip, float Width, float Hook)[] Wisps =
    [
        (76, .150f, .045f, .018f, -5),
        (113, .086f, .030f, .013f, 7),
        (127, .056f, .012f, .016f, -7),
        (143, .052f, -.003f, .017f, 8),
        (159, .050f, .009f, .015f, -7),
        (174, .050f, -.006f, .017f, 6),
    ];

    // Of the hairline of tied hair: close together around the ear, where it turns.
    private static readonly float[] AnglesOfTiedHairline = [74, 86, 98, 106, 114, 126, 142, 159, 176];

    public static PartDraft Long(BodyPieces body, string item) => Loose(body, item, Soft, 1, 0);

    /// <summary>Hair that hangs down the back. The length is a fraction of the full length, the wave an angle in degrees.</summary>
    private static PartDraft Loose(BodyPieces body, string item, Fringe fringe, float length, float wave)
    {
        var hair = new HairBuilder(body, item);
        hair.AddCap(angle => Hairline(angle, .075f));
        // Ten roots run from 80 to 280 degrees. Length scales the tip's height and how far the tip
        // is drawn towards 180: at length 1 root 80 ends at 180 - 100 * .50 = 130, so the hair
        // narrows as it falls. The sine varies the height by up to .03 without a random source, so
        // the result repeats.
        hair.Add(
            from i in Enumerable.Range(0, 10)
            let root = 80 + i * 200f / 9
            select new Lock(root, 180 + (root - 180) * Lerp(1, .50f, length), (-.27f - .03f * MathF.Sin(i * 2.1f)) * length, .088f)
            {
                Wave = wave,
                Chain = BackChain(root),
                Flare = .04f,
                Thickness = .012f,
                Shade = .50f,
                Volume = .006f,
                Taper = .10f,
            }
        );
        // At full length this row ends .175 to .265 below the chin, above most tips of the row
        // beneath, which therefore show. Hooks alternate between -5 and 5 degrees, shades between
        // .30 and .42.
        hair.Add(
            from i in Enumerable.Range(0, 9)
            let root = 84 + i * 24f
            select new Lock(root, 180 + (root - 180) * Lerp(1, .53f, length), (-.22f - .045f * MathF.Sin(i * 1.7f + 1)) * length, .080f, 2.2f)
            {
                Wave = wave,
                Chain = BackChain(root),
                Flare = .06f,
                Thickness = .013f,
                Volume = .008f,
                Taper = .13f,
                Shade = .30f + i % 2 * .12f,
                Hook = i % 2 * 10 - 5,
            }
        );
        // The top row ends highest, .03 to .14 below the chin at full length. It sets no shade and
        // so stays the lightest, and its hooks flip between 14 and -14.
        hair.Add(
            from i in Enumerable.Range(0, 7)
            let root = 96 + i * 28f
            select new Lock(
                root,
                180 + (root - 180) * Lerp(1, .66f, length),
                (-.085f + .055f * MathF.Sin(i * 2.4f)) * length,
                .066f + .012f * (i % 2),
                5.6f
            )
            {
                Wave = wave,
                Chain = BackChain(root),
                Flare = .05f,
                Thickness = .013f,
                Volume = .008f,
                Taper = .15f,
                Hook = 14 - i % 2 * 28,
            }
        );
        // Side is 1 on the character's left and -1 on the right. Angles, hooks and waves are
        // multiplied by it, heights and widths are not.
        foreach (var side in (int[])[-1, 1])
        {
            var chain = side > 0 ? "SideHairL" : "SideHairR";
            // The two copies below take from here whatever they do not override, such as InFront,
            // Thickness and Hook.
            var strand = new Lock(side * 66, side * 92, -.060f, .056f, 1.2f)
            {
                Chain = chain,
                InFront = true,
                Thickness = .007f, // flat, or the next one would dip into it
                Taper = .09f,
                Volume = .008f,
                Hook = -side * 8,
            };
            // Of the three, the second alone grows with length, and it waves by 3 degrees even in
            // straight hair. The third clears the Chain it would otherwise inherit, so it joins no
            // swinging group.
            hair.Add(
                strand,
                strand with
                {
                    Root = side * 54,
                    Tip = side * 74,
                    TipHeight = -.165f * length,
                    Width = .040f,
                    Layer = 3,
                    Flare = -.03f,
                    Wave = side * (3 + wave),
                    Waves = 1.2f + wave * .25f,
                },
                strand with
                {
                    Root = side * 46,
                    Tip = side * 63,
                    TipHeight = .010f,
                    Width = .030f,
                    Layer = 4.6f,
                    Chain = "",
                }
            );
        }
        AddFringe(hair, .009f, fringe);
        return hair.Finish();
    }

    public static PartDraft Bob(BodyPieces body, string item)
    {
        var hair = new HairBuilder(body, item);
        hair.AddCap(angle => Hairline(angle, .060f));
        // Tips are drawn towards the back by just 4 percent, root 78 ending near 82, so the hair
        // falls almost straight, and they end within .010 of the chin.
        hair.Add(
            from i in Enumerable.Range(0, 12)
            let root = 78 + i * 204f / 11
            select new Lock(root, 180 + (root - 180) * .96f, -.004f + .006f * MathF.Sin(i * 2.3f), .072f)
            {
                Thickness = .012f,
                Shade = .25f,
                Swell = .008f,
                Flare = -.50f,
                Taper = .06f,
            }
        );
        hair.Add(
            from i in Enumerable.Range(0, 11)
            let root = 80 + i * 20f
            select new Lock(root, 180 + (root - 180) * .97f, .010f + .010f * MathF.Sin(i * 1.9f), .066f, 2)
            {
                Thickness = .012f,
                Swell = .009f,
                Flare = -.46f,
                Taper = .06f,
                Hook = i % 2 * 12 - 6,
            }
        );
        foreach (var side in (int[])[-1, 1])
            hair.Add(
                new Lock(side * 60, side * 78, -.012f, .052f, 1.6f)
                {
                    InFront = true,
                    Thickness = .012f,
                    Swell = .007f,
                    Flare = -.38f,
                    Taper = .07f,
                    Hook = -side * 10,
                },
                new Lock(side * 50, side * 63, .016f, .034f, 3)
                {
                    InFront = true,
                    Swell = .008f,
                    Flare = -.30f,
                    Taper = .07f,
                    Hook = -side * 12,
                }
            );
        AddFringe(hair, .011f, Swept);
        return hair.Finish();
    }

    /// <summary>Tousled tips that lift off the head.</summary>
    public static PartDraft ShortWild(BodyPieces body, string item) => Short(body, item, 1, Spiky);

    /// <summary>The same cut, combed and parted in the middle.</summary>
    public static PartDraft ShortNeat(BodyPieces body, string item) => Short(body, item, .35f, Parted);

    public static PartDraft TwinTails(BodyPieces body, string item)
    {
        // The knot is the same point as path[0] below. Move both together, or the combed hair
        // would gather in one place and the tail start in another.
        var hair = Gathered(body, item, Soft, side => new(side * .086f, Chin + .136f, -.064f), parted: true);
        foreach (var side in (int[])[-1, 1])
        {
            Vector3[] path =
            [
                At(.086f, .136f, -.064f),
                At(.134f, .136f, -.088f),
                At(.166f, .070f, -.098f),
                At(.176f, -.020f, -.092f),
                At(.170f, -.120f, -.076f),
                At(.162f, -.215f, -.046f),
            ];
            hair.AddTail(side > 0 ? "TailHairL" : "TailHairR", path, .036f, 8, Vector3.UnitZ);
            hair.Ornaments.Add(Ribbon(path[0], path[1]));

            Vector3 At(float x, float y, float z) => new(side * x, Chin + y, z);
        }
        return hair.Finish();
    }

    public static PartDraft Ponytail(BodyPieces body, string item)
    {
        var hair = Gathered(body, item, Swept, _ => new(0, Chin + .112f, -.116f), parted: false);
        Vector3[] path =
        [
            new(0, Chin + .112f, -.116f),
            new(0, Chin + .112f, -.164f),
            new(0, Chin + .046f, -.196f),
            new(0, Chin - .034f, -.200f),
            new(0, Chin - .120f, -.194f),
            new(0, Chin - .215f, -.184f),
        ];
        // The path lies in the plane X = 0, so this vector is at right angles to each stretch of
        // it. The twin tails go sideways and pass UnitZ instead.
        hair.AddTail("TailHairC", path, .042f, 8, Vector3.UnitX);
        hair.Ornaments.Add(Ribbon(path[0], path[1]));
        return hair.Finish();
    }

    private static PartDraft Short(BodyPieces body, string item, float wildness, Fringe fringe)
    {
        // One seeded sequence feeds the rows. WildJitter draws first and scales afterwards, so
        // both short cuts use the same numbers and differ by scale. Adding, removing or reordering
        // a draw changes the locks that come after it.
        var random = new SeededRandom(3);
        var hair = new HairBuilder(body, item);
        hair.AddCap(angle => Hairline(angle, .060f));
        hair.Add(((int[])[-1, 1]).Select(side => new Lock(side * 56, side * 62, .070f, .078f, -.5f) { Thickness = .006f })); // no skin between temple and ear
        hair.Add(
            Enumerable
                .Range(0, 12)
                .Select(i => 80 + i * 200f / 11)
                .Select(root => new Lock(root, root + WildJitter(4), .028f + WildJitter(.008f), .056f)
                {
                    Thickness = .012f,
                    Shade = .25f,
                    Flare = -.35f,
                    Taper = .055f,
                    Hook = WildJitter(14),
                })
        );
        // Lift is .012 - .002 = .010 for the wild cut and .0042 - .002 = .0022 for the neat one,
        // so combed tips stay nearly flat.
        hair.Add(
            Enumerable
                .Range(0, 10)
                .Select(i => 72 + i * 24f)
                .Select(root => new Lock(root, root + WildJitter(8), .062f + Jitter(.026f), .072f, 2)
                {
                    Shade = .12f,
                    Thickness = .014f,
                    Lift = .012f * wildness - .002f,
                    Taper = .095f,
                    Hook = WildJitter(8) + Jitter(16),
                    Volume = Lerp(.008f, .014f, wildness),
                })
        );
        // Roots go from 66 to about 294 degrees; the first and last fall outside the range and get
        // layer 3.8. Lift comes to .014 for the wild cut and .001 for the neat one.
        hair.Add(
            Enumerable
                .Range(0, 8)
                .Select(i => 66 + i * 32.6f)
                .Select(root => new Lock(root, root + WildJitter(10), .112f + Jitter(.032f), .068f, root is > 70 and < 290 ? 5.5f : 3.8f) // flat at the temples
                {
                    Thickness = .014f,
                    Lift = .020f * wildness - .006f,
                    Taper = .110f,
                    Hook = WildJitter(8) + Jitter(18),
                    Volume = Lerp(.007f, .016f, wildness),
                })
        );
        foreach (var side in (int[])[-1, 1])
            hair.Add(
                new Lock(side * 62, side * 74, .050f, .034f, 1.4f)
                {
                    InFront = true,
                    Taper = .07f,
                    Flare = -.30f,
                    Hook = -side * 12,
                },
                new Lock(side * 52, side * 64, .078f, .032f, 3)
                {
                    InFront = true,
                    Taper = .07f,
                    Flare = -.25f,
                    Hook = side * 10,
                }
            );
        AddFringe(hair, Lerp(.010f, .015f, wildness), fringe);
        return hair.Finish();

        float WildJitter(float max) => random.Range(-max, max) * wildness;
        float Jitter(float max) => random.Range(-max, max); // also for combed hair, whose tips would otherwise form an even row
    }

    /// <summary>A close layer combed to one or two knots, with loose locks at the temples.</summary>
    private static HairBuilder Gathered(BodyPieces body, string item, Fringe fringe, Func<int, Vector3> knot, bool parted)
    {
        var hair = new HairBuilder(body, item);
        hair.AddCap(AroundEar, .003f, .1f, tied: true);
        var left = TiedHairline(1);
        // The left outline runs from the whorl down to the nape. Reversed, the right one goes on
        // from there back up to the whorl, so that both joined form one loop without a jump.
        var right = TiedHairline(-1).Reverse();
        if (parted)
        {
            // Seven points up the middle of the back. Upwards they close the left loop, reversed
            // they begin the right one, so both halves share this edge exactly and run round in
            // the same sense.
            var parting = Enumerable.Range(0, 7).Select(i => HairShell.OnHairline(180, .050f + i * .035f)).ToArray();
            hair.AddCombed([.. left, .. parting], knot(1));
            hair.AddCombed([.. parting.Reverse(), .. right], knot(-1));
        }
        else
            hair.AddCombed([.. left, .. right], knot(0));
        foreach (var side in (int[])[-1, 1])
        {
            foreach (var (angle, top, tip, width, hook) in Wisps)
                hair.AddWisp(side * angle, top, tip, width, side * hook);
            hair.Add(
                new Lock(side * 58, side * 72, .008f, .034f, 1.8f)
                {
                    InFront = true,
                    Thickness = .011f,
                    Taper = .08f,
                    Flare = -.2f,
                    Hook = -side * 10,
                },
                new Lock(side * 48, side * 62, .040f, .028f, 3)
                {
                    InFront = true,
                    Taper = .07f,
                    Flare = -.25f,
                    Hook = -side * 12,
                }
            );
        }
        AddFringe(hair, .009f, fringe);
        return hair;
    }

    /// <summary>
    /// The tables hold what differs from lock to lock; taper, flare and ease are the same for each
    /// fringe, and the volume comes from the style.
    /// </summary>
    private static void AddFringe(HairBuilder hair, float volume, Fringe locks) =>
        hair.Add(
            from fringe in locks
            let shape = new Lock(fringe.Root, fringe.Tip, fringe.TipHeight, fringe.Width, fringe.Layer)
            select shape with
            {
                Taper = .060f,
                Flare = -.45f,
                Hook = fringe.Hook,
                Volume = volume,
                InFront = true,
                Ease = 1.2f,
            }
        );

    /// <summary>From the whorl down behind the loose locks, then over the ear to the nape. Side is 1 on the left, -1 on the right.</summary>
    private static IEnumerable<Vector3> TiedHairline(int side)
    {
        for (var down = .010f; down < .19f; down += .034f)
            yield return HairShell.At(side * 1.08f, down, 0);
        foreach (var angle in AnglesOfTiedHairline)
            yield return HairShell.OnHairline(side * angle, AroundEar(angle) + .003f);
    }

    /// <summary>A rolled ribbon around the beginning of a tail.</summary>
    private static Mesh Ribbon(Vector3 from, Vector3 to)
    {
        // From and to must differ, since the axis is their normalized difference and would
        // otherwise be undefined.
        var middle = Vector3.Lerp(from, to, .36f);
        var axis = Vector3.Normalize(to - from);
        // The ring reaches .017 + .0085 = .0255 from its middle, inside a box of .032 to each
        // side. A ring larger than the box would be cut off.
        var ribbon = SurfaceNet.Make(Ring, middle - new Vector3(.032f), middle + new Vector3(.032f), .0036f);
        return Simplifier.Run(ribbon, .0006f, _ => .014f, _ => 1).Color(1);

        // Signed distance to a torus, below 0 inside the ribbon. At the middle it gives .017 -
        // .0085 = .0085, which is outside, so a hole is left for the hair to pass through.
        float Ring(Vector3 p)
        {
            var along = Vector3.Dot(p - middle, axis);
            var radius = (p - middle - axis * along).Length();
            return MathF.Sqrt((radius - .017f) * (radius - .017f) + along * along) - .0085f;
        }
    }

    /// <summary>High over the face, down to the nape behind the ears.</summary>
    private static float Hairline(float angle, float nape)
    {
        // Dropping the sign makes both sides alike, but 300 is not folded to 60: it counts as far
        // back and gives the nape. The bump over the face has nearly faded at 50, where the blend
        // to the nape starts; it ends at 105.
        angle = MathF.Abs(angle);
        return angle < 50 ? .205f + .016f * Gaussian(angle, 16) : Lerp(.205f, nape, SmoothStep(50, 105, angle));
    }

    /// <summary>The hairline of gathered hair, which leaves the ear free.</summary>
    private static float AroundEar(float angle)
    {
        // Falls from .205 at 50 degrees to .117 at 82, stays level over the ear until 93 and
        // reaches .032 at 121. Both branches give .117 at 90, so there is no step.
        angle = MathF.Abs(angle);
        return angle < 90 ? Lerp(.205f, .117f, SmoothStep(50, 82, angle)) : Lerp(.117f, .032f, SmoothStep(93, 121, angle));
    }

    /// <summary>
    /// Expects a root from 0 to 360, as the back rows give; 140 and 220 themselves belong to the
    /// middle. Grouping goes by root, so a lock keeps its group however far its tip is drawn
    /// inwards.
    /// </summary>
    private static string BackChain(float root) =>
        root switch
        {
            < 140 => "BackHairL",
            > 220 => "BackHairR",
            _ => "BackHairC",
        };
}
