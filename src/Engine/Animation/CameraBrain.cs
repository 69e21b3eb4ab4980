namespace Engine;

/// <summary>Moves the camera on its object to the virtual camera that is shown, just before drawing.</summary>
public sealed class CameraBrain : Component
{
    private View _from;
    private float _blendTime;
    private float _fieldOfView;

    public VirtualCamera? Showing { get; private set; }

    /// <summary>Seconds in which the view moves from one virtual camera to the next; 0 cuts.</summary>
    [Authored]
    public float BlendSeconds { get; set; }

    [Authored]
    public Ease BlendEase { get; set; } = Ease.InSine;

    /// <summary>
    /// The proportions for which the virtual cameras are made, as width by height. A narrower window shows the same width, and more above and
    /// below; 0 keeps the height in all windows.
    /// </summary>
    [Authored]
    public float UsualAspect { get; set; }

    /// <summary>How many times as high the present window is, for its width, as the usual one; 1 in wider windows.</summary>
    public float Tallness
    {
        get
        {
            var window = Owner.Require<Camera>().PixelSize;
            return Math.Max(1, UsualAspect * window.Y / window.X);
        }
    }

    /// <summary>The shot that a timeline asks for; it overrides all priorities.</summary>
    internal DirectedShot? Shot { get; set; }

    internal void Follow(VirtualCamera? best, float seconds)
    {
        if (Shot is { } shot && shot.To != null && Owner.Get<Camera>() is { } directed)
        {
            var from = shot.From != null ? shot.From : best;
            Showing = shot.To;
            _blendTime = BlendSeconds;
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
            // The blend begins at the current view. It is skipped if no virtual camera was showing. A destroyed one equals null, but was
            // showing: hence ReferenceEquals.
            _blendTime = ReferenceEquals(Showing, null) ? BlendSeconds : 0;
            _from = new View(Owner.Position, Owner.Rotation, _fieldOfView);
            Showing = best;
        }

        _blendTime += seconds;
        var part = _blendTime < BlendSeconds ? BlendEase.At(_blendTime / BlendSeconds) : 1;
        Show(camera, part < 1 ? _from.Towards(View.Of(best), part) : View.Of(best), best);
    }

    private void Show(Camera camera, View view, VirtualCamera virtualCamera)
    {
        Owner.Position = view.Position;
        Owner.Rotation = view.Rotation;
        _fieldOfView = view.FieldOfView;
        camera.FieldOfView = Widened(view.FieldOfView);
        camera.Near = virtualCamera.Near;
        camera.Far = virtualCamera.Far;
    }

    /// <summary>The vertical angle at which the present window shows what a virtual camera with this one sees, in degrees.</summary>
    public float Widened(float angle) =>
        Tallness > 1 ? float.RadiansToDegrees(2 * MathF.Atan(Tallness * MathF.Tan(float.DegreesToRadians(angle) / 2))) : angle;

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

/// <summary>A moment of the blend between two virtual cameras. If the first is missing, it begins at the one with the highest priority.</summary>
internal readonly record struct DirectedShot(object Director, VirtualCamera? From, VirtualCamera? To, float Part);
