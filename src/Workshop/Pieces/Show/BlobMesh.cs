namespace Tesmira.Workshop;

/// <summary>Puts round bodies together into one skinned mesh. Each has its colour and hangs on one bone or bends between two.</summary>
internal sealed class BlobMesh
{
    private const int Rings = 20;
    private const int Segments = 28;

    private readonly List<Vector3> _positions = [];
    private readonly List<Vector3> _normals = [];
    private readonly List<Color> _colors = [];
    private readonly List<BoneWeight> _weights = [];
    private readonly List<int> _triangles = [];

    /// <summary>An egg around the middle that moves with one bone.</summary>
    public void Egg(Vector3 middle, Vector3 radii, string color, int bone) =>
        Add((point, normal) => (middle + point * radii, Vector3.Normalize(normal / radii)), color, _ => new BoneWeight(bone, 0, 0, 0, Vector4.UnitX));

    /// <summary>A limb from one end to the other. It begins on the first bone and goes over to the second around its middle.</summary>
    public void Limb(Vector3 from, Vector3 to, float fromRadius, float toRadius, string color, int fromBone, int toBone)
    {
        var half = (to - from) / 2;
        var turn = Rotations.Between(Vector3.UnitY, half);
        Add(
            (point, normal) =>
            {
                // Drawn out along the axis: the round ends keep their shape, the rings between them spread.
                var along = MathF.CopySign(MathF.Sqrt(MathF.Abs(point.Y)), point.Y);
                var around = MathF.Pow(MathF.Max(0, 1 - along * along * along * along), 0.25f) / MathF.Max(0.001f, MathF.Sqrt(1 - point.Y * point.Y));
                var radius = fromRadius + (toRadius - fromRadius) * (along + 1) / 2;
                var place = new Vector3(point.X * around * radius, along * (half.Length() + radius * 0.6f), point.Z * around * radius);
                var outwards = new Vector3(normal.X, normal.Y * MathF.Abs(along) * radius / half.Length(), normal.Z);
                return ((from + to) / 2 + Vector3.Transform(place, turn), Vector3.Transform(Vector3.Normalize(outwards), turn));
            },
            color,
            point =>
            {
                var along = Vector3.Dot(point - from, to - from) / (to - from).LengthSquared();
                var second = float.Clamp((along - 0.15f) / 0.7f, 0, 1);
                return new BoneWeight(fromBone, toBone, 0, 0, new Vector4(1 - second, second, 0, 0));
            }
        );
    }

    /// <param name="bones">Where the bones stand at rest; the mesh stands in the same space.</param>
    public Mesh Build(IReadOnlyList<Vector3> bones)
    {
        var mesh = new Mesh
        {
            Positions = [.. _positions],
            Normals = [.. _normals],
            Colors = [.. _colors],
            Weights = [.. _weights],
            BindPoses = [.. bones.Select(bone => Matrix4x4.CreateTranslation(-bone))],
        };
        mesh.Parts.Add([.. _triangles]);
        mesh.Apply();
        return mesh;
    }

    private void Add(Func<Vector3, Vector3, (Vector3 Position, Vector3 Normal)> shape, string color, Func<Vector3, BoneWeight> weigh)
    {
        Color.TryParse(color, out var tint);
        var first = _positions.Count;
        for (var ring = 0; ring <= Rings; ring++)
        for (var segment = 0; segment <= Segments; segment++)
        {
            var up = MathF.PI * ring / Rings;
            var around = MathF.Tau * segment / Segments;
            var point = new Vector3(MathF.Sin(up) * MathF.Cos(around), MathF.Cos(up), MathF.Sin(up) * MathF.Sin(around));
            var (position, normal) = shape(point, point);
            _positions.Add(position);
            _normals.Add(normal);
            _colors.Add(tint);
            _weights.Add(weigh(position));
            if (ring == Rings || segment == Segments)
                continue;
            var corner = first + ring * (Segments + 1) + segment;
            _triangles.AddRange([corner, corner + 1, corner + Segments + 1, corner + 1, corner + Segments + 2, corner + Segments + 1]);
        }
    }
}
