namespace Tesmira.Features;

// Exchanging colours, and confirming them with the server before the dialog closes.
public sealed partial class GachaResultDialog
{
    private readonly AsyncLock _settling = new();
    private readonly AsyncLock _asking = new();

    /// <summary>Returns to all items, as the back key does.</summary>
    [Authored]
    private readonly Button _exchangeCancelButton;

    [Authored]
    private readonly Button _exchangeResetButton;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly GachaRepository _repository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly Preference _preference;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly UIManager _uiManager;

    private SceneObject? _dialogParent;
    private bool _hasFailed;

    /// <summary>Whether the user has agreed to the price of drawing again, together with their colours.</summary>
    public bool HasConfirmedPrice { get; private set; }

    /// <summary>The other colour that is selected for the displayed item.</summary>
    private GachaItem? Pick =>
        _exchanger.GetExchangeTargetItems(Result.DisplayIndex).FirstOrDefault(item => item.ItemId == Result.TemporarySelectedItemId);

    protected override void OnBeforeClose(Button button, Action close)
    {
        // The back key also presses a button that is not shown; that must not close the dialog.
        if (RedrawButton.Owner.ActiveInScene || CloseResultButton.Owner.ActiveInScene)
            _settling.TryRunAsync(CloseAsync, Lifetime).Forget();

        async Task CloseAsync(CancellationToken cancellationToken)
        {
            var drawsAgain = button == RedrawButton.Button && _mode != GachaViewMode.ExchangeRecovery;
            // Nobody settles their colours for a draw that they can't pay.
            if (drawsAgain && Result.Price is { } price && !_gachaService.HasCoinsFor(price))
            {
                _gachaService.ShowPurchaseView(coinNotEnough: true);
                return;
            }
            if (
                Result.IsColorExchangeable
                && Result.ExchangeGroups.Any(static group => group.ExchangeTargetItems.Count > 0)
                && !await DetermineItemsAsync(drawsAgain, cancellationToken)
            )
                return;
            base.OnBeforeClose(button, close);
        }
    }

    private void SetupExchange()
    {
        _exchangeView
            .OnItemSelected.Subscribe(item =>
            {
                Change(Result with { TemporarySelectedItemId = item.ItemId });
                WearShown();
            })
            .AddTo(this);
        _exchangeCancelButton.Clicked.Subscribe(_ => CancelExchange()).AddTo(this);
        _exchangeResetButton.Clicked.Subscribe(_ => _asking.TryRunAsync(ResetItemExchangesWithConfirmAsync, Lifetime).Forget()).AddTo(this);
        if (Result.IsColorExchangeable && !IsMultiDraw)
            ChangeToExchangeMode(0);
        else if (_mode == GachaViewMode.ExchangeRecovery)
            Result = Result with { DisplayIndex = Result.Items.Count };
    }

    private void ChangeToExchangeMode(int index)
    {
        if (!Result.IsExchangeMode && _exchanger.GetSelectedItem(index) is { } item)
            Change(Result with { IsExchangeMode = true, DisplayIndex = index, TemporarySelectedItemId = item.ItemId });
    }

    /// <summary>Shows all items again. The displayed one keeps the colour that it had before.</summary>
    private void CancelExchange()
    {
        Wear(_exchanger.GetSelectedItem(Result.DisplayIndex));
        ReturnToAll(Result);
    }

    private void ReturnToAll(GachaResult result)
    {
        Change(result with { DisplayIndex = result.Items.Count, IsExchangeMode = false });
        WearPicked();
    }

    private GachaResult WithPickApplied()
    {
        if (Pick is not { } pick)
            return Result;
        var others = Result.ItemExchanges.Where(exchange => exchange.ItemIndex != Result.DisplayIndex);
        var isAsDrawn = pick.ItemId == Result.Items[Result.DisplayIndex].ItemId;
        return Result with { ItemExchanges = isAsDrawn ? [.. others] : [.. others, new(Result.DisplayIndex, pick)] };
    }

    private async Task ResetItemExchangesWithConfirmAsync(CancellationToken cancellationToken)
    {
        var question = Localizer.GetString(Label.GachaResultResultConfirmDialogTitle);
        if (
            !await _dialogFactory.ConfirmAsync(question, Label.ClosetAdjusterSliderReset, Label.CommonCancel, cancellationToken, ButtonHighlight.None)
        )
            return;
        Change(Result with { ItemExchanges = [] });
        WearAll();
    }

    /// <summary>True when the dialog may close.</summary>
    private async Task<bool> DetermineItemsAsync(bool drawsAgain, CancellationToken cancellationToken)
    {
        if (!_preference.GetBool(PreferenceKey.IsDisplayedGachaResultExchangeNotice) && !await ConfirmColorsAsync(drawsAgain, cancellationToken))
            return false;
        var before = Result;
        if (Result.IsExchangeMode)
            Change(WithPickApplied());
        var response = await SendColorsAsync(cancellationToken);
        if (response.Ok)
            return true;
        // What the user agreed to has failed: only a new answer may pay for a draw, or keep the prizes on.
        HasConfirmedPrice = false;
        _wornPrizes.Answer(null);
        Change(before);
        var notice = _errorHandler.ThrowError(response);
        if (!response.Error.IsRefusal && !_hasFailed)
        {
            _hasFailed = true;
            return false;
        }

        // After a refusal or a second failure the dialog closes, or the user could never leave it. The servers offer the choice again at the
        // next visit.
        await notice.WaitAsync(cancellationToken);
        return true;
    }

    private async Task<APIResponse> SendColorsAsync(CancellationToken cancellationToken)
    {
        var path = _mode == GachaViewMode.ExchangeRecovery ? GachaRepository.DeterminePath.Recovery : GachaRepository.DeterminePath.Result;
        var pairs = Result.Items.Select(
            (drawn, index) => new GachaRepository.GachaItemDeterminePair(drawn.ItemId, _exchanger.GetSelectedItem(index)!.ItemId)
        );

        // The common cover would lie behind the canvas of the reveal.
        var cover = _container.Instantiate(
            App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/LoadingCover")!,
            _dialogParent != null ? _dialogParent : _uiManager.MiddleCanvas
        );
        try
        {
            return await _repository.DetermineItemsAsync(path, [.. pairs], cancellationToken);
        }
        finally
        {
            if (cover != null)
                cover.Destroy();
        }
    }

    /// <summary>If the user wants to draw again, the answer also pays for that, so the question is about the price.</summary>
    private async Task<bool> ConfirmColorsAsync(bool drawsAgain, CancellationToken cancellationToken)
    {
        var title = Localizer.GetString(Label.GachaResultColorConfirmDialogTitle);
        var body = Localizer.GetString(Label.GachaResultColorConfirmDialogBody);
        var ok = Localizer.GetString(Label.CommonOk);
        if (drawsAgain && Result is { Gacha: { } gacha, Price: { } price })
        {
            body = $"{title}\n{body}";
            title = GachaConfirmDialog.QuestionFor(gacha, price);
            ok = Localizer.GetFormattedString(Label.GachaRedraw, "");
        }
        var question = await _dialogFactory.MakeConfirmWithCheckboxDialogAsync(cancellationToken);
        question.SetupButton(ok, highlight: ButtonHighlight.None);
        if (IsInCloset && !drawsAgain)
            question.AddChoice(Localizer.GetString(Label.GachaTryOnAndClose));
        var isSure = await question.ShowDialogAsync(
            title,
            body,
            Localizer.GetString(Label.GachaResultColorConfirmDialogCheck),
            forbidClose: false,
            cancellationToken
        );
        if (!isSure)
            return false;
        _preference.SetBool(PreferenceKey.IsDisplayedGachaResultExchangeNotice, question.CheckboxValue);
        _wornPrizes.Answer(question.Choice);
        HasConfirmedPrice = drawsAgain;
        return true;
    }
}
