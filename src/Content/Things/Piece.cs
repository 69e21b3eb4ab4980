/*
 * Holds a shape's mesh beside a distance function for the same surface, and moves or bends both
 * together. Transformed and Warped take a copy of the mesh forwards, while the new solid takes
 * each query point backwards into the old space and asks the old solid, so solids nest with each
 * such step. Bounds come from the mesh's vertices and give other code a cheap test before it asks
 * a solid.
 */
namespace Tesmira.Content;

/// <summary>
/// One shape of a model, twice: as the mesh that is drawn, and as the solid for blending, cutting, painting and ambient occlusion.
/// Its mesh is never changed, since repetitions share it.
/// </summary>
internal sealed class Piece(Mesh mesh, Solid solid, PieceMaterial material)
{
    public Mesh Mesh => mesh;
    public Solid Solid => solid;
    public PieceMaterial Material => material;
    public Bounds Bounds { get; } = Bounds.Of(mesh.Vertices.Select(vertex => vertex.Position));

    public Piece With(Mesh other) => new(other, solid, material);

    public Piece Transformed(Matrix4x4 transform)
    {
        Matrix4x4.Invert(transform, out var back);
        // Normals need the inverse transpose, or an uneven scale would tilt them off the surface.
        var normals = Matrix4x4.Transpose(back);
        // The least stretch of the three axes. With scales 1, 2 and 3, a local distance of 1
        // counts as 1, so uneven scaling does not overstate distances.
        var shrink = MathF.Min(transform.X.Length(), MathF.Min(transform.Y.Length(), transform.Z.Length()));
        var transformed = mesh.Copy()
            .Each(vertex =>
                vertex with
                {
                    Position = Vector3.Transform(vertex.Position, transform),
                    Normal = Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, normals)),
                }
            );
        // A mirroring transform turns the triangles inside out.
        if (transform.GetDeterminant() < 0)
            transformed.FlipWinding();
        return new Piece(transformed, point => solid(Vector3.Transform(point, back)) * shrink, material);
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
                // Two directions along the surface are warped and then crossed to give the new
                // normal. UnitX steps in where the normal is nearly vertical, as its cross product
                // with UnitY would be close to zero.
                var across = Vector3.Normalize(Vector3.Cross(vertex.Normal, MathF.Abs(vertex.Normal.Y) > .9f ? Vector3.UnitX : Vector3.UnitY));
                var normal = Vector3.Cross(Along(across), Along(Vector3.Cross(vertex.Normal, across)));
                return vertex with { Position = warp(vertex.Position), Normal = Vector3.Normalize(normal) };

                Vector3 Along(Vector3 way) => (warp(vertex.Position + way * error) - warp(vertex.Position - way * error)) / error;
            });
        // The distance is measured in the unbent space, so it is only an estimate where the warp
        // stretches; unwarp must undo warp.
        return new Piece(warped, point => solid(unwarp(point)), material);
    }
}

/// <summary>The box around something.</summary>
internal readonly record struct Bounds(Vector3 Low, Vector3 High)
{
    public Vector3 Size => High - Low;
    public Vector3 Center => (Low + High) / 2;
    public float Longest => MathF.Max(Size.X, MathF.Max(Size.Y, Size.Z));
    public float Shortest => MathF.Min(Size.X, MathF.Min(Size.Y, Size.Z));

    /// <summary>
    /// No points give an inverted box, which intersects nothing.
    /// </summary>
    public static Bounds Of(IEnumerable<Vector3> points) =>
        points.Aggregate(
            new Bounds(new(float.MaxValue), new(float.MinValue)),
            (bounds, point) => new(Vector3.Min(bounds.Low, point), Vector3.Max(bounds.High, point))
        );

    public static Bounds Of(IEnumerable<Piece> pieces) => Of(pieces.SelectMany(piece => (Vector3[])[piece.Bounds.Low, piece.Bounds.High]));

    public Bounds Expanded(float by) => new(Low - new Vector3(by), High + new Vector3(by));

    public bool Intersects(Bounds other) => Vector3.LessThanOrEqualAll(Low, other.High) && Vector3.LessThanOrEqualAll(other.Low, High);

    /// <summary>0 inside.</summary>
    public float DistanceTo(Vector3 point) => Vector3.Distance(point, Vector3.Min(Vector3.Max(point, Low), High));
}
