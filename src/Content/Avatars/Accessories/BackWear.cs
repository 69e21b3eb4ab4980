using static Tesmira.Content.Trinket;

namespace Tesmira.Content;

/// <summary>What is worn on the back. It begins inside the thickest top, so that it touches the thinnest too.</summary>
internal static class BackWear
{
    /// <summary>The name of the collider of whatever is worn on the back. All hair collides with it, so long hair falls over it.</summary>
    public const string ColliderName = "Back";

    /// <summary>
    /// From below the waist back and out to one side, then up, with a tip that curls outwards: straighter it looks like a cane. Nothing hangs below its
    /// root, or it would go through the seat of who sits.
    /// </summary>
    private static readonly Vector3[] Tail =
    [
        new(0, .800f, -.080f),
        new(.020f, .825f, -.165f),
        new(.085f, .838f, -.235f),
        new(.175f, .855f, -.270f),
        new(.235f, .905f, -.275f),
        new(.230f, .975f, -.262f),
        new(.215f, 1.040f, -.250f),
        new(.260f, 1.100f, -.250f),
        new(.325f, 1.105f, -.250f),
    ];

    /// <summary>Of the left strap, near the cloth on which it lies.</summary>
    private static readonly Vector3[] StrapPath =
    [
        new(.060f, 1.090f, -.110f),
        new(.076f, 1.165f, -.075f),
        new(.088f, 1.200f, -.005f),
        new(.092f, 1.150f, .070f),
        new(.098f, 1.080f, .100f),
        new(.112f, 1.010f, .080f),
        new(.132f, .965f, .020f),
        new(.125f, .940f, -.050f),
        new(.070f, .935f, -.110f),
    ];

    public static readonly SpringBoneCollider BackpackCollider = new(ColliderName, "Spine1", new(.09f, -.08f, 0), .117f, .19f);
    public static readonly SpringBoneCollider WingsCollider = new(ColliderName, "Spine1", new(.07f, -.05f, 0), .110f, .15f);

    public static Mesh[] Backpack()
    {
        var middle = new Vector3(0, 1.01f, -.135f);
        var strap = Strap();
        return
        [
            Lump(Bag, middle, .11f, .007f).Color(1),
            Lump(p => SmoothIntersection(Bag(p) - .005f, 1.045f + p.X * p.X * 3 - p.Y, .004f), middle, .12f, .006f).Color(2),
            Lump(p => Solids.Box(p, new(0, .965f, -.196f), new(.054f, .032f, .016f), .014f), new(0, .965f, -.196f), .06f, .005f).Color(2),
            Ball(new(0, 1.052f, -.203f), .010f).Color(3),
            strap,
            strap.Mirror(),
        ];

        float Bag(Vector3 p) => Solids.Box(p, middle, new(.086f, .100f, .062f), .042f);
    }

    /// <summary>
    /// A padded band on the thickest top: from the bag over the shoulder, down in front of the arm and below it back to the bag's
    /// lower edge. Its padding reaches down to thinner tops.
    /// </summary>
    private static Mesh Strap()
    {
        (float Across, float Out)[] section =
        [
            (.011f, -.014f),
            (.013f, .002f),
            (.010f, .006f),
            (-.010f, .006f),
            (-.013f, .002f),
            (-.011f, -.014f),
            (.011f, -.014f),
        ];
        const int steps = 56;
        var strap = new Mesh();
        for (var step = 0; step <= steps; step++)
        {
            var along = (float)step / steps;
            var middle = OnTop(along);
            var outward = Solids.Normal(Hoodie.Shape, middle, .012f);
            var across = Vector3.Normalize(Vector3.Cross(OnTop(along + .01f) - OnTop(along - .01f), outward));
            foreach (var corner in section)
                strap.Vertices.Add(new Vertex(middle + across * corner.Across + outward * corner.Out));
        }
        strap.AddGrid(0, steps, section.Length - 1);
        return strap.SmoothNormals().Color(1).ThinOutline();

        static Vector3 OnTop(float along)
        {
            var p = SplineAt(StrapPath, along);
            for (var step = 0; step < 12; step++)
                p -= Solids.Normal(Hoodie.Shape, p) * Hoodie.Shape(p) * .8f;
            return p;
        }
    }

    public static Mesh[] Wings()
    {
        Mesh[] left =
        [
            .. Enumerable.Range(0, 6).Select(i => Feather(i, .27f - .026f * i, 0).Color(1 + i / 4)),
            .. Enumerable.Range(0, 4).Select(i => Feather(i * 1.4f, .13f - .01f * i, -.008f).Color(2)),
        ];
        return [.. left, .. left.Select(feather => feather.Mirror())];
    }

    public static Mesh[] CatTail() =>
        [
            Cord(along => SplineAt(Tail, along * .78f), along => Lerp(.015f, .022f, MathF.Sqrt(along)), 32).Color(1),
            Cord(along => SplineAt(Tail, .78f + along * .22f), along => .022f * MathF.Sqrt(1 - MathF.Pow(along, 4)), 16).Color(2),
        ];

    /// <summary>A rounded leaf in a fan that opens downwards and sweeps back.</summary>
    private static Mesh Feather(float fanIndex, float length, float depth)
    {
        var turn = Matrix3x2.CreateRotation(.62f - fanIndex * .27f);
        var feather = new Mesh();
        feather.AddPlate(
            [
                .. Enumerable
                    .Range(0, 20)
                    .Select(i => MathF.SinCos(i * MathF.Tau / 20))
                    .Select(at => Vector2.Transform(new((1 + at.Cos) * length / 2, at.Sin * (.024f + .008f * at.Cos)), turn)),
            ],
            new(.025f, 1.07f, -.085f + depth - fanIndex * .002f),
            .004f
        );
        return feather.Each(vertex => vertex with { Position = vertex.Position - Vector3.UnitZ * vertex.Position.X * .45f, Outline = .6f });
    }
}
