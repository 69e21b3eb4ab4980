namespace Tesmira.Content;

/// <summary>
/// A skirt hangs from the waist and flares below the tops that cover it. Eight chains of bones around the hips let it
/// swing. Four hang on each thigh, but know the other: the skirt stays one tube around both, and lies on a seat.
/// </summary>
internal sealed class Skirt
{
    private const float ChainTop = .80f;
    private const float Middle = -.008f;

    /// <summary>From the middle of the front to the left.</summary>
    private static readonly string[] Sides = ["FrontLeft", "LeftFront", "LeftBack", "BackLeft", "BackRight", "RightBack", "RightFront", "FrontRight"];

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
        var lap = mesh.Copy().Each(vertex => vertex with { Position = Lap.Around(vertex.Position, Top, Hem, Clearance) }).SmoothNormals().Vertices;
        var chains = AddChains(tailor, skeleton, mesh);
        var seated = mesh.Vertices.Select((vertex, i) => Lap.Unbend(lap[i], HangingAt(vertex.Position.Y))).ToList();
        mesh.BlendShapes[Lap.Shape] = [.. mesh.Vertices.Select((vertex, i) => seated[i].Position - vertex.Position)];
        mesh.BlendNormals[Lap.Shape] = [.. mesh.Vertices.Select((vertex, i) => seated[i].Normal - vertex.Normal)];
        // A dress has a belt of its own; this one holds a top that is tucked in.
        Mesh[] waistband = Top < .92f ? [Tailor.Waistband(p => MathF.Min(tailor.Shape.Trunk(p) - .008f, AboveFlare(p)), .912f, .042f, .0022f)] : [];
        return tailor.FinishBottom([mesh, .. waistband], legs, null, chains, skeleton);
    }

    /// <summary>The cloth between the waist and the flare, as a solid.</summary>
    private float AboveFlare(Vector3 p)
    {
        var width = BodyShape.TrunkWidth[p.Y] + Clearance;
        var depth = BodyShape.TrunkDepth[p.Y] + Clearance + .004f;
        return (new Vector2(p.X / width, (p.Z - Middle) / depth).Length() - 1) * depth - .0012f; // pleats stand out as much
    }

    /// <summary>How much of the flare the skirt has at a height.</summary>
    private float OpenAt(float y) => MathF.Pow(Clamp01((FlareTop - y) / (FlareTop - Hem)), 1.05f);

    /// <summary>In a pleat the radius rises slowly and drops abruptly; the groove is dark.</summary>
    private Mesh Shape()
    {
        var mesh = new Mesh();
        float[] steps = Pleats > 0 ? [0, .40f, .80f, .97f] : [0];
        float[] rows = [0, .09f, .18f, .27f, .37f, .47f, .58f, .70f, .85f, 1];
        var segments = Pleats > 0 ? Pleats : 54;
        var columns = segments * steps.Length;
        foreach (var row in rows)
            for (var column = 0; column <= columns; column++)
            {
                var step = steps[column % steps.Length];
                var turn = (column / steps.Length + step) / segments * MathF.Tau;
                var y = Lerp(Top, Hem, row);
                var open = OpenAt(y);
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

    /// <summary>A vertex follows the two nearest chains.</summary>
    private List<SpringBoneChain> AddChains(Tailor tailor, Skeleton skeleton, Mesh mesh)
    {
        var middle = Lerp(ChainTop, Hem, .45f);
        // On a raised leg the upper bones turn back by the flare, and the lower ones stay in line with them.
        var slope = float.RadiansToDegrees(MathF.Atan(Flare / (ChainTop - Hem)));
        var widening = Flare * (1 - OpenAt(ChainTop));
        var bones = new (int Upper, int Lower)[Sides.Length];
        var chains = new List<SpringBoneChain>();
        for (var i = 0; i < Sides.Length; i++)
        {
            var (sin, cos) = MathF.SinCos((i + .5f) * MathF.PI / 4);
            var name = $"{tailor.Item}_Skirt{Sides[i]}";
            var thigh = sin > 0 ? "LeftUpLeg" : "RightUpLeg";
            var down = Vector3.Normalize(new(sin * widening, Hem - ChainTop, cos * widening));
            var outward = Vector3.Normalize(new Vector3(sin, 0, cos) - Vector3.Dot(new(sin, 0, cos), down) * down);
            bones[i] = (AddBone(1, thigh, ChainTop), AddBone(2, name + "1", middle));
            AddBone(3, name + "2", Hem);
            // The front lies on raised legs, and the back flat on a seat.
            chains.Add(Chain(1, 4, slope - 1, 25) with { OtherLeg = sin > 0 ? "RightUpLeg" : "LeftUpLeg" });
            chains.Add(Chain(2, 6, 0, 6));

            // They lie on the cloth, which may flare from above them.
            int AddBone(int number, string parent, float y)
            {
                var flare = Lerp(Flare - widening, Flare, (ChainTop - y) / (ChainTop - Hem));
                return skeleton.Add(
                    name + number,
                    parent,
                    down,
                    outward,
                    tailor.Shape.Fit(new(sin * (.135f + flare), y, Middle + cos * (.105f + flare)))
                );
            }

            // Both end at the hem: that is what a seat stops.
            SpringBoneChain Chain(int number, float outwards, float inwards, float aside) =>
                new([name + number], name + 3, number == 1 ? 160 : 240, .25f, .022f, outwards, []) { Inwards = inwards, Aside = aside };
        }
        foreach (var vertex in mesh.Vertices)
            mesh.Bones.Add(WeightsAt(vertex.Position, middle, bones, skeleton));
        return chains;
    }

    /// <summary>How much the cloth at a height follows the legs; the rest follows the hips.</summary>
    private static float HangingAt(float y) => SmoothStep(ChainTop + .08f, ChainTop - .05f, y);

    private static BoneMix WeightsAt(Vector3 p, float middle, (int Upper, int Lower)[] bones, Skeleton skeleton)
    {
        var turn = (MathF.Atan2(p.X, p.Z - Middle) / (MathF.PI / 4) + 7.5f) % 8;
        var one = bones[(int)turn % 8];
        var other = bones[((int)turn + 1) % 8];
        var share = SmoothStep(0, 1, turn - MathF.Floor(turn));
        var hanging = HangingAt(p.Y);
        var lower = SmoothStep(middle + .035f, middle - .035f, p.Y);
        (int Bone, float Weight)[] all =
        [
            (skeleton["Hips"], 1 - hanging),
            (one.Upper, hanging * (1 - share) * (1 - lower)),
            (other.Upper, hanging * share * (1 - lower)),
            (one.Lower, hanging * (1 - share) * lower),
            (other.Lower, hanging * share * lower),
        ];
        var strongest = all.OrderByDescending(bone => bone.Weight).Take(4).ToArray();
        var weights = new Vector4(strongest[0].Weight, strongest[1].Weight, strongest[2].Weight, strongest[3].Weight);
        return new(strongest[0].Bone, strongest[1].Bone, strongest[2].Bone, strongest[3].Bone, weights / strongest.Sum(bone => bone.Weight));
    }
}
