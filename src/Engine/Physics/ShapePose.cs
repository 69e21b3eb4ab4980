using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>Where the object of a collider stands in the space of its body: turned first, then moved.</summary>
internal readonly record struct ShapePose(Vector3 Position, Quaternion Rotation)
{
    /// <summary>Puts a shape there whose middle lies off the object's origin.</summary>
    public RigidBodyShape[] Put(RigidBodyShape shape, Vector3 center)
    {
        var position = Position + Vector3.Transform(center, Rotation);
        if (position == Vector3.Zero && Rotation.IsIdentity)
            return [shape];
        return [new TransformedShape(shape, position.ToSolver(), JMatrix.CreateFromQuaternion(Rotation.ToSolver()))];
    }

    /// <summary>Moves a shape that was put on the same body before.</summary>
    public void Apply(TransformedShape shape, Vector3 center)
    {
        shape.Translation = (Position + Vector3.Transform(center, Rotation)).ToSolver();
        shape.Transformation = JMatrix.CreateFromQuaternion(Rotation.ToSolver());
    }

    /// <summary>Whether the shapes would lie the same with the other pose.</summary>
    public bool IsNear(in ShapePose other) =>
        Vector3.DistanceSquared(Position, other.Position) < 1e-8f && MathF.Abs(Quaternion.Dot(Rotation, other.Rotation)) > 1 - 1e-6f;
}
