namespace Tesmira.Worlds;

/// <summary>Moves, turns and animates one member's avatar: by the stick on their own device, by what that device sends on all others.</summary>
public sealed partial class WorldAvatarController : IWorldSyncComponent, IAvatarEmoteHandler
{
    /// <summary>A version only has to differ from the one before, so it wraps around here.</summary>
    private const int PositionVersionRange = 10;
    private const float SpeedFactor = 1.5f;

    /// <summary>Below this squared speed the avatar counts as standing still.</summary>
    private const float Stopped = 0.001f;

    /// <summary>How high a swing lifts its rider's feet at most, in metres.</summary>
    private const float MaxSwingHeight = 0.2f;

    /// <summary>
    /// How many metres beside a warp's destination each member arrives, by id; the owner is member 1. Otherwise members who warp together would stand
    /// inside one another. Who finds somebody there takes another of these places.
    /// </summary>
    private static readonly float[] ArrivalOffsets = [2, -0.4f, 0.4f, -1.2f, 1.2f];

    private readonly WorldPlayer _player;
    private readonly SceneObject _root;
    private readonly AvatarModerator _moderator;
    private readonly WorldCameraManager? _cameraManager;
    private readonly WorldWarpController? _warpController;
    private readonly WorldAvatarCommandManager _commandManager;
    private readonly WorldSyncQueue<SyncData> _syncQueue = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly FloorShadow? _shadow;
    private SpringManager[] _springs = [];
    private float _lastGround = float.PositiveInfinity;
    private Vector2 _input;
    private Vector2 _velocity;
    private int _positionVersion = App.Random.Range(0, PositionVersionRange);
    private WorldPose _sentPose;
    private (Vector2 Velocity, int Area, WorldRidableMotionState Ride) _sentState;

    public WorldAvatarController(
        int memberId,
        string tag,
        bool isSender,
        WorldPlayer player,
        AvatarModerator moderator,
        WorldCameraManager? cameraManager,
        WorldAnimatorController worldAnimatorController,
        WorldWarpController? worldWarpController,
        WorldRidableItemManager? worldRidableItemManager,
        WorldAvatarCommandManager commandManager
    )
    {
        MemberId = memberId;
        Tag = tag;
        IsSender = isSender;
        _player = player;
        _root = player.Owner;
        _moderator = moderator;
        _shadow = moderator.Owner.Get<FloorShadow>();
        _cameraManager = cameraManager;
        WorldAnimatorController = worldAnimatorController;
        _warpController = worldWarpController;
        _commandManager = commandManager;
        WorldAvatarRidableController = new(moderator.Controller, player, worldRidableItemManager ?? new(), cameraManager);
        moderator.SetEmoteHandler(this);

        _root.Each(Stage.Fixed).Where(_ => !IsPlayingRidableMotion).Subscribe(_ => Walk()).AddTo(_subscriptions);
        moderator.IsLoading.Where(static isLoading => !isLoading).Subscribe(_ => OnAvatarLoaded()).AddTo(_subscriptions);
        moderator.Controller.Initialized.Where(static isInitialized => !isInitialized).Subscribe(_ => CancelJumpMotion()).AddTo(_subscriptions);
        WorldAvatarRidableController.CurrentRidableMotionState.Subscribe(_ => CancelJumpMotion()).AddTo(_subscriptions);
        if (_warpController != null)
            FollowWarps(_warpController);
        // Another member's avatar is hidden until its position is known.
        _isAvatarVisible = isSender;
        _root.Active = isSender;
        _subscriptions.Add(
            isSender ? player.OnPositionUpdated.Subscribe(_ => UpdatePositionVersion()) : commandManager.OnJump.Subscribe(_jumps.Enqueue)
        );
    }

    public int MemberId { get; }
    public string Tag { get; }
    public bool IsSender { get; set; }
    public bool IsDirty => _input != Vector2.Zero || SharedPose.DiffersFrom(_sentPose) || State != _sentState;

    public bool IsHeldBack => App.Time.Now < _player.HiddenUntil;

    public WorldAvatarRidableController WorldAvatarRidableController { get; }
    public WorldAnimatorController WorldAnimatorController { get; }
    public float AvatarDespawnHeight { get; set; } = -10;
    public Vector3 AvatarRespawnPosition { get; set; } = new(0, 5, 0);
    public bool IsPlayingRidableMotion => WorldAvatarRidableController.IsPlayingRidableMotion;

    private WorldPose SharedPose => new(_root.Position, _player.SharedRotation ?? _root.Rotation);

    private (Vector2, int, WorldRidableMotionState) State =>
        (_velocity, _player.WarpComponentIndex, WorldAvatarRidableController.CurrentRidableMotionState.CurrentValue);

    private float SquaredSpeed => (_player.Rigidbody.Velocity with { Y = 0 }).LengthSquared();

    /// <param name="input">Along the world's X and Z, at most 1 long.</param>
    public void SetInput(Vector2 input)
    {
        WorldAvatarRidableController.SetInput(input);
        // Whoever still holds the key that has led them to a telescope stands still there. Who gets up from a towel stands before they walk.
        if (WorldAvatarRidableController.HeldBy != null || WorldAvatarRidableController.IsGettingUp)
            input = Vector2.Zero;
        _input = input;
        var moveSpeed = WorldAnimatorController.GetWorldAnimationParameter(input.LengthSquared())?.MoveSpeed ?? 1;
        _velocity = input * SpeedFactor * moveSpeed * _player.SpeedMultiplier;
    }

    public void Respawn()
    {
        if (_warpController != null)
            _warpController.ReturnToInitialArea(_player);
        _player.PlaceAt(AvatarRespawnPosition);
    }

    /// <summary>Tells the others that the avatar was placed, and did not walk.</summary>
    public void UpdatePositionVersion() => _positionVersion = (_positionVersion + 1) % PositionVersionRange;

    public bool CanPlayAvatarEmote(PlayAvatarEmoteParameter playParameter) =>
        !IsPlayingRidableMotion || playParameter.EmoteKind != AvatarEmoteKind.WholeEmote;

    public byte[] GetData()
    {
        var ride = WorldAvatarRidableController;
        return new Protobuf.WorldAvatarSyncData
        {
            Timestamp = _syncQueue.SyncTime,
            Position = SharedPose.Position.ToWire(),
            RotationEuler = SharedPose.Rotation.ToWire(),
            Velocity = _velocity.ToWire(),
            MotionState = (int)ride.CurrentRidableMotionState.CurrentValue,
            StartEntryMotion = ride.StartEntryMotion,
            StartExitMotion = ride.StartExitMotion,
            WarpComponentIndex = _player.WarpComponentIndex,
            RidableItemIndex = _player.RidableItemIndex,
            RidableItemSyncHint = ride.SyncHint,
            PositionVersion = _positionVersion,
        }.ToByteArray();
    }

    public void ClearIsDirty()
    {
        _sentPose = SharedPose;
        _sentState = State;
    }

    public void Update()
    {
        // The ground below a seated player may be the top of a backrest, which would lift hair over the face. A skirt ends on the seat. Beside
        // furniture it may be the top of that, which would crumple the skirt of somebody who stands there.
        var ground =
            _player.RidableItem != null && _moderator.CharacterView?.GetTransform(Bone.LeftLeg) is { } knee
                ? SpringManager.SeatBelow(knee)
                : Math.Min(_player.GroundHeight, _root.Position.Y);
        foreach (var springs in _springs)
            springs.GroundHeight = ground;
        PlaceShadow();
        if (IsSender)
            UpdateSender();
        else if (_syncQueue.TryDequeue(out var samples))
            UpdateReceiver(samples.SyncTime, samples.SyncData1, samples.SyncData2);
    }

    public void Dispose()
    {
        WorldAvatarRidableController.Dispose();
        if (_warpController != null && _player.IsMyAvatar)
        {
            _warpController.SetEnableArea(_warpController.OwnerEnableAreaIndex);
            _warpController.IsMyAvatarCreate = false;
        }
        CancelJumpMotion();
        _subscriptions.Dispose();
    }

    private void Walk()
    {
        var yaw = _root.Angles.Y;
        _player.Walk(_velocity);
        if (_player.IsMyAvatar)
            _cameraManager?.TurnWithFloor(_player.Carousel, Rotations.Difference(yaw, _root.Angles.Y));
    }

    /// <summary>It stays on the ground during a leap and below a swing, and lies on the rug before an armchair.</summary>
    private void PlaceShadow()
    {
        var isGrounded = _player.IsGrounded();
        if (isGrounded)
            _lastGround = _player.GroundHeight;
        if (_shadow == null)
            return;
        // Below a seat it may be the top of that.
        var isFloorBelowSeat = isGrounded && MathF.Abs(_lastGround - _root.Position.Y) < MaxSwingHeight;
        _shadow.Floor =
            IsPlayingRidableMotion ? (isFloorBelowSeat ? _lastGround : null)
            : isGrounded ? _root.Position.Y
            : Math.Min(_lastGround, _root.Position.Y);
    }

    private void FollowWarps(WorldWarpController warps)
    {
        // A user without an avatar warps with the others. To one who has an avatar, the others' devices tell where those are.
        warps.OnSetTransformAsObservable.Where(_ => _player.IsMyAvatar || !warps.IsMyAvatarCreate).Subscribe(ArriveAt).AddTo(_subscriptions);
        if (_player.IsMyAvatar && _cameraManager is { } camera)
            warps
                .OnSetWarpAsObservable.Subscribe(angle =>
                {
                    camera.ResetParameter();
                    camera.SetAngle(angle + new Vector2(0, camera.Parameter.Mode == WorldCameraMode.Fps ? 180 : 0));
                })
                .AddTo(_subscriptions);
    }

    private void ArriveAt(SceneObject arrival)
    {
        WorldPose.Of(arrival).ApplyTo(_root);
        var others = App.Scene.GetAll<WorldPlayer>().Where(other => other != _player).Select(static other => other.Owner.Position).ToList();
        var places = Enumerable
            .Range(MemberId, ArrivalOffsets.Length)
            .Select(id => arrival.Position + arrival.Right * ArrivalOffsets[id % ArrivalOffsets.Length])
            .ToList();
        var free = places.FirstOrDefault(place => others.TrueForAll(other => Vector3.Distance(other, place) > FreePlaces.Clearance), places[0]);
        _player.PlaceAt(free);
    }

    private void OnAvatarLoaded()
    {
        // Its colliders would push other players and things of the stage.
        GiftCollisionHelper.SetExcludeLayerExceptGift(_moderator.Owner);
        _springs = [.. _moderator.Owner.GetAllBelow<SpringManager>(inactiveToo: true)];
        foreach (var springs in _springs)
            springs.UpdateTiming = SpringManagerUpdateTiming.PhysicsStep;
        ChooseAnimation();
    }

    private void UpdateSender()
    {
        if (_root.Position.Y < AvatarDespawnHeight)
            Respawn();
        if (!IsPlayingRidableMotion && _cameraManager?.Parameter.Mode == WorldCameraMode.Fps)
            _root.Angles = new(0, _cameraManager.CameraTransform.Angles.Y, 0);
        else if (!IsPlayingRidableMotion && _input.LengthSquared() > 0.0001f)
            _root.Rotation = Rotations.Look(new(_input.X, 0, _input.Y), Vector3.UnitY);
        ChooseAnimation();
        if (_warpController != null && !_warpController.IsMyAvatarCreate)
        {
            _warpController.SetEnableInitialArea();
            _warpController.IsMyAvatarCreate = true;
        }
    }

    private void ChooseAnimation()
    {
        if (_moderator.Controller.Animation is not { } animation || _moderator.CharacterView is not { } character)
            return;
        character.Animator.Speed = 1;
        WorldAvatarRidableController.UpdateRidableMotion();
        if (IsPlayingRidableMotion || IsPlayingJumpAnimation)
            return;
        if (SquaredSpeed < Stopped)
        {
            // Ends the gait's animation, which would hide an emote that plays on a layer of its own.
            if (!_moderator.Controller.SequenceAnimation!.IsPlayingOn(AvatarAnimationLayer.WrappedBase))
                animation.EndPlayingGameAnimations(enableTransition: true);
        }
        else if (WorldAnimatorController.GetWorldAnimationParameter(SquaredSpeed) is { } gait)
        {
            character.Animator.Speed = gait.AnimationSpeed;
            if (!animation.IsPlayingAnimation(gait.AnimationParameter))
                animation.StartGameAnimation(gait.AnimationParameter, AvatarAnimationAdditionalParameter.Transition);
        }
    }
}
