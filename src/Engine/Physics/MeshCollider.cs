using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>The surface of a mesh, solid from its front. On a body that falls it is the mesh's convex hull.</summary>
public sealed class MeshCollider : Collider
{
    private const int HullDetail = 3;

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

    internal override RigidBodyShape[] MakeShapes(in ShapePlace place, Vector3 scale, bool falls)
    {
        if (Mesh == null || Mesh.Positions.Length < 3)
            return [];
        var points = new JVector[Mesh.Positions.Length];
        for (var i = 0; i < points.Length; i++)
            points[i] = (Vector3.Transform((Mesh.Positions[i] + Center) * scale, place.Rotation) + place.Position).ToSolver();
        if (falls)
            return [new PointCloudShape(ShapeHelper.SampleHull(points, HullDetail).ToArray())];

        int[] corners = [.. Mesh.Parts.SelectMany(part => part)];
        if (FacesInwards(Mesh, corners) != scale.X * scale.Y * scale.Z < 0)
            for (var i = 0; i < corners.Length; i += 3)
                (corners[i], corners[i + 1]) = (corners[i + 1], corners[i]);
        return [.. TriangleShape.CreateAllShapes(TriangleMesh.Create<JVector>(points, corners, ignoreDegenerated: true))];
    }

    /// <summary>The solver takes the side for the front from which the corners run anticlockwise in a right-handed world.</summary>
    private static bool FacesInwards(Mesh mesh, int[] corners)
    {
        if (mesh.Normals.Length != mesh.Positions.Length)
            return false;
        var agreement = 0f;
        for (var i = 0; i < corners.Length; i += 3)
        {
            var (a, b, c) = (mesh.Positions[corners[i]], mesh.Positions[corners[i + 1]], mesh.Positions[corners[i + 2]]);
            agreement += Vector3.Dot(Vector3.Cross(b - a, c - a), mesh.Normals[corners[i]]);
        }

        return agreement < 0;
    }
}
