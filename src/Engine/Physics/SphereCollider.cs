/*
 * Turns a radius, scaled with the object, into a single sphere shape for the solver.
 */
using Jitter2.Collision.Shapes;

namespace Engine;

public sealed class SphereCollider : Collider
{
    [Authored]
    public float Radius
    {
        get;
        // The initial 0.5 bypasses this setter, so construction alone doesn't call ShapeChanged
        // from here.
        set
        {
            field = value;
            ShapeChanged();
        }
    } = 0.5f;

    private protected override Vector3 HalfSize => new(Radius);

    /// <summary>If the object's scale differs between the axes, the largest counts.</summary>
    internal override RigidBodyShape[] MakeShapes(in ShapePose pose, Vector3 scale, bool falls)
    {
        var size = Vector3.Abs(scale);
        // Radius 0.5 at scale (1, -3, 2) gives 0.5 * 3 = 1.5; a zero or negative radius ends up as
        // MinSize. Center keeps the scale's signs, so mirroring moves it across.
        return pose.Put(new SphereShape(MathF.Max(Radius * MathF.Max(size.X, MathF.Max(size.Y, size.Z)), MinSize)), Center * scale);
    }
}
