namespace Tesmira.Worlds;

/// <summary>Names a piece's seats and synchronized components after its instance id, alike on all devices, and then activates them.</summary>
public sealed class RoomWorldSyncSetter : Component
{
    public const string RoomFurnitureRidableHintName = "room_ride_hint";
    public const string RoomFurnitureSyncInstanceTagPrefix = "$r";

    [Inject]
    private readonly EventLogger _eventLogger;

    protected override void OnStart()
    {
        var furniture = Owner.Require<RoomFurniture>();
        foreach (var (index, item) in Owner.GetAllBelow<WorldRidableItem>(inactiveToo: true).Index())
        {
            item.SyncHint = $"{RoomFurnitureRidableHintName}_{index}_{furniture.InstanceId}";
            item.Owner.Active = true;
            item.Rider.Where(static rider => rider != null && rider.IsMyAvatar)
                .Subscribe(_ => _eventLogger.Log(EventLogs.RoomFurnitureRide, (furniture.FurnitureId, index)))
                .AddTo(this);
        }
        foreach (var (index, item) in Owner.GetAllBelow<WorldSyncMonoBehaviour>(inactiveToo: true).Index())
        {
            item.SyncInstanceTag = $"{RoomFurnitureSyncInstanceTagPrefix}_{index}_{furniture.InstanceId}";
            item.Owner.Active = true;
        }
    }
}

/// <param name="TargetState">Applies from this state of the rider on, until the state of the next pattern.</param>
public readonly record struct RoomRidableStateSyncPattern(
    [property: Authored] WorldRidableMotionState TargetState,
    [property: Authored] int AnimationState
);

/// <summary>Animates a piece by what its rider does, which every device knows.</summary>
public class RoomRidableStateSyncAnimator : Component
{
    [Authored]
    private readonly WorldRidableItem _ridableItem;

    [Authored]
    private readonly RoomFurnitureAnimationObject _animationRoomFurniture;

    [Authored]
    protected List<RoomRidableStateSyncPattern> AnimationStateSyncPatterns { get; set; } = [];

    private bool _isMine;

    /// <summary>The rider's device also changes the piece's mode.</summary>
    protected bool EnableUpdateMode { get; init; }

    protected override void OnCreate() => _animationRoomFurniture.PreventModeSync();

    protected override void OnStart()
    {
        var rides = _ridableItem.Rider.Select(static rider => rider != null ? rider.GetFeature<WorldAvatarRidableController>() : null);
        rides
            .Select(static ride => ride?.CurrentRidableMotionState ?? Observable.Return(WorldRidableMotionState.None))
            .Switch()
            .Subscribe(Show)
            .AddTo(this);
        rides
            .Select(static ride => ride?.OnReplayAnimation ?? Observable.Empty<Unit>())
            .Switch()
            .Subscribe(_ => _animationRoomFurniture.ReplayAnimation())
            .AddTo(this);
    }

    private void Show(WorldRidableMotionState state)
    {
        // A member who gets off has already left the seat, but their device must still send the change.
        var wasMine = _isMine;
        _isMine = EnableUpdateMode && _ridableItem.Rider.CurrentValue is { IsMyAvatar: true };
        var reached = AnimationStateSyncPatterns
            .Where(pattern => pattern.TargetState <= state)
            .OrderByDescending(static pattern => pattern.TargetState)
            .ToList();
        if (reached.Count > 0 || state == WorldRidableMotionState.None)
            _animationRoomFurniture.SetIntegerParameter(reached.FirstOrDefault().AnimationState, _isMine || wasMine);
    }
}

/// <summary>The usual case: state 1 while somebody sits on it.</summary>
public sealed class RoomRidableSyncAnimator : RoomRidableStateSyncAnimator
{
    public RoomRidableSyncAnimator()
    {
        AnimationStateSyncPatterns = [new(WorldRidableMotionState.WaitEntryAnimationFinish, 1)];
        EnableUpdateMode = true;
    }
}
