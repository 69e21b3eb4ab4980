/*
 * Builds a pair of glasses as one mesh of tubes: a bridge, then a rim and an arm for each side.
 * Make passes each curve to AddTube as a function of the position along it, and Depth bends bridge
 * and rims alike, so that they meet.
 */
namespace Tesmira.Content;

/// <summary>Glasses whose arms rest on top of the ears. A higher power makes the rims squarer; the lift raises their outer corners.</summary>
internal sealed record Glasses(float Wire = .0017f, float Power = 2, float Height = .0295f, float Lift = 0)
{
    private const float Chin = BodyShape.Chin;
    private const int Around = 5;

    public IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var frame = new Mesh();
        frame.AddTube(Bridge, _ => Wire, 6, Around);
        foreach (var side in (int[])[-1, 1])
        {
            frame.AddTube(along => Rim(along, side), _ => Wire, 48, Around);
            frame.AddTube(along => Arm(along, side), _ => .0014f, 12, Around);
        }
        frame.Color(1).Each(vertex => vertex with { Outline = .3f });
        return [new PartDraft(body, item, "ACC_CenterEye_Glasses").With(frame)];
    }

    /// <summary>The glasses bend around the face.</summary>
    private static float Depth(float x) => .1045f - x * x * 2.5f;

    private static Vector3 Bridge(float along)
    {
        var x = Lerp(-.0118f, .0118f, along);
        return new(x, Chin + .1015f + .003f * MathF.Sin(along * MathF.PI), Depth(x) + .001f);
    }

    private Vector3 Rim(float along, int side)
    {
        var (sin, cos) = MathF.SinCos(along * MathF.Tau * side);
        // Stretches the circle into a superellipse: the factor is 1 on the axes for any power, but
        // at 45 degrees it is 1 for power 2 and about 1.21 for 4.5, which pushes the corners out.
        var reach = MathF.Pow(MathF.Pow(MathF.Abs(sin), Power) + MathF.Pow(MathF.Abs(cos), Power), -1 / Power);
        sin *= reach;
        cos *= reach;
        var x = side * .0450f + sin * .0340f;
        // The product of sin and side is positive towards the temple on both sides, so only the
        // outer part rises.
        return new(x, Chin + .0965f + cos * Height * (cos > 0 ? .94f : 1) + Lift * SmoothStep(-.6f, 1.2f, sin * side), Depth(x));
    }

    private static Vector3 Arm(float along, int side)
    {
        var z = Lerp(Depth(.0785f), -.020f, along);
        // Half the head's width at this depth. Behind z = -.002 the clamp holds it at .1035; a
        // negative base would give NaN.
        var head = .1035f * MathF.Pow(1 - MathF.Pow(Clamp01((z + .002f) / .097f), 2.3f), .435f);
        return new(side * MathF.Max(.0785f, head + .0045f), Chin + .102f + .024f * SmoothStep(0, .9f, along), z);
    }
}
