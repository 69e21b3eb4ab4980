namespace Tesmira.Fishing;

/// <summary>
/// The view of a modal screen, on the object with its canvas. It is unseen until its first show. Unless a subclass overrides it, showing and
/// hiding slide the object named "Panel".
/// </summary>
public class ModalManageViewBase : Component
{
    [Authored]
    private readonly UISlideAnimation? _panel;

    private CancellationTokenSource? _step;

    public Canvas Canvas => Owner.GetAbove<Canvas>()!;
    public CanvasGroup CanvasGroup => Owner.GetOrAdd<CanvasGroup>();
    public bool IsPlayer { get; private set; }

    /// <summary>From the start of a show to the end of the next hide.</summary>
    public bool IsVisible { get; private set; }
    public bool WasOpenThisViewFromModalsManagePresenter { get; private set; }

    public void PreInitialize(bool isPlayer, bool wasOpenThisViewFromModalsManagePresenter)
    {
        IsVisible = false;
        IsPlayer = isPlayer;
        WasOpenThisViewFromModalsManagePresenter = wasOpenThisViewFromModalsManagePresenter;
    }

    public Task Initialize() => OnInitialize(IsPlayer);

    public async Task Show()
    {
        if (IsVisible)
            return;
        IsVisible = true;
        var token = CancellationTokenSourceHelper.Recreate(ref _step);
        await App.Frame.Next(token);
        CanvasGroup.Alpha = 1;
        await OnShow().WaitAsync(token);
    }

    public async Task Hide()
    {
        if (!IsVisible)
            return;
        await OnHide().WaitAsync(CancellationTokenSourceHelper.Recreate(ref _step));
        IsVisible = false;
    }

    protected sealed override void OnCreate()
    {
        CanvasGroup.Alpha = 0;
        OnAwake().Forget();
    }

    protected virtual Task OnAwake() => Task.CompletedTask;

    protected virtual Task OnInitialize(bool isPlayer) => Task.CompletedTask;

    protected virtual Task OnShow() => _panel != null ? _panel.Show() : Task.CompletedTask;

    protected virtual Task OnHide() => _panel != null ? _panel.Hide() : Task.CompletedTask;

    /// <param name="isExecuteWhenLongDown">Repeats the action while the button is held.</param>
    protected void SetupButton(Component? image, Action action, bool isPlayer, bool isExecuteWhenLongDown = false)
    {
        if (image == null)
            return;
        var taps = image.AsButton(isPlayer);
        if (isPlayer && isExecuteWhenLongDown)
        {
            var ticks = new Subject<Unit>();
            CommonHoldImageTrigger.AttachButtonBehaviour(image.Owner.Require<Graphic>(), ticks);
            taps = ticks;
        }
        taps.Subscribe(_ => action()).AddTo(this);
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _step);
}
