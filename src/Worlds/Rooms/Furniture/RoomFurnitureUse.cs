namespace Tesmira.Worlds;

/// <summary>Synchronises the use of furniture: visitors send their touches to the owner, whose device passes them on to everybody.</summary>
public sealed class RoomFurnitureUse(RoomPlacedFurnitureEntity placed, RoomFurnisher furnisher, RoomChanges changes, WorldMatchManager matchManager)
{
    private readonly Dictionary<string, TouchedFurniture> _lastTouches = [];
    private SynchronizedValue<TouchedFurniture> _touchedFurniture = null!;

    /// <summary>The next touch's version. Starts at the current time: the owner would ignore one that a member uses again after rejoining.</summary>
    private int _touchCount = (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    public void Connect()
    {
        _touchedFurniture = new("touched_furniture");
        furnisher.OnUsed.Subscribe(SendUse);
    }

    /// <summary>Only the owner's device handles the touches of others.</summary>
    public void Follow(CancellationToken cancel)
    {
        if (furnisher.IsOwner)
            _touchedFurniture
                .OnAnyReactivePropertyChanged()
                .Where(touch => matchManager.Match.TryGetMemberByPumloId(touch.PumloId, out _))
                .Subscribe(touch => ReceiveTouch(touch.PumloId, touch.Value))
                .RegisterTo(cancel);
    }

    private void SendUse(RoomFurniture furniture)
    {
        if (furnisher.IsOwner)
            changes.Add(furniture);
        else
            _touchedFurniture.SetValue(new(furniture.InstanceId, furniture.Mode, _touchCount++));
    }

    /// <summary>Ignores repetitions: with one member's touch, the last ones of all others are reported again.</summary>
    private void ReceiveTouch(string sender, TouchedFurniture touched)
    {
        if (_lastTouches.TryGetValue(sender, out var last) && last == touched)
            return;
        _lastTouches[sender] = touched;
        if (placed.GetRoomFurniture(touched.InstanceId) is not { } furniture || !furniture.HasMode(touched.Mode))
            return;
        furniture.SetMode(touched.Mode, shouldNotifyToRemote: false);
        changes.Add(furniture);
    }
}
