namespace Tesmira.Features;

/// <summary>Which item a draw has at each index while the user exchanges colours, and which colours are still free.</summary>
public sealed class GachaItemExchanger
{
    private readonly IReadOnlyList<GachaItem> _drawn;
    private readonly GachaItem[] _selected;
    private readonly GachaExchangeGroup?[] _groups;
    private readonly HashSet<int> _newItemIds;

    public GachaItemExchanger(IReadOnlyList<GachaItem> drawnItems, IReadOnlyList<GachaExchangeGroup> groups, IEnumerable<GachaItemExchange> exchanges)
    {
        _drawn = drawnItems;
        _selected = [.. drawnItems];
        _groups = [.. drawnItems.Select(item => groups.FirstOrDefault(group => group.ItemIds.Contains(item.ItemId)))];
        _newItemIds = [.. drawnItems.Where(static item => !item.Duplicated).Select(static item => item.ItemId)];
        Update(exchanges);
    }

    public int ItemsCount => _drawn.Count;

    /// <summary>If a new item was drawn several times, the first one that isn't exchanged counts as new.</summary>
    public void Update(IEnumerable<GachaItemExchange> exchanges)
    {
        var stillNew = new HashSet<int>(_newItemIds);
        foreach (var (index, drawn) in _drawn.Index())
        {
            var exchange = exchanges.LastOrDefault(exchange => exchange.ItemIndex == index);
            _selected[index] = exchange?.ExchangeItem ?? drawn;
            if (exchange is null)
                drawn.Duplicated = !stillNew.Remove(drawn.ItemId);
        }
    }

    public GachaItem? GetSelectedItem(int index) => _selected.ElementAtOrDefault(index);

    /// <summary>The items for which this one can be exchanged: its group's targets, without those that the group already has.</summary>
    public IReadOnlyList<GachaItem> GetExchangeTargetItems(int index) =>
        _groups.ElementAtOrDefault(index) is { } group
            ?
            [
                .. group.ExchangeTargetItems.ExceptBy(
                    _selected.Where((_, i) => ReferenceEquals(_groups[i], group)).Select(static item => item.ItemId),
                    static item => item.ItemId
                ),
            ]
            : [];

    public int GetGachaGuaranteeType(int index) => _drawn.ElementAtOrDefault(index)?.GuaranteeType ?? 0;
}
