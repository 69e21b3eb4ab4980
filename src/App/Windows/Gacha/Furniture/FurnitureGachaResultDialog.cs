/*
 * Presents one draw's furniture page by page and offers what can follow it. ShowDialog stores the
 * result and wires the buttons, and UpdateDialog derives the visible state from
 * Result.DisplayIndex and the mode. Page changes go through UpdateResult, which replaces Result,
 * redraws and then calls the update callback. A live viewer's dialog gets neither button handlers
 * nor that callback: its pages are turned from outside through UpdateResult.
 */
namespace Tesmira.Features;

/// <summary>Shows the furniture that a draw gave: one piece at a time, in turn with the reveal, and then all together.</summary>
public sealed class FurnitureGachaResultDialog : GachaResultDialogBase
{
    [Authored]
    private readonly SceneObject _singleItem;

    [Authored]
    private readonly GachaResultCell _prize;

    [Authored]
    private readonly TextGraphic _itemText;

    [Authored]
    private readonly SceneObject _tenItems;

    [Authored]
    private readonly ObjectTemplate _cell;

    [Authored]
    private readonly SceneObject _actions;

    [Inject]
    private readonly FurnitureGachaService _service;

    private GachaViewMode _mode;
    private bool _canDrawAgain;
    /// <summary>
    /// Stays null for a live viewer, so a page that was turned from outside isn't reported back.
    /// </summary>
    private Action? _onUpdate;

    public FurnitureGachaResult Result { get; private set; } = new([]);
    public override DialogType AnimationDialogType => DialogType.FurnitureGachaAnimation;

    /// <param name="consume">The price of drawing again.</param>
    public void ShowDialog(
        GachaViewMode mode,
        FurnitureGachaResult result,
        FurnitureGachaConsume? consume,
        Action onceMoreCallback,
        Action closeByUserCallback,
        Action decorationCallback,
        Action onUpdateDialogCallback
    )
    {
        DialogType = DialogType.FurnitureGachaResult;
        _mode = mode;
        Result = result;
        _canDrawAgain = consume is not null;
        // Needs _mode, Result and _canDrawAgain, so these are set first. _onUpdate is still null
        // here, so the first page causes no update callback.
        UpdateDialog();
        if (mode == GachaViewMode.LiveViewer)
        {
            ShowAboveChat();
            return;
        }
        var isLive = mode == GachaViewMode.Live;
        _onUpdate = onUpdateDialogCallback;
        // Without a price the redraw button gets neither text nor handler. _canDrawAgain keeps it
        // hidden in that case.
        if (consume is not null)
        {
            SetupPrice(consume);
            Answer(
                RedrawButton.Button,
                NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogOk((int)consume.ConsumeType, (int)consume.GachaTimes),
                onceMoreCallback
            );
        }
        // In a live this button leads on to decorating the room, elsewhere it only closes. That is
        // why a live also has the top right button, which closes without a further step and takes
        // the back key there.
        Answer(CloseResultButton, NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogCancel(), isLive ? decorationCallback : null);
        Answer(TopRightCloseButton, NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogTopRightClose(), null);
        LabelOf(CloseResultButton).Text = Localizer.GetString(isLive ? Label.FurnitureGachaResultDecorateRoom : Label.CommonClose);
        SetupBackKey(isLive ? TopRightCloseButton : CloseResultButton);
        TermButton.Clicked.Subscribe(_ => _service.ShowTokushouWebView()).AddTo(this);
        NextButton.Clicked.Subscribe(_ => OnClickNextInvoke()).AddTo(this);
        SkipButton.OnClickAsObservableSafety().Subscribe(_ => Skip(Result.Items)).AddTo(this);
        SetupBackKey(NextButton);
        SetupBackKey(SkipButton);

        // The order matters: closeByUserCallback lets the service let go of this dialog before the
        // next step, such as another draw, starts.
        void Answer(Button button, Dictionary<string, object?> log, Action? then) =>
            SetupButtonEvent(
                button,
                () =>
                {
                    Host.SendEvent(log);
                    closeByUserCallback();
                    then?.Invoke();
                }
            );
    }

    public void UpdateResult(int index)
    {
        // Copies the result with a new page, so its items, price and request stay the same.
        Result = Result with { DisplayIndex = index };
        UpdateDialog();
        _onUpdate?.Invoke();
    }

    public override int GetGachaItemListDisplayIndex() => Result.DisplayIndex;

    public override void OnClickNextInvoke()
    {
        // A draw of a single piece has no further page to turn to.
        if (Result.Items.Count > 1)
            Next();
    }

    protected override void ShowPage(int index) => UpdateResult(index);

    private void SetupPrice(FurnitureGachaConsume consume)
    {
        RedrawButton.SetDrawText(Localizer.GetFormattedString(Label.GachaRedraw, ""));
        RedrawButton.ShowsCoin = consume.ConsumeType == FurnitureGachaConsumeType.Coin;
        RedrawButton.SetDiscountAmount(consume.ToDisplayString(), consume.Discount is null ? "" : consume.ToRegularAmountDisplayString());
        // The balloon needs a discount that can still be used, so a remaining count of 0 shows
        // none.
        if (consume.Discount is { RemainingCount: > 0 } discount)
            RedrawButton.ShowBalloon(discount.Message, "", FurnitureGachaView.DiscountAvailableRed);
    }

    /// <summary>
    /// An index below the item count shows that piece, and an index equal to it shows the grid.
    /// With ten items, 0 to 9 are single pieces and 10 is the grid. At 9, Skip disappears and Next
    /// offers the list instead, because only the grid is left.
    /// </summary>
    private void UpdateDialog()
    {
        var items = Result.Items;
        var index = Result.DisplayIndex;
        var canAct = _mode != GachaViewMode.LiveViewer;
        var isGrid = index >= items.Count;
        var isEnd = Result.ShowsAll;
        _singleItem.Active = !isGrid;
        _tenItems.Active = isGrid;
        _actions.Active = canAct;
        RedrawButton.Owner.Active = isEnd && _canDrawAgain;
        CloseResultButton.Owner.Active = isEnd;
        TermButton.Owner.Active = canAct && isEnd && Localizer.ShouldShowTokushou();
        TopRightCloseButton.Owner.Active = isEnd && _mode == GachaViewMode.Live;
        NextButton.Owner.Active = !isEnd;
        SkipButton.Owner.Active = index < items.Count - 1;
        LabelOf(NextButton).Text = Localizer.GetString(index == items.Count - 1 ? Label.GachaShowList : Label.CommonNext);
        // The grid skips as many items as it already has children, so drawing the same page again
        // adds no duplicates: with ten items and ten children, nothing is created.
        if (!isGrid)
        {
            _prize.Show(items[index], _service);
            // The user's own dialog takes the name from the result. A viewer's dialog also passes
            // a lookup by furniture id in the viewer's own catalogue.
            if (canAct)
                _itemText.Text = items[index].Name;
            else
                ShowNameToViewerAsync(_itemText, items[index].Name, cancel => _service.FindFurnitureNameAsync(items[index].FurnitureId, cancel))
                    .Forget();
        }
        else
            foreach (var item in items.Skip(_tenItems.Children.Count))
                _cell.Create(_tenItems).Require<GachaResultCell>().Show(item, _service);
    }

    public sealed class Factory : Factory<FurnitureGachaResultDialog>;
}
