namespace Engine;

/// <summary>Gives the object to physics: it falls, is pushed and turns.</summary>
public sealed class RigidBody : Component
{
    [Authored]
    public float Mass { get; set; } = 1;

    /// <summary>Each step, velocity becomes (velocity + gravity · step) · (1 − drag · step).</summary>
    [Authored]
    public float Drag { get; set; }

    [Authored]
    public float AngularDrag { get; set; } = 0.05f;

    [Authored]
    public bool Gravity { get; set; } = true;

    /// <summary>Moved by code only; it pushes others and is never pushed.</summary>
    [Authored]
    public bool Kinematic { get; set; }

    [Authored]
    public bool FreezeRotation { get; set; }

    public Vector3 Velocity
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Pushes once.</summary>
    public void AddImpulse(Vector3 impulse) => throw null!;

    /// <summary>Pushes for this step.</summary>
    public void AddForce(Vector3 force) => throw null!;
}
