namespace Tesmira.Worlds;

// In first person: boards and films, seen straight and whole. From where the user is, they would be slanted and cut off.
public sealed partial class WorldCameraManager
{
    /// <summary>The parts of the picture's width and height that the target fills, whichever is reached first.</summary>
    private const float TargetWidth = 0.95f;
    private const float TargetHeight = 0.8f;

    /// <summary>Whoever has moved this far, in metres, looks with their own eyes again.</summary>
    private const float StepAway = 0.1f;

    private readonly SerialDisposable _targetView = new();

    /// <summary>Looks at the board or screen before which the user stands, until they move. Does nothing elsewhere.</summary>
    public void LookAtTargetBefore(SceneObject user)
    {
        var place = user.Position;
        var target = App
            .Scene.GetAll<ViewTarget>()
            .Where(target => target.IsBefore(place) && (target.IsAheadOf(user) || target.IsAheadOf(Camera.Owner)))
            .MinBy(target => Vector3.Distance(target.Owner.Position, place));
        if (target == null)
            return;
        LookAtWhole(target.Owner.Position, target.Owner.Angles.Y, target.Size);
        var pivot = Parameter.LookAtPositionOrigin;
        _targetView.Disposable = App
            .Frame.Watch(() => Parameter.LookAtPositionOrigin == pivot && (user == null || Vector3.Distance(user.Position, place) > StepAway))
            .Where(static hasLeft => hasLeft)
            .Subscribe(_ => ResetLookAtPositionOrigin());
    }

    /// <summary>In first person, looks from where all of it is in the picture, until the mode is set again.</summary>
    /// <param name="middle">Of what is seen.</param>
    /// <param name="direction">In which to look at it, in degrees around the vertical.</param>
    /// <param name="size">In metres.</param>
    public void LookAtWhole(Vector3 middle, float direction, Vector2 size)
    {
        _targetView.Disposable = null;
        var height = MathF.Tan(float.DegreesToRadians(Camera.FieldOfView / 2));
        var width = height * Camera.PixelSize.X / Camera.PixelSize.Y;
        var distance = Math.Max(size.X / (2 * width * TargetWidth), size.Y / (2 * height * TargetHeight));
        // The camera is before the point around which it turns.
        var eye = middle - (distance + MinFpsRadius) * Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, direction, 0));
        Parameter = DefaultFps with { Angle = new(0, direction + 180), LookAtPositionOrigin = PivotOf(eye) };
    }
}
