namespace Tesmira.Features;

/// <summary>Reveals the prizes of lucky draws, one draw after the other: each as a gift on stage that shows its items.</summary>
public sealed class DrawReveals : Component
{
    private const float GachaEffectTimeoutSeconds = 5;
    private const float AvatarTimeoutSeconds = 15;

    [Authored]
    private readonly AvatarPresenter _avatarPresenter;

    [Authored]
    private readonly GiftManager _giftManager;

    [Authored]
    private readonly AvatarEmoteController _avatarEmoteController;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly FurnitureGachaService _furnitureGachaService;

    [Inject]
    private readonly PaidDraws _paidDraws;

    [Inject]
    private readonly LiveGifts _liveGifts;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    private readonly AsyncLock _revealing = new();

    /// <summary>True while a draw waits for its reveal to begin.</summary>
    private readonly BooleanCounter _due = new();
    private Task _gachaEffects = Task.CompletedTask;

    /// <summary>The gift of the last reveal, whose night stays while another draw follows.</summary>
    private GiftController? _lastGift;

    /// <summary>Whether the user was decorating their room when they drew, and goes on with that afterwards.</summary>
    private bool _wasDecorating;

    /// <summary>The user can use the interface until the gift has been downloaded, perhaps one that they drew before the view last closed.</summary>
    private bool IsGiftLate => !_gachaEffects.IsCompleted && Owner.Require<ScreenTouchObserver>().Enabled;

    /// <summary>Whether the view has closed since the draw, and may be open again for a call. The reveal waits for the next visit to the gacha.</summary>
    private bool IsAway => _avatarPresenter.IsSuspended || _vosselService.IsActive;

    /// <summary>Plays a draw as a gift, after the draws before it. Interface and gestures are off meanwhile.</summary>
    /// <param name="showResult">Shows the items with the gift; not awaited beyond the gift's end.</param>
    /// <param name="closing">Cancelled when the view closes. From then on, the interface belongs to what opens next.</param>
    public Task ShowGachaResultAsync(int itemCount, Func<GiftController, CancellationToken, Task> showResult, CancellationToken closing = default)
    {
        _gachaEffects = ShowAfterAsync(_gachaEffects);
        return _gachaEffects;

        async Task ShowAfterAsync(Task previous)
        {
            await Task.WhenAny(previous);
            Lifetime.ThrowIfCancellationRequested();
            closing.ThrowIfCancellationRequested();
            _liveGifts.IsRevealing = true;
            SetTouchable(false);
            try
            {
                if (itemCount > 0)
                    await SpawnGachaEffectAndShowResultAsync(itemCount, showResult, closing);
            }
            finally
            {
                // Until the next reveal, the interface would flash up in the night.
                if (this == null || !_paidDraws.IsNextUnderWay)
                    ReturnInterface();
            }
        }
    }

    protected override void OnStart()
    {
        _gachaService
            .NowAcquired.WhereNotNull()
            .Merge(_furnitureGachaService.NowAcquired)
            .Subscribe(draw => RevealInTurnAsync(draw).Forget())
            .AddTo(this);
        App.Frame.Watch(() => _revealing.IsTaken || _paidDraws.IsAwaited)
            .Where(static isNight => !isNight)
            .AsUnitObservable()
            .Merge(_appLifecycleService.OnClosing)
            .Subscribe(_ => EndNight())
            .AddTo(this);

        // The back key would close the window, and with it the view, before the user has seen what they have paid for.
        var backKeyGuard = new SceneObject("BackKeyGuard", Owner);
        backKeyGuard.Add<BackKeyTarget>();
        App.Frame.Watch(() => _due.Value.CurrentValue && !IsGiftLate && !App.Ui.HidesScene && !Interruption.HasToWait)
            .Subscribe(isDue => backKeyGuard.Active = isDue)
            .AddTo(this);
    }

    private async Task RevealInTurnAsync(GachaResultHolder draw)
    {
        var isDue = true;
        using (_paidDraws.HoldUnderWay(draw.RequestId))
        using (var due = Disposable.Combine(_due.Increment(), App.UnsavedWork.ReportStep(PutAside), Disposable.Create(() => isDue = false)))
        {
            await _revealing.RunAsync(_ => RevealAsync(draw, due), Lifetime);
            // The response has come after the user had left, such as for a call.
            if (isDue && IsAway && PutAside() is { } interrupted)
                App.UnsavedWork.Keep(interrupted);
        }
        // When the program quits in the middle of a reveal, nobody can be asked any more what stays on.
        Lifetime.ThrowIfCancellationRequested();
        _gachaService.NotifyRevealed();

        InterruptedDraw? PutAside()
        {
            isDue = false;
            return draw.AvatarGachaResult is { } result ? new InterruptedDraw(result) : null;
        }
    }

    /// <summary>A reveal that is cut short loses nothing: the prizes are owned, and an exchange is offered at the next visit.</summary>
    /// <param name="due">Is disposed when it begins.</param>
    private async Task RevealAsync(GachaResultHolder draw, IDisposable due)
    {
        if (IsAway)
            return;
        using var end = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        using var closing = _appLifecycleService.OnClosing.Subscribe(_ => end.Cancel());
        try
        {
            // The response may have come late, when the user had gone on to something else, such as a page that hides the stage. Taps aren't held back
            // afterwards: the user waits to open the capsule, and a tap that was meant for something else does no harm there.
            await App.Frame.Until(static () => !App.Ui.HidesScene && !Interruption.HasToWait, end.Token);
            await WaitForStageAsync(end.Token);
            await ShowGachaResultAsync(draw.RarityItems.Count, ShowAsync, end.Token);
            if (draw.AvatarGachaResult is not { BonusItems: { Count: > 0 } bonuses })
                return;
            // The user may be answering whether to draw again.
            await Interruption.WaitForTurnAsync(end.Token);
            await _gachaService.ShowBonusAcquiredDialog(bonuses, end.Token);
        }
        catch (OperationCanceledException) { }

        async Task ShowAsync(GiftController gift, CancellationToken cancellationToken)
        {
            // The view may have closed while the effect was loading. A dialog would make the host believe that it is open.
            end.Token.ThrowIfCancellationRequested();
            using var showing = CancellationTokenSource.CreateLinkedTokenSource(end.Token, cancellationToken);
            GachaResultDialogBase? dialog = draw.AvatarGachaResult is { } result
                ? _gachaService.RequestGachaResult(result)
                : _furnitureGachaService.ShowGachaResultDialog(draw.FurnitureGachaResult);
            due.Dispose();
            if (dialog != null)
                await gift.Owner.Require<GachaResultGift>().ShowAsync(dialog, draw.RarityItems, showing.Token);
        }
    }

    /// <summary>Waits for the avatar, up to a timeout, and for a room that is loading, whose splash would cover the reveal.</summary>
    private async Task WaitForStageAsync(CancellationToken cancellationToken)
    {
        await App.Frame.Until(() => _giftManager.IsHostShown, AvatarTimeoutSeconds, cancellationToken);
        await App.Frame.Until(static () => App.Scene.Get<RoomSplashView>() == null, cancellationToken);
    }

    private async Task SpawnGachaEffectAndShowResultAsync(
        int itemCount,
        Func<GiftController, CancellationToken, Task> showResult,
        CancellationToken closing
    )
    {
        // Interrupts decorating the room, during which gifts wait: this one would wait with the interface disabled.
        _wasDecorating |= _roomService.IsBuildMode.Value;
        _roomService.IsBuildMode.Value = false;
        _giftManager.InitForGachaEffectIfNeeded();
        var spawnToken = _giftManager.GetGiftManagerSpawnCancelToken();
        // Only one can be on stage: the new one takes its place.
        if (_lastGift != null)
            _lastGift.SetLifeTimeExpired();
        var spawning = _giftManager.Spawn(GiftMotion.CreateForGacha(_liveGifts.GachaCountInMedia), waitOnlyLoadGift: false, spawnToken);

        // If the gift's download takes longer, the user can use the interface meanwhile.
        if (!await spawning.Within(GachaEffectTimeoutSeconds, spawnToken) && !closing.IsCancellationRequested)
            SetTouchable(true);
        var gift = await spawning;
        if (closing.IsCancellationRequested)
        {
            if (gift != null)
                gift.DestroyForce();
            return;
        }
        SetTouchable(false);
        _liveGifts.CountGacha(itemCount);
        if (gift == null)
            return;
        _lastGift = gift;
        using var showing = CancellationTokenSource.CreateLinkedTokenSource(spawnToken, gift.Lifetime);
        await showResult(gift, showing.Token).WaitAsync(showing.Token);
    }

    /// <summary>Destroys the gift at once: expired ones aren't removed while the user decorates, as they may do right after a draw.</summary>
    private void EndNight()
    {
        if (_lastGift != null)
            _lastGift.DestroyForce();
        _lastGift = null;
        ReturnInterface();
        // They may have left the room while the gift was late.
        if (_wasDecorating && _roomService.IsRoomInitialized.Value)
            _roomService.IsBuildMode.Value = true;
        _wasDecorating = false;
    }

    private void ReturnInterface()
    {
        if (!_liveGifts.IsRevealing)
            return;
        _liveGifts.IsRevealing = false;
        if (this != null)
            SetTouchable(true);
    }

    private void SetTouchable(bool isOn)
    {
        var observer = Owner.Require<ScreenTouchObserver>();
        observer.SetUiVisible(isOn);
        _avatarEmoteController.Owner.Require<LongPressGesture>().Enabled = isOn;
        _cameraZoomer.Owner.Require<TransformGesture>().Enabled = isOn;
        observer.Enabled = isOn;
    }
}
