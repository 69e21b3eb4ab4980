/*
 * Makes plain underwear by cutting the body's own meshes into cloth and skin. Top, Bottom and
 * Hands each return the drafts for their slots, and both pieces of a cut go into the same part, so
 * that the body's surface stays complete.
 */
namespace Tesmira.Content;

/// <summary>What is worn when nothing is chosen: the body itself with a plain vest, shorts and socks.</summary>
internal static class BasicWear
{
    public static IEnumerable<PartDraft> Top(BodyPieces body, string item)
    {
        var (vest, skin) = body.Trunk.Cut(Vest);
        Legwear.Loosen(vest, p => .0016f * Rise(BodyShape.WaistLoop, BodyShape.WaistLoop + .01f, p.Y)).Color(1);
        return
        [
            new PartDraft(body, item, "Trunk").With(vest, skin),
            new PartDraft(body, item, "LeftArm").With(body.LeftArm),
            new PartDraft(body, item, "RightArm").With(body.RightArm),
        ];
    }

    public static IEnumerable<PartDraft> Bottom(BodyPieces body, string item)
    {
        var legs = Legwear.Make(body, 1, .12f, 1);
        // The first piece is the side where the value is negative, here above a height of .575.
        var (shorts, skin) = legs[1].Cut(p => .575f - p.Y);
        return
        [
            new PartDraft(body, item, "Waist").With(body.Waist.Copy().Color(2)),
            new PartDraft(body, item, "Legs").With(legs[0], skin, shorts.Color(2)),
        ];
    }

    public static IEnumerable<PartDraft> Hands(BodyPieces body, string item) =>
        [new PartDraft(body, item, "LeftHand").With(body.LeftHand), new PartDraft(body, item, "RightHand").With(body.RightHand)];

    /// <summary>
    /// Negative inside the vest: its half width is .078 above y = 1.12 and grows to .108 at 1.02,
    /// less an ellipsoid cut out for the neck.
    /// </summary>
    private static float Vest(Vector3 p) =>
        MathF.Max(MathF.Abs(p.X) - .078f - .3f * MathF.Max(0, 1.12f - p.Y), -Solids.Ellipsoid(p, new(0, 1.235f, .010f), new(.062f, .080f, .085f)));
}
