using Jitter2.Collision.Shapes;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Engine;

/// <summary>What stands for a collider in the solver; a mesh has a shape for each triangle.</summary>
internal sealed class SolidShape(int id, Collider collider)
{
    /// <summary>Rises with every collider that joins, and so gives everything that is told a fixed order.</summary>
    public int Id => id;

    public Collider Collider => collider;
    public SolverBody? Body { get; set; }
    public RigidBodyShape[] Shapes { get; set; } = [];

    /// <summary>The body that it belongs to; null for one that stands alone.</summary>
    public RigidBody? Owner { get; set; }

    /// <summary>Nothing more is told about it.</summary>
    public bool Gone { get; set; }

    /// <summary>Where and how large the collider was when its shapes were made.</summary>
    public ShapePose Pose { get; set; }
    public Vector3 Scale { get; set; }
    public int TransformVersion { get; set; } = -1;

    /// <summary>With whom it met at the last step: its layer and the layers that it excludes.</summary>
    public (int, uint) Rules { get; set; }
}
