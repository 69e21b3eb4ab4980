/*
 * Turns a radius and a full height into the solver's capsule, whose length leaves out the round
 * caps.
 */
using Jitter2.Collision.Shapes;

namespace Engine;

/// <summary>A cylinder with round ends along the object's Y axis.</summary>
public sealed class CapsuleCollider : Collider
{
    [Authored]
    public float Radius
    {
        get;
        set
        {
            field = value;
            ShapeChanged();
        }
    } = 0.5f;

    /// <summary>From end to end, the round caps included.</summary>
    [Authored]
    public float Height
    {
        get;
        set
        {
            field = value;
            ShapeChanged();
        }
    } = 2;

    /// <summary>
    /// When the height is less than the diameter, the caps alone reach one radius up and down.
    /// </summary>
    private protected override Vector3 HalfSize => new(Radius, MathF.Max(Height / 2, Radius), Radius);

    internal override RigidBodyShape[] MakeShapes(in ShapePose pose, Vector3 scale, bool falls)
    {
        var size = Vector3.Abs(scale);
        var radius = MathF.Max(Radius * MathF.Max(size.X, size.Z), MinSize);
        // With radius 0.5, height 2 and scale (1, 2, 3), the radius becomes 1.5 and the cylinder 4
        // - 3 = 1.
        return pose.Put(new CapsuleShape(radius, MathF.Max(Height * size.Y - 2 * radius, MinSize)), Center * scale);
    }
}
