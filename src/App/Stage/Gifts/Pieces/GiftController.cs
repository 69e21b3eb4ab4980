namespace Tesmira.Features;

/// <summary>The root of a gift on stage: its position, its fall and its life. What else it does is up to its <see cref="GiftBehaviour"/>s.</summary>
public sealed partial class GiftController : Component
{
    public const string GiftTableName = "GiftTable";
    public const string HeadColliderName = "HeadGiftCollider";
    public const string HipColliderName = "HipGiftCollider";

    /// <summary>Slower than this, what lies on somebody doesn't fall any further.</summary>
    private const float MaxRestSpeed = 0.05f;
    private const float SpeedOffChest = 0.4f;

    private const float OffsetLifetime = 1;

    private const float MaxAgeOfSound = 3;

    /// <summary>Ten days: the result of a draw ends when its reveal does, not by its lifetime.</summary>
    private const float GachaResultLifeTime = 864_000;

    /// <summary>How long a gift that is held before the body, where there is no table, stays after the owner has turned away from it.</summary>
    private const float MaxSecondsBehind = 6;

    /// <summary>The cosine of the angle up to which the owner still faces it.</summary>
    private const float SameWay = 0.9f;

    /// <summary>With this drag gifts fall slowly enough to be seen.</summary>
    private const float MinDrag = 9;

    private readonly List<(RigidBody Body, float Y)> _restoreYPositionTargets = [];

    /// <summary>In metres a second, as seen from the camera.</summary>
    [Authored]
    private readonly Vector3 _initialVelocity;

    /// <summary>Limits the speed upwards when positive, downwards when negative. A gift without rigid bodies moves at this speed.</summary>
    [Authored]
    private float _maxVerticalVelocity;

    [Inject]
    private readonly SarnetGiftSync _sync;

    [Inject]
    private readonly CollabSyncService _collabSyncService;

    [Inject]
    private readonly UIManager _uiManager;

    private GiftObject[] _childObjects = [];
    private GiftBehaviour[] _behaviours = [];
    private RigidBody[] _bodies = [];
    private GiftManager? _manager;
    private AvatarModerator? _wearer;
    private GiftManager.GiftTarget _giftTarget;

    /// <summary>Which way the owner looked when it was first held before them.</summary>
    private Vector3? _heldTowards;
    private bool _isSpawned;
    private bool _hasLoggedDestroyedBody;

    /// <summary>Whether it lies on the gift table.</summary>
    [Authored]
    public bool RestsOnTable { get; private set; }

    public GiftStatus Status { get; private set; } = null!;
    public GiftMotion SyncData => Status.SyncData;
    public bool IsViewer { get; private set; }

    /// <summary>Whether collisions and other gifts may change it on this device.</summary>
    public bool HasAuthority => !IsViewer && !_collabSyncService.GuestMode.CurrentValue;

    /// <summary>Its wearer. What nobody wears belongs to the owner, who has another avatar in each world.</summary>
    public AvatarModerator? Target => IsWorn ? _wearer : _manager!.HostAvatar;

    public SceneObject AvatarStage { get; private set; } = null!;

    /// <summary>Events that gifts send each other.</summary>
    public Subject<GiftEvent> GiftEvents { get; private set; } = null!;

    /// <summary>Seconds left; negative when it has expired.</summary>
    public float LifeTime { get; private set; }

    public float ElapsedTime { get; private set; }
    public bool IsShouldDestroyed => LifeTime < 0;
    public bool IsEnabledMountGift => Array.Exists(_behaviours, static behaviour => behaviour is MountGift);

    /// <summary>Whether it hangs on an avatar.</summary>
    public bool IsWorn => Status.IsEquipGift || IsEnabledMountGift;

    /// <summary>Whose avatar that is; empty for nobody's.</summary>
    public string WearerPumloId =>
        SyncData.TargetPumloId == "" && IsEnabledMountGift && Target != null ? Target.Controller.PumloId : SyncData.TargetPumloId;

    /// <summary>All its objects in the template's order, wherever they are now.</summary>
    public IReadOnlyList<GiftObject> ChildObjects => _childObjects;

    /// <summary>Where its lowest piece is. Of some gifts only a piece falls, while the root stays in the air.</summary>
    public Vector3 LowestPosition
    {
        get
        {
            var lowest = Owner.Position;
            foreach (var piece in _childObjects)
                if (piece.SceneObject != null && piece.SceneObject.Position.Y < lowest.Y)
                    lowest = piece.SceneObject.Position;
            return lowest;
        }
    }

    public IEnumerable<SceneObject> GetChildSceneObjects() => _childObjects.Select(static piece => piece.SceneObject);

    /// <param name="nowCount">Its running number among its kind or group, from 1.</param>
    /// <returns>False when it cannot be placed now.</returns>
    public bool Init(
        GiftStatus status,
        int nowCount,
        AvatarModerator? targetAvatar,
        GiftManager manager,
        Subject<GiftEvent> giftEvent,
        GiftManager.GiftTarget giftTarget,
        bool isWorldMode,
        bool isRoomMode
    )
    {
        Status = status;
        _nowCount = nowCount;
        _wearer = targetAvatar;
        _manager = manager;
        GiftEvents = giftEvent;
        _giftTarget = giftTarget;
        IsViewer = _sync.IsViewer;
        AvatarStage = Owner.Parent!;
        LifeTime =
            status.Gift.Id == GiftMotion.GachaResultGiftId ? GachaResultLifeTime
            : status.EndsAt is { } end ? (float)(end - App.Time.Now)
            : status.Gift.MobileExpireSecond + OffsetLifetime;
        // Before any behaviour moves pieces elsewhere, because the motion stream identifies them by their order.
        _childObjects = [.. Owner.SelfAndBelow().Select(piece => new GiftObject(piece == Owner, piece))];
        _sentObjects = Array.FindAll(_childObjects, static piece => piece.IsRoot || piece.Rigidbody != null || piece.ParticleSystem != null);
        _behaviours = [.. Owner.GetAll<GiftBehaviour>()];
        if (!SetupPosition(isWorldMode, isRoomMode))
            return false;
        // Its sound belongs to the moment when it was given.
        if (Status.HasMoved || AgeOnArrival > MaxAgeOfSound)
            Owner.Get<AudioSource>()?.Stop();
        if (!IsViewer)
            Launch();
        // After the placement, since some behaviours adjust the position or remember it.
        if (!_behaviours.All(behaviour => behaviour.Init(this)))
            return false;
        if (IsViewer)
            StartFollowing();
        _isSpawned = true;
        return true;
    }

    /// <summary>Viewers run no physics.</summary>
    public void RemoveRigidbody()
    {
        foreach (var body in Owner.GetAllBelow<RigidBody>(inactiveToo: true).Where(static body => !body.Kinematic).ToList())
            body.DestroyNow();
    }

    public void SetLifeTimeExpired() => LifeTime = -1;

    /// <summary>On another stage the owner looks elsewhere, which is no turning away from what they hold.</summary>
    public void ForgetDirection() => _heldTowards = null;

    public void DestroyForce()
    {
        SetLifeTimeExpired();
        if (this != null)
            Owner.Destroy();
    }

    public void OverrideTargetAvatar(AvatarModerator avatar)
    {
        _wearer = avatar;
        foreach (var behaviour in _behaviours)
            behaviour.Rebind();
    }

    protected override void OnUpdate()
    {
        if (!_isSpawned)
            return;
        UpdateLayer();
        if (IsViewer)
            Follow();
        if (IsToBeRead)
            HoldBeforeChest();
        if (IsInRoom && HangsBehindOwner)
            HideAroundCamera();
        LifeTime -= App.Time.Delta;
        ElapsedTime += App.Time.Delta;
    }

    protected override void OnFixed()
    {
        if (!_isSpawned || IsViewer)
            return;
        if (_bodies.Length == 0)
            Descend();
        foreach (var body in _bodies)
            Limit(body);
    }

    /// <summary>Gifts that fall on the head drop through the table.</summary>
    protected override void OnContact(in Contact contact)
    {
        if (
            _isSpawned
            && Status.Gift.MobileType == MobileGiftType.HeadFall
            && contact.Own.Owner == Owner
            && contact.Other.Owner.Name == GiftTableName
        )
            contact.Own.Enabled = false;
    }

    protected override void OnDestroy()
    {
        SetLifeTimeExpired();
        // Pieces on the avatar or on the stage are no longer below the root.
        foreach (var piece in _childObjects)
            if (piece.SceneObject != null && !piece.IsRoot && !piece.SceneObject.IsBelow(Owner))
                piece.SceneObject.Destroy();
    }

    private void Launch()
    {
        var velocity = Vector3.TransformNormal(ToStage(_initialVelocity), AvatarStage.LocalToWorld);
        _bodies = [.. Owner.GetAllBelow<RigidBody>(inactiveToo: true)];
        foreach (var body in _bodies.Where(static body => !body.Kinematic))
        {
            body.Drag = body.Owner == Owner ? MinDrag : Math.Max(body.Drag, MinDrag);
            body.Velocity = velocity;
        }
        if (_bodies.Length > 0)
            App.Frame.Each(Stage.LastFixed).Subscribe(_ => RestoreHeights()).AddTo(this);
    }

    /// <summary>
    /// While a gacha's own camera shows the owner and the gift layer, a guest's gifts and those in the background leave that layer: neither the guest
    /// nor the background is shown.
    /// </summary>
    private void UpdateLayer()
    {
        var isElsewhere = _giftTarget == GiftManager.GiftTarget.Guest || IsInBackground;
        var layer = isElsewhere && _uiManager.IsAvailableGachaCanvas ? LayerValue.DefaultLayer : LayerValue.GiftLayer;
        if (Owner.Layer == layer)
            return;
        foreach (var piece in _childObjects)
            if (piece.SceneObject != null)
                piece.SceneObject.Layer = layer;
    }

    private void Descend()
    {
        if (_maxVerticalVelocity == 0)
            return;
        var y = Owner.LocalPosition.Y + _maxVerticalVelocity * App.Time.Delta;
        if (_stopYPosition is { } stop && (y - stop) * _maxVerticalVelocity >= 0)
        {
            y = stop;
            _maxVerticalVelocity = 0;
        }
        Owner.LocalPosition = Owner.LocalPosition with { Y = y };
    }

    private void Limit(RigidBody body)
    {
        if (body == null)
        {
            if (!_hasLoggedDestroyedBody)
                App.Log.Error($"Gift: Rigidbody is destroyed. id={Status.Gift.Id} isViewer={IsViewer}");
            _hasLoggedDestroyedBody = true;
            return;
        }
        if (body.Kinematic)
            return;
        var maxVelocity = _maxVerticalVelocity;
        var gravity = App.Physics.Gravity.Y;
        if ((body.Velocity.Y - maxVelocity) * maxVelocity > 0)
        {
            body.Velocity = body.Velocity with { Y = maxVelocity };
            // The drag at which gravity keeps a body of mass 1 at this speed.
            body.Drag = Math.Abs(gravity / (maxVelocity * body.Mass + gravity * App.Time.Delta));
        }
        if (_manager!.IsRigidbodyStopYPositionAvailable && body.Owner.ActiveInScene && body.Owner.Position.Y < _manager.GetRigidbodyStopYPosition())
        {
            body.AngularDrag = Math.Max(body.AngularDrag, 1);
            _restoreYPositionTargets.Add((body, body.Owner.Position.Y));
            if (FallsOnHead && !_manager.IsHostOnTheWay)
                StayBefore(Target!.Owner.Forward);
        }
        // Under the chin of somebody who sits, it would stay for good.
        else if (IsInWorld && FallsOnHead && body.Velocity.Length() < MaxRestSpeed)
            body.Velocity += SpeedOffChest * Target!.Owner.Forward;
    }

    /// <summary>It goes along with the owner, but doesn't turn with them: behind their back it would be in the way.</summary>
    private void StayBefore(Vector3 forward)
    {
        _heldTowards ??= forward;
        if (Vector3.Dot(_heldTowards.Value, forward) < SameWay)
            LifeTime = Math.Min(LifeTime, MaxSecondsBehind);
    }

    private void RestoreHeights()
    {
        foreach (var (body, y) in _restoreYPositionTargets)
            if (body != null)
                body.Owner.Position = body.Owner.Position with { Y = y };
        _restoreYPositionTargets.Clear();
    }
}
