/*
 * Runs the season pass screen: it fills the view, opens reward cards and takes a purchase from
 * confirmation to celebration. Unlocking suspends this screen for the confirmation, whose answer
 * comes back through OnResume and starts Purchase. Buy pays and publishes the server's reply
 * through a synchronized value, on which viewers run the same Celebrate. Only the player sends
 * input; viewers follow the synchronized reward and purchase.
 */
namespace Tesmira.Fishing;

/// <summary>The season's ranks with their rewards, and the purchase of the pass.</summary>
public sealed class SeasonPassMainPresenter : ModalManagePresenterBase, IPurchaseScreen
{
    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly VodoTesmiraCoinManager _coinManager;

    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly VodoFooter _footer;

    private SynchronizedValue<SeasonPassBuyResponse?> _purchase = null!;
    /// <summary>
    /// Held while Buy runs, celebration included if the screen is alive. Presses on unlock are
    /// dropped meanwhile.
    /// </summary>
    private readonly AsyncLock _buying = new();

    /// <summary>From the question whether to buy to the end of the celebration.</summary>
    private bool _isPurchasing;

    public override string DisplayName => GameLocalizer.GetString("common_label_season_pass");

    bool IPurchaseScreen.IsPurchasing => _isPurchasing;

    private SeasonPassMainView View => (SeasonPassMainView)ModalManageViewBase;

    /// <summary>
    /// A viewer's own press on the header does nothing.
    /// </summary>
    public override Task OnPressHeadersButton(object? bindData) => IsPlayer ? CloseStack() : Task.CompletedTask;

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        _purchase = Synchronized.Retained<SeasonPassBuyResponse?>("SeasonPassMainPresenter_SeasonPassBuyResponse");
        var tappedReward = Synchronized.Retained<RewardDataEntity?>("SeasonPassMainPresenter_RewardDataEntity");
        View.Initialize(_seasonPassManager);
        View.UpdateDisplay();
        if (IsPlayer)
        {
            // The lock is tested at the press, before the confirmation opens; Purchase takes it
            // only after the user has agreed.
            View.OnPressUnlock.Where(_ => !_buying.IsTaken).Subscribe(_ => OnPressUnLock()).AddTo(this);
            View.OnPressParameter.Subscribe(_ => OnPressParameter()).AddTo(this);
            // The reward is published before the card opens here, so that viewers open the same
            // one.
            View.OnPressIcon.ThrottleFirst(DelayForRepeatedHits).Do(tappedReward.SetValue).Subscribe(OnPressIcon).AddTo(this);
            // The season may have ended since the game began.
            RefreshRewards().Forget();
        }
        else
        {
            tappedReward.GetReactivePropertyOfPlayer().DistinctUntilChanged().WhereNotNull().Subscribe(OnPressIcon).AddTo(this);
            // Skips the purchase that was celebrated at an earlier visit.
            _purchase.GetReactivePropertyOfPlayer().Skip(1).WhereNotNull().Subscribe(reply => Celebrate(reply).Forget()).AddTo(this);
        }
        return Task.CompletedTask;
    }

    protected override Task OnResume(object? bindData)
    {
        // Any other answer, such as null from a closed reward card or a refusal, clears the flag
        // that OnPressUnLock set.
        _isPurchasing = bindData is VodoFinalConfirmationResponse { IsAgree: true };
        if (_isPurchasing)
            Purchase().Forget();
        return Task.CompletedTask;
    }

    private void OnPressUnLock()
    {
        if (_seasonPassManager.SeasonPassProductionInfo is not { } pass)
            return;
        // Set before suspending, so the screen already counts as purchasing while the confirmation
        // is open. OnResume decides whether it stays set.
        _isPurchasing = true;
        SubjectOnSuspend.OnNext(
            new(MedalPurchaseFinalConfirmationPresenter.View, EntityProductItem.FromSeasonPass(pass), VodoSoundNames.SeButtonOpen01)
        );
    }

    private void OnPressIcon(RewardDataEntity reward) => SubjectOnSuspend.OnNext(new("RewardDetailView", reward, VodoSoundNames.SeButtonConfirm01));

    private void OnPressParameter() =>
        ViewManager.OpenModal(new ModalOpenRequest("PlayerStatusSettingView", null, VodoSoundNames.SeButtonSelect01), isShared: true);

    /// <summary>
    /// The flag is cleared however Buy ends, even by an exception; otherwise the screen would go on
    /// reporting a purchase.
    /// </summary>
    private async Task Purchase()
    {
        try
        {
            await _buying.TryRunAsync(_ => Buy(), CancellationToken.None);
        }
        finally
        {
            _isPurchasing = false;
        }
    }

    /// <summary>Continues after the screen has closed, so that what was paid for arrives.</summary>
    private async Task Buy()
    {
        _coinManager.SendUpdateRequest();
        if (_seasonPassManager.SeasonPassProductionInfo is not { } pass || !_coinManager.CanPay(pass.Price))
            return;
        // Not tied to the screen's lifetime, so closing the screen does not cancel a payment under
        // way.
        var reply = await _apiAdapter.PostSeasonPassBuy(pass.SeasonPassId, CancellationToken.None);
        if (!reply.Success)
        {
            await CommonDialog.ShowRefusal(null, CancellationToken.None);
            return;
        }
        _coinManager.SendUpdateRequest();
        // Marked before the reply is published and celebrated, because UpdateDisplay reads this
        // state for the button and the rows.
        _seasonPassManager.MarkAsBought();
        _purchase.SetValue(reply);
        // Runs beside the celebration, which does not wait for it; the view is redrawn again when
        // the new list arrives.
        RefreshRewards().Forget();
        if (Alive)
            await Celebrate(reply);
    }

    /// <summary>
    /// The medal request starts first and is awaited last, so both requests overlap. Without
    /// progress the player's level is left as it was, but the footer and the list are still
    /// refreshed. The screen may have closed meanwhile, so the view is touched only while alive.
    /// </summary>
    private async Task RefreshRewards()
    {
        var user = _medalManager.UpdateMedals();
        await _seasonPassManager.UpdateRewardListAsync(CancellationToken.None);
        // A new season begins at the first level.
        if (await user is { } progress)
            PlayerManager.SetProgress(progress);
        _footer.UpdateLevelView();
        if (Alive)
            View.UpdateDisplay();
    }

    private async Task Celebrate(SeasonPassBuyResponse reply)
    {
        View.UpdateDisplay();
        // Only the player gets the notice, and the rewards wait until it completes. Viewers go
        // straight on to the rewards.
        if (IsPlayer)
        {
            var name = GameLocalizer.GetString(_seasonPassManager.SeasonPassProductionInfo?.NameLangKey ?? "");
            var message = GameLocalizer.GetFormattedString("common_massage_season_pass_purchase_completed", name);
            await CommonDialog.ShowNotice(message, Lifetime, DialogShowPriority.Middle);
        }
        // The received list decides: if it is null or empty, featured rewards are not presented
        // either.
        if (reply.ReceivedRewardList is { Count: > 0 })
            await ViewManager.OpenGetSeasonPassRewardView(reply.FeatureRewardList, reply.ReceivedRewardList, Lifetime);
    }
}
