namespace Tesmira.Content;

/// <summary>
/// One shape of a model, twice: as the mesh that is drawn, and as the solid by which it is blended, cut, painted with and throws shade.
/// Its mesh is never changed, since repetitions share it.
/// </summary>
internal sealed class Piece(Mesh mesh, Solid solid, Coat coat)
{
    public Mesh Mesh => mesh;
    public Solid Solid => solid;
    public Coat Coat => coat;
    public Extent Extent { get; } = Extent.Of(mesh.Vertices.Select(vertex => vertex.Position));

    public Piece With(Mesh other) => new(other, solid, coat);

    public Piece Placed(Matrix4x4 place)
    {
        Matrix4x4.Invert(place, out var back);
        var normals = Matrix4x4.Transpose(back);
        var shrink = MathF.Min(place.X.Length(), MathF.Min(place.Y.Length(), place.Z.Length()));
        var placed = mesh.Copy()
            .Each(vertex =>
                vertex with
                {
                    Position = Vector3.Transform(vertex.Position, place),
                    Normal = Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, normals)),
                }
            );
        if (place.GetDeterminant() < 0)
            placed.TurnAround();
        return new Piece(placed, point => solid(Vector3.Transform(point, back)) * shrink, coat);
    }

    /// <summary>Bends space itself. Flat faces get the vertices that they need to follow within the error.</summary>
    public Piece Warped(Func<Vector3, Vector3> warp, Func<Vector3, Vector3> unwarp, float error)
    {
        var warped = mesh.Copy()
            .Refine(
                (a, b) =>
                    Vector3.Distance(warp((a.Position + b.Position) / 2), (warp(a.Position) + warp(b.Position)) / 2) > error
                        ? Vertex.Lerp(a, b, .5f)
                        : null
            )
            .Each(vertex =>
            {
                var across = Vector3.Normalize(Vector3.Cross(vertex.Normal, MathF.Abs(vertex.Normal.Y) > .9f ? Vector3.UnitX : Vector3.UnitY));
                var normal = Vector3.Cross(Along(across), Along(Vector3.Cross(vertex.Normal, across)));
                return vertex with { Position = warp(vertex.Position), Normal = Vector3.Normalize(normal) };

                Vector3 Along(Vector3 way) => (warp(vertex.Position + way * error) - warp(vertex.Position - way * error)) / error;
            });
        return new Piece(warped, point => solid(unwarp(point)), coat);
    }
}

/// <summary>The box around something.</summary>
internal readonly record struct Extent(Vector3 Low, Vector3 High)
{
    public Vector3 Size => High - Low;
    public Vector3 Center => (Low + High) / 2;
    public float Longest => MathF.Max(Size.X, MathF.Max(Size.Y, Size.Z));
    public float Shortest => MathF.Min(Size.X, MathF.Min(Size.Y, Size.Z));

    public static Extent Of(IEnumerable<Vector3> points) =>
        points.Aggregate(
            new Extent(new(float.MaxValue), new(float.MinValue)),
            (extent, point) => new(Vector3.Min(extent.Low, point), Vector3.Max(extent.High, point))
        );

    public static Extent Of(IEnumerable<Piece> pieces) => Of(pieces.SelectMany(piece => (Vector3[])[piece.Extent.Low, piece.Extent.High]));

    public Extent Grown(float by) => new(Low - new Vector3(by), High + new Vector3(by));

    public bool Meets(Extent other) => Vector3.LessThanOrEqualAll(Low, other.High) && Vector3.LessThanOrEqualAll(other.Low, High);

    /// <summary>0 inside.</summary>
    public float DistanceTo(Vector3 point) => Vector3.Distance(point, Vector3.Min(Vector3.Max(point, Low), High));
}
