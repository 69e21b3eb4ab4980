/*
 * Shows the colours of one drawn item as a row of cells and reports which one is tapped. Setup can
 * run again for another item or choice: it reuses the cells it has, adds missing ones and hides
 * the surplus. A tap only goes out through OnItemSelected; the frame moves when the caller runs
 * Setup again with the new id.
 */
namespace Tesmira.Features;

/// <summary>The strip of the colours in which a drawn item is available.</summary>
public sealed class GachaResultExchangeView : Component
{
    private const float ScrollSeconds = 0.1f;

    private readonly List<GachaResultCell> _cells = [];
    private readonly Subject<GachaItem> _onItemSelected = new();

    /// <summary>Asks for a choice.</summary>
    [Authored]
    private readonly SceneObject _exchangeNoticeText;

    [Authored]
    private readonly ObjectTemplate _exchangeItem;

    [Authored]
    private readonly ScrollView _exchangeItems;

    [Inject]
    private readonly GachaService _gachaService;

    public Observable<GachaItem> OnItemSelected => _onItemSelected;

    /// <summary>
    /// With five items and the third selected, the strip scrolls to 2 / 4 = 0.5. An id that isn't
    /// found counts as the first item, and a single item divides by 1 instead of 0.
    /// </summary>
    public void Setup(GachaItem currentItem, IEnumerable<GachaItem> availableItems, int selectedItemId, bool canSelect)
    {
        var items = availableItems.Append(currentItem).OrderBy(static item => item.ItemId).ToList();
        while (_cells.Count < items.Count)
            AddCell();
        foreach (var (index, cell) in _cells.Index())
        {
            cell.Owner.Active = index < items.Count;
            if (cell.Owner.Active)
                cell.ShowAsChoice(items[index], items[index].ItemId == selectedItemId, _gachaService);
        }

        // Scrolls to the same fraction at which the selected item stands in the strip, which always makes it visible.
        var fraction = Math.Max(items.FindIndex(item => item.ItemId == selectedItemId), 0) / Math.Max(items.Count - 1f, 1);
        _exchangeNoticeText.Active = canSelect;
        _exchangeItems.Horizontal = canSelect;
        // An earlier scroll that still runs would go on writing the same fraction.
        _exchangeItems.KillTweens();
        Tween
            .Value(_exchangeItems.Fraction.X, fraction, ScrollSeconds, x => _exchangeItems.Fraction = _exchangeItems.Fraction with { X = x })
            .BoundTo(_exchangeItems);
    }

    private void AddCell()
    {
        var cell = _exchangeItem.Create(_exchangeItems.Content).Require<GachaResultCell>();
        _cells.Add(cell);
        cell.Owner.Name = $"Color{_cells.Count}";
        // Reads the item at the time of the tap, since Setup gives the same cell other items.
        cell.Clicked.Subscribe(_ => _onItemSelected.OnNext(cell.Item!)).AddTo(this);
    }
}
