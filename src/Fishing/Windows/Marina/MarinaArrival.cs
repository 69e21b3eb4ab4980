namespace Tesmira.Fishing;

/// <summary>What an arrival in the harbour brings: rewards, the medal bank and news. Leaving ends it.</summary>
public sealed partial class MarinaArrival : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly VodoFooter _footer;

    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly BannerManager _bannerManager;

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Authored]
    private readonly MarinaTimelineParents _timelines;

    [Authored]
    private readonly TextGraphic _bankPopCoinText;

    [Authored]
    private readonly TextGraphic _bankBreakCoinText;

    /// <summary>Cancelled at the end of the count-down.</summary>
    private readonly CancellationTokenSource _timelineCts = new();

    /// <summary>Whether a screen hides the harbour's buttons. The owner may open one for everybody at any time, such as the search for a rival.</summary>
    private bool IsBehindScreen => _hideViewReasonManager.IsActive(HideViewReason.OpenModalsManagePresenter);

    /// <summary>A part that fails is skipped, and the harbour still opens.</summary>
    /// <param name="isLeaving">Once this is true, nothing more begins.</param>
    public async Task Play(Func<bool> isLeaving)
    {
        foreach (
            var perform in (Func<Task>[])
                [PlayLoginBonusTimelines, PlayMedalGeneratorDirectionAsync, OpenLargeBannerView, PlayInvitationRewardOrTutorial]
        )
            try
            {
                if (!isLeaving())
                    await perform();
            }
            catch (Exception error)
            {
                Lifetime.ThrowIfCancellationRequested();
                App.Log.Warning($"A performance in the harbour has ended early: {error.Message}");
            }
    }

    public void End() => _timelineCts.Cancel();

    protected override void OnCreate() =>
        _timelines
            .BankBreakTimeLine.Owner.Require<AnimationEventReceiver>()
            .On("bank_break")
            .Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeBankWallet02))
            .AddTo(this);

    protected override void OnDestroy() => End();

    /// <summary>Plays a timeline to its end. Meanwhile the game's views stay out of the way and take no touches.</summary>
    private async Task PlayTimeline(TimelinePlayer timeline, Func<Task>? meanwhile = null)
    {
        // It would close that screen for this user only.
        do await App.Frame.Until(() => !IsBehindScreen, _timelineCts.Token);
        while (!await Interruption.WaitForTurnAsync(_timelineCts.Token, isStillDue: () => !IsBehindScreen));
        _hideViewReasonManager.Add(HideViewReason.OpenMedalGeneratorDirection, () => _timelineCts.IsCancellationRequested);
        _canvasGroupController.SetActive(false, alpha: 1);
        try
        {
            timeline.Owner.Active = true;
            timeline.Play();
            if (meanwhile is not null)
                await meanwhile();
            await App.Frame.Until(() => !timeline.IsPlaying, _timelineCts.Token);
        }
        finally
        {
            // Jumps to the end, at which the timeline has put everything back, in case it was interrupted.
            if (timeline != null)
            {
                timeline.Time = timeline.Timeline!.Length;
                timeline.Owner.Active = false;
            }
            if (!IsBehindScreen)
                _canvasGroupController.SetActive(true);
            _hideViewReasonManager.Remove(HideViewReason.OpenMedalGeneratorDirection);
        }
    }

    /// <summary>A bank that is full, or will be within five hours, breaks open.</summary>
    private async Task PlayMedalGeneratorDirectionAsync()
    {
        var untilFull = _medalManager.GeneratorFullChargeUnixTime - MedalManager.DateTimeNow;
        if (_playerManager.IsAudience || !_medalManager.IsReceivableMedal || untilFull.TotalHours >= Defines.MedalGeneratorOpenRemainHours)
            return;
        using var wait = CancellationTokenSource.CreateLinkedTokenSource(_timelineCts.Token);
        var response = await _medalManager.WithdrawQuietly(wait.Token).NullOnTimeout(_timelineCts.Token);
        // Cancels the request: a late response would bring back an outdated balance.
        wait.Cancel();
        if (response is not { } withdrawal)
        {
            // The server may have emptied the bank all the same.
            _medalManager.UpdateMedals().Forget();
            return;
        }
        _footer.SetMedalNum(withdrawal.Medal - withdrawal.DiffMedal, isImmediate: true);
        var amount = $"{Defines.CoinTag}{withdrawal.DiffMedal:#,0}";
        _bankPopCoinText.Text = amount;
        _bankBreakCoinText.Text = amount;
        await PlayTimeline(
            _timelines.BankBreakTimeLine,
            async () =>
            {
                var skip = CancellationTokenSource.CreateLinkedTokenSource(_timelineCts.Token);
                CutSceneUtility.SetTouchCancel(skip, 2000);
                await CutSceneUtility.WaitUntilCancelled(_timelines.BankBreakTimeLine, "Jump/Exit", skip, true);
                _footer.SetMedalNum(withdrawal.Medal, isImmediate: false);
            }
        );
    }

    private async Task OpenLargeBannerView()
    {
        if (await _bannerManager.GetDisplayableList(BannerDisplayPlace.MarinaLarge, Lifetime) is not { } banners)
            return;
        await App.Frame.Next(Lifetime);
        await Interruption.WaitForTurnAsync(Lifetime);
        await _viewManager.OpenView("LargeBannerView", new BannerBindData(BannerDisplayPlace.MarinaLarge, banners));
        await App.Frame.Until(
            () =>
                _viewManager.GetView("LargeBannerView") == null
                && !_hideViewReasonManager.IsActive(HideViewReason.OpenUnmanagedLargeBannerView, HideViewReason.OpenModalsManagePresenter),
            Lifetime
        );
    }
}
