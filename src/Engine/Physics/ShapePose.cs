using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>The pose of a collider's object relative to its body: rotated first, then moved.</summary>
internal readonly record struct ShapePose(Vector3 Position, Quaternion Rotation)
{
    /// <summary>Puts a shape at this pose, with its centre at an offset from the object's origin.</summary>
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

    /// <summary>Whether the other pose would put shapes in the same position and rotation.</summary>
    public bool IsNear(in ShapePose other) =>
        Vector3.DistanceSquared(Position, other.Position) < 1e-8f && MathF.Abs(Quaternion.Dot(Rotation, other.Rotation)) > 1 - 1e-6f;
}
