using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>The surface of a mesh, solid from its front. On a body that falls it is the mesh's convex hull.</summary>
public sealed class MeshCollider : Collider
{
    /// <summary>How finely the hull is sampled. One level more takes about four times the work.</summary>
    private const int HullDetail = 3;

    private const float MaxRounding = 1e-4f;

    [Authored]
    public Mesh? Mesh
    {
        get;
        set
        {
            field = value;
            ShapeChanged();
        }
    }

    private protected override Vector3 HalfSize => Mesh == null ? Vector3.Zero : Mesh.Bounds.Size / 2;

    private protected override Vector3 Middle => Mesh == null ? Center : Center + Mesh.Bounds.Center;

    /// <summary>A cylinder may spin around its axis, as the floor of a carousel does.</summary>
    internal override bool IsSameAfterTurn(Quaternion before, Quaternion after) =>
        base.IsSameAfterTurn(before, after)
        || (
            Mesh == Mesh.Primitive(MeshShape.Cylinder)
            && (Center.X, Center.Z) == (0, 0)
            && MathF.Abs(Owner.Scale.X - Owner.Scale.Z) < MaxRounding * MathF.Abs(Owner.Scale.X)
            && Vector3.Distance(Vector3.Transform(Vector3.UnitY, before), Vector3.Transform(Vector3.UnitY, after)) < MaxRounding
        );

    internal override RigidBodyShape[] MakeShapes(in ShapePose pose, Vector3 scale, bool falls)
    {
        if (Mesh == null || Mesh.Positions.Length < 3)
            return [];
        var points = new JVector[Mesh.Positions.Length];
        for (var i = 0; i < points.Length; i++)
            points[i] = (Vector3.Transform((Mesh.Positions[i] + Center) * scale, pose.Rotation) + pose.Position).ToSolver();
        if (falls)
            return [new PointCloudShape(ShapeHelper.SampleHull(points, HullDetail).ToArray())];

        int[] indices = [.. Mesh.Parts.SelectMany(part => part)];
        if (scale.X * scale.Y * scale.Z < 0) // mirrored, so the winding order is reversed
            for (var i = 0; i < indices.Length; i += 3)
                (indices[i], indices[i + 1]) = (indices[i + 1], indices[i]);
        return [.. TriangleShape.CreateAllShapes(TriangleMesh.Create<JVector>(points, indices, ignoreDegenerated: true))];
    }
}
