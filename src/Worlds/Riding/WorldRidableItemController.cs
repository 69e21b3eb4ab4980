namespace Tesmira.Worlds;

/// <summary>Lists the stage's ridable items, so that devices can refer to them by index.</summary>
public sealed class WorldRidableItemController : Component
{
    [Authored]
    private readonly List<WorldRidableItem> _worldRidableItems = [];

    /// <summary>Whether the user ends a ride by moving the stick.</summary>
    [Authored]
    private readonly bool _getOffWhenInput;

    [Inject]
    private readonly WorldRidableItemManager _manager;

    public bool IsAvailableRidableItemIndex => _worldRidableItems.Count > 0;
    public bool IsGetOffWhenInputEnabled => _getOffWhenInput;

    public int GetIndexFromWorldRidableItem(WorldRidableItem item) => _worldRidableItems.LastIndexOf(item);

    public WorldRidableItem? GetRidableItemFromIndex(int index) => _worldRidableItems.ElementAtOrDefault(index);

    protected override void OnCreate() => _manager.RegisterRidableItemController(this);
}
