/*
 * Holds the state of the dialog and hooks up its buttons. ShowDialog stores the draw and, except
 * for viewers, sets up price, answers and exchange before it draws the page. After that, taps,
 * page turns and UpdateResult replace Result through Change, which passes it on to the service,
 * the exchanger and the page. For viewers ShowDialog hooks up no buttons, and UpdateResult can
 * turn their page from outside. OnEnd ends the try-on and clears the icon cache.
 */
namespace Tesmira.Features;

/// <summary>
/// Shows what a draw gave: one item at a time, alternating with the reveal, and then all together. Colours can be exchanged, and on air
/// the owner picks what to wear.
/// </summary>
public sealed partial class GachaResultDialog : GachaResultDialogBase
{
    [Inject]
    private readonly GachaService _gachaService;

    private GachaViewMode _mode;
    /// <summary>
    /// Null until ShowDialog, which must therefore come before anything that turns a page or
    /// changes the result.
    /// </summary>
    private GachaItemExchanger _exchanger = null!;
    private Action? _onUpdate;
    private bool _canDrawAgain = true;

    public GachaResult Result { get; private set; } = new();

    public override DialogType AnimationDialogType => DialogType.GachaAnimation;

    private bool IsMultiDraw => Result.Items.Count > 1;

    /// <param name="consumeType">The price of drawing again.</param>
    /// <param name="okCallback">Draws again; in a recovery it is called when the choice of colours is over.</param>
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
        DialogType = DialogType.GachaResult;
        _mode = mode;
        Result = result;
        _dialogParent = dialogParent;
        _exchanger = new GachaItemExchanger(result.Items, result.ExchangeGroups, result.ItemExchanges);
        if (mode == GachaViewMode.LiveViewer)
        {
            ShowAboveChat();
            UpdateDialog();
            return;
        }
        foreach (var item in result.Items.Concat(result.ExchangeGroups.SelectMany(static group => group.ExchangeTargetItems)))
            _gachaService.GetPreferredPartsSet(item);
        EndTryOn();
        SetupPrice(consumeType);
        SetupAnswers(consumeType, okCallback, closeCallback, wearCallback);
        SetupExchange();
        TermButton.Clicked.Subscribe(_ => _gachaService.ShowTokushouWebView()).AddTo(this);
        NextButton.Clicked.Subscribe(_ => OnClickNextInvoke()).AddTo(this);
        SkipButton.OnClickAsObservableSafety().Subscribe(_ => Skip(Result.Items)).AddTo(this);
        BackKeyHelper.Subscribe(NextButton, OnBackKey);
        SetupBackKey(SkipButton);
        UpdateDialog();
        // Stored last, so a Change that SetupExchange makes during the setup doesn't call it.
        _onUpdate = onUpdateDialogCallback;
    }

    /// <summary>
    /// Replaces all four values in one Change, so the page is drawn once and not with half of them.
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

    public override int GetGachaItemListDisplayIndex() => Result.DisplayIndex;

    public override void OnClickNextInvoke()
    {
        if (!IsMultiDraw)
            return;
        if (Result.IsExchangeMode)
        {
            // WithPickApplied needs the DisplayIndex of the item, so it runs before ReturnToAll
            // moves on to the grid.
            ReturnToAll(WithPickApplied());
            return;
        }
        Next();
    }

    /// <summary>
    /// The index may equal Items.Count, which means the grid. Skip goes no further: from index 2 of
    /// ten items, 3 plus at most 7 gives 10.
    /// </summary>
    protected override void ShowPage(int index) => Change(Result with { DisplayIndex = index });

    protected override void OnEnd()
    {
        _tryingOn?.Dispose();
        _gachaService.ClearGachaItemIconCache();
    }

    /// <summary>
    /// In exchange mode Next would apply the picked colour, so the back key cancels and keeps the
    /// earlier one.
    /// </summary>
    private void OnBackKey()
    {
        if (Result.IsExchangeMode)
            CancelExchange();
        else
            NextButton.Click();
    }

    private void SetupPrice(GachaConsumeType? consumeType)
    {
        RedrawButton.SetDrawText(
            _mode == GachaViewMode.ExchangeRecovery
                ? Localizer.GetString(Label.GachaResultColorChangeDecisionButton)
                : Localizer.GetFormattedString(Label.GachaRedraw, "")
        );
        RedrawButton.ShowsCoin = consumeType is { CanConsumeTicket: false };
        RedrawButton.SetDiscountAmount(
            consumeType?.ToDisplayString() ?? "",
            consumeType is { IsDiscount: true } ? consumeType.ToRegularAmountDisplayString() : ""
        );
        // In a recovery the button settles the colours and draws nothing, so it needs no price.
        // Otherwise there must be a price that is not used up.
        _canDrawAgain = _mode == GachaViewMode.ExchangeRecovery || consumeType is not null && !GachaUiHelper.IsUsedUp(consumeType);
        if (consumeType is { HasRemainingCount: true })
            RedrawButton.ShowBalloon(GachaUiHelper.CreateDiscountAndRemainingMessage(consumeType), "", GachaUiHelper.BalloonColor(consumeType));
    }

    private void SetupAnswers(GachaConsumeType? consumeType, Action ok, Action? close, Action<IReadOnlyList<GachaItem>>? wear)
    {
        if (_mode == GachaViewMode.ExchangeRecovery)
        {
            // The one button that gets an answer in a recovery, where UpdateDialog hides both
            // close buttons.
            SetupButtonEvent(RedrawButton.Button, ok);
            ShowButtonsAtOnce();
            return;
        }
        var isLive = _mode == GachaViewMode.Live;
        Answer(
            RedrawButton.Button,
            NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogOk(consumeType?.Type ?? 0, consumeType?.Times ?? 0),
            ok
        );
        Answer(CloseResultButton, NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogCancel(), isLive ? KeepPickedOn : null);
        Answer(TopRightCloseButton, NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogTopRightClose(), null);
        LabelOf(CloseResultButton).Text = Localizer.GetString(isLive ? Label.GachaTryOnAndClose : Label.CommonClose);
        SetupBackKey(isLive ? TopRightCloseButton : CloseResultButton);

        // Logs first, then calls closeCallback if on air, then does what is special to the button.
        // On air, closeCallback thus runs before a new draw as well; in other modes it isn't
        // called.
        void Answer(Button button, Dictionary<string, object?> log, Action? then) =>
            SetupButtonEvent(
                button,
                () =>
                {
                    Host.SendEvent(log);
                    if (isLive)
                        close?.Invoke();
                    then?.Invoke();
                }
            );

        void KeepPickedOn()
        {
            // The try-on ends before the final picks are handed over: those of the grid, none if
            // it was not built, or the chosen colour of a single prize.
            _tryingOn?.Dispose();
            wear?.Invoke(IsMultiDraw ? _grid?.GetSelected() ?? [] : [_exchanger.GetSelectedItem(0)!]);
        }
    }

    private void Change(GachaResult result)
    {
        // UpdateDialog reads both Result and the exchanger, so both are replaced before it runs.
        // The callback comes last and finds the page up to date.
        Result = result;
        _gachaService.Choice = result;
        _exchanger.Update(result.ItemExchanges);
        UpdateDialog();
        _onUpdate?.Invoke();
    }

    public sealed class Factory : Factory<GachaResultDialog>;
}
