namespace Tesmira.Worlds;

/// <summary>Whoever uses a piece changes it for everybody: visitors ask the owner, whose device tells all.</summary>
public sealed class RoomFurnitureUse(RoomPlacedFurnitureEntity placed, RoomFurnisher furnisher, RoomChanges changes, WorldMatchManager matchManager)
{
    private SynchronizedValue<TouchedFurniture> _touchedFurniture = null!;
    private int _touchCount;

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
                .Subscribe(touch => Apply(touch.Value))
                .RegisterTo(cancel);
    }

    private void Tell(RoomFurniture furniture)
    {
        if (furnisher.IsOwner)
            changes.Add(furniture);
        else
            _touchedFurniture.SetValue(new(furniture.InstanceId, furniture.Mode, _touchCount++));
    }

    private void Apply(TouchedFurniture touched)
    {
        if (placed.GetRoomFurniture(touched.InstanceId) is not { } furniture || !furniture.HasMode(touched.Mode))
            return;
        furniture.SetMode(touched.Mode, shouldNotifyToRemote: false);
        changes.Add(furniture);
    }
}
