namespace Tesmira.Fishing;

/// <summary>
/// A screen of the modal stack. It never opens another screen itself, but requests that through one of its subjects. Opened outside the stack, it
/// shows itself and carries out its own requests.
/// </summary>
public abstract class ModalManagePresenterBase : SynchronizedViewBase, IDisposable
{
    /// <summary>A viewer's copy of a screen may open while the stack is there, which numbers its own screens from 1.</summary>
    private const int InFrontOfStack = 100;

    /// <summary>A request that is repeated within this time counts once.</summary>
    public static readonly TimeSpan DelayForRepeatedHits = TimeSpan.FromSeconds(1);

    private CancellationTokenSource? _step;
    private bool _isClosing;

    public string ViewName => Owner.Name;

    /// <summary>The title in the header.</summary>
    public virtual string DisplayName => "";

    /// <summary>Any other reason closes the stack while this screen is on top.</summary>
    public virtual HideViewReason[] IgnoreHideViewReasons => [HideViewReason.OpenModalsManagePresenter];

    public Canvas Canvas => ModalManageViewBase.Canvas;
    public CanvasGroup CanvasGroup => ModalManageViewBase.CanvasGroup;
    public bool IsVisible => ModalManageViewBase.IsVisible;
    public bool IsInitialized { get; private set; }
    public bool IsBusy { get; private set; }

    /// <summary>The screen is closing, or has failed and is to be closed.</summary>
    public bool IsSuicide { get; private set; }
    public bool WasOpenThisViewFromModalsManagePresenter { get; private set; }

    /// <summary>The view outside the stack that opens in place of this screen.</summary>
    public string NextTransitionUnmanagedViewName { get; private set; } = "";

    /// <summary>Replaces this screen; going back opens it again.</summary>
    protected internal Subject<ModalOpenRequest> SubjectOnPush { get; } = new();

    /// <summary>Goes back, with data for the previous screen.</summary>
    protected internal Subject<object?> SubjectOnPop { get; } = new();

    /// <summary>Opens a screen above this one, which stays.</summary>
    protected internal Subject<ModalOpenRequest> SubjectOnSuspend { get; } = new();

    /// <summary>Returns to the screen below, with a result.</summary>
    protected internal Subject<object?> SubjectOnResume { get; } = new();
    protected internal Subject<ModalOpenRequest> SubjectOnResumeAndPush { get; } = new();

    /// <summary>Replaces this screen and forgets the way back.</summary>
    protected internal Subject<ModalOpenRequest> SubjectOnOverridePush { get; } = new();

    /// <summary>Closes the whole stack.</summary>
    protected internal Subject<Unit> SubjectOnClose { get; } = new();
    protected internal Subject<ModalHeadersButtonType> SubjectChangeHeadersButton { get; } = new();

    [Inject]
    protected PlayerManager PlayerManager { get; private set; }

    [Inject]
    protected SoundManager SoundManager { get; private set; }

    [Inject]
    protected SynchronizedViewManager ViewManager { get; private set; }

    [Inject]
    protected CommonDialog CommonDialog { get; private set; }

    protected bool IsPlayer => PlayerManager.IsPlayer;

    /// <summary>The screen's view; the first one in its template unless it names another.</summary>
    protected virtual ModalManageViewBase ModalManageViewBase => Owner.GetBelow<ModalManageViewBase>(inactiveToo: true)!;

    public sealed override async Task InitWithBindData(object? bindData)
    {
        WasOpenThisViewFromModalsManagePresenter = bindData is ModalBindData;
        if (!WasOpenThisViewFromModalsManagePresenter)
            SetupUIEventForNonManaged();
        ModalManageViewBase.PreInitialize(IsPlayer, WasOpenThisViewFromModalsManagePresenter);
        await OnInitialize(bindData as ModalBindData? ?? new(ModalOpenType.NonManaged, bindData)).WaitAsync(Lifetime);
        await ModalManageViewBase.Initialize().WaitAsync(Lifetime);
        IsInitialized = true;
        if (WasOpenThisViewFromModalsManagePresenter)
            return;
        if (IsSuicide)
            DestroyView().Forget();
        else
            Show().Forget();
    }

    public Task Show() => Step(ModalManageViewBase.Show);

    public Task Hide() => Step(ModalManageViewBase.Hide);

    public Task Suspend() => Step(OnSuspend);

    public Task Resume(object? bindData) => Step(() => OnResume(bindData));

    /// <summary>Lets a running step end, hides the screen and closes it.</summary>
    public async Task DestroyView()
    {
        if (_isClosing || !Alive)
            return;
        _isClosing = true;
        IsSuicide = true;
        try
        {
            await App.Frame.Until(() => !IsBusy, Lifetime);
            await ModalManageViewBase.Hide();
        }
        finally
        {
            ViewManager.CloseView(this);
        }
    }

    public virtual Task OnPressHeadersButton(object? bindData)
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonBack01);
        SubjectOnPop.OnNext(bindData);
        return Task.CompletedTask;
    }

    public virtual void Dispose() { }

    protected virtual Task OnInitialize(ModalBindData modalBindData) => Task.CompletedTask;

    protected virtual Task OnSuspend() => Task.CompletedTask;

    /// <param name="bindData">The result of the screen that was above.</param>
    protected virtual Task OnResume(object? bindData) => Task.CompletedTask;

    /// <summary>Gives up, for example if the bind data has the wrong type: the screen closes as soon as it has finished opening.</summary>
    protected void OnErrorInitialize()
    {
        IsSuicide = true;
        if (IsInitialized)
            SubjectOnResume.OnNext(Unit.Default);
    }

    /// <summary>What a close button does.</summary>
    protected Task CloseStack()
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        SubjectOnClose.OnNext(default);
        return Task.CompletedTask;
    }

    /// <summary>
    /// For a screen that closes for the viewers too when the player closes it. A viewer whose copy is a moment ahead waits for the player's to open.
    /// </summary>
    protected async Task<Observable<Unit>> CloseTogether(string key, Observable<Unit> presses)
    {
        const float MaxLeadSeconds = 3;
        var isOpen = Synchronized.Retained<bool>(key);
        isOpen.SetValue(true);
        if (IsPlayer)
            return presses.Do(_ => isOpen.SetValue(false));
        var hostIsOpen = isOpen.GetReactivePropertyOfHost();
        await App.Frame.Until(() => hostIsOpen.CurrentValue, MaxLeadSeconds, Lifetime);
        return hostIsOpen.Where(static open => !open).AsUnitObservable();
    }

    /// <summary>For a screen that a viewer only watches: it covers nothing, and touches reach the viewer's own buttons.</summary>
    protected void ShowWithoutBlocking(SceneObject backdrop)
    {
        backdrop.Active = false;
        CanvasGroup.TakesTouches = false;
    }

    protected Task OpenCommonDialog(
        string title,
        string message,
        bool isOutSideCloseEnabled,
        DialogSize size,
        DialogButtonPattern pattern,
        IEnumerable<Action?>? callbacks = null,
        bool isForceShow = false,
        Action? closeCallBack = null
    )
    {
        var dialog = new DialogData(title, message, isOutSideCloseEnabled, Notices.Priority, size, pattern, callbacks, isForceShow, closeCallBack);
        return CommonDialog.ShowDialog(dialog, Lifetime);
    }

    /// <summary>Closes the stack and opens a view outside it, with the backdrop's blur kept in between.</summary>
    protected Task<SynchronizedViewBase> OpenUnmanagedView(string viewName, object? bindData = null, bool isShared = false)
    {
        NextTransitionUnmanagedViewName = viewName;
        SubjectOnClose.OnNext(default);
        return ViewManager.OpenView(viewName, bindData, isShared);
    }

    protected async Task<T?> OpenUnmanagedView<T>(object? bindData = null, bool isShared = false)
        where T : SynchronizedViewBase => await OpenUnmanagedView(typeof(T).Name, bindData, isShared) as T;

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _step);
        Dispose();
    }

    /// <summary>A newer step ends the wait for this one, and the screen is busy until the newest has ended in any way.</summary>
    private async Task Step(Func<Task> step)
    {
        if (IsSuicide)
            return;
        var token = CancellationTokenSourceHelper.Recreate(ref _step);
        IsBusy = true;
        try
        {
            await step().WaitAsync(token);
        }
        finally
        {
            IsBusy &= token.IsCancellationRequested;
        }
    }

    private void SetupUIEventForNonManaged()
    {
        Canvas.Order = InFrontOfStack;
        Observable
            .Merge(SubjectOnPush, SubjectOnSuspend, SubjectOnOverridePush)
            .ThrottleFirst(DelayForRepeatedHits)
            .Do(request => ViewManager.OpenView(request.ViewName, request.BindData, isShared: true).Forget())
            .AsUnitObservable()
            .Merge(SubjectOnPop.Merge(SubjectOnResume).AsUnitObservable())
            .Merge(SubjectOnClose)
            .Subscribe(_ => DestroyView().Forget())
            .AddTo(this);
    }
}
