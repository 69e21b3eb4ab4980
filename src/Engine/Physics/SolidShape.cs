using Jitter2.Collision.Shapes;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Engine;

/// <summary>A collider's counterpart in the physics solver; a mesh has a shape for each triangle.</summary>
internal sealed class SolidShape(int id, Collider collider)
{
    /// <summary>Increases with every collider that is added. Contacts and hits are sorted by it, so their order never depends on chance.</summary>
    public int Id => id;

    public Collider Collider => collider;
    public SolverBody? Body { get; set; }
    public RigidBodyShape[] Shapes { get; set; } = [];

    /// <summary>The body that it belongs to; null for one that stands alone.</summary>
    public RigidBody? Owner { get; set; }

    /// <summary>Whether the collider was removed. No more contacts are reported for it then.</summary>
    public bool Gone { get; set; }

    /// <summary>Where and how large the collider was when its shapes were made.</summary>
    public ShapePose Pose { get; set; }
    public Vector3 Scale { get; set; }
    public int TransformVersion { get; set; } = -1;

    /// <summary>The collider's layer and the layers that it excluded when they were last compared, to notice changes.</summary>
    public (int, uint) Rules { get; set; }
}
