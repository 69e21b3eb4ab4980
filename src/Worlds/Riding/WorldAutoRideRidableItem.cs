namespace Tesmira.Worlds;

/// <summary>Seats the user as soon as they walk in, and warps them away when they get off or no seat is free.</summary>
public sealed class WorldAutoRideRidableItem : WorldTriggerItemBase
{
    private static readonly TimeSpan MinRideTime = TimeSpan.FromMilliseconds(3500);

    private readonly CompositeDisposable _ride = [];

    [Authored]
    private readonly List<WorldRidableItem> _ridableItems = [];

    /// <summary>One for each seat.</summary>
    [Authored]
    private readonly List<SceneObject> _disableObjects = [];

    /// <summary>Shows each of these objects only while its seat is taken.</summary>
    [Authored]
    private readonly bool _isDisableWhenNobody;

    [Authored]
    private readonly WorldWarpPoint _worldWarpPoint;

    /// <summary>For players who find no free seat, or may no longer ride.</summary>
    [Authored]
    private readonly WorldWarpPoint _worldWarpPointVisitor;

    [Authored]
    private readonly int _resetTimeMilliseconds = 1500;

    [Authored]
    private readonly ActiveTarget _activeTarget = ActiveTarget.OwnerOrCollabUser;

    [Inject]
    private readonly WorldRidableItemManager _manager;

    private bool _isCoolingDown;

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        // Ignores players who sit on one of the seats while it passes through the entrance.
        if (!player.IsMyAvatar || _isCoolingDown || !player.Is(_activeTarget) || _ridableItems.Contains(player.RidableItem!))
            return;
        MonitorWorldPlayer = player;
        _ride.Clear();
        var seat = GetRideTargetItem(player);
        if (seat != null)
            seat.Ride();
        if (seat == null || !seat.IsOwner(player))
        {
            WarpAwayAsync(_worldWarpPointVisitor, player).Forget();
            return;
        }
        _manager.SetInteractiveRidableButton(false);
        Observable.Timer(MinRideTime).Subscribe(_ => _manager.SetInteractiveRidableButton(true)).AddTo(_ride);
        player
            .MemberAsReactiveProperty.Where(_ => !player.Is(_activeTarget))
            .Take(1)
            .Subscribe(_ => _manager.RequestGetOff(immediate: true))
            .AddTo(_ride);
        seat.IsLocking.Where(static isTaken => !isTaken)
            .Take(1)
            .Subscribe(_ => WarpAwayAsync(player.Is(_activeTarget) ? _worldWarpPoint : _worldWarpPointVisitor, player).Forget())
            .AddTo(_ride);
    }

    protected override void OnUpdate()
    {
        if (!_isDisableWhenNobody)
            return;

        for (var i = 0; i < Math.Min(_disableObjects.Count, _ridableItems.Count); i++)
            _disableObjects[i].Active = _ridableItems[i].IsLocking.CurrentValue;
    }

    protected override void OnDestroy() => _ride.Dispose();

    /// <summary>The player's own seat, else the last free one.</summary>
    private WorldRidableItem? GetRideTargetItem(WorldPlayer player) =>
        _ridableItems.ElementAtOrDefault(player.GetPlayerIndex?.Invoke() ?? -1) is { IsLocking.CurrentValue: false } ownSeat
            ? ownSeat
            : _ridableItems.FindLast(static seat => !seat.IsLocking.CurrentValue);

    private async Task WarpAwayAsync(WorldWarpPoint warpPoint, WorldPlayer player)
    {
        _ride.Clear();
        _manager.SetInteractiveRidableButton(true);
        _isCoolingDown = true;
        warpPoint.TriggerEvent(true, player);
        await App.Frame.Delay(_resetTimeMilliseconds / 1000f, Lifetime);
        // Tells the warp point that the player has left it: otherwise it wouldn't warp them again.
        warpPoint.TriggerEvent(false, player);
        MonitorWorldPlayer = null;
        await App.Frame.Delay(0.1f, Lifetime);
        _isCoolingDown = false;
    }
}
