using System.Runtime.CompilerServices;

namespace Tesmira.Features;

/// <summary>
/// Moves the stage's camera around the avatar. One finger turns the avatar and tilts the camera; two bring it nearer or aside.
/// </summary>
public sealed partial class CameraZoomer : Component
{
    /// <summary>Where the avatar stands; the camera looks towards +Z.</summary>
    internal const float AvatarZ = 1.4f;

    /// <summary>How far below the owner's head the camera of a live stands.</summary>
    internal const float HeadOverCamera = 0.1f;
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

    /// <summary>Finger movements are scaled to this width, so that a swipe across the screen has the same effect at every resolution.</summary>
    private const float ReferenceWidth = 1080;

    // Degrees and metres for each pixel that a finger moves, on a screen of the reference width.
    private const float TurnPerPixel = 0.15f;
    private const float TiltPerPixel = 0.1f;
    private const float SidewaysPerPixel = 0.002f;
    private const float UpwardsPerPixel = 0.003f;

    /// <summary>In metres: two fingers that spread by a tenth bring the camera a tenth of this nearer.</summary>
    private const float MetresPerPinch = 3;

    /// <summary>How far below the highest hat the point lies that stays where it is in the picture while the camera comes nearer.</summary>
    private const float ZoomBelowHat = 0.2f;

    /// <summary>The same for guests behind, who stand higher and grow more slowly.</summary>
    private const float ZoomBelowBackLine = 0.5f;

    /// <summary>Two fingers whose distance changes less than this shift the view instead of zooming.</summary>
    private const float PinchThreshold = 0.01f;

    /// <summary>The farther away the camera, the smaller the range of its tilt, but never smaller than this part of the full range.</summary>
    private const float MinTiltRange = 0.3f;

    private const float SecondsToTurn = 0.45f;

    private static readonly TransformStep NoStep = new(0, default, default, 1, 0);

    private readonly ReactiveProperty<float> _avatarRotationY = new();

    /// <summary>
    /// How far each character's hat reaches above where its avatar stands, by what was given for it or else by the character. Kept from one zoom to the
    /// next, so that the viewers' picture doesn't nod with anybody.
    /// </summary>
    private readonly ConditionalWeakTable<object, StrongBox<float?>> _hats = [];

    [Authored]
    private readonly TransformGesture _gesture;

    [Authored]
    private readonly AvatarEmoteController _avatarEmoteController;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    private SceneObject? _targetCamera;
    private CameraPosition _position;
    private bool _isZoomEnabled;
    private bool _resetZoomFinished;
    private float _offsetY;
    private float _radius = AvatarZ - NearZ;

    /// <summary>How far the user has turned the avatar, in degrees.</summary>
    public ReadOnlyReactiveProperty<float> AvatarRotationY => _avatarRotationY;

    public TransformGesture Gesture => _gesture;

    /// <summary>Where the latest preset has put the camera, and how far it looks down there, in degrees.</summary>
    public (Vector3 Place, float Tilt) PresetView { get; private set; }

    /// <summary>How much higher than its own preset a viewer's camera stands while that of the broadcaster, who may be taller, is at theirs.</summary>
    public float HeightOverPreset => CanMoveCamera ? 0 : _heightOfBroadcaster - PresetView.Place.Y ?? 0;

    /// <summary>A viewer's camera follows that of the broadcaster.</summary>
    private bool CanMoveCamera => !_sarnetMotionSyncService.IsViewer;

    private float Tilt => Rotations.Difference(0, TargetCamera!.LocalAngles.X);

    private SceneObject? TargetCamera
    {
        get
        {
            if (_targetCamera == null)
                _targetCamera = App.Scene.MainCamera?.Owner;
            return _targetCamera;
        }
    }

    /// <summary>Lets fingers move the camera, or not.</summary>
    /// <param name="targetRoot">The avatar.</param>
    /// <param name="focusTarget">The part of it that should be in the middle, where the preset allows it; or null.</param>
    public void SetZoomEnabled(bool isZoomEnabled, Original original, SceneObject targetRoot, SceneObject? focusTarget)
    {
        if (ApplyOffset(original) || (isZoomEnabled && !_isZoomEnabled))
            ForceResetTargetCameraPosition(targetRoot, focusTarget);
        _isZoomEnabled = isZoomEnabled;
    }

    /// <summary>Goes to a preset. If that is the current one already, the camera stays where the user has moved it.</summary>
    public void ResetZoom(CameraPosition position, Original original, SceneObject targetRoot, SceneObject? focusTarget)
    {
        if (!ApplyOffset(original) && _resetZoomFinished && position == _position)
            return;
        _position = position;
        _resetZoomFinished = true;
        ForceResetTargetCameraPosition(targetRoot, focusTarget);
    }

    /// <summary>Goes to the current preset again.</summary>
    public void ForceResetTargetCameraPosition(SceneObject targetRoot, SceneObject? focusTarget)
    {
        if (TargetCamera == null)
            return;
        var (height, z, tilt) = FindPreset(_position, focusTarget);
        TargetCamera.KillTweens();
        // In a live the camera stays in front of the stage's centre, because the owner steps aside for guests.
        var x = _position == CameraPosition.LiveDefault ? 0 : targetRoot.Position.X;
        TargetCamera.LocalPosition = new Vector3(x, height, z);
        TargetCamera.LocalAngles = new Vector3(tilt, 0, 0);
        ResetOrbit();
        PresetView = (TargetCamera.LocalPosition, Tilt);
        SendData();
    }

    /// <summary>Raises presets and limits for the taller body, and returns whether that changes anything.</summary>
    public bool ApplyOffset(Original original)
    {
        var previousOffset = _offsetY;
        _offsetY = original == Original.M001 ? M001OffsetY : 0;
        return _offsetY != previousOffset;
    }

    /// <summary>Moves the camera back, so that guests fit into the picture.</summary>
    public void TweenCollabInitial(float yOffset, float zOffset, float time) => SetCameraPosition(new Vector3(0, yOffset + 1, zOffset + FarZ), time);

    /// <summary>Moves the camera to a position, looking straight ahead. A viewer's camera jumps there.</summary>
    public void SetCameraPosition(Vector3 position, float tweenDuration)
    {
        if (TargetCamera == null)
            return;
        TargetCamera.KillTweens();
        TargetCamera.LocalRotation = Quaternion.Identity;
        var move = TargetCamera.MoveTo(position, tweenDuration).With(Ease.OutQuad).Then(ResetOrbit).Then(SendData);
        if (!CanMoveCamera || tweenDuration <= 0)
            move.Complete();
    }

    public void AdjustCameraVerticalPosition() => TargetCamera?.LocalPosition -= new Vector3(0, 0.38f, 0);

    /// <summary>Moves another camera from now on.</summary>
    public void SwitchTargetCamera(SceneObject newTargetCamera)
    {
        _targetCamera = newTargetCamera;
        _resetZoomFinished = false;
    }

    /// <summary>Turns the avatar to the front.</summary>
    public void ResetAvatarRotationY()
    {
        this.KillTweens();
        _avatarRotationY.Value = 0;
    }

    /// <summary>Turns the avatar smoothly to this angle, unless a finger turns it meanwhile.</summary>
    public void TurnAvatar(float degrees)
    {
        this.KillTweens();
        if (_avatarRotationY.Value != degrees)
            Tween.Value(_avatarRotationY.Value, degrees, SecondsToTurn, angle => _avatarRotationY.Value = angle).With(Ease.InOutSine).BoundTo(this);
    }

    protected override void OnStart()
    {
        SetUpSync();
        Gesture.Moved.Where(_ => Enabled).Do(UpdateByGesture).Subscribe(_ => SendData()).AddTo(this);
    }

    protected override void OnDestroy() => _avatarRotationY.Dispose();

    /// <summary>Lets gestures continue from where the camera is now.</summary>
    private void ResetOrbit()
    {
        _radius = AvatarZ - TargetCamera!.LocalPosition.Z;
        UpdateByGesture(NoStep);
    }

    private (float Height, float Z, float Tilt) FindPreset(CameraPosition position, SceneObject? focusTarget)
    {
        var focus = focusTarget != null ? focusTarget.Position.Y : _offsetY + MiddleY;
        return position switch
        {
            CameraPosition.Far => (_offsetY + FarBottomY, FarZ, 0),
            CameraPosition.FarLookDown => (_offsetY + FarBottomY, FarZ, 15),
            CameraPosition.ProfileAvatarHeadFocusFar => (_offsetY + MiddleY, -2.5f, 0),
            CameraPosition.SignUpNear => (focus, -1.4f, 0),
            CameraPosition.LiveDefault => (focusTarget != null ? focus - HeadOverCamera : focus, -1.2f, 0),
            CameraPosition.NearLookDown => (_offsetY + (MiddleY + BottomY) / 2, BetweenZ, 15),
            CameraPosition.Middle => (focus, BetweenZ, 0),
            _ => (focus, NearZ, 0),
        };
    }

    private void UpdateByGesture(TransformStep step)
    {
        if (TargetCamera == null || !_isZoomEnabled || _avatarEmoteController.IsActiveAvatarEmoteCircle)
            return;
        var movement = step.Movement * ReferenceWidth / App.Screen.ColumnWidth;
        if (CanMoveCamera)
            Orbit(TargetCamera, step, movement);
        if (step.TouchCount == 1)
        {
            this.KillTweens();
            _avatarRotationY.Value = Math.Clamp(_avatarRotationY.Value - TurnPerPixel * movement.X, -MaxAvatarRotY, MaxAvatarRotY);
        }
    }

    /// <summary>
    /// What stays at its height in the picture while the camera comes nearer. On air everybody's hat has to stay in it. Whoever has moved the view
    /// further down zooms in on its middle.
    /// </summary>
    private float FindZoomHeight(SceneObject camera, float middle)
    {
        if (_position != CameraPosition.LiveDefault || camera.Get<Camera>() is not { } lens)
            return middle;
        var heights =
            from avatar in App.Scene.GetAll<AvatarModerator>()
            let top = FindTopOfHat(avatar)
            where top is { } y && lens.IsInPicture(lens.ToScreen(avatar.Owner.Position with { X = camera.Position.X, Y = y }))
            select top - (avatar.AvatarType is AvatarType.Remote2 or AvatarType.Remote3 ? ZoomBelowBackLine : ZoomBelowHat);
        return heights.Max() ?? middle;
    }

    private float? FindTopOfHat(AvatarModerator avatar)
    {
        var y = avatar.Owner.Position.Y;
        return avatar.CharacterView is { } character
            ? y + _hats.GetValue(character.Headwear ?? (object)character, _ => new(character.GetTopOfHeadwear() - y)).Value
            : null;
    }

    /// <summary>Moves the camera by one step of a gesture, within its limits.</summary>
    private void Orbit(SceneObject camera, TransformStep step, Vector2 movement)
    {
        var pivot = camera.LocalPosition + Vector3.Transform(Vector3.UnitZ, camera.LocalRotation) * _radius;
        var tilt = Tilt;
        var previousRadius = _radius;
        if (step.TouchCount == 1)
            tilt += TiltPerPixel * movement.Y;
        else if (step.TouchCount == 2 && Math.Abs(step.Scale - 1) > PinchThreshold)
            _radius -= MetresPerPinch * (step.Scale - 1);
        else if (step.TouchCount == 2)
        {
            pivot.X -= SidewaysPerPixel * movement.X;
            pivot.Y -= UpwardsPerPixel * movement.Y;
        }

        _radius = Math.Clamp(_radius, AvatarZ - NearZ, AvatarZ - FarZ);
        if (step.TouchCount == 2 && _radius != previousRadius)
        {
            _hats.Clear();
            pivot.Y = float.Lerp(FindZoomHeight(camera, pivot.Y), pivot.Y, _radius / previousRadius);
        }
        var nearness = (AvatarZ - _radius - FarZ) / (NearZ - FarZ);
        pivot.Y = Math.Clamp(pivot.Y, _offsetY + BottomY, _offsetY + MiddleY + nearness * (TopY - MiddleY));
        pivot.X = Math.Clamp(pivot.X, -MaxSideX, MaxSideX);
        var lowness = Math.Clamp((MinRotXRestrictStartBottomY - pivot.Y) / (MinRotXRestrictStartBottomY - BottomY), 0, 1);
        var tiltable = Math.Max(nearness, MinTiltRange);
        tilt = Math.Clamp(tilt, tiltable * float.Lerp(MinRotX, BottomYNearMinRotX, lowness), tiltable * MaxRotX);

        camera.LocalAngles = new Vector3(tilt, 0, 0);
        camera.LocalPosition = pivot - Vector3.Transform(Vector3.UnitZ, camera.LocalRotation) * _radius;
    }
}
