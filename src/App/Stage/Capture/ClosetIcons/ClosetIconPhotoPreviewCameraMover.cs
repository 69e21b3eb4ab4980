namespace Tesmira.Features;

/// <summary>Lets somebody place the camera of an icon: a drag turns it, E, Q, C, Z, W and S move it, P puts it back.</summary>
public sealed class ClosetIconPhotoPreviewCameraMover : Component
{
    private const float MetresPerSecond = 1;
    private const float DegreesPerScreen = 5;

    private (Vector3 Position, Quaternion Rotation) _initial;

    protected override void OnStart() => _initial = (Owner.Position, Owner.Rotation);

    protected override void OnUpdate()
    {
        if (App.Input.IsHeld(Key.P))
        {
            Owner.Position = _initial.Position;
            Owner.Rotation = _initial.Rotation;
        }
        if (App.Input.Touches is [{ TakenByUi: false } touch])
        {
            var turn = (touch.Previous - touch.Position) / new Vector2(App.Screen.Width, App.Screen.Height) * DegreesPerScreen;
            Owner.Angles = new Vector3(Owner.Angles.X + turn.Y, Owner.Angles.Y + turn.X, 0);
        }
        var direction = Owner.Right * Axis(Key.E, Key.Q) + Owner.Up * Axis(Key.C, Key.Z) + Owner.Forward * Axis(Key.W, Key.S);
        Owner.Position += direction * MetresPerSecond * App.Time.Delta;
    }

    private static int Axis(Key more, Key less) => (App.Input.IsHeld(more) ? 1 : 0) - (App.Input.IsHeld(less) ? 1 : 0);
}
