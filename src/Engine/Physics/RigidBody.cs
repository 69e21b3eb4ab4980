using Jitter2.Dynamics;
using Jitter2.LinearMath;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Engine;

/// <summary>Gives the object to physics: it falls, is pushed and turns.</summary>
public sealed class RigidBody : Component
{
    /// <summary>If code moves a body further than this in one step, in metres, the body jumps there and pushes nobody on the way.</summary>
    private const float TeleportDistance = 1;
    private Vector3 _velocity;
    private Vector3 _force;
    private int _transformVersion = -1;

    [Authored]
    public float Mass
    {
        get;
        set
        {
            field = value;
            MassChanged();
        }
    } = 1;

    /// <summary>Each step, velocity becomes (velocity + gravity · step) · (1 − drag · step).</summary>
    [Authored]
    public float Drag { get; set; }

    [Authored]
    public float AngularDrag { get; set; } = 0.05f;

    /// <summary>0 slides along floors and walls. Between two falling bodies the higher value counts, as for <see cref="Bounce"/>.</summary>
    [Authored]
    public float Friction { get; set; } = 0.2f;

    /// <summary>The part of its speed with which it comes back from a hit, 0 to 1.</summary>
    [Authored]
    public float Bounce { get; set; }

    [Authored]
    public bool Gravity { get; set; } = true;

    /// <summary>Moved by code only; it pushes others and is never pushed.</summary>
    [Authored]
    public bool Kinematic
    {
        get;
        set
        {
            field = value;
            MassChanged();
        }
    }

    [Authored]
    public bool FreezeRotation { get; set; }

    public Vector3 Velocity
    {
        get => Solid is null ? _velocity : Solid.Velocity.ToEngine();
        set
        {
            _velocity = value;
            if (Solid is not null && !Kinematic)
                Solid.Velocity = value.ToSolver();
        }
    }

    /// <summary>Its counterpart in the physics solver while it runs.</summary>
    internal SolverBody? Solid { get; private set; }

    /// <summary>In metres from the object's origin, along its axes.</summary>
    internal Vector3 CenterOfMass { get; set; }

    /// <summary>Half the size of its thinnest part; what moves further in a step could pass through a wall.</summary>
    internal float Thickness { get; set; }

    /// <summary>Pushes once.</summary>
    public void AddImpulse(Vector3 impulse) => Velocity += impulse / Mass;

    /// <summary>Pushes for this step.</summary>
    public void AddForce(Vector3 force) => _force += force;

    protected override void OnEnable() => App.Physics.Add(this);

    protected override void OnDisable() => App.Physics.Remove(this);

    internal void AttachSolverBody(SolverBody solid)
    {
        Solid = solid;
        Solid.Velocity = _velocity.ToSolver();
        _transformVersion = -1;
    }

    internal SolverBody DetachSolverBody()
    {
        var solid = Solid!;
        _velocity = Velocity;
        Solid = null;
        return solid;
    }

    /// <summary>Takes over what code has set since the last step, and lets the body fall.</summary>
    internal void BeforeStep(Vector3 gravity, float seconds)
    {
        var solid = Solid!;
        var motion = Kinematic ? MotionType.Kinematic : MotionType.Dynamic;
        if (solid.MotionType != motion)
            solid.MotionType = motion;
        solid.AllowedMotion = FreezeRotation ? MotionAxes.Linear : MotionAxes.All;
        // The solver takes the higher value of two touching bodies. With 0 for kinematic ones, the value of the falling body counts.
        solid.Friction = Kinematic ? 0 : Math.Max(0, Friction);
        solid.Restitution = Kinematic ? 0 : Math.Clamp(Bounce, 0, 1);
        var force = _force;
        _force = Vector3.Zero;
        if (Kinematic)
        {
            MoveKinematic(solid, seconds);
            return;
        }

        if (Owner.TransformVersion != _transformVersion)
        {
            solid.Position = CenterInWorld().ToSolver();
            solid.Orientation = Owner.Rotation.ToSolver();
        }
        // Our own rule for gravity and drag. Forces go in here too, because the solver's own act one step late.
        var velocity = solid.Velocity.ToEngine() + ((Gravity ? gravity : Vector3.Zero) + force / Mass) * seconds;
        velocity *= MathF.Max(0, 1 - Drag * seconds);
        solid.Velocity = velocity.ToSolver();
        solid.AngularVelocity *= MathF.Max(0, 1 - AngularDrag * seconds);
        // Continuous collision detection costs extra work, so only bodies have it that could pass through a wall within the step.
        solid.EnableCcd = velocity.Length() * seconds > Thickness;
    }

    /// <summary>Puts the object where the solver has moved the body.</summary>
    internal void AfterStep()
    {
        if (Kinematic)
            return;
        var rotation = FreezeRotation ? Owner.Rotation : Solid!.Orientation.ToEngine();
        Owner.Position = Solid!.Position.ToEngine() - Vector3.Transform(CenterOfMass, rotation);
        if (!FreezeRotation)
            Owner.Rotation = rotation;
        _ = Owner.Position; // the version only grows at the first move after a read, so without this one it would miss later moves
        _transformVersion = Owner.TransformVersion;
    }

    /// <summary>
    /// The solver needs the speed of a body that code moves, for what it pushes or carries. One that stands still must be told too, or it
    /// keeps its last speed.
    /// </summary>
    private void MoveKinematic(SolverBody solid, float seconds)
    {
        var goal = CenterInWorld().ToSolver();
        var offset = goal - solid.Position;
        var turn = Owner.Rotation.ToSolver() * JQuaternion.Conjugate(solid.Orientation);
        if (offset.LengthSquared() > TeleportDistance * TeleportDistance)
        {
            solid.Position = goal;
            offset = JVector.Zero;
        }
        solid.Velocity = offset * (1 / seconds);
        // A quaternion and its negative are the same turn; the sign takes the shorter way.
        solid.AngularVelocity = new JVector(turn.X, turn.Y, turn.Z) * ((turn.W < 0 ? -2 : 2) / seconds);
    }

    internal Vector3 CenterInWorld() => Owner.Position + Vector3.Transform(CenterOfMass, Owner.Rotation);

    private void MassChanged()
    {
        if (Running)
            App.Physics.MarkDirty(this);
    }
}
