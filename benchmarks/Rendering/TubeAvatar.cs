/*
 * Builds a skinned figure in code and moves it by the time it is given. The constructor makes
 * chains of bones and lays tubes along them; each tube appends its vertices and triangles to
 * shared lists, which MakeMesh then copies into a single mesh. The bones must all exist and still
 * be in their rest pose at that moment, because the bind poses are read from them. After that,
 * Pose turns the bones and sets the two blend shapes.
 */
namespace Benchmarks;

/// <summary>A figure made of tubes along its 63 bones, with two blend shapes and 30,656 triangles.</summary>
public sealed class TubeAvatar
{
    private static readonly Color Skin = new(1, 0.9f, 0.84f);
    private static readonly Color Cloth = new(0.25f, 0.5f, 0.75f);
    private static readonly Color Hair = new(0.82f, 0.31f, 0.48f);
    private static readonly Color Dark = new(0.16f, 0.16f, 0.25f);
    private static readonly Color Sock = new(0.94f, 0.94f, 0.94f);

    /// <summary>
    /// This list and the next five run in parallel, one entry per vertex. Whoever adds to one must
    /// add to all of them.
    /// </summary>
    private readonly List<Vector3> _positions = [];
    private readonly List<Vector3> _normals = [];
    private readonly List<Color> _colors = [];
    private readonly List<BoneWeight> _weights = [];
    private readonly List<Vector3> _smile = [];
    private readonly List<Vector3> _blink = [];
    private readonly List<int> _triangles = [];
    /// <summary>
    /// Bone weights refer to places in this list, and _motions has the motion of each bone at the
    /// same place.
    /// </summary>
    private readonly List<SceneObject> _bones = [];
    private readonly List<Func<float, Quaternion>> _motions = [];
    private readonly SkinnedRenderer _renderer;

    public TubeAvatar(Material material)
    {
        Root = new SceneObject("avatar");
        var spine = Chain(6, Root, i => new Vector3(0, 0.8f + i * 0.13f, 0), Sway);
        var head = Bone(spine[5], new Vector3(0, 1.5f, 0), Nod);
        Tube(60, 60, spine, Cloth, t => new Vector3(0, 0.72f + t * 0.78f, 0), BodyRadius, new Vector3(1, 1, 0.7f));
        Tube(64, 56, [head], Skin, t => new Vector3(0, 1.42f + t * 0.46f, 0), t => 0.23f * Round(t), Vector3.One, smiles: true);
        foreach (var side in (int[])[-1, 1])
            AddLimbs(side, spine, head);
        for (var i = 0; i < 12; i++)
            AddStrand((i + 0.5f) / 12, head);
        // The factor 0.999 keeps the cap's radius just above zero at the top, about 0.008.
        Tube(40, 16, [head], Hair, t => new Vector3(0, 1.7f + t * 0.215f, -0.015f), t => 0.245f * MathF.Sqrt(1 - t * t * 0.999f), Vector3.One);

        _renderer = Root.Add<SkinnedRenderer>();
        _renderer.Mesh = MakeMesh();
        _renderer.Bones = _bones;
        _renderer.SharedMaterials = [material];
    }

    public SceneObject Root { get; }

    public void Pose(float time)
    {
        for (var i = 0; i < _bones.Count; i++)
            _bones[i].LocalRotation = _motions[i](time);
        _renderer.SetBlendShape("Smile", 50 + 50 * MathF.Sin(time * 2));
        // Zero until the sine passes 0.875, then up to 100 at its peak: a short blink about every
        // 3.7 seconds.
        _renderer.SetBlendShape("Blink", Math.Max(0, MathF.Sin(time * 1.7f) * 800 - 700));
    }

    private void AddLimbs(int side, List<SceneObject> spine, SceneObject head)
    {
        // The side is -1 or 1 and mirrors x, so the same code makes both arms.
        var arm = Chain(5, spine[4], i => new Vector3(side * (0.17f + i * 0.12f), 1.4f - i * 0.05f, 0), Wave(side));
        Tube(
            32,
            38,
            arm,
            Skin,
            t => new Vector3(side * (0.13f + t * 0.5f), 1.41f - t * 0.2f, 0),
            t => (0.055f - 0.015f * t) * (t > 0.97f ? 0.3f : 1),
            Vector3.One
        );
        var leg = Chain(5, spine[0], i => new Vector3(side * 0.09f, 0.8f - i * 0.19f, 0), Sway);
        Tube(32, 38, leg, Sock, t => new Vector3(side * 0.09f, 0.84f - t * 0.82f, 0), t => 0.085f - 0.035f * t, Vector3.One);
        Tube(
            20,
            12,
            [head],
            Dark,
            t => new Vector3(side * 0.085f, 1.6f + t * 0.1f, 0.205f),
            t => 0.038f * Round(t),
            new Vector3(1, 1, 0.5f),
            blinks: true
        );
    }

    private void AddStrand(float part, SceneObject head)
    {
        // The strands spread over 225 degrees around the back. A part of 0.5 gives 270 degrees,
        // which is straight to -Z, while the eyes are at +Z; so the face stays free.
        var angle = part * MathF.PI * 1.25f - MathF.PI * 0.125f + MathF.PI;
        var away = new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle));
        var strand = Chain(3, head, i => new Vector3(0, 1.8f - i * 0.25f, 0) + away * 0.2f, Sway);
        Tube(10, 18, strand, Hair, Way, t => 0.075f * (1 - t * t) + 0.004f, Vector3.One);

        // Goes outwards from 0.08 to 0.25 in the first two fifths of the way, then hangs straight
        // down.
        Vector3 Way(float t) => new Vector3(0, 1.9f - t * 0.75f, 0) + away * (0.08f + 0.17f * MathF.Sin(Math.Min(t * 4, 1.57f)));
    }

    /// <summary>
    /// Each bone hangs from the one before it, so a turn is passed on down the chain. The positions
    /// are in world space, not relative to the parent.
    /// </summary>
    private List<SceneObject> Chain(int count, SceneObject parent, Func<int, Vector3> position, Func<float, Quaternion> motion)
    {
        var chain = new List<SceneObject>();
        for (var i = 0; i < count; i++)
            chain.Add(Bone(i == 0 ? parent : chain[i - 1], position(i), motion));
        return chain;
    }

    private SceneObject Bone(SceneObject parent, Vector3 position, Func<float, Quaternion> motion)
    {
        var bone = new SceneObject($"bone {_bones.Count}", parent) { Position = position };
        _bones.Add(bone);
        _motions.Add(motion);
        return bone;
    }

    /// <summary>A tube along a chain of bones; its middle and radius depend on the part of the way.</summary>
    private void Tube(
        int corners,
        int rings,
        List<SceneObject> chain,
        Color color,
        Func<float, Vector3> middle,
        Func<float, float> radius,
        Vector3 squash,
        bool smiles = false,
        bool blinks = false
    )
    {
        // The lists already hold the earlier tubes, so the triangles below have to count from
        // here.
        var first = _positions.Count;
        for (var ring = 0; ring <= rings; ring++)
        {
            var t = ring / (float)rings;
            // The direction comes from two points just before and after t. At the ends one of them
            // is clamped to t itself, which still leaves a difference to normalize.
            var ahead = Vector3.Normalize(middle(Math.Min(t + 0.01f, 1)) - middle(Math.Max(t - 0.01f, 0)));
            // A cross product with a nearly parallel axis would be close to zero and have no
            // usable direction, so X takes over where the tube runs along Z.
            var across = Vector3.Normalize(Vector3.Cross(ahead, MathF.Abs(ahead.Z) < 0.9f ? Vector3.UnitZ : Vector3.UnitX));
            // The last corner lies on the first again, so a ring has corners + 1 vertices. The
            // triangle indices rely on that.
            for (var corner = 0; corner <= corners; corner++)
            {
                var (sine, cosine) = MathF.SinCos(corner * MathF.Tau / corners);
                var outwards = across * cosine + Vector3.Cross(across, ahead) * sine;
                var point = middle(t) + outwards * radius(t) * squash;
                _positions.Add(point);
                // Normals scale inversely to the surface: where the squash flattens Z to 0.7, the
                // normal leans more towards Z.
                _normals.Add(Vector3.Normalize(outwards / squash));
                _colors.Add(color);
                _weights.Add(WeightAt(t * (chain.Count - 1), chain));
                _smile.Add(smiles && point.Z > 0 ? Cheek(point) : default);
                // Moves a point nine tenths of the way to height 1.65, so one at 1.70 sinks by
                // 0.045 and the eye becomes a thin line.
                _blink.Add(blinks ? new Vector3(0, (1.65f - point.Y) * 0.9f, 0) : default);
            }
        }
        for (var ring = 0; ring < rings; ring++)
        for (var corner = 0; corner < corners; corner++)
        {
            // With 20 corners, the first square of the first tube has near 0 and far 21, giving
            // the triangles 0, 21, 1 and 1, 21, 22.
            var near = first + ring * (corners + 1) + corner;
            var far = first + (ring + 1) * (corners + 1) + corner;
            _triangles.AddRange([near, far, near + 1, near + 1, far, far + 1]);
        }
    }

    /// <summary>
    /// Shares a vertex between two neighbouring bones: position 2.4 gives 0.6 to bone 2 of the
    /// chain and 0.4 to bone 3. At the chain's end the second index is clamped and its share is 0.
    /// </summary>
    private BoneWeight WeightAt(float position, List<SceneObject> chain)
    {
        var from = (int)position;
        var part = position % 1;
        var first = _bones.IndexOf(chain[from]);
        return new BoneWeight(first, _bones.IndexOf(chain[Math.Min(from + 1, chain.Count - 1)]), 0, 0, new Vector4(1 - part, part, 0, 0));
    }

    private Mesh MakeMesh()
    {
        var mesh = new Mesh
        {
            Positions = [.. _positions],
            Normals = [.. _normals],
            Colors = [.. _colors],
            Weights = [.. _weights],
            BindPoses = [.. _bones.Select(bone => bone.WorldToLocal)],
        };
        mesh.Parts.Add([.. _triangles]);
        mesh.BlendShapes.Add(new Mesh.BlendShape("Smile", [.. _smile], []));
        mesh.BlendShapes.Add(new Mesh.BlendShape("Blink", [.. _blink], []));
        mesh.Apply();
        return mesh;
    }

    /// <summary>
    /// Half a circle: 0 at both ends and 1 in the middle, which closes a tube into a ball. Max
    /// keeps rounding errors from reaching the root as a negative number.
    /// </summary>
    private static float Round(float t) => MathF.Sqrt(Math.Max(0, 1 - (2 * t - 1) * (2 * t - 1)));

    /// <summary>
    /// The curve of the body fades out between 0.85 and 0.9, by half at 0.875; above that comes the
    /// narrow neck.
    /// </summary>
    private static float BodyRadius(float t) => t > 0.9f ? 0.06f : 0.12f + 0.09f * MathF.Sin(t * 3.3f + 0.3f) * (t < 0.85f ? 1 : (0.9f - t) * 20);

    /// <summary>
    /// Pushes outwards and forwards by up to 0.05 around height 1.55 and 0.12 from the middle. At a
    /// distance of 0.1 only about 8 percent is left.
    /// </summary>
    private static Vector3 Cheek(Vector3 point)
    {
        var distance = new Vector2(point.Y - 1.55f, MathF.Abs(point.X) - 0.12f);
        return new Vector3(MathF.Sign(point.X), 0, 1) * 0.05f * MathF.Exp(-distance.LengthSquared() * 250);
    }

    private static Quaternion Sway(float time) => Rotations.FromAngles(2 * MathF.Sin(time * 1.3f), 2 * MathF.Sin(time), 2 * MathF.Sin(time * 0.9f));

    private static Quaternion Nod(float time) => Rotations.FromAngles(5 * MathF.Sin(time), 14 * MathF.Sin(time * 0.7f), 6 * MathF.Sin(time * 1.1f));

    /// <summary>
    /// The arm on side 1 swings between 14 and 26 degrees; the other is held at 10.
    /// </summary>
    private static Func<float, Quaternion> Wave(int side) => time => Rotations.FromAngles(0, 0, side > 0 ? 20 + 6 * MathF.Sin(time * 3) : 10);
}
