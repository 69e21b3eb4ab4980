/*
 * Builds round glasses as one mesh of tubes: the bridge first, then a rim and an arm for each
 * side. Make hands the curves to AddTube as functions of the position along them. The side, 1 or
 * -1, mirrors rim and arm, and bridge and rims share Depth so that they meet at the nose.
 */
namespace Tesmira.Content;

/// <summary>Round wire glasses. Their arms run outside the ears.</summary>
internal static class RoundGlasses
{
    private const float Chin = BodyShape.Chin;
    private const int Around = 5;

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var frame = new Mesh();
        frame.AddTube(Bridge, _ => .0017f, 6, Around);
        foreach (var side in (int[])[-1, 1])
        {
            frame.AddTube(along => Rim(along, side), _ => .0017f, 36, Around);
            frame.AddTube(along => Arm(along, side), _ => .0014f, 12, Around);
        }
        frame.Color(1).Each(vertex => vertex with { Outline = .3f });
        return [new PartDraft(body, item, "ACC_CenterEye_Glasses").With(frame)];
    }

    /// <summary>The glasses bend around the face.</summary>
    private static float Depth(float x) => .1045f - x * x * 2.5f;

    private static Vector3 Bridge(float along)
    {
        // Reaches just into both rims, whose innermost points lie at .0450 - .0340 = .0110.
        var x = Lerp(-.0118f, .0118f, along);
        return new(x, Chin + .1015f + .003f * MathF.Sin(along * MathF.PI), Depth(x) + .001f);
    }

    private static Vector3 Rim(float along, int side)
    {
        var (sin, cos) = MathF.SinCos(along * MathF.Tau * side);
        var x = side * .0450f + sin * .0340f;
        return new(x, Chin + .0965f + cos * .0295f * (cos > 0 ? .94f : 1), Depth(x));
    }

    private static Vector3 Arm(float along, int side)
    {
        var z = Lerp(Depth(.0785f), -.020f, along);
        var head = .1035f * MathF.Pow(1 - MathF.Pow(Clamp01((z + .002f) / .097f), 2.3f), .435f);
        // The arm starts near the rim's outer edge, as .0785 exceeds the head's width there, and
        // further back keeps at least 5.5 mm off the head. Its height ends .010 below the start:
        // .004 - .014.
        return new(
            side * (MathF.Max(.0785f, head + .0055f) + .004f * Rise(.5f, .9f, along)),
            Chin + .102f + .004f * along - .014f * along * along * along,
            z
        );
    }
}
