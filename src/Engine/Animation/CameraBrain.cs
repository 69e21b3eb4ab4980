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

    /// <summary>What a timeline wants seen; it wins over all priorities.</summary>
    internal DirectedShot? Shot { get; set; }

    internal void Follow(VirtualCamera? best, float seconds)
    {
        if (Shot is { } shot && shot.To != null && Owner.Get<Camera>() is { } directed)
        {
            var from = shot.From != null ? shot.From : best;
            Showing = shot.To;
            _passed = BlendSeconds;
            Show(directed, from == null || shot.Part >= 1 ? View.Of(shot.To) : View.Of(from).Towards(View.Of(shot.To), shot.Part), shot.To);
            return;
        }

        if (best == null || Owner.Get<Camera>() is not { } camera)
        {
            Showing = null;
            return;
        }

        if (best != Showing)
        {
            // What is on show now is where the way begins; the very first view has none. A destroyed camera equals null, but it was a view.
            _passed = ReferenceEquals(Showing, null) ? BlendSeconds : 0;
            _from = new View(Owner.Position, Owner.Rotation, camera.FieldOfView);
            Showing = best;
        }

        _passed += seconds;
        var part = _passed < BlendSeconds ? BlendEase.At(_passed / BlendSeconds) : 1;
        Show(camera, part < 1 ? _from.Towards(View.Of(best), part) : View.Of(best), best);
    }

    private void Show(Camera camera, View view, VirtualCamera lens)
    {
        Owner.Position = view.Position;
        Owner.Rotation = view.Rotation;
        camera.FieldOfView = view.FieldOfView;
        camera.Near = lens.Near;
        camera.Far = lens.Far;
    }

    private readonly record struct View(Vector3 Position, Quaternion Rotation, float FieldOfView)
    {
        public static View Of(VirtualCamera camera) =>
            new(camera.Owner.Position + Vector3.Transform(camera.Offset, camera.Owner.Rotation), camera.Owner.Rotation, camera.FieldOfView);

        public View Towards(View goal, float part) =>
            new(
                Vector3.Lerp(Position, goal.Position, part),
                Quaternion.Slerp(Rotation, goal.Rotation, part),
                float.Lerp(FieldOfView, goal.FieldOfView, part)
            );
    }
}

/// <summary>A part of the way from one camera to another; without the first, from the one that would show by priority.</summary>
internal readonly record struct DirectedShot(object Director, VirtualCamera? From, VirtualCamera? To, float Part);
