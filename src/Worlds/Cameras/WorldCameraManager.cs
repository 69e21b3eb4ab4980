namespace Tesmira.Worlds;

/// <summary>The user's camera in a world: its parameters, and the gestures that change them.</summary>
public sealed partial class WorldCameraManager(MainCameraService mainCameraService, AvatarEmoteControllerHolder emotes) : IDisposable
{
    /// <summary>From this distance on, pan and zoom grow with the distance.</summary>
    public const float TpsRadiusScaleUnit = 2;
    public const float MinTpsRadius = 0.5f;
    public const float MinFpsRadius = 0.2f;

    private const float HeadHeight = 1.5f;
    private const float MaxPitch = 45;

    /// <summary>So far to each side a rider in first person can look, in degrees: as far as to the next seat of a carousel.</summary>
    private const float MaxHeadTurn = 140;

    /// <summary>So many degrees beside a head in the middle of the picture, somebody behind it is seen, also in a narrow window.</summary>
    private const float BesideHead = 10;

    /// <summary>
    /// From the picture's middle to the heads of two who sit together, as a part of the way to its side; and in degrees at most. Further apart, a pole of
    /// the carousel would be before one of them.
    /// </summary>
    private const float PairWidth = 0.5f;
    private const float MaxAside = 14;

    /// <summary>The priority of a framed view, above that of the views that the scene recommends.</summary>
    private const int FramePriority = (int)WorldRecommendCameraPriority.Max + 1;

    /// <summary>After all that moves an avatar, and just before the virtual cameras.</summary>
    private const int CameraLateOrder = 39;

    /// <summary>
    /// In first person the camera looks away from the point around which it turns, so its yaw is half a turn from the avatar's. It looks a little down:
    /// the way ahead is in the picture then, and from a seat a film as well as a fire.
    /// </summary>
    private static readonly WorldCameraParameter DefaultFps = new(WorldCameraMode.Fps, MinFpsRadius, new(0, HeadHeight, 0), new(5, 180));
    private static readonly WorldCameraParameter DefaultTps = new(WorldCameraMode.Tps, TpsRadiusScaleUnit, new(0, HeadHeight, 0), new(15, 0));

    private readonly Subject<Unit> _onShouldCameraUpdate = new();
    private readonly Subject<Unit> _onAfterCameraUpdated = new();
    private readonly Subject<Unit> _onGesture = new();
    private readonly CompositeDisposable _subscriptions = [];
    private WorldCameraParameter _defaultTps = DefaultTps;

    /// <summary>The user's own view, and over it those that are framed, such as a seat's and the closet's. The last one is shown.</summary>
    private readonly List<View> _views = [new(DefaultTps, zoomsToFace: true)];

    /// <summary>The camera's, while a view is framed.</summary>
    private int _ownPriority;
    private WorldCameraClampData? _clampData;
    private float _maxTpsRadius = float.PositiveInfinity;
    private bool _enableGesture;
    private bool _isSeated;

    /// <summary>How far a rider in first person looks away from where the seat faces, in degrees.</summary>
    private float _headTurn;
    private bool _isFramingPhoto;

    /// <summary>Null until <see cref="Register"/>.</summary>
    public Camera Camera { get; private set; } = null!;

    /// <summary>On the camera's object or above it, in a scene that blends to other views.</summary>
    public VirtualCamera? VirtualCamera { get; private set; }

    /// <summary>The vertical angle of the user's own view, in degrees. The camera itself may still be on its way back from another one.</summary>
    public float FieldOfView =>
        VirtualCamera != null && Camera.Owner.Get<CameraBrain>() is { } brain ? brain.Widened(VirtualCamera.FieldOfView) : Camera.FieldOfView;

    /// <summary>The object that the parameters position.</summary>
    public SceneObject CameraTransform => VirtualCamera != null ? VirtualCamera.Owner : Camera.Owner;

    public WorldCameraParameter Parameter
    {
        get => _views[^1].Parameter;
        private set => _views[^1].Parameter = value;
    }

    /// <summary>The user's own view, also while a closet or a photo shows another.</summary>
    public WorldCameraParameter ChosenParameter => _views[0].Parameter;

    /// <summary>How many views lie over the user's own: that of a seat, for example, and over it that of the closet.</summary>
    public int FramedViews => _views.Count - 1;

    public bool IsUseClampData => _clampData is not null;

    /// <summary>Emits late in each frame, when cameras must be positioned.</summary>
    public Observable<Unit> OnShouldCameraUpdate => _onShouldCameraUpdate;

    public Observable<Unit> OnAfterCameraUpdated => _onAfterCameraUpdated;

    /// <summary>The user turns, moves or zooms the view.</summary>
    public Observable<Unit> OnGesture => _onGesture;

    public void Register(Camera camera, bool enableCameraCollision, float cameraCollisionThreshold, float maxTpsRadius)
    {
        Camera = camera;
        VirtualCamera = camera.Owner.GetAbove<VirtualCamera>();
        _enableCameraCollision = enableCameraCollision;
        _cameraCollisionThreshold = cameraCollisionThreshold;
        _maxTpsRadius = maxTpsRadius;
    }

    public void Setup(TransformGesture? gesture)
    {
        if (gesture != null)
            gesture
                .Moved.Where(_ => _enableGesture && !(emotes.Controller != null && emotes.Controller.IsActiveAvatarEmoteCircle))
                .Subscribe(UpdateCameraParameterByGesture)
                .AddTo(_subscriptions);
        mainCameraService.SetMainCamera(Camera);
        _subscriptions.Add(Disposable.Create(mainCameraService.Reset));
        _subscriptions.Add(Disposable.Create(_clearView.End));
        _subscriptions.Add(_targetView);
        // On an object of its own: features switch the camera's off while they show another.
        var ticker = new SceneObject("WorldCameraUpdate");
        _touchedPose = WorldPose.Of(Camera.Owner);
        App.Frame.Each(Stage.Start).Subscribe(_ => NoticeTouch()).AddTo(_subscriptions);
        _subscriptions.Add(Disposable.Create(() => ticker.Destroy()));
        ticker
            .Each(Stage.Late, CameraLateOrder)
            .Subscribe(_ =>
            {
                _onShouldCameraUpdate.OnNext(default);
                _onAfterCameraUpdated.OnNext(default);
            })
            .AddTo(_subscriptions);
    }

    public void EnableGesture() => _enableGesture = true;

    public void DisableGesture() => _enableGesture = false;

    /// <summary>
    /// Whether the user sits. Then the seat says where the body faces, so gestures in first person only turn the head.
    /// </summary>
    public void FreezeRotationYIfFps(bool enable)
    {
        _isSeated = enable;
        if (!enable)
            _headTurn = 0;
    }

    public void SetCameraClampData(WorldCameraClampData? clampData) => _clampData = clampData;

    /// <summary>Also resets the parameters to that mode's defaults.</summary>
    public void SetCameraMode(WorldCameraMode mode)
    {
        _headTurn = 0;
        Parameter = mode == WorldCameraMode.Fps ? DefaultFps : _defaultTps;
        EndZoom();
    }

    public void ResetParameter() => SetCameraMode(Parameter.Mode);

    public void SetOverrideDefaultTpsParameter(float radius, Vector3 lookAtOffset, Vector2 angle)
    {
        _defaultTps = new(WorldCameraMode.Tps, radius, lookAtOffset, angle);
        ResetParameter();
    }

    /// <summary>Does nothing in first person.</summary>
    public void SetTpsParameter(float radius, Vector3 lookAtOffset, Vector2 angle)
    {
        if (Parameter.Mode != WorldCameraMode.Tps)
            return;
        if (_clampData is { } limits)
            lookAtOffset = new(
                limits.XClampData.Clamp(lookAtOffset.X),
                limits.YClampData.Clamp(lookAtOffset.Y),
                limits.ZClampData.Clamp(lookAtOffset.Z)
            );
        radius = radius < MinTpsRadius ? MinTpsRadius : Math.Min(radius, _clampData?.ZClampData.ClampMax ?? _maxTpsRadius);
        Parameter = Parameter with { Radius = radius, LookAtOffset = lookAtOffset };
        SetAngle(angle);
    }

    public void SetAngle(Vector2 cameraAngle) => Parameter = Parameter with { Angle = Limit(cameraAngle) };

    /// <summary>The nearest angle that this stage allows.</summary>
    public Vector2 Limit(Vector2 cameraAngle)
    {
        var pitch = cameraAngle.X >= 180 ? cameraAngle.X - 360 : cameraAngle.X;
        return _clampData is { } limits
            ? new(Math.Max(limits.XAngleClampData.Clamp(pitch), LowestPitch), limits.YAngleClampData.ClampAngle(cameraAngle.Y))
            : new(Math.Clamp(pitch, -MaxPitch, MaxPitch), cameraAngle.Y);
    }

    /// <summary>Turns the camera to look in the direction that the avatar faces.</summary>
    public void UpdateCameraAngleYByAvatar(SceneObject avatar) => LookTo(avatar.Angles.Y);

    /// <summary>Turns the camera to look in this direction, in degrees around the vertical.</summary>
    public void LookTo(float direction) =>
        SetAngle(Parameter.Angle with { Y = direction + (Parameter.Mode == WorldCameraMode.Fps ? 180 + _headTurn : 0) });

    /// <summary>
    /// In third person. Also turns what the user has moved the view to: else the camera would come near to their face and go away again with each round.
    /// </summary>
    public void TurnWithSeat(float degrees)
    {
        var turn = Rotations.FromAngles(0, degrees, 0);
        if (_views[^1].BeforeZoom is { } before)
            _views[^1].BeforeZoom = before with { LookAtOffset = Vector3.Transform(before.LookAtOffset, turn) };
        SetTpsParameter(Parameter.Radius, Vector3.Transform(Parameter.LookAtOffset, turn), Parameter.Angle + new Vector2(0, degrees));
    }

    /// <summary>Call it with each step on foot. On a carousel the view would circle round the user, through seats and posts: it turns, too.</summary>
    /// <param name="carousel">On whose floor the user is.</param>
    public void TurnWithFloor(WorldMovementSync? carousel, float degrees)
    {
        _carousel = carousel;
        if (carousel == null || degrees == 0)
            return;
        if (Parameter.Mode == WorldCameraMode.Tps)
            TurnWithSeat(degrees);
        else
            SetAngle(Parameter.Angle + new Vector2(0, degrees));
    }

    /// <summary>Turns the camera to a friend. In third person they are seen beside the user's own head, which would hide them.</summary>
    public void LookPast(Vector3 user, Vector3 friend)
    {
        var way = (friend - user) with { Y = 0 };
        var direction = float.RadiansToDegrees(MathF.Atan2(way.X, way.Z));
        if (Parameter.Mode == WorldCameraMode.Tps)
        {
            // To the side to which the camera has to turn less.
            var side = MathF.CopySign(1, Rotations.Difference(direction, Parameter.Angle.Y));
            // In the triangle of the three, the angles at the camera and at the friend.
            var besideHead = MathF.Sin(float.DegreesToRadians(BesideHead));
            var sine = Parameter.Radius * besideHead / Math.Max(way.Length(), MinTpsRadius);
            direction += side * (BesideHead + float.RadiansToDegrees(MathF.Asin(Math.Min(1, sine))));
            // From near the head is so large that the camera has to step aside, too.
            var step = Math.Max(0, TpsRadiusScaleUnit - Parameter.Radius) * besideHead;
            var aside = -side * step * Vector3.Transform(Vector3.UnitX, Rotations.FromAngles(0, direction, 0));
            SetTpsParameter(Parameter.Radius, aside with { Y = Parameter.LookAtOffset.Y }, Parameter.Angle);
        }
        LookTo(direction);
    }

    /// <summary>In first person. The seat goes on to say where the body faces.</summary>
    public void TurnHeadTo(WorldPlayer rider, WorldPlayer friend)
    {
        var head = friend.FeetBelowHead;
        var facing = rider.Owner.Angles.Y;
        // Whoever looks aside leans back, so that the friend is in another direction than from the seat.
        var direction = YawFrom(EyeOf(rider, YawFrom(SeatedEyeOf(rider)) + 180));
        _headTurn = Rotations.Difference(facing, direction);
        LookTo(facing);

        float YawFrom(Vector3 eye) => float.RadiansToDegrees(MathF.Atan2(head.X - eye.X, head.Z - eye.Z));
    }

    /// <summary>
    /// The third-person view in which the user's head and that of a friend who sits near are equally far from the picture's middle. Of the two such
    /// views it is the one that shows more of the user's face.
    /// </summary>
    /// <param name="facing">The user's, in degrees around the vertical.</param>
    /// <param name="radius">From the user to the camera.</param>
    /// <returns>The point to look at, as high as the user's, and the direction in which to look.</returns>
    public (Vector3 LookAt, float Direction) FrameBoth(Vector3 user, Vector3 friend, float facing, float radius)
    {
        var way = (friend - user) with { Y = 0 };
        var toFriend = float.RadiansToDegrees(MathF.Atan2(way.X, way.Z));
        var halfWidth = MathF.Tan(float.DegreesToRadians(Camera.FieldOfView / 2)) * Camera.PixelSize.X / Camera.PixelSize.Y;
        var aside = Math.Min(MathF.Atan(PairWidth * halfWidth), float.DegreesToRadians(MaxAside));
        // In the triangle of the three, the angles at the camera and at the friend.
        var sine = radius * MathF.Sin(2 * aside) / Math.Max(way.Length(), MinTpsRadius);
        var atUser = 180 - float.RadiansToDegrees(2 * aside + MathF.Asin(Math.Min(1, sine)));
        var side = MathF.CopySign(1, Rotations.Difference(toFriend, facing));
        var toCamera = toFriend + side * atUser;
        var direction = toCamera + 180 + side * float.RadiansToDegrees(aside);
        var camera = user - radius * Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, toCamera + 180, 0));
        return (camera + radius * Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, direction, 0)), direction);
    }

    /// <summary>Where the feet would be of somebody who stands and has their eyes here.</summary>
    public static WorldCameraLookAtPositionOrigin PivotOf(Vector3 eye) => new(Vector3.UnitY, eye - HeadHeight * Vector3.UnitY);

    /// <summary>The camera stays around this point instead of following the avatar. Does nothing in first person.</summary>
    public void SetLookAtPositionOrigin(Vector3 up, Vector3 position)
    {
        if (Parameter.Mode == WorldCameraMode.Tps)
            Parameter = Parameter with { LookAtPositionOrigin = new(up, position) };
    }

    public void ResetLookAtPositionOrigin() => Parameter = Parameter with { LookAtPositionOrigin = null };

    /// <summary>Switches to this view, which gestures can change. Disposing the result restores the previous view.</summary>
    /// <param name="zoomsToFace">Zooming in leads to a face, as in the user's own view, and else straight on.</param>
    public IDisposable Frame(float radius, Vector3 lookAtOffset, Vector2 angle, bool zoomsToFace = false)
    {
        if (FramedViews == 0)
            _ownPriority = ChangePriority(FramePriority);
        var view = new View(_defaultTps, zoomsToFace);
        _views.Add(view);
        SetTpsParameter(radius, lookAtOffset, angle);
        return Disposable.Create(() =>
        {
            // A seat's view may end below that of a draw, which stays as it is.
            var index = _views.IndexOf(view);
            _views.RemoveAt(index);
            // Whoever has changed to first person on the seat stays in it.
            if (view.Parameter.Mode == WorldCameraMode.Fps)
                _views[index - 1].Parameter = DefaultFps with { Angle = view.Parameter.Angle };
            if (FramedViews == 0)
                ChangePriority(_ownPriority);
        });
    }

    /// <summary>Like <see cref="Frame"/>, for a photo: one finger pans instead of turning.</summary>
    public IDisposable FramePhoto(float radius, Vector3 lookAtOffset, Vector2 angle)
    {
        _isFramingPhoto = true;
        return Disposable.Combine(Frame(radius, lookAtOffset, angle), Disposable.Create(() => _isFramingPhoto = false));
    }

    /// <summary>One finger turns, two pan, a pinch zooms.</summary>
    public void UpdateCameraParameterByGesture(TransformStep gesture)
    {
        // 0.1 for each pixel of a phone, of which a narrow window has half as many.
        const float degreesPerPixel = 0.2f;
        const float minPinch = 0.01f;
        var metresPerPixel = new Vector2(-0.002f, -0.003f);
        _onGesture.OnNext(default);
        var isFps = Parameter.Mode == WorldCameraMode.Fps;
        var turn =
            gesture.TouchCount == 1 && !_isFramingPhoto ? degreesPerPixel * new Vector2(-gesture.Movement.Y, gesture.Movement.X) : Vector2.Zero;
        if (isFps && _isSeated)
        {
            // Whoever has turned round to a friend behind them is already further round.
            var limit = Math.Max(MaxHeadTurn, MathF.Abs(_headTurn));
            turn.Y = Math.Clamp(_headTurn + turn.Y, -limit, limit) - _headTurn;
            _headTurn += turn.Y;
        }
        var pan = gesture.TouchCount == 2 || _isFramingPhoto ? gesture.Movement * metresPerPixel : Vector2.Zero;
        // The view stays where the user moves it, also right after a walk.
        if (pan != Vector2.Zero)
            _secondsToReturn = 0;
        var zoom = MathF.Abs(gesture.Scale - 1) > minPinch ? gesture.Scale - 1 : 0;
        SetAngle(Parameter.Angle + turn);
        if (turn != Vector2.Zero)
            _views[^1].ChosenAngle = Parameter.Angle;
        if (isFps)
        {
            Parameter = Parameter with { Radius = Math.Max(Parameter.Radius + zoom, MinFpsRadius) };
            return;
        }
        // Zooming in begins where the camera is, whatever has stopped it there. Zooming out ends at a wall, since it can't lead past that.
        if (zoom > 0)
            Parameter = Parameter with { Radius = Math.Min(Parameter.Radius, _distance) };
        else if (_distanceBeforeWalls < Parameter.Radius)
            zoom = 0;
        var scale = Math.Max(Parameter.Radius / TpsRadiusScaleUnit, 1);
        var radius = Parameter.Radius - zoom * scale;
        var lookAtOffset = Parameter.LookAtOffset;
        if (zoom != 0 && _shown != null && _views[^1].ZoomsToFace)
            lookAtOffset = LeadToFace(_shown, gesture.Center, ref radius);
        else
            // Zooming in beyond the minimum radius moves the look-at point forward.
            lookAtOffset += Math.Max(MinTpsRadius - radius, 0) * CameraTransform.Forward;
        SetTpsParameter(radius, lookAtOffset + Vector3.Transform(new(pan * scale, 0), CameraTransform.Rotation), Parameter.Angle);
    }

    /// <summary>A stick's direction along the ground, as the user sees it. Null while the camera looks straight up or down.</summary>
    public Vector2? ToWorldDirection(Vector2 stick)
    {
        const float deadZone = 0.01f;
        var forward = new Vector2(Camera.Owner.Forward.X, Camera.Owner.Forward.Z);
        if (stick.LengthSquared() < deadZone)
            return Vector2.Zero;
        if (forward.LengthSquared() < deadZone)
            return null;
        forward = Vector2.Normalize(forward);
        return forward * stick.Y + new Vector2(forward.Y, -forward.X) * stick.X;
    }

    public void Dispose() => _subscriptions.Dispose();

    /// <returns>The previous priority.</returns>
    private int ChangePriority(int priority)
    {
        if (VirtualCamera == null)
            return 0;
        var previousPriority = VirtualCamera.Priority;
        VirtualCamera.Priority = priority;
        return previousPriority;
    }

    /// <param name="zoomsToFace">Whoever changes clothes or takes a photo also zooms in on shoes.</param>
    private sealed class View(WorldCameraParameter parameter, bool zoomsToFace)
    {
        public WorldCameraParameter Parameter { get; set; } = parameter;
        public bool ZoomsToFace { get; } = zoomsToFace;

        /// <summary>To which the user has turned it since they last walked.</summary>
        public Vector2? ChosenAngle { get; set; }

        /// <summary>Whose face the user has zoomed in on.</summary>
        public WorldPlayer? Chosen { get; set; }

        /// <summary>Where it was at the last zoom, as an offset.</summary>
        public Vector3 ChosenFace { get; set; }

        /// <summary>From which the user has zoomed in.</summary>
        public WorldCameraParameter? BeforeZoom { get; set; }
    }
}
