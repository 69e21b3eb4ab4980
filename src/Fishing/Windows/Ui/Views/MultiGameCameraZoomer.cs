namespace Tesmira.Fishing;

/// <summary>
/// The free camera, which is on while its object is active: two fingers zoom and move it, one may tilt it. The limits are in the local space of the
/// camera's parent. When switched off, it puts the camera back.
/// </summary>
[Needs(typeof(TransformGesture))]
[Needs(typeof(TapGesture))]
[Needs(typeof(SynchronizedEnable))]
public sealed class MultiGameCameraZoomer : Component
{
    /// <summary>How many units a drag over the screen's whole height counts for.</summary>
    private const float DragUnits = 10;

    /// <summary>How far one finger tilts the camera over the screen's whole height.</summary>
    private const float TiltDegrees = 90;

    [Authored]
    private readonly MultiGameCameraParam _multiGameCameraZoomerParam = new();

    [Authored]
    private readonly bool _isEnabledOneFinger;

    private readonly ReactiveProperty<bool> _isCameraEnabled = new();
    private MultiGameCameraParam? _replacedParam;
    private Camera? _gameCamera;
    private SceneObject? _targetCamera;
    private (Vector3 Position, Quaternion Rotation)? _defaultPose;
    private float _radius;
    private float _offsetY;
    private bool _isEnableControl = true;
    private Vector2 _dragged;
    private bool _canTransformX;
    private bool _canTransformY;

    public MultiGameCameraParam CurrentCameraZoomerParam => _replacedParam != null ? _replacedParam : _multiGameCameraZoomerParam;
    public TransformGesture Gesture => Owner.Require<TransformGesture>();
    public Observable<bool> OnTapped => Owner.Require<TapGesture>().Tapped.Select(static _ => true);
    public ReadOnlyReactiveProperty<bool> OnCameraEnabledAsObservable => _isCameraEnabled;

    public void SetTouchCamera(Camera? gameCamera, SceneObject targetCamera)
    {
        _gameCamera = gameCamera;
        _targetCamera = targetCamera;
    }

    /// <summary>A viewer's mode follows the owner's, and their fingers move nothing.</summary>
    public void SetEnableShareBehaviour(RoleType role, Action? onChanged = null)
    {
        var shared = Owner.Require<SynchronizedEnable>();
        shared
            .EnableSynchronizedValueObservable.Subscribe(isOn =>
            {
                Owner.Active = isOn;
                onChanged?.Invoke();
            })
            .AddTo(this);
        shared.SetEnableBehaviour(role);
        _isEnableControl &= role != RoleType.Audience;
    }

    public void ResetCameraDefaultPosition()
    {
        if (_targetCamera == null || _defaultPose is not { } pose)
            return;
        _targetCamera.Position = pose.Position;
        _targetCamera.Rotation = pose.Rotation;
    }

    public void ApplyOffset(float offsetY) => _offsetY = offsetY;

    public void UpdateMultiGameCameraParam(MultiGameCameraParam param) => _replacedParam = param;

    protected override void OnCreate()
    {
        Gesture
            .Began.Subscribe(_ =>
            {
                // The pivot lies at the avatars' depth, so that a first touch moves nothing by itself.
                if (_targetCamera != null)
                    _radius = CurrentCameraZoomerParam.AvatarZ - _targetCamera.LocalPosition.Z;
                _dragged = default;
                _canTransformX = false;
                _canTransformY = false;
            })
            .AddTo(this);
        Gesture.Moved.Where(_ => _isEnableControl && _targetCamera != null).Subscribe(step => Move(_targetCamera!, step)).AddTo(this);
    }

    protected override void OnEnable()
    {
        if (_gameCamera != null)
            _defaultPose = (_gameCamera.Owner.Position, _gameCamera.Owner.Rotation);
        ResetCameraDefaultPosition();
        _isCameraEnabled.Value = true;
    }

    protected override void OnDisable()
    {
        ResetCameraDefaultPosition();
        _isCameraEnabled.Value = false;
    }

    private static float Clamp(float value, float min, float max) => Math.Max(min, Math.Min(value, max));

    private void Move(SceneObject camera, TransformStep step)
    {
        var limits = CurrentCameraZoomerParam;
        var radiusBefore = _radius;
        camera.Position += camera.Forward * _radius;
        var pivot = camera.LocalPosition;
        var heightBefore = pivot.Y;
        var tilt = Rotations.Difference(0, camera.LocalAngles.X);
        if (step.TouchCount == 2)
        {
            var delta = step.Movement / App.Screen.Height * DragUnits;
            _dragged += delta;
            if (Math.Abs(step.Scale - 1) > limits.PinchJudge)
                _radius -= (step.Scale - 1) * 3;
            else
            {
                _canTransformX |= Math.Abs(_dragged.X) > limits.MoveJudge;
                _canTransformY |= Math.Abs(_dragged.Y) > limits.MoveJudge;
                pivot -= new Vector3(_canTransformX ? delta.X : 0, _canTransformY ? delta.Y : 0, 0) * limits.CameraSensitive;
            }
        }
        else if (step.TouchCount == 1)
            tilt += step.Movement.Y / App.Screen.Height * TiltDegrees;

        var nearest = limits.AvatarZ - limits.NearZ;
        _radius = Clamp(_radius, nearest, limits.AvatarZ - limits.FarZ);
        var zoom = limits.NearZ == limits.FarZ ? 0 : Clamp((limits.AvatarZ - _radius - limits.FarZ) / (limits.NearZ - limits.FarZ), 0, 1);
        // The farther away, the less it may rise and tilt.
        var top = limits.TopY - 0.6f + 0.6f * zoom;
        // The game's own view may look lower than the limit. It comes up to it on the way to the avatars, not with a jump at the first touch.
        var approach = Clamp((radiusBefore - _radius) / Math.Max(radiusBefore - nearest, 0.001f), 0, 1);
        var lowest = limits.BottomY + _offsetY;
        var bottom = float.Lerp(Math.Min(heightBefore, lowest), lowest, approach);
        camera.LocalPosition = pivot with { X = Clamp(pivot.X, limits.LeftX, limits.RightX), Y = Clamp(pivot.Y, bottom, top + _offsetY) };
        var tiltFactor = Math.Max(zoom, 0.3f);
        if (_isEnabledOneFinger)
            camera.LocalAngles = new Vector3(Clamp(tilt, limits.MinRotX * tiltFactor, limits.MaxRotX * tiltFactor), 0, 0);
        camera.Position -= camera.Forward * _radius;
    }
}
