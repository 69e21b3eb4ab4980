/*
 * Holds the result of a draw and leads the user through it. ShowDialog has to come first: it
 * stores the result, creates the exchanger and wires the buttons; ShowAsync then fades the dialog
 * in. Each later result goes through Change, which keeps the exchanger, the display and the update
 * callback in step. Between items RevealNext hides the dialog and sends false on OnShowDialog, and
 * ShowAsync sends true once it is back. Close and OnDestroy both finish in End.
 */
namespace Tesmira.Features;

/// <summary>
/// Shows what a draw gave: one item at a time, in turn with the reveal, and then all together. Here colours are exchanged, and on air
/// the owner picks what to wear.
/// </summary>
public sealed partial class GachaResultDialog : BaseDialog, IGachaResultDialog
{
    private readonly Subject<bool> _onShowDialog = new();
    private readonly Subject<Unit> _skipped = new();
    private readonly Subject<Unit> _closed = new();

    [Authored]
    private readonly GachaDrawButton _redrawButton;

    [Authored]
    private readonly Button _closeResultButton;

    [Authored]
    private readonly Button _topRightCloseButton;

    [Authored]
    private readonly Button _nextButton;

    [Authored]
    private readonly Button _skipButton;

    [Authored]
    private readonly Button _termButton;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly INativeInterfaceOutput _host;

    [Inject]
    private readonly IScreenService _screens;

    private GachaViewMode _mode;
    private GachaItemExchanger _exchanger = null!;
    private Action? _onUpdate;
    private bool _canDrawAgain = true;
    private bool _isClosed;

    public GachaResult Result { get; private set; } = new();

    /// <summary>True when it has appeared, false when it makes way.</summary>
    public Observable<bool> OnShowDialog => _onShowDialog;

    /// <summary>It was closed from outside, or is destroyed.</summary>
    public Observable<Unit> Closed => _closed;
    public Observable<Unit> OnClickSkip => _skipped;
    /// <summary>
    /// Null from End on, even while the object still exists. ShowAsync asks again after each wait,
    /// since the dialog may be closed meanwhile.
    /// </summary>
    public SceneObject? DialogObject => this != null && !_isClosed ? Owner : null;
    public DialogType AnimationDialogType => DialogType.GachaAnimation;

    private bool IsMultiDraw => Result.Items.Count > 1;

    /// <param name="consumeType">The price of drawing again.</param>
    /// <param name="okCallback">Draws again; in a recovery it tells that the colours are settled.</param>
    public void ShowDialog(
        GachaViewMode mode,
        GachaResult result,
        GachaConsumeType? consumeType,
        SceneObject? dialogParent,
        Action okCallback,
        Action? closeCallback = null,
        Action<IReadOnlyList<GachaItem>>? wearCallback = null,
        Action? onUpdateDialogCallback = null
    )
    {
        (DialogType, _mode, Result, _dialogParent) = (DialogType.GachaResult, mode, result, dialogParent);
        _exchanger = new GachaItemExchanger(result.Items, result.ExchangeGroups, result.ItemExchanges);
        // A viewer only watches: the return comes before prices, answers, exchange and the update
        // callback are set up.
        if (mode == GachaViewMode.LiveViewer)
        {
            // A viewer goes on chatting beside it.
            Owner.Parent!.GetOrAdd<CanvasGroup>().TakesTouches = false;
            UpdateDialog();
            return;
        }
        foreach (var item in result.Items.Concat(result.ExchangeGroups.SelectMany(static group => group.ExchangeTargetItems)))
            _gachaService.GetPreferredPartsSet(item);
        SetupPrice(consumeType);
        SetupAnswers(consumeType, okCallback, closeCallback, wearCallback);
        SetupExchange();
        _termButton.Clicked.Subscribe(_ => _gachaService.ShowTokushouWebView()).AddTo(this);
        _nextButton.Clicked.Subscribe(_ => OnClickNextInvoke()).AddTo(this);
        _skipButton.OnClickAsObservableSafety().Subscribe(_ => Skip()).AddTo(this);
        UpdateDialog();
        // Set after the first UpdateDialog, so the callback is still null while that runs; from
        // then on Change calls it.
        _onUpdate = onUpdateDialogCallback;
    }

    /// <summary>
    /// Takes over a state given from outside. The items and exchange groups stay as they are; only
    /// these four values are replaced.
    /// </summary>
    public void UpdateResult(int index, bool exchangeMode, int willSelectItemId, IEnumerable<GachaItemExchange> itemExchanges) =>
        Change(
            Result with
            {
                DisplayIndex = index,
                IsExchangeMode = exchangeMode,
                TemporarySelectedItemId = willSelectItemId,
                ItemExchanges = [.. itemExchanges],
            }
        );

    public async Task ShowAsync(CancellationToken cancellationToken)
    {
        ShowCallbackInvoke();
        Owner.Active = false;
        await App.Frame.Next(cancellationToken);
        if (DialogObject == null)
            return;
        // Each showing registers the dialog anew, because the registration ends when the object is
        // deactivated, as RevealNext does between items.
        _screens.SetDialog(DialogType, Owner.Destroyed.Merge(Owner.Deactivated));
        var group = Owner.Require<CanvasGroup>();
        (Owner.Active, group.Alpha, group.TakesTouches) = (true, 0, false);
        // Touches are held back until the fade is over, so that a tap cannot hit a button that is
        // hardly visible yet.
        await group.FadeTo(1, FadeTime).With(Ease.OutCubic).Finished(cancellationToken);
        if (DialogObject == null)
            return;
        group.TakesTouches = true;
        _onShowDialog.OnNext(true);
    }

    /// <summary>At once, and without settling the colours.</summary>
    public void Close()
    {
        if (DialogObject == null)
            return;
        // Subscribers of Closed hear of it before the native dialog is closed. A later OnDestroy
        // calls End again, which then does nothing.
        End();
        NativeDialogClose();
    }

    public int GetGachaItemListDisplayIndex() => Result.DisplayIndex;

    public Task OnClickOkAsync() => NextClickAsync(_redrawButton.Button);

    public Task OnClickNextAsync() => NextClickAsync(_nextButton);

    public Task OnClickCancelAsync() => NextClickAsync(_closeResultButton);

    public void OnClickNextInvoke()
    {
        if (!IsMultiDraw)
            return;
        if (Result.IsExchangeMode)
        {
            // In exchange mode, next settles the pick instead of revealing an item. The index goes
            // one past the last item, to 10 for ten items, and the dialog stays up.
            Change(WithPickTaken() with { DisplayIndex = Result.Items.Count, IsExchangeMode = false });
            return;
        }
        _host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogNext());
        RevealNext(Result.DisplayIndex + 1);
    }

    protected override void OnDestroy()
    {
        End();
        base.OnDestroy();
    }

    /// <summary>
    /// Completes at the first click after the call; earlier clicks do not count. Take(1) matters,
    /// because a second SetResult would throw. If the button's lifetime ends first, the task is
    /// cancelled, so no caller waits forever.
    /// </summary>
    private static Task NextClickAsync(Button button)
    {
        var click = new TaskCompletionSource();
        button.Clicked.Take(1).Subscribe(_ => click.SetResult()).AddTo(button);
        return click.Task.WaitAsync(button.Lifetime);
    }

    private void End()
    {
        // Lets the icon cache be cleared and Closed be sent only once, whichever of Close and
        // OnDestroy comes first.
        if (_isClosed)
            return;
        _isClosed = true;
        _gachaService.ClearGachaItemIconCache();
        _closed.OnNext(Unit.Default);
    }

    private void SetupPrice(GachaConsumeType? consumeType)
    {
        _redrawButton.SetDrawText(
            _mode == GachaViewMode.ExchangeRecovery
                ? Localizer.GetString(Label.GachaResultColorChangeDecisionButton)
                : Localizer.GetFormattedString(Label.GachaRedraw, "")
        );
        _redrawButton.SetDiscountAmount(
            consumeType?.ToDisplayString() ?? "",
            consumeType is { IsDiscount: true } ? consumeType.ToRegularAmountDisplayString() : ""
        );
        // Without a price nothing is counted as used up, so drawing again stays possible.
        _canDrawAgain = consumeType is null || !GachaUiHelper.IsUsedUp(consumeType);
        if (consumeType is { HasRemainingCount: true })
            _redrawButton.ShowBalloon(GachaUiHelper.CreateDiscountAndRemainingMessage(consumeType), "", GachaUiHelper.BalloonColor(consumeType));
    }

    private void SetupAnswers(GachaConsumeType? consumeType, Action ok, Action? close, Action<IReadOnlyList<GachaItem>>? wear)
    {
        // In a recovery only the redraw button gets an action here, and it calls ok without a log
        // entry or the close callback.
        if (_mode == GachaViewMode.ExchangeRecovery)
        {
            SetupButtonEvent(_redrawButton.Button, ok);
            return;
        }
        var isLive = _mode == GachaViewMode.Live;
        Answer(
            _redrawButton.Button,
            NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogOk(consumeType?.Type ?? 0, consumeType?.Times ?? 0),
            ok
        );
        Answer(_closeResultButton, NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogCancel(), isLive ? Wear : null);
        Answer(_topRightCloseButton, NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogTopRightClose(), null);
        LabelOf(_closeResultButton).Text = Localizer.GetString(isLive ? Label.GachaTryOnAndClose : Label.CommonClose);
        if (!isLive)
            SetupBackKey(_closeResultButton);

        // The order is log, close callback, own action. The close callback runs only on air, and
        // there for all three buttons, so drawing again closes first and then calls ok.
        void Answer(Button button, Dictionary<string, object?> log, Action? then) =>
            SetupButtonEvent(
                button,
                () =>
                {
                    _host.SendEvent(log);
                    if (isLive)
                        close?.Invoke();
                    then?.Invoke();
                }
            );

        // Several items give what is selected in the grid, or an empty list while there is no
        // grid; a single draw gives its one item as the exchanger has it now.
        void Wear() => wear?.Invoke(IsMultiDraw ? _grid?.GetSelected() ?? [] : [_exchanger.GetSelectedItem(0)!]);
    }

    /// <summary>Goes on to the next item that is worth its reveal.</summary>
    private void Skip()
    {
        _host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogSkip());
        var next = Result.DisplayIndex + 1;
        // Passes over items that have neither rarity 4 nor a guarantee. From index 2 of ten items,
        // next is 3; if items 3 and 4 are plain and item 5 has rarity 4, two are passed and 5 is
        // revealed. If all the rest are plain, the index becomes 3 + 7 = 10, one past the last.
        RevealNext(next + Result.Items.Skip(next).TakeWhile(static item => item is { Rarity: not 4, GuaranteeType: 0 }).Count());
        _skipped.OnNext(Unit.Default);
    }

    private void RevealNext(int index)
    {
        Change(Result with { DisplayIndex = index });
        // The dialog is already hidden when subscribers hear that it makes way.
        Owner.Active = false;
        _onShowDialog.OnNext(false);
    }

    private void Change(GachaResult result)
    {
        // The result and the exchanger change first, so that the display and the callback find the
        // new state.
        Result = result;
        _exchanger.Update(result.ItemExchanges);
        UpdateDialog();
        _onUpdate?.Invoke();
    }

    public sealed class Factory : Factory<GachaResultDialog>;
}
