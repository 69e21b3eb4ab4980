namespace Tesmira.Fishing;

/// <summary>What is performed in the harbour: rewards and news on arrival, and a change of boats.</summary>
public sealed partial class MarinaPresenter
{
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
    private int _boatChanges;

    /// <summary>Plays what the arrival has brought. A part that fails is skipped, and the harbour still opens.</summary>
    public async Task CheckAndPlayDirecting()
    {
        foreach (
            var perform in (Func<Task>[])
                [PlayLoginBonusTimelines, PlayMedalGeneratorDirectionAsync, OpenLargeBannerView, PlayInvitationRewardOrTutorial]
        )
            try
            {
                if (!_isLeaving)
                    await perform();
            }
            catch (Exception error)
            {
                Lifetime.ThrowIfCancellationRequested();
                App.Log.Warning($"A performance in the harbour has ended early: {error.Message}");
            }
    }

    private void SetupTimelines()
    {
        // The first boat comes from the server, and does not sail in.
        _boatManager
            .OnChangeBoatIndex.Pairwise()
            .Where(static boats => boats.Previous != 0)
            .Subscribe(boats => OnChangeBoat(boats.Previous, boats.Current).Forget())
            .AddTo(this);
        _timelines
            .BankBreakTimeLine.Owner.Require<AnimationEventReceiver>()
            .On("bank_break")
            .Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeBankWallet02))
            .AddTo(this);
    }

    /// <summary>Plays a timeline to its end. Meanwhile the game's views stay out of the way and take no touches.</summary>
    private async Task PlayTimeline(TimelinePlayer timeline, Func<Task>? meanwhile = null)
    {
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
        await _viewManager.OpenView("LargeBannerView", new BannerBindData(BannerDisplayPlace.MarinaLarge, banners));
        await App.Frame.Until(
            () =>
                _viewManager.GetView("LargeBannerView") == null
                && !_hideViewReasonManager.IsActive(HideViewReason.OpenUnmanagedLargeBannerView, HideViewReason.OpenModalsManagePresenter),
            Lifetime
        );
    }

    /// <summary>A change of boats that comes during another replaces it.</summary>
    private async Task OnChangeBoat(int beforeBoatIndex, int afterBoatIndex)
    {
        _boatChanges++;
        var change = _boatChanges;
        if (_ui != null)
            _ui.ForceEnableUI(false);
        try
        {
            await PlayBoatChange(beforeBoatIndex, afterBoatIndex);
        }
        finally
        {
            if (change == _boatChanges && Alive)
            {
                _boatManager.EnableBoatByIndex(afterBoatIndex);
                if (_isSetUp)
                    _ui!.ForceEnableUI(true);
            }
        }
    }

    private Task PlayBoatChange(int beforeBoatIndex, int afterBoatIndex)
    {
        var boats = _boatManager.BoatObjects!;
        var timeline = _timelines.BoatChangeTimeline;
        timeline.Stop();
        CutSceneUtility.BindAvatarsToTimeline(timeline, _avatars.GetAllAnimations(_playerManager.GetExistsPlayersPumloIds()));
        CutSceneUtility.BindBoatToTimeline(
            timeline,
            boats.BoatAnimator,
            boats.BoatArray.Nearest(beforeBoatIndex)!,
            boats.BoatArray.Nearest(afterBoatIndex)!
        );
        timeline.Owner.Active = true;
        timeline.Play();
        return App.Frame.Until(() => !timeline.IsPlaying, Lifetime);
    }
}
