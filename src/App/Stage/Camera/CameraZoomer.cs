namespace Tesmira.Features;

/// <summary>
/// Moves the stage's camera around the avatar. One finger turns the avatar and tilts the camera; two bring it nearer or aside.
/// </summary>
public sealed partial class CameraZoomer : Component
{
    /// <summary>Where the avatar stands; the camera looks towards +Z.</summary>
    private const float AvatarZ = 1.4f;
    private const float NearZ = 0.2f;
    private const float FarZ = -3.2f;
    private const float BetweenZ = (NearZ + FarZ) / 2;
    private const float TopY = 1.9f;
    private const float MiddleY = 1.3f;
    private const float BottomY = 0.05f;
    private const float FarBottomY = 0.7f;
    private const float M001OffsetY = 0.1f;
    private const float MaxSideX = 0.3f;
    private const float MaxRotX = 30;
    private const float MinRotX = -20;
    private const float MaxAvatarRotY = 175;

    /// <summary>Below this height the camera may look up less and less, until it has to look down.</summary>
    private const float MinRotXRestrictStartBottomY = 0.5f;
    private const float BottomYNearMinRotX = 15;

    /// <summary>A movement across the picture does the same at every size.</summary>
    private const float ReferenceWidth = 1080;

    private static readonly TransformStep NoStep = new(0, default, default, 1, 0);

    private readonly ReactiveProperty<float> _avatarRotationY = new();

    [Authored]
    private readonly TransformGesture _gesture;

    [Authored]
    private readonly AvatarEmoteController _avatarEmoteController;

    private SceneObject? _targetCamera;
    private CameraPosition _position;
    private bool _isZoomEnabled;
    private float _offsetY;
    private float _radius;

    /// <summary>How far the user has turned the avatar, in degrees.</summary>
    public ReadOnlyReactiveProperty<float> AvatarRotationY => _avatarRotationY;

    public TransformGesture Gesture => _gesture;

    private float Tilt => Rotations.Difference(0, TargetCamera!.LocalAngles.X);

    private SceneObject? TargetCamera => _targetCamera != null ? _targetCamera : _targetCamera = App.Scene.MainCamera?.Owner;

    /// <summary>Lets fingers move the camera, or not.</summary>
    /// <param name="targetRoot">The avatar.</param>
    /// <param name="focusTarget">What of it should be in the middle, where the view allows; or null.</param>
    public void SetZoomEnabled(bool isZoomEnabled, Original original, SceneObject targetRoot, SceneObject? focusTarget)
    {
        if (ApplyOffset(original) || (isZoomEnabled && !_isZoomEnabled))
            ForceResetTargetCameraPosition(targetRoot, focusTarget);
        _isZoomEnabled = isZoomEnabled;
    }

    /// <summary>Goes to the view, at once or in a gentle movement that gives way to fingers.</summary>
    public void ResetZoom(CameraPosition position, Original original, SceneObject targetRoot, SceneObject? focusTarget, float seconds = 0)
    {
        ApplyOffset(original);
        _position = position;
        ForceResetTargetCameraPosition(targetRoot, focusTarget, seconds);
    }

    /// <summary>Goes to the present view again.</summary>
    public void ForceResetTargetCameraPosition(SceneObject targetRoot, SceneObject? focusTarget, float seconds = 0)
    {
        if (TargetCamera == null)
            return;
        var (height, z, tilt) = Place(_position, focusTarget);
        _radius = AvatarZ - z;
        TargetCamera.KillTweens();
        var move = TargetCamera.MoveTo(new Vector3(targetRoot.Position.X, height, z), seconds).With(Ease.InOutSine);
        var turn = TargetCamera.TurnBy(new Vector3(tilt - Tilt, 0, 0), seconds).With(Ease.InOutSine).Then(() => Move(NoStep));
        if (seconds > 0)
            return;
        move.Complete();
        turn.Complete();
    }

    /// <summary>Turns the avatar to the front.</summary>
    public void ResetAvatarRotationY() => _avatarRotationY.Value = 0;

    protected override void OnStart()
    {
        SetUpSync();
        Gesture.Began.Where(_ => TargetCamera != null).Subscribe(_ => TargetCamera!.KillTweens()).AddTo(this);
        Gesture.Moved.Where(_ => !_avatarEmoteController.IsActiveAvatarEmoteCircle).Subscribe(Move).AddTo(this);
    }

    protected override void OnDestroy() => _avatarRotationY.Dispose();

    /// <summary>Takes taller bodies into account, and tells whether that changes anything.</summary>
    private bool ApplyOffset(Original original)
    {
        var before = _offsetY;
        _offsetY = original == Original.M001 ? M001OffsetY : 0;
        return _offsetY != before;
    }

    private (float Height, float Z, float Tilt) Place(CameraPosition position, SceneObject? focusTarget)
    {
        var focus = focusTarget != null ? focusTarget.Position.Y : _offsetY + MiddleY;
        return position switch
        {
            CameraPosition.Far => (_offsetY + FarBottomY, FarZ, 0),
            CameraPosition.FarLookDown => (_offsetY + FarBottomY, FarZ, 15),
            CameraPosition.ProfileAvatarHeadFocusFar => (_offsetY + MiddleY, -2.5f, 0),
            CameraPosition.SignUpNear => (focus, -1.4f, 0),
            CameraPosition.LiveDefault => (focusTarget != null ? focus - 0.1f : focus, -1.2f, 0),
            CameraPosition.NearLookDown => (_offsetY + (MiddleY + BottomY) / 2, BetweenZ, 15),
            CameraPosition.Middle => (focus, BetweenZ, 0),
            CameraPosition.Home => (focus - 0.06f, -0.85f, 4),
            _ => (focus, NearZ, 0),
        };
    }

    /// <summary>Takes a step of the fingers, and keeps the camera within its limits.</summary>
    private void Move(TransformStep step)
    {
        if (TargetCamera == null || !_isZoomEnabled)
            return;
        var pivot = TargetCamera.LocalPosition + Vector3.Transform(Vector3.UnitZ, TargetCamera.LocalRotation) * _radius;
        var tilt = Tilt;
        var turn = _avatarRotationY.Value;
        var movement = step.Movement * ReferenceWidth / App.Screen.Width;
        if (step.TouchCount == 1)
            (tilt, turn) = (tilt + 0.1f * movement.Y, turn - 0.15f * movement.X);
        else if (step.TouchCount == 2 && Math.Abs(step.Scale - 1) > 0.01f)
            pivot += Zoom(3 * (step.Scale - 1), step.Center);
        else if (step.TouchCount == 2)
            (pivot.X, pivot.Y) = (pivot.X - 0.002f * movement.X, pivot.Y - 0.003f * movement.Y);

        var nearness = (AvatarZ - _radius - FarZ) / (NearZ - FarZ);
        pivot.Y = Math.Clamp(pivot.Y, _offsetY + BottomY, _offsetY + MiddleY + nearness * (TopY - MiddleY));
        pivot.X = Math.Clamp(pivot.X, -MaxSideX, MaxSideX);
        var lowness = Math.Clamp((MinRotXRestrictStartBottomY - pivot.Y) / (MinRotXRestrictStartBottomY - BottomY), 0, 1);
        var tiltable = Math.Max(nearness, 0.3f);
        tilt = Math.Clamp(tilt, tiltable * float.Lerp(MinRotX, BottomYNearMinRotX, lowness), tiltable * MaxRotX);

        TargetCamera.LocalAngles = new Vector3(tilt, 0, 0);
        TargetCamera.LocalPosition = pivot - Vector3.Transform(Vector3.UnitZ, TargetCamera.LocalRotation) * _radius;
        _avatarRotationY.Value = Math.Clamp(turn, -MaxAvatarRotY, MaxAvatarRotY);
    }

    /// <summary>Comes nearer, and tells how far to go aside so that what lies between the fingers stays there.</summary>
    private Vector3 Zoom(float metres, Vector2 center)
    {
        var before = _radius;
        _radius = Math.Clamp(_radius - metres, AvatarZ - NearZ, AvatarZ - FarZ);
        var camera = TargetCamera!.Require<Camera>();
        return camera.ToWorld(new Vector3(center, before - _radius)) - camera.ToWorld(new Vector3(camera.PixelSize / 2, before - _radius));
    }
}
