/*
 * Builds the meshes of earrings and wrist wear at their places on the body. Earrings hang from
 * Lobe by way of Below, on the +X side only, and AvatarAccessories mirrors them for the other ear.
 * Wrist wear is placed with AroundWrist, where side 1 is the left wrist and -1 the right.
 */
using static Tesmira.Content.Trinket;

namespace Tesmira.Content;

/// <summary>Earrings, drawn for the left ear, and things for the wrist, which sit beyond the longest cuff.</summary>
internal static class Jewellery
{
    private static readonly Vector3 Lobe = new(.104f, BodyShape.Chin + .062f, -.006f);

    /// <summary>
    /// The chain ends .016 below the lobe, inside the pearl, whose top is at .021 - .008 = .013, so
    /// no gap shows.
    /// </summary>
    public static Mesh[] Pearl() => [Ball(Lobe, .004f).Color(2).ThinOutline(), Chain(.016f), Ball(Below(.021f), .0080f).Color(1).ThinOutline()];

    /// <summary>
    /// The centre lies .017 down and the radius is .018, so the ring's top reaches just above the
    /// lobe's height. The factors of .7 on X and Z turn the ring by 45 degrees and keep it nearly
    /// round.
    /// </summary>
    public static Mesh[] Hoop() =>
        [
            Cord(
                    along =>
                        Below(.017f)
                        + new Vector3(.7f * MathF.Sin(along * MathF.Tau), MathF.Cos(along * MathF.Tau), -.7f * MathF.Sin(along * MathF.Tau)) * .018f,
                    _ => .0020f,
                    24
                )
                .Color(1)
                .ThinOutline(),
        ];

    public static Mesh[] StarDrop()
    {
        // Ten corners, 36 degrees apart, alternate between the radii .015 and .0075, which gives
        // five points with the first upwards. That point is .019 below the lobe, so the chain of
        // .022 runs into it.
        var star = new Mesh();
        star.AddPlate(
            [
                .. Enumerable
                    .Range(0, 10)
                    .Select(i => new Vector2(-MathF.Sin(i * MathF.PI / 5), MathF.Cos(i * MathF.PI / 5)) * (i % 2 == 0 ? .015f : .0075f)),
            ],
            Below(.034f),
            .002f
        );
        return [Ball(Lobe, .004f).Color(2).ThinOutline(), Chain(.022f), star.Color(1).ThinOutline()];
    }

    public static Mesh[] Watch()
    {
        // The strap's centre is on the arm's axis, while the discs and hands sit at the top of the
        // wrist.
        var middle = AroundWrist(1, 0) with { Y = BodyShape.ArmHeight };
        var top = AroundWrist(1, 0) + new Vector3(0, .003f, 0);
        return
        [
            Lump(p => Strap(p - middle), middle, .03f, .002f).Color(1).ThinOutline(),
            Disc(.0140f, .0045f).Color(2).ThinOutline(),
            Disc(.0105f, .0056f).Color(3).ThinOutline(),
            Cord(along => top + new Vector3(MathF.Max(0, along - .5f) * .016f, .006f, MathF.Max(0, .5f - along) * .012f), _ => .0009f, 4)
                .Color(1)
                .ThinOutline(),
        ];

        // A flattened ring: the factor 1.12 makes its radius about .0237 in height and .0265 in
        // depth, close to the radii in AroundWrist.
        static float Strap(Vector3 p) =>
            Solids.Plate(MathF.Abs(new Vector2(p.Y * 1.12f, p.Z).Length() - .0265f) - .0028f, MathF.Abs(p.X) - .0065f, .0015f);

        Mesh Disc(float radius, float half) =>
            Lump(
                p => Solids.Plate(new Vector2(p.X - top.X, p.Z - top.Z).Length() - radius, MathF.Abs(p.Y - top.Y) - half, .0015f),
                top,
                radius,
                .002f
            );
    }

    /// <summary>
    /// Dividing by 14 keeps the last bead off the first, and the even count lets the two colours
    /// alternate all the way round.
    /// </summary>
    public static Mesh[] Beads() => [.. Enumerable.Range(0, 14).Select(i => Ball(AroundWrist(-1, i / 14f), .0058f).Color(1 + i % 2).ThinOutline())];

    /// <summary>
    /// Ten whole waves make the folds, with a thickness from .0073 to .0117, so the ends of the
    /// cord match where they meet.
    /// </summary>
    public static Mesh[] Scrunchie() =>
        [
            Cord(along => AroundWrist(-1, along, .004f), along => .0095f + .0022f * MathF.Sin(along * MathF.Tau * 10), 60)
                .SmoothNormals()
                .Color(1)
                .ThinOutline(),
            // On the hand's side, and no further out than the folds: a sleeve covers the rest.
            Ball(AroundWrist(-1, 0, .0088f) - new Vector3(.0082f, 0, 0), .006f).Color(2).ThinOutline(),
        ];

    private static Vector3 Below(float drop) => Lobe + new Vector3(.002f, -drop, 0);

    private static Mesh Chain(float length) => Cord(along => Below(length * along), _ => .0009f, 2).Color(2).ThinOutline();

    /// <summary>
    /// One turn is along from 0 to 1: 0 is the top of the wrist and .25 its +Z side. Room widens
    /// the oval in both directions.
    /// </summary>
    private static Vector3 AroundWrist(int side, float along, float room = 0) =>
        new(
            side * .497f,
            BodyShape.ArmHeight + MathF.Cos(along * MathF.Tau) * (.0235f + room),
            BodyShape.ArmDepth + MathF.Sin(along * MathF.Tau) * (.0265f + room)
        );
}
