/*
 * Shows unlocked spots and completed picture books one at a time, on the owner's device and the
 * viewers' alike. A run of StartDirecting takes an item from the manager and writes it to a shared
 * value, and the subscriptions made in InitWithBindData open the view in answer. Closing goes the
 * same way: a press writes null, the subscription closes the view, and the run confirms the item.
 * InitWithBindData must come before StartDirecting, since it creates both shared values.
 */
namespace Tesmira.Fishing;

/// <summary>Celebrates what waits in the manager, unlocked spots first, each until the player closes it. Viewers see the owner's.</summary>
[Needs(typeof(MarinaDirectingView))]
public sealed class MarinaDirectingPresenter : SynchronizedViewBase
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly MarinaDirectingManager _manager;

    [Inject]
    private readonly MedalManager _medalManager;

    private SynchronizedValue<AreaLocationUnlock?> _unlock = null!;
    private SynchronizedValue<PictureBookComplete?> _completion = null!;
    private CancellationTokenSource? _run;
    /// <summary>
    /// The latest close, kept so that Celebrate can wait for it. It starts out completed, so it can
    /// be awaited before anything has closed.
    /// </summary>
    private Task _closing = Task.CompletedTask;

    private MarinaDirectingView View => Owner.Require<MarinaDirectingView>();

    public override Task InitWithBindData(object? bindData)
    {
        View.Initialize(_playerManager.IsPlayer);
        _unlock = Follow<AreaLocationUnlock>("MarinaDirecting_AreaLocationUnlock", VodoSoundNames.SePicturebookUnlock01, View.OpenAreaLocationUnlock);
        _completion = Follow<PictureBookComplete>(
            "MarinaDirecting_PictureBookComplete",
            VodoSoundNames.SePicturebookComplete01,
            View.OpenPictureBookComplete
        );
        _manager.OnEndConfirmPictureBookComplete.Subscribe(_ => _medalManager.UpdateMedals().Forget()).AddTo(this);
        return Task.CompletedTask;
    }

    /// <summary>Completes when nothing is left, or on <see cref="CancelDirecting"/>. A confirmation that fails ends it too.</summary>
    public async Task StartDirecting()
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _run);
        try
        {
            await App.Frame.Next(cancel);
            // The manager is asked again after each confirmation, so the loop ends only when it
            // returns null.
            while (_manager.GetCurrentAreaUnlock() is { } unlock)
                await Celebrate(_unlock, unlock, _manager.ConfirmAreaUnlock, cancel);
            while (_manager.GetCurrentPictureBookComplete() is { } completion)
                await Celebrate(_completion, completion, _manager.ConfirmPictureBookComplete, cancel);
        }
        catch (OperationCanceledException) when (cancel.IsCancellationRequested) { }
    }

    /// <summary>Closes on this device alone, and confirms nothing.</summary>
    public async Task CancelDirecting()
    {
        await View.Close();
        _manager.ClearAllDirectingQueue();
        CancellationTokenSourceHelper.SafeRelease(ref _run);
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _run);

    private SynchronizedValue<T?> Follow<T>(string key, string sound, Func<T, Task> open)
        where T : class
    {
        var value = Synchronized.Transient<T?>(key);
        // The value is null until something is celebrated, and without SkipWhile that null would
        // play the closing sound on arrival. Once an item has come, nulls pass: null, A, null
        // opens A and then closes it.
        value
            .GetReactivePropertyOfPlayer()
            .SkipWhile(static item => item is null)
            .Subscribe(item =>
            {
                if (item is null)
                {
                    _closing = CloseAsync();
                    _closing.Forget();
                    return;
                }
                _soundManager.PlaySE(sound);
                open(item).Forget();
            })
            .AddTo(this);
        return value;
    }

    private async Task CloseAsync()
    {
        await View.Close();
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
    }

    /// <summary>
    /// Carries one item from its opening to its confirmation. It leaves the opening to the
    /// subscription in Follow, on this device too. Cancelling during either wait leaves the item
    /// unconfirmed.
    /// </summary>
    private async Task Celebrate<T>(SynchronizedValue<T?> sharedItem, T item, Func<Task> confirm, CancellationToken cancel)
        where T : class
    {
        sharedItem.SetValue(item);
        await View.OnCloseStart.FirstAsync(cancel);
        sharedItem.SetValue(null);
        // Waits for the close that the null above set off, so the confirmation begins only after
        // the view is hidden. If that close fails, its error surfaces here and the item stays
        // unconfirmed.
        await _closing.WaitAsync(cancel);
        await confirm();
        // Another run may have begun meanwhile, and celebrates what is left.
        cancel.ThrowIfCancellationRequested();
    }
}

/// <summary>The title and the buttons around a celebration, which is one of the harbour's timelines.</summary>
public sealed class MarinaDirectingView : Component
{
    [Inject]
    private readonly VodoResourceManager _resourceManager;

    [Inject]
    private readonly MarinaScene _marina;

    [Authored]
    private readonly TextGraphic _labelTitle;

    [Authored]
    private readonly UISlideAnimation _animTitle;

    [Authored]
    private readonly UISlideAnimation _buttonBand;

    [Authored]
    private readonly GameButton _directingOk;

    [Authored]
    private readonly GameButton _directingClose;

    [Authored]
    private readonly ModalBG _modalBg;

    /// <summary>
    /// The timeline on show, or null once Close has begun. OpenModal and Close compare against it
    /// after their animations to see whether the other has overtaken them.
    /// </summary>
    private TimelinePlayer? _timeline;
    private bool _isOpened;

    /// <summary>Fires when the player asks to close.</summary>
    public Observable<Unit> OnCloseStart => _directingOk.Clicked.Merge(_directingClose.Clicked);

    private MarinaTimelineParents Timelines => _marina.Timelines!;

    public void Initialize(bool isPlayer)
    {
        // The condition is a function because _isOpened changes with each opening and closing,
        // long after this call.
        _directingOk.Restrict(isPlayer, () => _isOpened);
        _directingClose.Restrict(isPlayer, () => _isOpened);
    }

    public Task OpenAreaLocationUnlock(AreaLocationUnlock item)
    {
        _labelTitle.Localize("picture_book_label_unlock");
        Timelines.AreaLocationUnlockInfoText.Localize("picture_book_message_unlock");
        GameLocalizer.SetText(Timelines.AreaLocationUnlockLocationName, item.LocationNameLangKey);
        Timelines.AreaLocationUnlockImage.ShowWhenLoaded(ct => _resourceManager.GetLocationSprite(item.AreaId, item.AreaLocationId + 1, ct)).Forget();
        return OpenModal(Timelines.PictureBookUnlockTimeline);
    }

    public Task OpenPictureBookComplete(PictureBookComplete item)
    {
        _labelTitle.Localize("picture_book_label_complete");
        Timelines.PictureBookCompleteMedalNum.Text = $"{Defines.CoinTag}{item.Amount:#,0}";
        GameLocalizer.SetText(Timelines.PictureBookCompleteAreaName, item.AreaNameLangKey);
        Timelines.PictureBookCompleteImage.ShowWhenLoaded(ct => _resourceManager.GetAreaSprite(item.AreaId, ct)).Forget();
        return OpenModal(Timelines.PictureBookCompleteTimeline);
    }

    /// <summary>The timeline waits in a loop until it is sent to its end.</summary>
    public async Task Close()
    {
        var timeline = _timeline;
        if (timeline == null)
            return;
        // Cleared before the first await, so a second Close during the animation returns at once.
        _timeline = null;
        _isOpened = false;
        timeline.Time = timeline.Timeline!.FindJump("Jump/PictureBookFinish")!.Destination.Time;
        await Task.WhenAll(_modalBg.Hide(), _animTitle.Hide(), _buttonBand.Hide());
        // A new celebration may have opened during the animation. If it uses this same timeline,
        // the object stays active; otherwise this one is switched off.
        timeline.Owner.Active = timeline == _timeline;
    }

    private async Task OpenModal(TimelinePlayer timeline)
    {
        _timeline = timeline;
        timeline.Owner.Restart();
        timeline.Play();
        await Task.WhenAll(_modalBg.Show(), _animTitle.Show(), _buttonBand.Show());
        // The buttons count as open only after the slide-in, and not if Close has emptied
        // _timeline meanwhile.
        _isOpened = _timeline == timeline;
    }
}
