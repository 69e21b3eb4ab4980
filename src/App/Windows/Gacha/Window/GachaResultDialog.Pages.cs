/*
 * Redraws the dialog from the current Result and mode. UpdateDialog decides which buttons show and
 * then fills either the page of one item or the grid. Nothing here watches Result, so whoever
 * changes it must see to the redraw, as Change does. The grid is built when it is first shown and
 * then reused; a request from it leads into exchange mode, and a pick in it changes what the
 * avatar wears on air.
 */
namespace Tesmira.Features;

// The page of one item, and the grid of all.
public sealed partial class GachaResultDialog
{
    [Authored]
    private readonly SceneObject _singleItem;

    [Authored]
    private readonly GachaResultCell _prize;

    [Authored]
    private readonly TextGraphic _itemText;

    [Authored]
    private readonly SceneObject _duplicatedText;

    [Authored]
    private readonly GachaResultExchangeView _exchangeView;

    /// <summary>On air, the button below puts on only what was tapped.</summary>
    [Authored]
    private readonly SceneObject _wearHintText;

    [Authored]
    private readonly SceneObject _tenItems;

    [Authored]
    private readonly ObjectTemplate _cell;

    [Authored]
    private readonly SceneObject _exchangeHeaderText;

    [Authored]
    private readonly TextGraphic _nextGuaranteeText;

    [Authored]
    private readonly SceneObject _actions;

    private GachaResultItemsGridViewHelper? _grid;

    private void UpdateDialog()
    {
        // DisplayIndex runs from 0 to Items.Count: of ten items, 0 to 9 are single pages and 10 is
        // the grid.
        var isGrid = Result.DisplayIndex >= Result.Items.Count;
        var canAct = _mode != GachaViewMode.LiveViewer;
        var isRecovery = _mode == GachaViewMode.ExchangeRecovery;
        var isEnd = Result.ShowsAll;
        var isLast = Result.DisplayIndex == Result.Items.Count - 1;
        _singleItem.Active = !isGrid;
        _tenItems.Active = isGrid;
        _wearHintText.Active = isGrid && _mode == GachaViewMode.Live;
        _actions.Active = canAct;
        _exchangeHeaderText.Active = isGrid && isRecovery;
        _exchangeResetButton.Owner.Active = canAct && isGrid && Result is { IsColorExchangeable: true, ItemExchanges.Count: > 0 };
        RedrawButton.Owner.Active = isEnd && _canDrawAgain;
        CloseResultButton.Owner.Active = isEnd && !isRecovery;
        TermButton.Owner.Active = canAct && isEnd && !isRecovery && Localizer.ShouldShowTokushou();
        TopRightCloseButton.Owner.Active = isEnd && _mode == GachaViewMode.Live;
        NextButton.Owner.Active = !isEnd;
        _exchangeCancelButton.Owner.Active = !isEnd && Result.IsExchangeMode;
        SkipButton.Owner.Active = !isEnd && !isLast && !Result.IsExchangeMode;
        // In exchange mode, Pick is null while no other colour is selected. There is nothing to
        // exchange then, so the button just says OK.
        LabelOf(NextButton).Text = Localizer.GetString(
            Result.IsExchangeMode ? (Pick is null ? Label.CommonOk : Label.GachaResultExchange)
            : isLast ? Label.GachaShowList
            : Label.CommonNext
        );

        var guarantee = isEnd ? Result.NextReward?.NextItem?.GachaRarityGuaranteeItem : null;
        _nextGuaranteeText.Owner.Active = guarantee is not null;
        // The guarantee was reached through NextReward, so that can't be null here.
        if (guarantee is not null)
            _nextGuaranteeText.Text = GachaRarityGuaranteeResourceGet.GetNextText(guarantee.Type, Result.NextReward!.LeftDrawCount);
        // Cleared before the page is filled: UpdateSingleItem sets it again, and the grid must not
        // keep the category of the page before.
        ShownCategory = PartsSetCategory.None;
        if (isGrid)
            UpdateAllItems();
        else
            UpdateSingleItem(Result.DisplayIndex);
    }

    /// <summary>For a user who chooses colours, and no longer taps through the reveals.</summary>
    private void ShowButtonsAtOnce()
    {
        foreach (var button in _actions.GetAllBelow<LateAppearance>(inactiveToo: true))
            button.Waits = false;
    }

    private void UpdateSingleItem(int index)
    {
        var selected = _exchanger.GetSelectedItem(index)!;
        var targets = _exchanger.GetExchangeTargetItems(index);
        // A colour that is tapped but not yet applied is previewed here, while the exchanger still
        // holds the earlier one.
        var item = Pick ?? selected;
        ShownCategory = _gachaService.GetPreferredPartsSet(item)?.PartsSet?.CategoryEnum ?? PartsSetCategory.None;
        _prize.Show(item, _exchanger.GetGachaGuaranteeType(index), _gachaService);
        if (_mode == GachaViewMode.LiveViewer)
            ShowNameToViewerAsync(_itemText, item.Name, cancel => _gachaService.FindItemNameAsync(item.ItemId, cancel)).Forget();
        else
            _itemText.Text = item.Name;
        _duplicatedText.Active = item.Duplicated && _mode != GachaViewMode.LiveViewer;
        _exchangeView.Owner.Active = Result.IsExchangeMode && targets.Count > 0;
        if (_exchangeView.Owner.Active)
            _exchangeView.Setup(selected, targets, Result.TemporarySelectedItemId, canSelect: _mode != GachaViewMode.LiveViewer);
    }

    private void UpdateAllItems()
    {
        // UpdateSingleItem doesn't run for the grid, so the view left over from exchange mode has
        // to be hidden here.
        _exchangeView.Owner.Active = false;
        if (_grid is null)
        {
            // One cell for each drawn item, in the order of Result.Items. The mode and
            // IsColorExchangeable are read only now, so later changes to them would not reach the
            // grid.
            GachaResultCell[] cells = [.. Result.Items.Select(_ => _cell.Create(_tenItems).Require<GachaResultCell>())];
            _grid = new(
                cells,
                CloseResultButton,
                _gachaService,
                _mode == GachaViewMode.Live,
                _mode != GachaViewMode.LiveViewer && Result.IsColorExchangeable
            );
            _grid
                .OnRequestItemExchange.Subscribe(index =>
                {
                    ShowButtonsAtOnce();
                    ChangeToExchangeMode(index);
                    // Needs the DisplayIndex that ChangeToExchangeMode has just set; on the grid
                    // it pointed past the last item.
                    WearShown();
                })
                .AddTo(this);
            _grid.OnPicked.Subscribe(_ => WearPicked()).AddTo(this);
        }
        // Runs on each redraw of the grid, since an exchange or a reset may have changed the
        // colours.
        _grid.Setup(_exchanger);
    }
}
