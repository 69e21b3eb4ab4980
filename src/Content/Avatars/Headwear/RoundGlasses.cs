namespace Tesmira.Content;

/// <summary>Round wire glasses. Their arms run outside the ears.</summary>
internal static class RoundGlasses
{
    private const float Chin = BodyShape.Chin;
    private const int Around = 5;

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var frame = new Mesh();
        AddWire(frame, Bridge, 6, .0017f);
        foreach (var side in (int[])[-1, 1])
        {
            AddWire(frame, along => Rim(along, side), 36, .0017f);
            AddWire(frame, along => Arm(along, side), 12, .0014f);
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
        return new(
            side * (MathF.Max(.0785f, head + .0055f) + .004f * Rise(.5f, .9f, along)),
            Chin + .102f + .004f * along - .014f * along * along * along,
            z
        );
    }

    private static void AddWire(Mesh mesh, Func<float, Vector3> path, int steps, float radius)
    {
        var first = mesh.Vertices.Count;
        for (var step = 0; step <= steps; step++)
        {
            var along = (float)step / steps;
            var direction = Vector3.Normalize(path(along + .004f) - path(along - .004f));
            var up = Vector3.Normalize(Vector3.Cross(direction, MathF.Abs(direction.Y) > .9f ? Vector3.UnitZ : Vector3.UnitY));
            var aside = Vector3.Cross(direction, up);
            for (var corner = 0; corner <= Around; corner++)
            {
                var (sin, cos) = MathF.SinCos(corner * MathF.Tau / Around);
                var outward = up * cos + aside * sin;
                mesh.Vertices.Add(new Vertex(path(along) + outward * radius) { Normal = outward });
            }
        }
        mesh.AddGrid(first, steps, Around);
    }
}
