namespace Tesmira.Fishing;

/// <summary>An item in a player's inventory.</summary>
public sealed record ItemData(UserItemData? RawItemData)
{
    public long ItemId => RawItemData?.ItemId ?? -1;
    public string ItemType => RawItemData?.ItemType ?? "";
    public string ItemNameLangKey => RawItemData?.NameLangKey ?? "";
    public string ItemDescriptionLangKey => RawItemData?.FlavorTextLangKey ?? "";
    public string ItemUseType => RawItemData?.UseType ?? "";
    public int ItemEffect => RawItemData?.Effect ?? -1;
    public int SavingMaxNum => RawItemData?.MaxNum ?? -1;
    public int UsingMaxNum => RawItemData?.MaxUsingNum ?? -1;
    public int Amount => RawItemData?.Amount ?? -1;
    public int UsingAmount => RawItemData?.UsingAmount ?? -1;
    public int UsingEffect => RawItemData?.UsingEffect ?? -1;
}

/// <summary>The players' items. Each publishes their own, so that the harbour can show everybody's boosts.</summary>
public sealed class VodoItemManager(PlayerManager playerManager, VodoAPIAdapter apiAdapter, VodoResourceManager resources)
{
    /// <summary>A guest's published list comes back only by way of the owner, so the user's own is kept here.</summary>
    private readonly List<ItemData> _ownItems = [];
    private readonly StaleReadGuard _changes = new();

    /// <summary>Emits when anybody's items have changed.</summary>
    public Observable<Unit> OnChanged => Inventory.OnAnyReactivePropertyChanged().AsUnitObservable();

    private SynchronizedValue<List<ItemData>?> Inventory => field ??= Synchronized.Retained<List<ItemData>?>("VodoItemManager_ItemInventory");

    /// <summary>-1 for an inventory that has not arrived.</summary>
    public static int GetTotalEffect(List<ItemData>? targetItemInventory, APIResponseItemType type) =>
        targetItemInventory?.Where(item => item.ItemType == type.ServerName()).Sum(static item => item.UsingEffect) ?? -1;

    public int GetTotalEffect(string pumloId, APIResponseItemType type) => GetTotalEffect(GetReactivePropertyByPumloId(pumloId).CurrentValue, type);

    public ReadOnlyReactiveProperty<List<ItemData>?> GetReactivePropertyByPumloId(string pumloId) =>
        Inventory.GetReactivePropertySpecifiedByPumloId(pumloId);

    public void Initialize(CancellationToken cancel)
    {
        Inventory.SetValue([]);
        RefreshAsync(cancel).Forget();
    }

    /// <summary>Called by a screen that is about to show the items.</summary>
    public Task UpdateItemInventoryAsync(CancellationToken cancel) => Fetch(apiAdapter, cancel);

    public Task RefreshAsync(CancellationToken cancel) => Fetch(apiAdapter.Quietly, cancel);

    public ItemData? GetItemData(long itemId) => _ownItems.Find(item => item.ItemId == itemId);

    /// <summary>Returns null, without a request, if the user holds fewer. The request can't be cancelled: a used item isn't given back.</summary>
    public async Task<UserItemUseResponse?> UseItemAsync(long itemId, int amount)
    {
        if (GetItemData(itemId) is not { } item || item.Amount < amount)
            return null;
        var response = await _changes.ChangeAsync(cancel => apiAdapter.PostUserItemUse(itemId, amount, cancel), CancellationToken.None);
        if (response is { Success: true, UserItem: { } used })
            Merge([used]);
        return response;
    }

    public Task<Sprite?> GetItemSpriteTask(long itemId, CancellationToken cancel) => resources.GetItemSprite(itemId, cancel);

    private async Task Fetch(VodoAPIAdapter api, CancellationToken cancel)
    {
        if (playerManager.IsPlayer)
            Merge((await _changes.ReadAsync(api.GetUserItemList, cancel)).UserItemList ?? []);
    }

    private void Merge(List<UserItemData> records)
    {
        foreach (var record in records)
            if (_ownItems.FindIndex(item => item.ItemId == record.ItemId) is >= 0 and var index)
                _ownItems[index] = new(record);
            else
                _ownItems.Add(new(record));
        Inventory.SetValue([.. _ownItems]);
    }
}
