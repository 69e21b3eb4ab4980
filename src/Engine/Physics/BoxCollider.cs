/*
 * A box that reaches the solver as one shape, scaled with its object and placed by the pose.
 */
using Jitter2.Collision.Shapes;

namespace Engine;

public sealed class BoxCollider : Collider
{
    [Authored]
    public Vector3 Size
    {
        get;
        set
        {
            field = value;
            ShapeChanged();
        }
    } = Vector3.One;

    private protected override Vector3 HalfSize => Size / 2;

    /// <summary>
    /// Mirroring scales still give positive edges, and none is thinner than MinSize; the offset
    /// keeps its sign.
    /// </summary>
    internal override RigidBodyShape[] MakeShapes(in ShapePose pose, Vector3 scale, bool falls) =>
        pose.Put(new BoxShape(Vector3.Max(Vector3.Abs(Size * scale), new Vector3(MinSize)).ToSolver()), Center * scale);
}
