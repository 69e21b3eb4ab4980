/*
 * Takes the modal stack from its first request to its teardown. InitWithBindData waits for the
 * boot screen and a running transition to end, then runs OpenAsync as the first operation, which
 * wires the triggers that close the stack, opens the header and then the first screen. Those
 * triggers lead to DestroyAllAsync, which cancels _master, the token that ends running operations,
 * and then takes the parts down. The screen layer and the hide reason are each held with a flag,
 * so TearDownAsync and OnDestroy can both give them back.
 */
namespace Tesmira.Fishing;

/// <summary>How the stack opens, and what closes it.</summary>
public sealed partial class ModalsManagePresenter
{
    private const float LayerFadeSeconds = 0.5f;

    /// <summary>How long the blur waits for a view outside the stack to take it over.</summary>
    private const int MaxHandOverFrames = 60;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly GameBackKey _backKey;

    [Authored]
    private readonly ModalBG _modalBg;

    [Authored]
    private readonly GameButton _outOfModal;

    private readonly CancellationTokenSource _master = new();

    /// <summary>The parts that are still loading or initialising.</summary>
    private readonly List<string> _opening = [];
    private Task _teardown = Task.CompletedTask;
    private bool _holdsScreenLayer;
    private bool _holdsReason;

    public bool IsDestroyNow => _master.IsCancellationRequested;

    public override async Task InitWithBindData(object? bindData)
    {
        AddReason();
        while (
            _screenTransitionManager.CurrentScreenType.CurrentValue == ScreenType.Boot
            || _hideViewReasonManager.IsActive(HideViewReason.NowTransition)
        )
            await App.Frame.Next(_master.Token);
        // Added again, because the end of a transition clears all reasons.
        AddReason();
        // A request without a view name opens nothing and closes the stack at once.
        if (Synchronized.As<ModalOpenRequest>(bindData) is { ViewName: not null } request)
            await ProcessRun(() => OpenAsync(request));
        else
            await DestroyAllAsync();
    }

    /// <summary>If the open stack is opened again, the requested screen replaces its current one.</summary>
    public override Task ReInstantiateView(object? bindData)
    {
        if (Synchronized.As<ModalOpenRequest>(bindData) is { } request)
            RegistProcessOverridePush(request);
        return Task.CompletedTask;
    }

    public override Task RunDestroyAsyncTasks() => DestroyAllAsync();

    /// <summary>Closes every screen and then the stack. Later calls wait for the first.</summary>
    public Task DestroyAllAsync()
    {
        // TearDownAsync cancels _master before its first await, so a second call already sees
        // IsDestroyNow and gets the same task.
        if (!IsDestroyNow)
            _teardown = TearDownAsync();
        return _teardown;
    }

    /// <summary>A change of screen destroys the stack without a teardown.</summary>
    protected override void OnDestroy()
    {
        _master.Cancel();
        _requests.Dispose();
        ReleaseScreenLayer(0);
        RemoveReason();
    }

    private void AddReason()
    {
        _holdsReason = true;
        _hideViewReasonManager.Add(HideViewReason.OpenModalsManagePresenter, () => !Alive);
    }

    private void RemoveReason()
    {
        if (_holdsReason)
            _hideViewReasonManager.Remove(HideViewReason.OpenModalsManagePresenter);
        _holdsReason = false;
    }

    private void ReleaseScreenLayer(float seconds)
    {
        if (_holdsScreenLayer)
            _canvasGroupController.SetActive(true, seconds);
        _holdsScreenLayer = false;
    }

    private async Task OpenAsync(ModalOpenRequest request)
    {
        if (request.OpenSoundKey != "")
            _soundManager.PlaySE(request.OpenSoundKey);
        _holdsScreenLayer = true;
        _canvasGroupController.SetActive(false, LayerFadeSeconds);
        _modalBg.Show().Forget();
        _outOfModal.Taps(_playerManager.IsPlayer, () => CanClose).Subscribe(_ => DestroyAllAsync().Forget()).AddTo(this);
        // What the owner shows viewers, they can't close. Their back key does nothing then, or it would leave the live behind the screen.
        var isOwn = _viewManager.IsOpenViewYourself(this);
        _backKey.Take(isOwn ? GoBack : static () => { }, () => _currentModal != null ? _currentModal.Owner : Owner).AddTo(this);
        _viewManager.OnCloseRequest.Where(static _ => !PurchaseScreens.IsAnyOpen).Subscribe(_ => DestroyAllAsync().Forget()).AddTo(this);
        _hideViewReasonManager.OnChanged.Where(_ => MustCloseForOtherView()).Subscribe(_ => DestroyAllAsync().Forget()).AddTo(this);

        // The header comes before the screen, because FinishAsync sets its title.
        _modalHeader = (ModalHeader)await OpenPartAsync(ModalHeader.ViewName, null);
        _modalHeader.SetupUIEvents(isOwn);
        _modalHeader.OnInteract.Subscribe(data => Current.OnPressHeadersButton(data).Forget()).AddTo(this);
        await OpenViewAsync(request, ModalOpenType.OpenNextView);
        // The sound was played before loading, so this request leaves it out; otherwise
        // FinishAsync would play it a second time.
        await FinishAsync(new ModalOpenRequest(request.ViewName, ButtonType: request.ButtonType));
    }

    /// <summary>
    /// During an operation the key closes the stack, but only from a second after the start: begun
    /// at 10.0, a press at 10.4 does nothing and one at 11.0 closes. Otherwise it leaves the upper
    /// level, or acts as the header's button if there is none.
    /// </summary>
    private void GoBack()
    {
        if (IsBusy && CanClose)
            DestroyAllAsync().Forget();
        else if (!IsBusy && IsSuspend)
            RegistProcessResume();
        else if (!IsBusy)
            Current.OnPressHeadersButton(null).Forget();
    }

    /// <summary>
    /// IsBusy and IsDestroyNow are checked first, since Current may still be null while the first
    /// screen opens or after that failed. An empty list is replaced by the stack's own reason,
    /// which the stack holds itself and which would otherwise close it.
    /// </summary>
    private bool MustCloseForOtherView() =>
        !IsBusy
        && !IsDestroyNow
        && !PurchaseScreens.IsAnyOpen
        && _hideViewReasonManager.IsActiveIfIgnoreReasons(
            Current.IgnoreHideViewReasons is { Length: > 0 } ignored ? ignored : [HideViewReason.OpenModalsManagePresenter]
        );

    /// <summary>Waits for a step, and cancels the operation that it belongs to if the teardown has begun.</summary>
    private async Task WaitUnlessClosing(Task step)
    {
        // WaitAsync ends only the wait; the step itself runs on. For a step that had already
        // finished it doesn't look at the token, hence the check below.
        await step.WaitAsync(_master.Token);
        _master.Token.ThrowIfCancellationRequested();
    }

    private async Task<SynchronizedViewBase> OpenPartAsync(string viewName, object? bindData, bool isShared = false)
    {
        // The name stays in the list if the wait is cancelled or the opening fails, so
        // TearDownAsync can close the unfinished part by it.
        _opening.Add(viewName);
        var open = _viewManager.OpenView(viewName, bindData, isShared, opener: this);
        await WaitUnlessClosing(open);
        _opening.Remove(viewName);
        return await open;
    }

    private async Task TearDownAsync()
    {
        SetInput(false);
        _requests.Dispose();
        _master.Cancel();
        await App.Frame.Next(Lifetime);
        // With a name here, the screen layer stays off and the blur stays on until that view
        // exists or 60 frames have passed.
        var handOver = _currentModal != null ? _currentModal.NextTransitionUnmanagedViewName : "";
        try
        {
            if (handOver == "")
                ReleaseScreenLayer(LayerFadeSeconds);
            _opening.ForEach(_viewManager.CloseView);
            // The upper screen and the black screen go first, then the levels below. The repeated
            // calls for these two further down return at once.
            if (IsSuspend)
                await Task.WhenAll(CloseBlackScreenAsync(), Current.DestroyView());
            await Task.WhenAll([
                handOver == "" ? _modalBg.Hide() : Task.CompletedTask,
                _modalHeader != null ? _modalHeader.DestroyView() : Task.CompletedTask,
                _currentModal != null ? _currentModal.DestroyView() : Task.CompletedTask,
                CloseBlackScreenAsync(),
                .. _suspended.Select(static level => level.Screen.DestroyView()),
            ]);
            for (var frame = 0; handOver != "" && frame < MaxHandOverFrames && _viewManager.GetView(handOver) == null; frame++)
                await App.Frame.Next(Lifetime);
        }
        finally
        {
            // Does nothing if the layer was released above; after a hand-over it comes back here
            // without a fade.
            ReleaseScreenLayer(0);
            if (Alive)
                _modalBg.HideImmediate(isActivePostProcess: handOver != "");
            _viewManager.CloseView(this);
            RemoveReason();
        }
    }
}
