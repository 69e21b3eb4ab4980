namespace Tesmira.Worlds;

/// <summary>Seats the user on an item, or lets them get off it.</summary>
public sealed class WorldRidableItemButton : WorldFloatingButtonBase
{
    [Authored]
    private readonly WorldRidableItem _ridableItem;

    /// <summary>False for the button that lets the user get off.</summary>
    [Authored]
    private readonly bool _ride;

    [Inject]
    private readonly WorldRidableItemManager _ridableItemManager;

    protected override Observable<Unit> OnUpdated => _ridableItemManager.IsRideOn.Merge(_ridableItem.IsLocking).AsUnitObservable();

    protected override bool CanInvoke() =>
        AvatarManager.FindMyAvatar()?.WorldPlayer is { } me
        && (_ride ? me.RidableItem == null && !_ridableItem.IsLocking.CurrentValue : me.RidableItem == _ridableItem);

    protected override void Invoke()
    {
        if (_ride)
            _ridableItemManager.RequestRide(_ridableItem);
        else
            _ridableItemManager.RequestGetOff(immediate: false);
    }
}
