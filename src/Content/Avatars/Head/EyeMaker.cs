/*
 * Builds the meshes of both eyes and the skin around them, drawn flat for the left eye, laid on
 * the face and mirrored for the right. The constructor first measures how far the opening reaches
 * in each direction; the hole in the skin, the white and the iris depend on that table, which in
 * turn needs the style. Make then yields the pieces one by one, with their shut, wide or gaze
 * shapes as offsets per vertex. AddSmileToBlink comes last for each piece, because it needs both
 * finished shapes.
 */
namespace Tesmira.Content;

/// <summary>
/// Builds the upper face. Eyes are made like eyes: a white behind a hole in the skin, an iris that slides on it, and lids
/// that cover both. So gaze and blink are plain moves of vertices, and nothing is ever squashed.
/// </summary>
internal sealed class EyeMaker
{
    private const float LidReach = .0170f;
    private const float LidReachBelow = .0105f;
    private const float StillSkin = .2f; // the share of the lids beyond which their skin never moves, nor a mole on it
    private const float LashEnd = .86f; // there the lash leaves the lid and becomes a wing

    // One eye, inner corner first, around its center.
    private static readonly Vector2 Center = new(.0450f, .1005f);
    /// <summary>
    /// This lid, LowerLid and Wide begin and end at the same corner points. Keep that when changing
    /// one, or the ring of skin would tear at the corners.
    /// </summary>
    private static readonly Vector2[] UpperLid = Points.Of("-23.5,-7 -21,4.5 -13,14 -2,18.5 10,17.5 20,10.5 25.5,-1");
    private static readonly Vector2[] LowerLid = Points.Of("-23.5,-7 -19.5,-13 -11,-17.5 -1,-19 9,-18 18,-12.5 25.5,-1");
    private static readonly Shut Blink = new(Points.Of("-23.5,-8 -18.5,-11.2 -10.5,-14.2 -1,-15.4 9,-14.3 18,-10.5 26,-5"), .62f, -3.2f, -.7f);
    private static readonly Shut Smile = new(Points.Of("-23.5,-9 -19,-3.5 -11.5,1 -1,3.4 9,1.8 18,-3 25.5,-9"), .70f, -5, -.2f);
    private static readonly Vector2[] Wide = Points.Of("-23.5,-7 -21,5.6 -13,15.9 -2,20.7 10,19.4 20,11.6 25.5,-1");

    private static readonly Vector3 LashColor = new(.23f, .14f, .19f);
    private static readonly Vector3 LowLashColor = new(.46f, .26f, .28f);
    private static readonly Vector3 CreaseColor = new(.76f, .49f, .46f);
    private static readonly Vector3 White = new(.985f, .975f, .99f);
    private static readonly Vector3 ShadedWhite = new(.73f, .68f, .83f);

    private readonly Face _face;
    private readonly FaceStrip _strips;
    private readonly EyeStyle _style;

    /// <summary>The names of the shapes that shut an eye, and how it looks then.</summary>
    private readonly (string Move, Shut Shut)[] _shuts;
    private readonly float[] _reach = new float[129];

    public EyeMaker(Face face, EyeStyle style)
    {
        _face = face;
        _strips = new FaceStrip(face);
        _style = style;
        // A smiling style shuts with the same lid in both shapes, so their stored difference is
        // zero and the blink alone brings the smiling eye.
        _shuts = [("eyeBlink", style.Smiling ? Smile : Blink), ("eyeSmile", Smile)];
        MeasureOpening();
    }

    /// <summary>All pieces of the part, the skin around the eyes first.</summary>
    public IEnumerable<Mesh> Make() => Pieces().Select(AddSmileToBlink);

    private IEnumerable<Mesh> Pieces()
    {
        // The hole is .0005 wider than the opening; the ring from Lids begins at the opening
        // itself and covers the cut edge.
        yield return _face.Upper(p => (p - Center).Length() < OpeningAt(p - Center) + .0005f);
        foreach (var side in (int[])[-1, 1])
        {
            yield return Lids(side);
            yield return EyeWhite(side);
            yield return Iris(side);
            yield return LowerLash(side);
            yield return Crease(side);
            yield return UpperLash(side);
            yield return OuterRim(side);
            yield return Spike(side, .66f, .0062f, .0030f, 1.05f);
            yield return Spike(side, .77f, .0072f, .0034f, .62f);
        }
    }

    /// <summary>Stores a smile as its difference from a blink: a blink stays a blink, and both together are closed smiling eyes.</summary>
    private static Mesh AddSmileToBlink(Mesh mesh)
    {
        foreach (var side in (int[])[-1, 1])
            if (mesh.BlendShapes.TryGetValue(Name("eyeSmile", side), out var smile))
            {
                // With a blink of .003 and a smile of .004 the entry becomes .001, and both at
                // full weight add up to .004 again. The smile's array is changed in place.
                var blink = mesh.BlendShapes[Name("eyeBlink", side)];
                for (var i = 0; i < smile.Length; i++)
                    smile[i] -= blink[i];
            }
        return mesh;
    }

    private static string Name(string move, int side) => $"FaceEyes.{move}{(side > 0 ? "_L" : "_R")}";

    /// <summary>Moves a point of the plain eye to its position on the face.</summary>
    private Vector2 Placed(Vector2 p)
    {
        // Scales first, then turns around the eye's center. X points outwards, so a tilt above 0
        // raises the outer corner: 9 degrees lift a point .030 out by about .0047.
        const float size = 1.16f;
        p *= new Vector2(_style.Width, _style.Height) * size;
        var (sin, cos) = MathF.SinCos(_style.Tilt * MathF.PI / 180);
        return Center + new Vector2(p.X * cos - p.Y * sin, p.X * sin + p.Y * cos);
    }

    /// <summary>How far the opening reaches from its center, by angle.</summary>
    private void MeasureOpening()
    {
        // Samples are sorted into directions, and a slot keeps the furthest one. Some slots can
        // stay empty; the last loop gives them the reach of the slot before, and runs after the
        // ends are joined because slot 1 may copy from slot 0.
        for (var i = 0; i <= 400; i++)
            foreach (var lid in (Vector2[][])[UpperLid, LowerLid])
            {
                var offset = Placed(SplineAt(lid, i / 400f)) - Center;
                var index = (int)MathF.Round(Turn(offset));
                _reach[index] = MathF.Max(_reach[index], offset.Length());
            }
        // Both ends of the table are the same direction.
        _reach[0] = MathF.Max(_reach[0], _reach[128]);
        _reach[128] = _reach[0];
        for (var i = 1; i < 128; i++)
            if (_reach[i] == 0)
                _reach[i] = _reach[i - 1];
    }

    private float OpeningAt(Vector2 direction)
    {
        // The length of the direction does not matter. A turn of 128 would read past the end, so
        // the index stops at 127 and the last entry gets full weight.
        var turn = Turn(direction);
        var index = Math.Min((int)turn, 127);
        return Lerp(_reach[index], _reach[index + 1], turn - index);
    }

    /// <summary>
    /// Maps the angle to 0 to 128: (1, 0) gives 64, (0, 1) gives 96 and (-1, 0) gives 128. Hence
    /// the table has 129 entries, of which the first and last mean the same.
    /// </summary>
    private static float Turn(Vector2 direction) => (MathF.Atan2(direction.Y, direction.X) / MathF.Tau + .5f) * 128;

    /// <summary>A ring of skin from the opening to a fixed line outside; it slides over the eye.</summary>
    private Mesh Lids(int side)
    {
        const int half = 26;
        // Shares of the ring's width, from the lid's edge outwards. Rows .2 and 1 stay still in
        // each shape, so the join with the rest of the face does not move.
        ReadOnlySpan<float> rows = [0, .07f, .14f, StillSkin, 1];
        var mesh = new Mesh(Surface.Face);
        foreach (var row in rows)
            for (var i = 0; i <= 2 * half; i++)
            {
                var drawn = At(UpperLid, LowerLid, i, row);
                var p = _strips.OnFace(drawn, side, Lift(row));
                var normal = HeadShape.SoftNormal(p - new Vector3(0, BodyShape.Chin, 0), Vector3.UnitZ);
                mesh.Vertices.Add(
                    new Vertex(p)
                    {
                        Normal = normal,
                        Uv = Face.UvAt(drawn.X * side, drawn.Y),
                        Outline = 0,
                    }
                );
            }
        mesh.AddGrid(0, rows.Length - 1, 2 * half, side > 0);
        // The lower lid closes .0006 above the upper one's line, so the two overlap and leave no
        // gap.
        foreach (var (move, shut) in _shuts)
            AddShape(move, shut.Lid, [.. shut.Lid.Select(p => p + new Vector2(0, .0006f))], rows);
        AddShape("eyeWide", Wide, LowerLid, rows);
        return mesh;

        static float Lift(float row) => row == 1 ? .00015f : .00045f;

        Vector2 At(Vector2[] upper, Vector2[] lower, int i, float row)
        {
            var resting = Edge(UpperLid, LowerLid, i) - Center;
            // Below the eye it ends above the strokes of the blush.
            var reach = Lerp(LidReach, LidReachBelow, SmoothStep(0, -.018f, resting.Y));
            // Goes out from the opening by reach * row: above the eye .0170 * .2 = .0034 for the
            // first still row and .0170 for the last. Inner rows lie between lid and first still
            // row, so row .07 is .35 of the way there.
            var still = Center + resting * (1 + reach * MathF.Max(row, StillSkin) / resting.Length());
            return Vector2.Lerp(Edge(upper, lower, i), still, MathF.Min(row / StillSkin, 1));
        }

        // Points 0 to 26 follow the upper lid outwards, 27 to 52 the lower lid back, so the first
        // and last points fall together and close the ring.
        Vector2 Edge(Vector2[] upper, Vector2[] lower, int i) =>
            Placed(i <= half ? SplineAt(upper, (float)i / half) : SplineAt(lower, 1 - (float)(i - half) / half));

        void AddShape(string move, Vector2[] upper, Vector2[] lower, ReadOnlySpan<float> rows)
        {
            // The count of moves is also the index of the vertex being moved, so these loops must
            // keep the order in which the vertices were added.
            var moves = new List<Vector3>();
            foreach (var row in rows)
                for (var i = 0; i <= 2 * half; i++)
                    moves.Add(_strips.OnFace(At(upper, lower, i, row), side, Lift(row)) - mesh.Vertices[moves.Count].Position);
            mesh.BlendShapes[Name(move, side)] = [.. moves];
        }
    }

    /// <summary>Lies behind the lids and never moves. The shade below the upper lid seats the eye in the head.</summary>
    private Mesh EyeWhite(int side)
    {
        const int columns = 24;
        // Reaches 22 percent beyond the opening, so that its edge stays under the lids. Depth
        // keeps the layers apart: the white at -.0017, the iris at -.0012, lids and lashes above
        // 0.
        ReadOnlySpan<float> rings = [0, .55f, .8f, 1, 1.22f];
        var mesh = new Mesh(Surface.Painted);
        foreach (var ring in rings)
            for (var i = 0; i <= columns; i++)
            {
                var (sin, cos) = MathF.SinCos(i * MathF.Tau / columns);
                var direction = new Vector2(cos, sin);
                var p = _strips.OnFace(Center + direction * ring * OpeningAt(direction), side, -.0017f);
                mesh.Vertices.Add(new Vertex(p) { Tint = Vector3.Lerp(White, ShadedWhite, SmoothStep(.36f, .96f, ring * sin)), Outline = 0 });
            }
        mesh.AddGrid(0, rings.Length - 1, columns, side < 0);
        return mesh;
    }

    /// <summary>A disc on the same surface. Points of its rim that would come out from under a lid stay just behind the lid's edge.</summary>
    private Mesh Iris(int side)
    {
        const int columns = 30;
        const float textureSize = .0660f;
        var radius = new Vector2(.0212f, .0242f);
        float[] rings = [0, .4f, .72f, .9f, 1];
        var mesh = new Mesh(side > 0 ? Surface.LeftIris : Surface.RightIris);
        foreach (var ring in rings)
            for (var i = 0; i <= columns; i++)
            {
                var (sin, cos) = MathF.SinCos(i * MathF.Tau / columns);
                // Side flips U so that the texture lies the same way round in both eyes: the
                // outermost rim point has .5 + .0212 / .0660 = .82 on the left and .18 on the
                // right.
                var uv = new Vector2(.5f + side * cos * ring * radius.X / textureSize, .488f - sin * ring * radius.Y / textureSize);
                mesh.Vertices.Add(new Vertex(At(ring, i, default)) { Uv = uv, Outline = 0 });
            }
        mesh.AddGrid(0, rings.Length - 1, columns, side < 0);
        AddGaze("eyeLookOut", new(.0080f, 0));
        AddGaze("eyeLookIn", new(-.0080f, 0));
        AddGaze("eyeLookUp", new(0, .0062f));
        AddGaze("eyeLookDown", new(0, -.0062f));
        return mesh;

        Vector3 At(float ring, int i, Vector2 gaze)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / columns);
            var offset = new Vector2(.0017f, .00075f) + gaze + new Vector2(cos, sin) * radius * ring;
            var maxReach = OpeningAt(offset) + .0048f;
            return _strips.OnFace(Center + (offset.Length() > maxReach ? Vector2.Normalize(offset) * maxReach : offset), side, -.0012f);
        }

        // Gets ring and column back from the vertex's index: with 31 points to a ring, vertex 40
        // is ring 1, column 9. The order of the loop above must stay as it is.
        void AddGaze(string move, Vector2 gaze) =>
            mesh.BlendShapes[Name(move, side)] = [
                .. mesh.Vertices.Select((vertex, i) => At(rings[i / (columns + 1)], i % (columns + 1), gaze) - vertex.Position),
            ];
    }

    /// <summary>Thin at the inner corner, strongest past the middle, then a wing beyond the eye.</summary>
    private Mesh UpperLash(int side)
    {
        return Strip(side, 30, .0014f, Tint, Lash(UpperLid, 1, -.5f), shut => Lash(shut.Lid, shut.LashWidth, shut.Wing), Lash(Wide, .95f, 0));

        static Vector3 Tint(float along, float across) =>
            Vector3.Lerp(LashColor, LowLashColor, MathF.Max(SmoothStep(.16f, 0, along), SmoothStep(.55f, 1, across) * .45f));

        StripEdges Lash(Vector2[] lid, float width, float wing) =>
            along =>
            {
                // The first .8 of the strip follows the lid up to LashEnd, so .4 along is .43 of
                // the lid. The rest is the wing, whose two edges are curves that meet in one tip.
                if (along <= .8f)
                {
                    var at = along / .8f * LashEnd;
                    var p = SplineAt(lid, at);
                    var up = Normal(lid, at);
                    return (Placed(p - up * (.0007f * SmoothStep(0, .1f, at))), Placed(p + up * Thickness(at)));
                }
                var share = (along - .8f) / .2f;
                var end = SplineAt(lid, LashEnd);
                var normal = Normal(lid, LashEnd);
                var tip = end + new Vector2(.0098f, wing / 1000);
                var top = end + normal * Thickness(LashEnd);
                return (
                    Placed(QuadraticBezier(end - normal * .0004f, end + new Vector2(.0035f, wing / 5000 - .0012f), tip, share)),
                    Placed(QuadraticBezier(top, top + new Vector2(.0030f, -.0010f), tip, share))
                );

                float Thickness(float at) => (.0044f * SmoothStep(0, .42f, at) + .0012f * SmoothStep(.45f, LashEnd, at)) * width * _style.Lashes;
            };
    }

    /// <summary>Closes the outer corner below the wing.</summary>
    private Mesh OuterRim(int side)
    {
        return Strip(side, 6, .0008f, (_, _) => LashColor, Rim(UpperLid, 1), shut => Rim(shut.Lid, .8f), Rim(Wide, 1));

        StripEdges Rim(Vector2[] lid, float width) =>
            along =>
            {
                var at = LashEnd - .02f + along * (1.02f - LashEnd);
                var p = SplineAt(lid, at);
                var up = Normal(lid, at);
                return (Placed(p - up * .0003f), Placed(p + up * (.0017f * width * (1 - along * .5f))));
            };
    }

    /// <summary>One free lash above the wing.</summary>
    private Mesh Spike(int side, float root, float length, float width, float steepness)
    {
        return Strip(side, 4, .0010f, (_, _) => LashColor, Lash(UpperLid, 1), shut => Lash(shut.Lid, shut.Spike), Lash(Wide, 1));

        StripEdges Lash(Vector2[] lid, float turn) =>
            along =>
            {
                // Turn is 1 for the open eye and below 0 in both shut forms, so the lash then
                // points down: 1.05 * -.7 is a slope of -.735.
                var direction = Vector2.Normalize(new Vector2(1, steepness * turn));
                var across = new Vector2(-direction.Y, direction.X);
                var p = SplineAt(lid, root) + Normal(lid, root) * .002f;
                p += direction * (length * _style.Lashes * along) + across * (.0018f * along * along);
                return (Placed(p - across * (width * .5f * (1 - along))), Placed(p + across * (width * .5f * (1 - along))));
            };
    }

    private Mesh LowerLash(int side)
    {
        // The lower lid stays when the eye opens wide, so that shape repeats the open one. In a
        // shut eye the lash moves to the meeting line at .3 of its strength.
        return Strip(side, 16, .0008f, (_, _) => LowLashColor, Lash(LowerLid, 1), shut => Lash(shut.Lid, .3f), Lash(LowerLid, 1));

        StripEdges Lash(Vector2[] lid, float width) =>
            along =>
            {
                var p = SplineAt(lid, .34f + along * .66f);
                return (
                    Placed(p - new Vector2(-.0002f, (.0012f * SmoothStep(0, .6f, along) + .0012f * SmoothStep(.6f, 1, along)) * width + .0001f)),
                    Placed(p + new Vector2(0, .0002f))
                );
            };
    }

    private Mesh Crease(int side)
    {
        // The shut lid's line is ignored: the crease follows the resting upper lid and sinks from
        // .0078 above it to .001 below.
        return Strip(side, 16, .0008f, (_, _) => CreaseColor, Line(UpperLid, .0078f, 1), _ => Line(UpperLid, -.001f, .8f), Line(Wide, .0072f, .8f));

        static float Thickness(float along, float width) => .0005f * MathF.Sin(along * MathF.PI) * width + .00005f;

        StripEdges Line(Vector2[] lid, float above, float width) =>
            along =>
            {
                var p = SplineAt(lid, .18f + along * .68f) + new Vector2(.001f, above);
                var half = new Vector2(0, Thickness(along, width));
                return (Placed(p - half), Placed(p + half));
            };
    }

    private Mesh Strip(
        int side,
        int columns,
        float lift,
        Func<float, float, Vector3> tint,
        StripEdges open,
        Func<Shut, StripEdges> shut,
        StripEdges wide
    )
    {
        // Gives each strip the shut and wide shapes under the same names as in Lids, so lashes
        // move with the skin, and AddSmileToBlink finds a blink beside each smile.
        var shapes = _shuts.ToDictionary(row => Name(row.Move, side), row => shut(row.Shut));
        shapes[Name("eyeWide", side)] = wide;
        return _strips.Make(Surface.Lash, side, open, columns, 1, lift, tint, shapes);
    }

    private static Vector2 Normal(Vector2[] lid, float at)
    {
        // Takes the direction from two close points, clamped at the ends of the lid. Turned by 90
        // degrees it points up, as long as the lid is listed from the inner corner outwards.
        var along = SplineAt(lid, MathF.Min(at + .01f, 1)) - SplineAt(lid, MathF.Max(at - .01f, 0));
        return Vector2.Normalize(new(-along.Y, along.X));
    }

    private static Vector2 QuadraticBezier(Vector2 from, Vector2 over, Vector2 to, float t) =>
        Vector2.Lerp(Vector2.Lerp(from, over, t), Vector2.Lerp(over, to, t), t);

    /// <summary>A shut eye: the line on which its lids meet, how strong the lash on it is, and how steeply wing and free lashes fall.</summary>
    private sealed record Shut(Vector2[] Lid, float LashWidth, float Wing, float Spike);
}
