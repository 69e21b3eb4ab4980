namespace Tesmira.Content;

/// <summary>
/// A skirt hangs from the waist and flares below the tops that cover it. Eight chains of bones around the hips let it
/// swing. Its front follows the thighs, each side its own, so that it lies on a raised leg and stays down beside it.
/// </summary>
internal sealed class Skirt
{
    private const float ChainTop = .80f;
    private const float Middle = -.008f;

    /// <summary>How much of a thigh's rotation the cloth in front of it follows. Less than 1 lets the flare sink onto the leg.</summary>
    private const float ThighInfluence = .72f;

    private static readonly string[] Sides = ["Front", "FrontLeft", "Left", "BackLeft", "Back", "BackRight", "Right", "FrontRight"];

    public required float Top { get; init; }
    public required float Hem { get; init; }
    public required float Flare { get; init; }

    /// <summary>Where the flare begins.</summary>
    public required float FlareTop { get; init; }

    /// <summary>0 for soft waves.</summary>
    public int Pleats { get; init; }

    public float Clearance { get; init; } = .008f;

    /// <summary>A short pleated skirt over long socks.</summary>
    public static IEnumerable<PartDraft> Pleated(BodyPieces body, string item)
    {
        var skirt = new Skirt
        {
            Top = .908f,
            Hem = .600f,
            Flare = .070f,
            FlareTop = .815f,
            Pleats = 20,
        };
        return skirt.Finish(new Tailor(body, item), Legwear.BelowSkirt(body, 5, .48f, 1));
    }

    /// <summary>A soft skirt to the knee, over ankle socks.</summary>
    public static IEnumerable<PartDraft> Flared(BodyPieces body, string item) =>
        new Skirt
        {
            Top = .908f,
            Hem = .470f,
            Flare = .105f,
            FlareTop = .815f,
        }.Finish(new Tailor(body, item), Legwear.BelowSkirt(body, 5, .17f, 1));

    public IEnumerable<PartDraft> Finish(Tailor tailor, IEnumerable<Mesh> legs)
    {
        var skeleton = new Skeleton(tailor.Body.Skeleton);
        var mesh = Shape();
        var chains = AddChains(tailor, skeleton, mesh);
        // A dress has a belt of its own; this one holds a top that is tucked in.
        Mesh[] waistband = Top < .92f ? [Tailor.Belt(p => tailor.Shape.Trunk(p) - .008f, .912f, .042f, .0022f, 36).Color(4)] : [];
        return tailor.FinishBottom([mesh, .. waistband], legs, null, chains, skeleton);
    }

    /// <summary>In a pleat the radius rises slowly and drops abruptly; the groove is dark.</summary>
    private Mesh Shape()
    {
        var mesh = new Mesh();
        float[] steps = Pleats > 0 ? [0, .40f, .80f, .97f] : [0];
        float[] rows = Pleats > 0 ? [0, .10f, .26f, .44f, .63f, .82f, 1] : [0, .08f, .18f, .3f, .44f, .58f, .72f, .86f, 1];
        var segments = Pleats > 0 ? Pleats : 40;
        var columns = segments * steps.Length;
        foreach (var row in rows)
            for (var column = 0; column <= columns; column++)
            {
                var step = steps[column % steps.Length];
                var turn = (column / steps.Length + step) / segments * MathF.Tau;
                var y = Lerp(Top, Hem, row);
                var open = MathF.Pow(Clamp01((FlareTop - y) / (FlareTop - Hem)), 1.05f);
                var wave = .5f + .5f * MathF.Sin(turn * 9);
                var outward = Pleats > 0 ? (.001f + .0160f * open) * ((step < .8f ? step / .8f : 1 - (step - .8f) / .2f) - .5f) : .021f * open * wave;
                var bodyHeight = MathF.Max(y, .765f);
                var width = BodyShape.TrunkWidth[bodyHeight] + Clearance + Flare * open + outward;
                var depth = BodyShape.TrunkDepth[bodyHeight] + Clearance + .004f + Flare * 1.05f * open + outward;
                var groove = Pleats > 0 && step is > .78f or 0 ? .62f * Clamp01(open * 2.5f) : 0;
                mesh.Vertices.Add(
                    new Vertex(new(MathF.Sin(turn) * width, y + .004f * MathF.Sin(turn * 3 + 1) * row, Middle + MathF.Cos(turn) * depth))
                    {
                        Uv = new(0, row),
                        Outline = .8f,
                        Shadow = Pleats > 0 ? groove : .42f * open * SmoothStep(.5f, .1f, wave),
                    }
                );
            }
        mesh.AddGrid(0, rows.Length - 1, columns);
        // The stripes are the same across the whole texture, so a VRM export can bake each depth of a fold into a column of its own.
        mesh.Each(vertex => vertex with { Uv = vertex.Uv with { X = Lerp(.1f, .9f, Clamp01(vertex.Shadow)) } });
        return mesh.SmoothNormals().Printed(new Print.Swatch(16, 256, DrawStripes));
    }

    private static void DrawStripes(SkiaSharp.SKCanvas canvas)
    {
        canvas.DrawRect(-4, 214, 24, 11, Ink.Fill(2));
        canvas.DrawRect(-4, 231, 24, 5, Ink.Fill(3));
    }

    /// <summary>A vertex follows the two nearest chains, and the thighs behind it.</summary>
    private List<SpringBoneChain> AddChains(Tailor tailor, Skeleton skeleton, Mesh mesh)
    {
        var middle = Lerp(ChainTop, Hem, .45f);
        var bones = new (int Upper, int Lower)[Sides.Length];
        var chains = new List<SpringBoneChain>();
        for (var i = 0; i < Sides.Length; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.PI / 4);
            var name = $"{tailor.Item}_Skirt{Sides[i]}";
            bones[i] = (AddBone(1, "Hips", ChainTop - .01f, 0), AddBone(2, name + "1", middle, Flare * .5f));
            AddBone(3, name + "2", Hem, Flare);
            chains.Add(new([name + "1", name + "2"], name + "3", 700, .22f, .012f, 60, cos > .5f ? [] : ["LeftThigh", "RightThigh"]));

            int AddBone(int number, string parent, float y, float outward) =>
                skeleton.Add(
                    name + number,
                    parent,
                    -Vector3.UnitY,
                    Vector3.UnitZ,
                    tailor.Shape.Fit(new(sin * (.135f + outward), y, Middle + cos * (.105f + outward)))
                );
        }
        foreach (var vertex in mesh.Vertices)
            mesh.Bones.Add(WeightsAt(vertex.Position, middle, bones, skeleton));
        return chains;
    }

    private static BoneMix WeightsAt(Vector3 p, float middle, (int Upper, int Lower)[] bones, Skeleton skeleton)
    {
        var turn = (MathF.Atan2(p.X, p.Z - Middle) / (MathF.PI / 4) + 8) % 8;
        var one = bones[(int)turn % 8];
        var other = bones[((int)turn + 1) % 8];
        var share = SmoothStep(0, 1, turn - MathF.Floor(turn));
        var hanging = SmoothStep(ChainTop + .012f, ChainTop - .05f, p.Y);
        var lower = SmoothStep(middle + .035f, middle - .035f, p.Y);
        var thighWeight =
            ThighInfluence * SmoothStep(ChainTop + .05f, ChainTop - .04f, p.Y) * SmoothStep(-.45f, .45f, MathF.Cos(turn * MathF.PI / 4));
        var left = SmoothStep(-.07f, .07f, p.X);
        var swinging = hanging * (1 - thighWeight);
        (int Bone, float Weight)[] all =
        [
            (skeleton["Hips"], (1 - hanging) * (1 - thighWeight)),
            (skeleton["LeftUpLeg"], thighWeight * left),
            (skeleton["RightUpLeg"], thighWeight * (1 - left)),
            (one.Upper, swinging * (1 - share) * (1 - lower)),
            (other.Upper, swinging * share * (1 - lower)),
            (one.Lower, swinging * (1 - share) * lower),
            (other.Lower, swinging * share * lower),
        ];
        var strongest = all.OrderByDescending(bone => bone.Weight).Take(4).ToArray();
        var weights = new Vector4(strongest[0].Weight, strongest[1].Weight, strongest[2].Weight, strongest[3].Weight);
        return new(strongest[0].Bone, strongest[1].Bone, strongest[2].Bone, strongest[3].Bone, weights / strongest.Sum(bone => bone.Weight));
    }
}
