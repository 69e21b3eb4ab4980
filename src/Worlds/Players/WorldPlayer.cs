namespace Tesmira.Worlds;

/// <summary>
/// The body of a member's avatar. Its capsule begins at knee height and the feet are held on the ground below it, so that it takes steps and
/// stands still on slopes.
/// </summary>
public sealed partial class WorldPlayer : Component
{
    private const float NoGround = -9999;

    /// <summary>The feet slip on steeper ground. The cosine of about 50 degrees.</summary>
    private const float MinGroundNormalY = 0.64f;

    /// <summary>The feet follow the ground this far down before the body falls.</summary>
    private const float StepDown = 0.35f;

    /// <summary>Furniture and the like that is higher stops whoever walks. They can jump onto it.</summary>
    private const float MaxStep = 0.33f;
    private const uint Things = 1u << LayerValue.MultiGameLayer;

    /// <summary>How far before it the way to a thing is looked at, also when it leads there at an angle.</summary>
    private const float ThingReach = 1;

    /// <summary>From the body to a fence that stops it, in metres, and the cosine of the angle up to which it does: about 16 degrees.</summary>
    private const float FenceReach = 0.02f;
    private const float MinFenceAngle = 0.96f;

    /// <summary>The rate, per second, at which the feet approach the ground.</summary>
    private const float FootingRate = 25;

    /// <summary>Feet that are this near to the ground stand on it.</summary>
    private const float GroundReach = 0.1f;

    /// <summary>A floor that jumps further than this, such as furniture that is put elsewhere, takes nobody along.</summary>
    private const float MaxRideStep = 0.2f;

    /// <summary>From a rider's feet back to the middle of the seat.</summary>
    public const float SeatDepth = 0.3f;

    private readonly Dictionary<Type, object> _features = [];
    private readonly HashSet<WorldTriggerItemBase> _stayTriggerItems = [];
    private readonly RayHit[] _hits = new RayHit[10];
    private readonly Subject<Unit> _onPositionUpdated = new();

    [Authored]
    private readonly RigidBody _playerRigidbody;

    [Authored]
    private readonly CapsuleCollider _playerCapsule;

    private int _groundTestFrame = -1;
    private bool _hasFooting;
    private bool _isLed;

    /// <summary>What the player stands on, and where it was.</summary>
    private SceneObject? _floor;
    private WorldPose _floorPose;

    [Authored]
    public bool EnableInfiniteJump { get; set; }

    public RigidBody Rigidbody => _playerRigidbody;
    public ReactiveProperty<WorldMatchMember?> MemberAsReactiveProperty { get; } = new();

    public WorldMatchMember? Member
    {
        get => MemberAsReactiveProperty.Value;
        set => MemberAsReactiveProperty.Value = value;
    }

    public bool IsMyAvatar { get; private set; }

    /// <summary>Whether the user leads it somewhere, also while a wall or a table stops it.</summary>
    public bool IsWalking => _isLed && RidableItem == null;

    /// <summary>What moves by itself with the player on its floor.</summary>
    public WorldMovementSync? Carousel => RidableItem == null && _floor != null ? _floor.GetAbove<WorldMovementSync>() : null;

    /// <summary>Whether it neither walks nor sits.</summary>
    public bool StandsStill => RidableItem == null && (Rigidbody.Velocity with { Y = 0 }).Length() < 0.05f;

    /// <summary>Others don't see the user's avatar before this time. A time, and not a flag: so nobody stays invisible whatever fails.</summary>
    public double HiddenUntil { get; set; }

    public ReactiveProperty<bool> IsLockInput { get; } = new();

    /// <summary>Where to stand for a photo, and the camera to look into; null for no photo.</summary>
    public (Vector3 Place, SceneObject Camera)? PhotoPose { get; set; }

    /// <summary>How others see the user who has turned to a camera of their own, to choose clothes for example; null if they see the same.</summary>
    public Quaternion? SharedRotation { get; set; }
    public float SpeedMultiplier { get; set; } = 1;
    public WorldRidableItem? RidableItem { get; set; }

    /// <summary>The feet of who sits are before the seat, and not below the head.</summary>
    public Vector3 FeetBelowHead => RidableItem != null && !RidableItem.IsStoodOn ? Owner.Position - SeatDepth * Owner.Forward : Owner.Position;

    /// <summary>In the stage's list of ridable items; -1 for none.</summary>
    public int RidableItemIndex { get; set; } = -1;

    /// <summary>The index of the warp area that the player is in.</summary>
    public int WarpComponentIndex { get; set; }

    /// <summary>Its index in the order of owner and guests, by which it picks a seat.</summary>
    public Func<int>? GetPlayerIndex { get; set; }

    /// <summary>Emits when the player was placed somewhere instead of walking there.</summary>
    public Observable<Unit> OnPositionUpdated => _onPositionUpdated;

    /// <summary>Determined once a frame. Other players don't count as ground.</summary>
    public float GroundHeight
    {
        get
        {
            if (_groundTestFrame == App.Time.FrameCount)
                return field;
            _groundTestFrame = App.Time.FrameCount;
            field = FindGround(_playerCapsule.Center.Y + GroundReach, _playerCapsule.Radius)?.Point.Y ?? NoGround;
            return field;
        }
    }

    /// <summary>The player that a contact has just begun with, if it is one with a member.</summary>
    public static WorldPlayer? Entering(in Contact contact) =>
        contact.Phase == ContactPhase.Began && contact.Other.Owner.Get<WorldPlayer>() is { Member: not null } player ? player : null;

    public void SetupWorldPlayer(WorldMatchMember worldMatchMember, bool isMyAvatar)
    {
        Member = worldMatchMember;
        IsMyAvatar = isMyAvatar;
    }

    public bool IsGrounded() => GroundHeight > NoGround;

    public bool Is(ActiveTarget target) => Member is { } member && target.IsActiveTarget(member.Role);

    public Vector3 GetFootPosition() => Owner.Position + _playerCapsule.Center;

    /// <summary>Puts the player there, standing still, however they moved before.</summary>
    public void PlaceAt(Vector3 position)
    {
        Rigidbody.Velocity = Vector3.Zero;
        SetPosition(position, useGlobalPosition: true);
    }

    /// <summary>Other devices show this as a jump, not as a glide.</summary>
    public void SetPosition(Vector3 position, bool useGlobalPosition)
    {
        if (useGlobalPosition)
            Owner.Position = position;
        else
            Owner.LocalPosition = position;
        _onPositionUpdated.OnNext(default);
    }

    /// <summary>Call it before a physics step.</summary>
    /// <param name="velocity">Along the world's X and Z.</param>
    public void Walk(Vector2 velocity)
    {
        _isLed = velocity != Vector2.Zero;
        var step = App.Time.FixedStep;
        var rise = Rigidbody.Velocity.Y;
        var reach = _hasFooting ? StepDown : Math.Max(0, -rise * step);
        var ground = _hasFooting || rise <= 0 ? FindGround(_playerCapsule.Center.Y + reach, radius: 0) : null;
        var hadFooting = _hasFooting;
        _hasFooting = ground?.Normal.Y >= MinGroundNormalY;
        RideOn(_hasFooting && ground!.Value.Collider.Body is null ? ground.Value.Collider.Owner : null);
        if (_hasFooting)
            rise = (ground!.Value.Point.Y - Owner.Position.Y) * FootingRate;
        // Feet that slip off a step are still being raised onto it. That is no leap.
        else if (hadFooting)
            rise = Math.Min(0, rise);
        if (_hasFooting)
            velocity = IsStoppedByFence(velocity) ? Vector2.Zero : StopBeforeThings(velocity);
        Rigidbody.Gravity = !_hasFooting;
        // Less than a millimetre a second counts as standing still: otherwise the avatar would never stop sending.
        Rigidbody.Velocity = new(velocity.X, MathF.Abs(rise) < 1e-3f ? 0 : rise, velocity.Y);
    }

    public void Leap(float impulse)
    {
        _hasFooting = false;
        Rigidbody.Velocity = Rigidbody.Velocity with { Y = 0 };
        Rigidbody.AddImpulse(Vector3.UnitY * impulse);
        BeginLeap();
    }

    /// <summary>For whoever taps a gate in which they stand already. Returns false if they don't.</summary>
    public bool TryEnterAgain(SceneObject gate)
    {
        var areas = _stayTriggerItems.Where(area => area != null && (gate == area.Owner || gate.IsBelow(area.Owner))).ToArray();
        foreach (var area in areas)
            area.EnterAgain(this);
        return areas.Length > 0;
    }

    public void RegisterFeature<T>(T feature)
        where T : class
    {
        if (!_features.TryAdd(typeof(T), feature))
            throw new InvalidOperationException($"Already registered feature {typeof(T)}. old: {_features[typeof(T)]} new: {feature}");
    }

    public T? GetFeature<T>()
        where T : class => _features.GetValueOrDefault(typeof(T)) as T;

    protected override void OnContact(in Contact contact)
    {
        if (!contact.IsTrigger || contact.Phase == ContactPhase.Lasts)
            return;
        var isEnter = contact.Phase == ContactPhase.Began;
        foreach (var area in contact.Other.Owner.GetAll<WorldTriggerItemBase>())
        {
            if (isEnter)
                _stayTriggerItems.Add(area);
            else
                _stayTriggerItems.Remove(area);
            area.TriggerEvent(isEnter, this);
        }
    }

    /// <summary>Leaves all trigger areas, because the physics don't report the end of contacts with a removed object.</summary>
    protected override void OnDisable()
    {
        foreach (var area in _stayTriggerItems)
            if (area != null)
                area.TriggerEvent(false, this);
        _stayTriggerItems.Clear();
    }

    /// <summary>A floor that turns takes along who stands on it.</summary>
    private void RideOn(SceneObject? floor)
    {
        if (floor != null && floor == _floor)
        {
            if (!_floorPose.DiffersFrom(WorldPose.Of(floor)))
                return;
            var turn = Rotations.FromAngles(0, floor.Angles.Y - _floorPose.Rotation.ToAngles().Y, 0);
            var position = floor.Position + Vector3.Transform(Owner.Position - _floorPose.Position, turn);
            if (Vector3.Distance(position, Owner.Position) < MaxRideStep)
            {
                Owner.Position = position;
                Owner.Rotation = turn * Owner.Rotation;
            }
        }
        _floor = floor;
        _floorPose = floor != null ? WorldPose.Of(floor) : default;
    }

    /// <summary>Whoever walks into an unseen fence would creep along it, as if they walked on the spot.</summary>
    private bool IsStoppedByFence(Vector2 velocity)
    {
        var speed = velocity.Length();
        if (speed == 0)
            return false;
        var way = new Vector3(velocity.X, 0, velocity.Y) / speed;
        var reach = _playerCapsule.Radius + FenceReach + speed * App.Time.FixedStep;
        return App.Physics.Cast(new Ray(GetFootPosition(), way), out var hit, reach, 1u << LayerValue.IgnoreRaycastLayer)
            && (hit.Collider.ExcludedLayers & 1u << LayerValue.WorldLayer) == 0
            && -Vector3.Dot(hit.Normal, way) > MinFenceAngle;
    }

    /// <summary>The capsule's round end would slide up onto a low table. Whoever walks against one goes along it instead.</summary>
    private Vector2 StopBeforeThings(Vector2 velocity)
    {
        var way = new Vector3(velocity.X, 0, velocity.Y);
        var length = way.Length();
        if (
            length == 0
            || !App.Physics.Cast(new Ray(Owner.Position + MaxStep * Vector3.UnitY, way / length), out var hit, ThingReach, Things)
            || hit.Distance == 0
            || hit.Normal.Y >= MinGroundNormalY
        )
            return velocity;
        var normal = Vector2.Normalize(new(hit.Normal.X, hit.Normal.Z));
        var speed = -Vector2.Dot(velocity, normal);
        var distance = hit.Distance * speed / length;
        return distance < _playerCapsule.Radius + speed * App.Time.FixedStep ? velocity + normal * speed : velocity;
    }

    private RayHit? FindGround(float distance, float radius)
    {
        var count = App.Physics.CastAll(new Ray(GetFootPosition(), -Vector3.UnitY), _hits, distance, WorldLayerMask.PlayerCollisionLayerMask, radius);
        foreach (var hit in _hits.AsSpan(0, count))
            // At distance 0 the sphere already touches something: that is a wall beside the player, not the ground.
            if (hit.Distance > 0 && hit.Collider.Owner.Get<WorldPlayer>() is null)
                return hit;
        return null;
    }
}
