using State = Tesmira.Worlds.WorldRidableMotionState;

namespace Tesmira.Worlds;

/// <summary>The values are sent to other devices. <see cref="Entry"/> and <see cref="Exit"/> are never used.</summary>
public enum WorldRidableMotionState
{
    None,
    Entry,
    WaitEntryAnimationFinish,
    Loop,
    Exit,
    WaitExitAnimationFinish,
}

/// <summary>One avatar's ride: it gets on, is held on the seat, and gets off.</summary>
public sealed class WorldAvatarRidableController : IDisposable
{
    private const float ValidateIntervalSeconds = 5;

    /// <summary>After the seat's animation, and before the avatar's pose.</summary>
    private const int SeatOrder = -20;

    /// <summary>After the avatar's pose.</summary>
    private const int FeetOrder = 10;

    /// <summary>Who stands so many metres above or below a towel or a bed's mattress stands on it.</summary>
    private const float MaxUnevenness = 0.1f;

    private readonly ReactiveProperty<State> _state = new();
    private readonly Subject<Unit> _onReplayAnimation = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly AvatarController _avatar;
    private readonly WorldPlayer _player;
    private readonly WorldRidableItemManager _items;
    private readonly WorldCameraManager? _cameraManager;
    private float _rootScale = 1;
    private WorldPose _poseBeforeRide;
    private bool _shouldValidateAnimation;
    private bool _isEndingAnimations;
    private bool _needResetCamera;

    /// <summary>While the avatar lies down or gets up: the height on which it stands, and that of its root while it lies.</summary>
    private (float Ground, float Root)? _lounge;

    /// <summary>The joystick is still held since the avatar walked to the seat, so it doesn't end the ride yet.</summary>
    private bool _isArriving;

    /// <summary>The user wants to get off, which has to wait while the avatar is still getting on.</summary>
    private bool _isLeaving;

    public WorldAvatarRidableController(AvatarController avatar, WorldPlayer player, WorldRidableItemManager items, WorldCameraManager? cameraManager)
    {
        _avatar = avatar;
        _player = player;
        _items = items;
        _cameraManager = cameraManager;
        avatar
            .OnAnimationPlayFinished.Where(finished => !_isEndingAnimations && finished.Animation == CurrentMotion)
            .Subscribe(_ => FinishMotion())
            .AddTo(_subscriptions);
        avatar
            .Initialized.Where(static isThere => isThere)
            .Subscribe(_ =>
            {
                Replay();
                _rootScale = avatar.GetRootLocalScale();
            })
            .AddTo(_subscriptions);
        Observable
            .Interval(TimeSpan.FromSeconds(ValidateIntervalSeconds))
            .Subscribe(_ => _shouldValidateAnimation = IsPlayingRidableMotion)
            .AddTo(_subscriptions);
        player
            .Owner.Each(Stage.Late, SeatOrder)
            .Where(_ => IsPlayingRidableMotion && RidableItem != null)
            .Subscribe(_ => Seat(RidableItem!))
            .AddTo(_subscriptions);
        player.Owner.Each(Stage.Late, FeetOrder).Subscribe(_ => KeepFeetOnGround()).AddTo(_subscriptions);
        if (!player.IsMyAvatar)
            return;
        items.OnRequestRide.Subscribe(Ride).AddTo(_subscriptions);
        items.OnRequestGetOff.Subscribe(GetOff).AddTo(_subscriptions);
        // A player who is placed elsewhere leaves the seat.
        player.OnPositionUpdated.Where(_ => IsPlayingRidableMotion).Subscribe(_ => Reset()).AddTo(_subscriptions);
    }

    public ReadOnlyReactiveProperty<State> CurrentRidableMotionState => _state;

    /// <summary>Emits when an animation that had stopped was started again.</summary>
    public Observable<Unit> OnReplayAnimation => _onReplayAnimation;

    public bool IsPlayingRidableMotion => _state.Value != State.None;

    /// <summary>Whether the avatar, which lay, doesn't stand yet.</summary>
    public bool IsGettingUp => _lounge != null && !IsPlayingRidableMotion;

    public bool StartEntryMotion => _state.Value == State.WaitEntryAnimationFinish;
    public bool StartExitMotion => _state.Value == State.WaitExitAnimationFinish;
    public WorldRidableItem? RidableItem => _player.RidableItem;

    /// <summary>A telescope, which the user leaves like a seat.</summary>
    public WorldRecommendCamera? HeldBy
    {
        get;
        set
        {
            field = value;
            _isArriving = value != null;
        }
    }

    public string SyncHint => RidableItem != null ? RidableItem.SyncHint : "";

    private AnimationParameter? CurrentMotion =>
        RidableItem == null ? null
        : StartEntryMotion ? RidableItem.EntryAnimation
        : StartExitMotion ? RidableItem.ExitAnimation
        : RidableItem.LoopAnimation;

    public void SetInput(Vector2 input)
    {
        // The joystick may be hidden meanwhile, as while the view changes.
        _isArriving &= input != Vector2.Zero || Joystick.KeyDirection() != Vector2.Zero;
        if (input != Vector2.Zero && !_isArriving)
            Leave();
        if (_isLeaving && !_player.IsGliding)
            GetOff(immediate: false);
    }

    /// <summary>Leads out of a photo or a telescope, back to the user's own view. Returns false if there is none to leave.</summary>
    public bool TryStepAway()
    {
        if (HeldBy == null)
            return false;
        HeldBy.StepAway();
        return true;
    }

    /// <summary>Whatever else moves the avatar, such as a jump, also ends the ride, if the stick does.</summary>
    public void Leave()
    {
        TryStepAway();
        _isLeaving = IsPlayingRidableMotion && _items.IsGetOffWhenInputEnabled;
    }

    /// <summary>Puts the avatar there, to which the user sees it glide.</summary>
    public void StepTo(Vector3 place)
    {
        // Not where the player is: the avatar may still be gliding there.
        var before = WorldPose.Of(_avatar.Owner);
        _lounge = null;
        _player.Owner.Position = place;
        _player.GlideFrom(before, _avatar.Owner);
    }

    /// <summary>Must be called every frame.</summary>
    public void UpdateRidableMotion()
    {
        if (!IsPlayingRidableMotion)
            return;
        if (RidableItem == null)
        {
            Reset();
            return;
        }
        var seat = RidableItem;
        if (!TryLock(seat))
        {
            Reset();
            // Moves back to where it stood, so that it isn't inside the player who sits there now.
            _poseBeforeRide.ApplyTo(_player.Owner);
            if (_player.IsMyAvatar)
                _items.NotifySeatLost(seat);
            return;
        }
        if (_shouldValidateAnimation)
            Replay();
        _shouldValidateAnimation = false;
    }

    /// <summary>
    /// Applies the state that the avatar's own device sends. An animation that has started here plays to its end, unless the avatar has moved to another
    /// seat, for example to the other half of a bench.
    /// </summary>
    public void SyncRidableMotion(WorldAvatarController.SyncData data)
    {
        if (data.MotionState is State.None or State.WaitExitAnimationFinish)
        {
            if (_state.Value == State.Loop)
                GetOff(immediate: false);
            return;
        }
        var item = FindItem(data);
        if (IsPlayingRidableMotion && item != RidableItem)
            Reset();
        if (item != null)
            Ride(item);
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        _items.Clear(_player);
    }

    private WorldRidableItem? FindItem(WorldAvatarController.SyncData data) =>
        _items.IsAvailableRidableItemIndex
            ? _items.GetRidableItemFromIndex(data.RidableItemIndex)
            : (
                data.RidableItemSyncHint == "" ? _items.FindNearRidableItems(data.Position) : _items.FindRidableItemsByHint(data.RidableItemSyncHint)
            ).MinBy(item => Vector3.DistanceSquared(item.GetSeatPosition(_rootScale), data.Position));

    /// <summary>
    /// A rider reported by another device takes the seat from the one who has it; the user's own avatar never does. Of two who sit down at once, the
    /// one who joined the world first keeps the seat, or each would lose it to the other.
    /// </summary>
    private bool TryLock(WorldRidableItem item)
    {
        if (item.IsOwner(_player))
            return true;
        if (!_player.IsMyAvatar && item.Rider.CurrentValue is { } rider && !(rider.IsMyAvatar && rider.Member?.MemberId < _player.Member?.MemberId))
            item.ForceUnlock();
        return item.Lock(_player);
    }

    private void Ride(WorldRidableItem item)
    {
        if (IsPlayingRidableMotion || !item.IsRegistered || !TryLock(item))
            return;
        _isArriving = true;
        _player.RidableItem = item;
        _player.RidableItemIndex = _items.GetIndexFromRidableItem(item);
        _player.Rigidbody.Gravity = false;
        _player.Rigidbody.Kinematic = true;
        _poseBeforeRide = WorldPose.Of(_player.Owner);
        var before = WorldPose.Of(_avatar.Owner);
        Seat(item);
        _player.GlideFrom(before, _avatar.Owner);
        // Who leaps onto it, or comes to a bed from the floor, glides there with their feet.
        var stoodOnIt = item.IsLounge && MathF.Abs(_poseBeforeRide.Position.Y - item.LoungeHeight) < MaxUnevenness;
        _lounge = stoodOnIt ? (_poseBeforeRide.Position.Y, _player.Owner.Position.Y) : null;
        _needResetCamera = item.FixCamera && _player.IsMyAvatar;
        if (_needResetCamera)
            _cameraManager?.SetLookAtPositionOrigin(_player.Owner.Up, _player.Owner.Position);
        Enter(State.WaitEntryAnimationFinish);
    }

    private void Seat(WorldRidableItem item)
    {
        _player.Owner.Position = item.GetSeatPosition(_rootScale);
        _player.Owner.Rotation = item.TargetPoint.Rotation;
    }

    private void GetOff(bool immediate)
    {
        if (!IsPlayingRidableMotion)
            return;
        if (RidableItem == null)
            Reset();
        else if (immediate)
        {
            var rise = RidableItem.StepUp;
            Reset();
            _player.Owner.Position += rise * Vector3.UnitY;
        }
        else if (_state.Value == State.Loop)
            Enter(State.WaitExitAnimationFinish);
    }

    private void Enter(State state)
    {
        _state.Value = state;
        StartMotion();
    }

    private void StartMotion()
    {
        if (CurrentMotion == null)
        {
            FinishMotion();
            return;
        }
        EndAnimations(enableTransition: false);
        _avatar.IgnoreApplyHeelSole = RidableItem!.IgnoreApplyHeelSole;
        _avatar.MaxLookUp = RidableItem.MaxLookUp;
        // Only the first animation needs a transition: the others start in the pose in which the one before has ended.
        var options = AvatarAnimationAdditionalParameter.Default with
        {
            EnableStartTransition = StartEntryMotion || RidableItem.EntryAnimation == null,
        };
        _avatar.Animation?.StartGameAnimation(CurrentMotion, options);
    }

    /// <summary>Ignores the events of their ends, which would be taken for the end of the next animation.</summary>
    private void EndAnimations(bool enableTransition)
    {
        _isEndingAnimations = true;
        _avatar.Animation?.EndPlayingGameAnimations(enableTransition);
        _isEndingAnimations = false;
    }

    private void FinishMotion()
    {
        if (StartExitMotion)
            StandUp();
        else if (StartEntryMotion)
            Enter(State.Loop);
    }

    private void StandUp()
    {
        var seat = RidableItem!;
        Reset();
        var place = _player.Owner.Position;
        var step = seat.StepOff * _player.Owner.Forward + seat.StepUp * Vector3.UnitY;
        if (step != Vector3.Zero)
            StepTo(place + step);
        if (seat.IsLounge)
            _lounge = (seat.LoungeHeight, place.Y);
    }

    /// <summary>The legs come up sooner than the body glides down to a towel: it would hang in the air.</summary>
    private void KeepFeetOnGround()
    {
        if (_avatar.Owner.LocalPosition == Vector3.Zero)
            _lounge = null;
        if (_lounge is { } lounge)
            _avatar.PutFeetOn(lounge.Ground, _avatar.Owner.Position.Y - lounge.Root);
    }

    private void Replay()
    {
        if (RidableItem == null || _avatar.Animation?.IsPlayingAnimation(CurrentMotion) == true)
            return;
        StartMotion();
        _onReplayAnimation.OnNext(default);
    }

    private void Reset()
    {
        _player.Rigidbody.Gravity = true;
        _player.Rigidbody.Kinematic = false;
        _player.Rigidbody.Velocity = Vector3.Zero;
        if (_needResetCamera)
            _cameraManager?.ResetLookAtPositionOrigin();
        if (RidableItem != null)
            RidableItem.Unlock(_player);
        _player.RidableItem = null;
        _player.RidableItemIndex = -1;
        _lounge = null;
        _isLeaving = false;
        _needResetCamera = false;
        _avatar.IgnoreApplyHeelSole = false;
        _avatar.MaxLookUp = float.PositiveInfinity;
        // A pose that changed in one frame would throw the hair through the neck.
        EndAnimations(enableTransition: true);
        _player.Owner.Angles = new(0, _player.Owner.Angles.Y, 0);
        _state.Value = State.None;
    }
}
