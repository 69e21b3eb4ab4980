namespace Tesmira.Worlds;

/// <summary>A seat for one avatar. The user's ride button offers it while they stand in its trigger.</summary>
public sealed class WorldRidableItem : Component
{
    /// <summary>This and the next: the scales of the smallest and of the tallest body that a user can have.</summary>
    private const float SmallestRootScale = 0.78f;
    private const float TallestRootScale = 1.1f;

    /// <summary>This and the next two: the line on which a rider needs room before their face, from a little behind their feet.</summary>
    private const float ViewHeight = 1;
    private const float ViewStart = 0.2f;
    private const float ViewLength = 0.7f;

    /// <summary>On this length, a rider who has the choice looks into the room rather than at a wall.</summary>
    private const float PleasantViewLength = 2;

    private readonly ReactiveProperty<WorldPlayer?> _rider = new();

    [Inject]
    private readonly WorldRidableItemManager _manager;

    [Authored]
    public AnimationParameter? EntryAnimation { get; set; }

    [Authored]
    public AnimationParameter? LoopAnimation { get; set; }

    [Authored]
    public AnimationParameter? ExitAnimation { get; set; }

    /// <summary>Where the rider's feet are, and which way they face.</summary>
    [Authored]
    public SceneObject TargetPoint { get; set; }

    /// <summary>This and the next: along the seat's right, the world's up, and the seat's forward.</summary>
    [Authored]
    public Vector3 TallestOffset { get; set; }

    [Authored]
    public Vector3 SmallestOffset { get; set; }

    [Authored]
    public bool IgnoreApplyHeelSole { get; set; }

    /// <summary>How far up riders can turn their faces against their bodies, in degrees: little where they lean back against something.</summary>
    [Authored]
    public float MaxLookUp { get; set; } = float.PositiveInfinity;

    /// <summary>Whether riders stand, as those who dance.</summary>
    [Authored]
    public bool IsStoodOn { get; set; }

    [Authored]
    public Sprite? EntryButtonImage { get; set; }

    [Authored]
    public Sprite? ExitButtonImage { get; set; }

    /// <summary>Identifies the item on other devices, on a stage that does not list its items.</summary>
    [Authored]
    public string SyncHint
    {
        get;
        set => field = IsRegistered ? throw new InvalidOperationException("Can not change SyncHint after register") : value;
    } = "";

    /// <summary>So many metres before the seat a rider stands after getting up: beside a carousel, for example, instead of on its turning floor.</summary>
    [Authored]
    public float StepOff { get; set; }

    /// <summary>On a bed or a towel, whose riders lie with their legs stretched out: so many metres above the seat's feet they stand after getting up.</summary>
    [Authored]
    public float StepUp { get; set; }

    public bool IsLounge => StepUp != 0;

    /// <summary>Of the bed or the towel, in the world.</summary>
    public float LoungeHeight => TargetPoint.Position.Y + StepUp;

    /// <summary>Whether it takes its rider's view round with it, as a carousel does. A swing also has to be stepped off, but its view stays.</summary>
    public bool IsCarriedRound => StepOff != 0 && !FixCamera;

    /// <summary>The rider's camera stays where the ride began.</summary>
    [Authored]
    public bool FixCamera { get; set; }

    public bool IsRegistered { get; private set; }
    public ReadOnlyReactiveProperty<WorldPlayer?> Rider => _rider;
    public ReadOnlyReactiveProperty<bool> IsLocking => field ??= _rider.Select(static rider => rider is not null).ToReadOnlyReactiveProperty();

    /// <summary>Whether the user's avatar is near enough.</summary>
    public ReactiveProperty<bool> IsCandidate { get; } = new();

    /// <summary>Whether a rider would have a wall before their nose, as between a bed and the wall beside it.</summary>
    public bool FacesWall => HasWallWithin(ViewLength);

    /// <summary>Whether a wall fills the view, though there is room to sit.</summary>
    public bool LooksAtWall => HasWallWithin(PleasantViewLength);

    /// <summary>False when it is taken.</summary>
    public bool Lock(WorldPlayer player)
    {
        if (_rider.Value != null)
            return false;
        _rider.OnNext(player);
        return true;
    }

    public bool IsOwner(WorldPlayer player) => ReferenceEquals(_rider.Value, player);

    public void Unlock(WorldPlayer player)
    {
        if (IsOwner(player))
            ForceUnlock();
    }

    public void ForceUnlock() => _rider.OnNext(null);

    public void Clear(WorldPlayer player)
    {
        Unlock(player);
        IsCandidate.Value &= !player.IsMyAvatar;
    }

    /// <summary>Seats the user, whatever they are riding.</summary>
    public void Ride()
    {
        _manager.RequestGetOff(immediate: true);
        _manager.RequestRide(this);
    }

    public void GetOff() => _manager.RequestGetOff(immediate: false);

    public Vector3 GetSeatPosition(float rootScale)
    {
        var offset = Vector3.Lerp(
            SmallestOffset,
            TallestOffset,
            Math.Clamp((rootScale - SmallestRootScale) / (TallestRootScale - SmallestRootScale), 0, 1)
        );
        return TargetPoint.Position + (TargetPoint.Forward * offset.Z + TargetPoint.Right * offset.X) with { Y = offset.Y };
    }

    protected override void OnCreate()
    {
        _manager.RegisterRidableItem(this);
        IsRegistered = true;
    }

    protected override void OnContact(in Contact contact)
    {
        if (contact.IsTrigger && contact.Other.Owner.Get<WorldPlayer>() is { IsMyAvatar: true })
            IsCandidate.Value = contact.Phase != ContactPhase.Ended;
    }

    protected override void OnDisable() => IsCandidate.Value = false;

    private bool HasWallWithin(float length) =>
        App.Physics.Cast(
            new(TargetPoint.Position + ViewHeight * Vector3.UnitY - ViewStart * TargetPoint.Forward, TargetPoint.Forward),
            out _,
            length,
            1u << LayerValue.WorldStageLayer
        );
}
