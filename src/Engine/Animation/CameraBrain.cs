namespace Engine;

/// <summary>Puts the camera beside it where the showing virtual camera stands, just before drawing.</summary>
public sealed class CameraBrain : Component
{
    private View _from;
    private float _passed;

    public VirtualCamera? Showing { get; private set; }

    /// <summary>Seconds of the way from one to the next; 0 cuts.</summary>
    [Authored]
    public float BlendSeconds { get; set; }

    [Authored]
    public Ease BlendEase { get; set; } = Ease.InSine;

    internal void Follow(VirtualCamera? best, float seconds)
    {
        if (best == null || Owner.Get<Camera>() is not { } camera)
        {
            Showing = null;
            return;
        }

        if (best != Showing)
        {
            // What is on show now is where the way begins; the very first view has none.
            _passed = ReferenceEquals(Showing, null) ? BlendSeconds : 0;
            _from = new View(Owner.Position, Owner.Rotation, camera.FieldOfView);
            Showing = best;
        }

        _passed += seconds;
        var part = _passed < BlendSeconds ? BlendEase.At(_passed / BlendSeconds) : 1;
        var goal = new View(best.Owner.Position, best.Owner.Rotation, best.FieldOfView);
        var view = part < 1 ? _from.Towards(goal, part) : goal;
        (Owner.Position, Owner.Rotation, camera.FieldOfView) = (view.Position, view.Rotation, view.FieldOfView);
        (camera.Near, camera.Far) = (best.Near, best.Far);
    }

    private readonly record struct View(Vector3 Position, Quaternion Rotation, float FieldOfView)
    {
        public View Towards(View goal, float part) =>
            new(
                Vector3.Lerp(Position, goal.Position, part),
                Quaternion.Slerp(Rotation, goal.Rotation, part),
                float.Lerp(FieldOfView, goal.FieldOfView, part)
            );
    }
}
