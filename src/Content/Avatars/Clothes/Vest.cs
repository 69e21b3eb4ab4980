namespace Tesmira.Content;

/// <summary>What is worn when nothing is chosen: a plain top without sleeves, close to the body.</summary>
internal static class Vest
{
    private const float End = BodyShape.WaistLoop - .012f; // under the waistband of whatever is worn below

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var cloth = Tailor
            .MakeCloth(Cloth, new(-.17f, End - .03f, -.14f), new(.17f, 1.27f, .15f), .0060f, .0006f, .012f, Outline)
            .Keep(p => End - p.Y)
            .Hem(Outline)
            .Color(1);
        var trim = Tailor
            .MakeCloth(p => Cloth(p) - .0012f, new(-.17f, 1.02f, -.14f), new(.17f, 1.27f, .15f), .0060f, .0006f, .012f, Outline)
            .Keep(p => -Outline(p) - Lerp(.0085f, .020f, SmoothStep(1.165f, 1.185f, p.Y))) // the straps are trim all over
            .Hem(p => Outline(p) - .0006f, .002f, .006f)
            .Color(2);
        return
        [
            new PartDraft(body, item, "Trunk").With(cloth, trim, body.Trunk.Keep(p => -Outline(p) - .020f)),
            new PartDraft(body, item, "LeftArm").With(body.LeftArm),
            new PartDraft(body, item, "RightArm").With(body.RightArm),
        ];

        float Cloth(Vector3 p) => body.Shape.Torso(p) - .0042f;
    }

    /// <summary>Below 0 where there is cloth: straps, cut out at the neck and around the arms.</summary>
    private static float Outline(Vector3 p) =>
        SmoothIntersection(
            MathF.Abs(p.X) - .084f - .42f * MathF.Max(0, 1.125f - p.Y),
            -Solids.Ellipsoid(p, new(0, 1.235f, .010f), new(.060f, .074f, .085f)),
            .008f
        );
}
