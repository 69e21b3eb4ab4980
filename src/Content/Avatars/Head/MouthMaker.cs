namespace Tesmira.Content;

/// <summary>
/// Builds the lower face with one mouth for all mouth sets: smile, cat and so on are weights of its "form" shapes, which
/// the set's parameter names.
/// </summary>
internal sealed class MouthMaker(Face face)
{
    private const float Height = .0362f;
    private const float Width = .0118f;

    private static readonly Vector3 LipColor = new(.68f, .32f, .34f);
    private static readonly Vector3 PoutColor = new(.97f, .56f, .60f);
    private static readonly Vector3 PoutShine = new(1, .74f, .76f);

    private static readonly Lips Resting = new(Width, .0024f, -.0003f, .0003f);
    private static readonly Dictionary<string, Lips> Forms = new()
    {
        ["mouthSmile_L"] = new(Width * 1.62f, .0078f, -.0013f, .0013f),
        ["mouthSmile_R"] = new(Width * 1.62f, .0078f, -.0013f, .0013f),
        ["jawOpen"] = new(Width * 1.08f, .0012f, .0022f, .0165f),
        ["mouthFunnel"] = new(Width * .84f, .0006f, .0022f, .0026f, Fullness: .0028f),
        ["mouthClose"] = new(Width * .92f, -.0006f, 0, 0),
        ["form_smile"] = new(Width * 1.22f, .0042f, -.0008f, .0008f),
        ["form_cat"] = new(Width * 1.12f, .0020f, .0006f, -.0004f, 1),
        ["form_flat"] = new(Width * .95f, -.0020f, 0, 0),
        ["form_small"] = new(Width * .62f, .0006f, 0, 0),
    };

    private readonly FaceStrip _strips = new(face);

    public IEnumerable<Mesh> Make() =>
        [Skin(), Opening(), Teeth(), Lip(upper: true), Lip(upper: false), Pout(upper: true), Pout(upper: false), Fang()];

    /// <summary>The skin around the mouth; an opening jaw pulls it down.</summary>
    private Mesh Skin()
    {
        var skin = face.Lower();
        skin.BlendShapes[FaceShapes.JawOpen] = Moves((_, share, _) => new Vector3(0, -FaceShapes.JawDrop, -.0015f) * share);
        skin.BlendShapes["FaceMouth.chinContraction"] = Moves((p, _, chin) => new Vector3(-p.X * .10f, .0045f, 0) * chin);
        skin.BlendShapes["FaceMouth.chinExpansion"] = Moves((p, _, chin) => new Vector3(p.X * .10f, -.0045f, 0) * chin);
        return skin;

        Vector3[] Moves(Func<Vector3, float, float, Vector3> move) =>
            [
                .. skin.Vertices.Select(vertex =>
                {
                    var p = vertex.Position;
                    var y = vertex.Position.Y - BodyShape.Chin;
                    var front = SmoothStep(-.01f, .05f, vertex.Position.Z);
                    return move(p, FaceStrip.JawShare(y) * front, SmoothStep(.036f, .004f, y) * front);
                }),
            ];
    }

    private Mesh Opening() =>
        _strips.Make(
            Surface.Mouth,
            1,
            Edges(null, (at, lips) => lips.Lower(at), (at, lips) => lips.Upper(at)),
            24,
            2,
            .0008f,
            (_, _) => Vector3.One,
            ShapesOf((at, lips) => lips.Lower(at), (at, lips) => lips.Upper(at))
        );

    /// <summary>The upper teeth. A cat's mouth has none, so they go back into the head.</summary>
    private Mesh Teeth()
    {
        var teeth = _strips.Make(Surface.Painted, 1, Edges(null, Low, High), 12, 1, .0010f, (_, _) => Vector3.One, ShapesOf(Low, High));
        var cat = teeth.BlendShapes["FaceMouth.form_cat"];
        for (var i = 0; i < cat.Length; i++)
            cat[i].Z -= .006f;
        return teeth;

        static Vector2 High(float at, Lips lips) => lips.Upper(at * .86f);
        static Vector2 Low(float at, Lips lips) =>
            Vector2.Lerp(High(at, lips), lips.Lower(at * .86f), .25f * MathF.Pow(MathF.Max(0, 1 - MathF.Pow(at, 6)), .5f));
    }

    private Mesh Lip(bool upper)
    {
        var line = Line((at, lips) => upper ? lips.Upper(at) : lips.Lower(at), Thickness, 20, 1, .0012f, (_, _) => LipColor);
        // From afar, the shader moves the edges apart along these normals until the line is as wide as a pixel.
        return upper ? line.Each(vertex => vertex with { Normal = new(0, 1 - 2 * vertex.Uv.Y, 0), Outline = 1 }) : line;

        float Thickness(float at, Lips lips)
        {
            var open = lips.Drop > .002f;
            var middle =
                upper ? .00062f
                : open ? .00042f
                : .0002f;
            var line = middle * MathF.Pow(MathF.Max(0, 1 - MathF.Pow(MathF.Abs(at), 3)), .7f) + (upper ? .00016f : .00005f);
            line += Fullness(at, lips, upper);
            return upper && !open ? line * (.8f + .5f * MathF.Abs(at)) : line;
        }
    }

    /// <summary>The colour of a pursed lip, within its edge. It has no size until the lip is full.</summary>
    private Mesh Pout(bool upper) =>
        Line(
            (at, lips) => upper ? lips.Upper(at * .9f) : lips.Lower(at * .9f),
            (at, lips) => Fullness(at, lips, upper),
            12,
            2,
            .0015f,
            (_, across) => across == 1 ? PoutShine : PoutColor
        );

    /// <summary>The upper one has a dip in its middle.</summary>
    private static float Fullness(float at, Lips lips, bool upper) =>
        lips.Fullness * MathF.Sqrt(MathF.Max(0, 1 - at * at)) * (upper ? 1 - .3f * Gaussian(at, .25f) : 1);

    /// <summary>A painted line along the mouth, half its thickness on each side.</summary>
    private Mesh Line(
        Func<float, Lips, Vector2> middle,
        Func<float, Lips, float> thickness,
        int columns,
        int rows,
        float lift,
        Func<float, float, Vector3> tint
    )
    {
        return _strips.Make(Surface.Painted, 1, Edges(null, Low, High), columns, rows, lift, tint, ShapesOf(Low, High));

        Vector2 Low(float at, Lips lips) => middle(at, lips) - new Vector2(0, thickness(at, lips));
        Vector2 High(float at, Lips lips) => middle(at, lips) + new Vector2(0, thickness(at, lips));
    }

    /// <summary>A small tooth, which has no size until its blend shape unfolds it.</summary>
    private Mesh Fang()
    {
        return _strips.Make(
            Surface.Painted,
            1,
            Tooth(0),
            4,
            1,
            .0013f,
            (_, _) => Vector3.One,
            new() { ["FaceMouth.form_fang"] = Tooth(.0040f), [FaceShapes.JawOpen] = Tooth(0) }
        );

        static StripEdges Tooth(float length) =>
            along =>
            {
                const float low = Height - .0006f;
                var x = .0052f + .0042f * along;
                return (new(x, low - length * (1 - MathF.Abs(along * 2 - 1))), new(x, low + MathF.Min(length, .0002f)));
            };
    }

    private static Dictionary<string, StripEdges> ShapesOf(Func<float, Lips, Vector2> low, Func<float, Lips, Vector2> high) =>
        Forms.Keys.ToDictionary(name => "FaceMouth." + name, name => Edges(name, low, high));

    /// <summary>The edges at rest, or in a form. A form of one side fades out across the middle.</summary>
    private static StripEdges Edges(string? form, Func<float, Lips, Vector2> low, Func<float, Lips, Vector2> high)
    {
        var lips = form == null ? Resting : Forms[form];
        return along =>
        {
            var at = along * 2 - 1;
            var share = form?[^2..] switch
            {
                "_L" => SmoothStep(-.35f, .35f, at),
                "_R" => SmoothStep(.35f, -.35f, at),
                _ => 1,
            };
            return (Vector2.Lerp(low(at, Resting), low(at, lips), share), Vector2.Lerp(high(at, Resting), high(at, lips), share));
        };
    }

    /// <summary>Two lip lines: half width, lifted corners, how far the lips part, the strength of a cat's double arc, and how full pursed lips are.</summary>
    private sealed record Lips(float HalfWidth, float Corners, float Lift, float Drop, float Cat = 0, float Fullness = 0)
    {
        public Vector2 Upper(float at) => new(at * HalfWidth, Bow(at, CatArcs(at)) + Lift * (1 - at * at) - .0007f * Gaussian(at, .22f));

        /// <summary>Below the middle of a cat's double arc, the lips stay a little apart: without that, an open mouth would have two tips.</summary>
        public Vector2 Lower(float at) =>
            new(at * HalfWidth, Bow(at, MathF.Max(CatArcs(at), .85f * (1 - at * at * at * at))) - Drop * MathF.Pow(MathF.Max(0, 1 - at * at), .62f));

        private static float CatArcs(float at) => MathF.Pow(MathF.Abs(MathF.Sin(MathF.PI * at)), .8f);

        private float Bow(float at, float arcs) => Height + Corners * at * at * MathF.Abs(at) - Cat * .0034f * arcs;
    }
}
