namespace Tesmira.Worlds;

/// <summary>Whoever uses a piece changes it for everybody: visitors ask the owner, whose device tells all.</summary>
public sealed class RoomFurnitureUse(RoomPlacedFurnitureEntity placed, RoomFurnisher furnisher, RoomChanges changes, WorldMatchManager matchManager)
{
    private readonly Dictionary<string, TouchedFurniture> _lastTouches = [];
    private SynchronizedValue<TouchedFurniture> _touchedFurniture = null!;

    /// <summary>Numbers each touch, also those of somebody who comes back: the owner skips what it has heard before.</summary>
    private int _touchCount = (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    public void Connect()
    {
        _touchedFurniture = new("touched_furniture");
        furnisher.OnUsed.Subscribe(Tell);
    }

    /// <summary>Only the owner hears the others.</summary>
    public void Follow(CancellationToken cancel)
    {
        if (furnisher.IsOwner)
            _touchedFurniture
                .OnAnyReactivePropertyChanged()
                .Where(touch => matchManager.Match.TryGetMemberByPumloId(touch.PumloId, out _))
                .Subscribe(touch => Hear(touch.PumloId, touch.Value))
                .RegisterTo(cancel);
    }

    private void Tell(RoomFurniture furniture)
    {
        if (furnisher.IsOwner)
            changes.Add(furniture);
        else
            _touchedFurniture.SetValue(new(furniture.InstanceId, furniture.Mode, _touchCount++));
    }

    /// <summary>One member's touch announces the others' last ones again.</summary>
    private void Hear(string sender, TouchedFurniture touched)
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
