/*
 * Runs the grid of drawn items in one of two modes, fixed at construction. If items are
 * selectable, a tap goes through OnItemClick to Toggle, which updates the picked indexes, and then
 * the frames, the wear button and OnPicked follow. Otherwise a tap on a cell can ask for an
 * exchange, as its button does. Setup fills the cells and has to come before GetSelected, which
 * reads the items from them.
 */
using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Features;

/// <summary>The grid of all drawn items. On air a tap selects one to wear, and deselects what cannot be worn with it.</summary>
public sealed class GachaResultItemsGridViewHelper
{
    private readonly IReadOnlyList<GachaResultCell> _cells;
    private readonly Button _wearButton;
    private readonly GachaService _gachaService;
    private readonly bool _enableExchangeButton;

    private readonly Subject<Unit> _onPicked = new();

    /// <summary>Indexes in the grid, the earliest pick first.</summary>
    private readonly List<int> _picked = [];

    public GachaResultItemsGridViewHelper(
        IReadOnlyList<GachaResultCell> cells,
        Button wearButton,
        GachaService gachaService,
        bool isSelectable,
        bool enableExchangeButton
    )
    {
        _cells = cells;
        _wearButton = wearButton;
        _gachaService = gachaService;
        _enableExchangeButton = enableExchangeButton;
        // With selection, the button stays off until OnItemClick finds at least one pick.
        wearButton.Interactable = !isSelectable;
        foreach (var (index, cell) in cells.Index())
        {
            cell.Owner.Name = $"Prize{index + 1}";
            cell.ExchangeButton.Owner.Name = $"Exchange{index + 1}";
            if (isSelectable)
                cell.Clicked.Subscribe(_ => OnItemClick(index)).AddTo(cell);
        }
        // The exchange button reports its index in both modes. Whether it is shown is checked at
        // each tap on the cell, because Setup can change that.
        OnRequestItemExchange = cells
            .Select(
                (cell, index) =>
                    cell.ExchangeButton.Clicked.Merge(cell.Clicked.Where(_ => !isSelectable && cell.ExchangeButton.Owner.Active)).Select(_ => index)
            )
            .Merge();
    }

    /// <summary>Where a tap on an item doesn't select it, that asks for another colour, too: the button is small.</summary>
    public Observable<int> OnRequestItemExchange { get; }

    /// <summary>Emits when <see cref="GetSelected"/> has changed.</summary>
    public Observable<Unit> OnPicked => _onPicked;

    /// <summary>Selects an item, or deselects it.</summary>
    public static void Toggle(List<int> picked, int index, IReadOnlyList<PartsSet> partsSets)
    {
        // A second tap only deselects; what the first one pushed out doesn't come back.
        if (picked.Remove(index))
            return;
        var chosen = partsSets[index];
        picked.RemoveAll(other => Excludes(chosen, partsSets[other]));
        // FindAll keeps the order of picking, so the first match is the earliest pick, and it
        // gives way when the category is full. With a limit of 2 and emotes 4 and 1 picked in this
        // order, a tap on 6 leaves 1 and 6.
        var sameCategory = picked.FindAll(other => partsSets[other].CategoryEnum == chosen.CategoryEnum);
        if (
            sameCategory.Count
            >= chosen.CategoryEnum switch
            {
                PartsSetCategory.AvatarEmote => SelectedAvatarEmote.Max,
                DecalTattoo => ClosetPartsSetsUpdateRule.DecalTattooMax,
                _ => int.MaxValue,
            }
        )
            picked.Remove(sameCategory[0]);
        picked.Add(index);
    }

    public void Setup(GachaItemExchanger itemExchanger)
    {
        foreach (var (index, cell) in _cells.Index())
        {
            cell.Show(itemExchanger.GetSelectedItem(index)!, itemExchanger.GetGachaGuaranteeType(index), _gachaService);
            cell.ExchangeButton.Owner.Active = _enableExchangeButton && itemExchanger.GetExchangeTargetItems(index).Count > 0;
        }
    }

    /// <summary>
    /// In the order of the grid, not of picking. Picks are kept as indexes, so this returns what
    /// the cells hold now.
    /// </summary>
    public List<GachaItem> GetSelected() => [.. _picked.Order().Select(index => _cells[index].Item!)];

    /// <summary>
    /// The first matching arm decides, so the order counts: emotes exclude nothing, not even the
    /// same one, while two equal hats exclude each other and two different hats don't. A chosen set
    /// of clothes removes both tops and bottoms; chosen tops remove the set but leave the bottoms.
    /// </summary>
    private static bool Excludes(PartsSet chosen, PartsSet other) =>
        (chosen.CategoryEnum, other.CategoryEnum) switch
        {
            (PartsSetCategory.AvatarEmote, _) => false,
            _ when chosen.Id == other.Id => true,
            (AccessoryHat or DecalTattoo or AccessoryBody or AccessoryArms, _) => false,
            (SetClothes, Tops or Bottoms) or (Tops or Bottoms, SetClothes) => true,
            var (one, another) => one == another,
        };

    private void OnItemClick(int index)
    {
        // One entry for each cell, with an empty set where there is none, so that the picked
        // indexes fit this list, too.
        Toggle(_picked, index, [.. _cells.Select(cell => _gachaService.GetPreferredPartsSet(cell.Item)?.PartsSet ?? new PartsSet())]);
        foreach (var (cellIndex, cell) in _cells.Index())
            cell.FrameOnImage.Active = _picked.Contains(cellIndex);
        _wearButton.Interactable = _picked.Count > 0;
        _onPicked.OnNext(Unit.Default);
    }
}
