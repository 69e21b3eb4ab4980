namespace Tesmira.Content;

/// <summary>Collects the locks of one style and finishes them as a part, with bones for those that swing.</summary>
internal sealed class HairBuilder(BodyPieces body, string item)
{
    private const float Chin = BodyShape.Chin;
    private const int Ring = 6;

    /// <summary>Positions across a lock: four quads above, two below.</summary>
    private static ReadOnlySpan<float> Across => [-1, -.5f, 0, .5f, 1, 0, -1];

    private readonly SeededRandom _random = new(7);
    private readonly Mesh _back = new(Surface.Hair);
    private readonly Mesh _front = new(Surface.Fringe);
    private readonly List<(string Chain, Mesh Mesh, Range Vertices)> _groups = [];
    private readonly Dictionary<string, List<Vector3>> _middles = [];

    /// <summary>Ribbons, clips and the like.</summary>
    public List<Mesh> Ornaments { get; } = [];

    public void Add(Lock hair)
    {
        var drawn = new DrawnLock(hair);
        SweepSection(hair.InFront ? _front : _back, hair.Chain, drawn.Rows, hair.Shade, drawn.At);
    }

    public void Add(params IEnumerable<Lock> locks)
    {
        foreach (var hair in locks)
            Add(hair);
    }

    /// <summary>A close cap below all locks, down to the hairline at each angle in degrees.</summary>
    public void AddCap(Func<float, float> hairline, float thickness = .0035f, float shade = .25f, bool tied = false)
    {
        const int rows = 6;
        var columns = tied ? 60 : 36; // the hairline of tied hair turns sharply around the ears
        var first = _back.Vertices.Count;
        for (var y = 0; y <= rows; y++)
        for (var x = 0; x <= columns; x++)
        {
            var angle = (x / (float)columns * 2 - 1) * MathF.PI;
            var down = (float)y / rows;
            var length = HairShell.LengthTo(angle, hairline(angle * 180 / MathF.PI)) * down;
            var rise = thickness * (1 - down * down * .7f);
            var p = tied ? HairShell.Tied(HairShell.TiedDirection(HairShell.At(angle, length, 0)), rise) : HairShell.At(angle, length, rise, -.35f);
            _back.Vertices.Add(
                new Vertex(p)
                {
                    Uv = new(angle * 5, p.Y - Chin),
                    Outline = .5f,
                    Shadow = shade,
                    Group = .01f,
                }
            );
        }
        _back.AddGrid(first, rows, columns);
        _groups.Add(("", _back, first.._back.Vertices.Count));
    }

    /// <summary>A gathered tail: strands around a path. "Across" is a direction in which the path never runs.</summary>
    public void AddTail(string chain, Vector3[] path, float radius, int strands, Vector3 across, float uneven = .12f)
    {
        for (var strand = 0; strand < strands; strand++)
        {
            var start = strand * MathF.Tau / strands + .3f;
            var end = 1 - uneven * (.5f + .5f * MathF.Sin(strand * 2.4f));
            SweepSection(_back, chain, EvenlySpaced(15), 0, At, flipped: true);

            Vector3 At(float t, float u, float lift)
            {
                var along = t * end;
                var tangent = Vector3.Normalize(SplineAt(path, along + .02f) - SplineAt(path, along - .02f));
                var first = Vector3.Normalize(Vector3.Cross(tangent, across));
                var leaf = 1 - MathF.Pow(Clamp01(1 - (1 - t) / .38f), 1.75f);
                var width = radius * Lerp(.30f, 1, SmoothStep(.06f, .30f, along)) * Lerp(1, .50f, SmoothStep(.35f, 1, along));
                var (sin, cos) = MathF.SinCos(start + u * MathF.Tau / strands * .85f * leaf + .35f * t * t);
                var outward = first * cos + Vector3.Cross(tangent, first) * sin;
                return SplineAt(path, along) + outward * (width * (.62f + .38f * leaf) + lift * .009f * Bulge(u) * MathF.Sqrt(leaf));
            }
        }
    }

    /// <summary>Hair combed to a knot from all sides. Neighbouring strands share their edges, so no corner and no gap can show.</summary>
    public void AddCombed(IReadOnlyList<Vector3> around, Vector3 knot)
    {
        var to = HairShell.TiedDirection(knot);
        var starts = around.Select(HairShell.TiedDirection).ToArray();
        for (var i = 0; i < starts.Length; i++)
        {
            var first = starts[i];
            var second = starts[(i + 1) % starts.Length];
            // Where the hairline turns around the ear, a strand can point back over its neighbour, which already lies there.
            if (Vector3.Dot(Vector3.Cross(first, second), to) < 0)
                continue;
            SweepSection(_back, "", EvenlySpaced(7), 0, At, flipped: true, ring: 4);

            Vector3 At(float t, float u, float lift)
            {
                var direction = Vector3.Normalize(Vector3.Lerp(Vector3.Lerp(first, second, u * .5f + .5f), to, t * .95f));
                var grown = SmoothStep(-.05f, .35f, t);
                var volume = .011f * SmoothStep(-.1f, .3f, direction.Y); // fills the hats, which have room for loose hair
                return HairShell.Tied(direction, .0025f + (.0055f + .0035f * Bulge(u) + volume) * grown);
            }
        }
    }

    /// <summary>A knot of strands that wind around a ball, from its outer end to the head. They too share their edges.</summary>
    public void AddBun(Vector3 root, Vector3 end, float radius)
    {
        const int strands = 5;
        var axis = Vector3.Normalize(end - root);
        var aside = Vector3.Normalize(Vector3.Cross(axis, Vector3.UnitY));
        var up = Vector3.Cross(aside, axis);
        var middle = Vector3.Lerp(root, end, .45f);
        var winding = axis.X < 0 ? -1.7f : 1.7f;
        for (var strand = 0; strand < strands; strand++)
        {
            var start = strand * MathF.Tau / strands;
            SweepSection(_back, "", EvenlySpaced(12), 0, At, flipped: true, ring: 4);

            Vector3 At(float t, float u, float lift)
            {
                var (around, along) = MathF.SinCos(2.8f * t);
                var (sin, cos) = MathF.SinCos(start + u * MathF.PI / strands + winding * t);
                return middle + radius * (axis * along + (aside * cos + up * sin) * around * (.92f + .12f * Bulge(u)));
            }
        }
    }

    /// <summary>A short loose lock below the hairline of tied hair. Angles in degrees, heights above the chin.</summary>
    public void AddWisp(float angle, float top, float tip, float width, float hook)
    {
        SweepSection(_back, "", EvenlySpaced(5), 0, At, ring: 4);

        Vector3 At(float t, float u, float lift)
        {
            var height = Lerp(top, tip, t);
            var leaf = 1 - t * t;
            var onHead = MathF.Max(height, .032f);
            var direction = HairShell.TiedDirection(HairShell.OnHairline(angle + hook * t * t, onHead));
            var grown = SmoothStep(0, .4f, t); // it comes out from below the tied hair
            var p = HairShell.Tied(direction, grown * (.0035f + lift * .0035f * Bulge(u) * leaf));
            var aside = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, direction));
            p += aside * (u * width * .5f * leaf);
            // Below the skull it lies on the neck.
            var fall = onHead - height;
            return new(p.X * (1 - 3 * fall), p.Y - fall, p.Z * (1 - 3 * fall));
        }
    }

    /// <summary>The finished part.</summary>
    public PartDraft Finish()
    {
        var part = new PartDraft(body, item, "Hair");
        var chains = _middles
            .OrderBy(chain => chain.Key, StringComparer.Ordinal)
            .ToDictionary(chain => chain.Key, chain => new HairChain(part, item, chain.Key, chain.Value));
        foreach (var mesh in (Mesh[])[_back, _front])
        {
            mesh.SmoothNormals();
            mesh.Each(SoftenNormal);
            var bones = new BoneMix[mesh.Vertices.Count];
            Array.Fill(bones, new(part.Skeleton["Head"], 0, 0, 0, new(1, 0, 0, 0)));
            foreach (var (chain, _, vertices) in _groups.Where(group => group.Chain != "" && group.Mesh == mesh))
                for (var i = vertices.Start.Value; i < vertices.End.Value; i++)
                    bones[i] = chains[chain].WeightsAt(mesh.Vertices[i].Position.Y);
            mesh.Bones.AddRange(bones);
        }
        HeadLocators.AddTo(part, HeadLocators.OfHair);
        return part.With(_back, _front).With(Ornaments);
    }

    internal static float Bulge(float u) => MathF.Pow(MathF.Max(0, 1 - u * u), .62f);

    private static float[] EvenlySpaced(int rows) => [.. Enumerable.Range(0, rows + 1).Select(row => (float)row / rows)];

    /// <summary>Sweeps a flat section along the lock; "at" returns a point by its position along and across the lock, and its side.</summary>
    private void SweepSection(
        Mesh mesh,
        string chain,
        float[] rows,
        float shade,
        Func<float, float, float, Vector3> at,
        bool flipped = false,
        int ring = Ring
    )
    {
        var first = mesh.Vertices.Count;
        var number = .05f + .95f * _random.Next();
        foreach (var row in rows)
            for (var x = 0; x <= ring; x++)
            {
                var below = x == Ring - 1;
                var p = at(row, Across[x], below ? -.35f : 1);
                mesh.Vertices.Add(
                    new Vertex(p)
                    {
                        Uv = new(below ? 0 : Across[x], p.Y - Chin),
                        Outline = row == 0 ? 0 : Lerp(1, .45f, SmoothStep(.35f, 0, row)) * SmoothStep(1, .93f, row),
                        Shadow = below ? MathF.Max(shade, .45f) : shade,
                        Group = number,
                    }
                );
            }
        mesh.AddGrid(first, rows.Length - 1, ring, flipped);
        _groups.Add((chain, mesh, first..mesh.Vertices.Count));
        if (chain == "")
            return;
        if (!_middles.TryGetValue(chain, out var middle))
        {
            middle = [];
            _middles[chain] = middle;
        }
        for (var step = 0; step <= 20; step++)
            middle.Add(at(step / 20f, 0, 0));
    }

    /// <summary>Bends normals away from the head: all locks are then lit as one surface, instead of each glittering by itself.</summary>
    private static Vertex SoftenNormal(Vertex vertex)
    {
        var away = vertex.Position - HairShell.Center - new Vector3(0, Chin, 0);
        if (away.Y < 0)
            away.Y *= .15f;
        vertex.Normal = Vector3.Normalize(Vector3.Lerp(vertex.Normal, Vector3.Normalize(away), .40f));
        return vertex;
    }
}
