namespace Tesmira.Fishing;

/// <summary>An offer that slides in over the water when medals run low. It steps aside for other views, and closes when the scene changes.</summary>
public abstract class MedalQuickPresenterBase : SynchronizedViewBase
{
    /// <summary>A player who is still tapping the water must not tap it away.</summary>
    private const float OutsideTapDelay = 2;

    /// <summary>The offer doesn't open if one of these is active when it is ready, so that it never interrupts the user.</summary>
    private static readonly HideViewReason[] BlockingReasons =
    [
        HideViewReason.NowCasting,
        HideViewReason.OpenModalsManagePresenter,
        HideViewReason.OpenPictureBookView,
        HideViewReason.OpenSettingView,
    ];

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly HideViewReasonManager _hideReasons;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly GameBackKey _backKey;

    [Inject]
    private readonly BetManager _betManager;

    [Authored]
    private readonly BlackScreen _outOfView;

    [Authored]
    private readonly FloatingPanel _panel;

    [Authored]
    private readonly GameButton _quickClose;

    private Task? _closing;

    [Inject]
    protected MedalManager MedalManager { get; private set; }

    [Inject]
    protected PlayerManager PlayerManager { get; private set; }

    [Inject]
    protected SoundManager SoundManager { get; private set; }

    public sealed override async Task InitWithBindData(object? bindData)
    {
        MedalManager.UpdateMedals().Forget();
        var hasOffer = await Prepare();
        var isWelcome = !_hideReasons.IsActive(BlockingReasons) && !_betManager.IsFreeBet;
        if (isWelcome)
            MarkAsOffered();
        if (!hasOffer || !isWelcome)
        {
            _viewManager.CloseView(this);
            return;
        }
        _hideReasons.Add(HideViewReason.OpenMedalQuickView, () => !Alive);
        _canvasGroupController.SetActive(false, alpha: 1);
        Disposable.Create(RestoreDisplay).AddTo(this);
        await App.Frame.Next(Lifetime);
        _viewManager.OnCloseRequest.AfterPurchase().Subscribe(_ => CloseMenu().Forget()).AddTo(this);
        _hideReasons.OnChanged.AfterPurchase().Where(_ => _closing is null).Subscribe(_ => UpdateVisibility().Forget()).AddTo(this);
        _backKey.Take(Leave, () => Owner).AddTo(this);
        var outside = _outOfView.OnPressOutOfView.SkipUntil(Observable.Timer(TimeSpan.FromSeconds(OutsideTapDelay)));
        _quickClose
            .Taps(PlayerManager.IsPlayer, throttle: 1)
            .Do(_ => SoundManager.PlaySE(VodoSoundNames.SeButtonClose01))
            .Merge(outside)
            .Subscribe(_ => Leave())
            .AddTo(this);
    }

    /// <summary>False when there is nothing to offer.</summary>
    protected abstract Task<bool> Prepare();

    /// <summary>Offers nothing more in this phase. An offer that would have interrupted the user comes after their next cast.</summary>
    protected abstract void MarkAsOffered();

    protected virtual Task Show() => Task.WhenAll(_outOfView.Show(), _panel.Show());

    protected Task CloseMenu() => _closing ??= HideAndClose();

    /// <summary>The user has tapped outside it, or wants to go back.</summary>
    protected virtual void Leave() => CloseMenu().Forget();

    private Task UpdateVisibility() =>
        _hideReasons.IsActive(HideViewReason.NowTransition, HideViewReason.NowTransitionInLocation) ? CloseMenu()
        : _hideReasons.IsActiveIfIgnoreReasons(HideViewReason.OpenMedalQuickView, HideViewReason.OpenModalsManagePresenter) ? Hide()
        : Show();

    private Task Hide() => Task.WhenAll(_outOfView.Hide(), _panel.Hide());

    private async Task HideAndClose()
    {
        await Hide();
        _viewManager.CloseView(this);
    }

    private void RestoreDisplay()
    {
        _hideReasons.Remove(HideViewReason.OpenMedalQuickView);
        if (!_hideReasons.IsActive(HideViewReason.OpenModalsManagePresenter))
            _canvasGroupController.SetActive(true);
    }
}
