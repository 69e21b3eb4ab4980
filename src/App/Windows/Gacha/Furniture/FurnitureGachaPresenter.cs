/*
 * Runs the window in which a furniture gacha is offered in front of a showroom. OnStart makes the
 * subscriptions and then starts SetupAsync, which loads the gacha, fills the panel and starts the
 * first showroom. The flag ShouldUiHidden of the avatar gesture decides what is on screen: the
 * panel while it is false, the walking controls while it is true. The close button, a failed room
 * setup and a recoverable server error end in Close.
 */
namespace Tesmira.Features;

/// <summary>The window of a furniture gacha: its panel in front of a showroom. A tap hides the panel, and the user walks among the prizes.</summary>
public sealed class FurnitureGachaPresenter : AbstractPresenter
{
    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly FurnitureGachaView _furnitureGachaView;

    [Authored]
    private readonly FurnitureGachaShowroomView _showroomView;

    [Authored]
    private readonly RoomSplashView _splashView;

    [Authored]
    private readonly OpeningPage _opening;

    [Inject]
    private readonly FurnitureGachaService _service;

    [Inject]
    private readonly OfflineRoomHelper _showroom;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly EventLogger _eventLogger;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly RoomAvatarMovementLogger _movementLogger;

    [Inject]
    private readonly LiveGifts _liveGifts;

    protected override void OnStart()
    {
        // The flag belongs to the injected gesture, not to this window, so it may still be true
        // from earlier use. Unless it is reset first, the window could start with its panel
        // hidden.
        var isHidden = _avatarGesture.ShouldUiHidden;
        isHidden.Value = false;
        _showroom.Initialize(_showroomView, _splashView);
        // The showroom is disposed with this window, or earlier if the app closes first, so
        // Dispose can reach it twice.
        Disposable
            .Combine(
                _showroom,
                _appLifecycleService.OnClosing.Subscribe(_ => _showroom.Dispose()),
                _closeButton.ClickedOrBackKey().Merge(_showroom.OnRoomSetupFailed).Subscribe(_ => Close()),
                _service
                    .ResultDialogVisible.CombineLatest(isHidden, static (showsResult, hidden) => !showsResult && !hidden)
                    .Subscribe(isShown => _closeButton.Owner.Active = isShown),
                // Until the gacha is loaded, the buttons would do nothing.
                isHidden.CombineLatest(_service.CurrentFurnitureGacha, static (hidden, gacha) => !hidden && gacha is not null).Subscribe(ShowPanel),
                // A reveal hides the panel, too, but nobody walks during it.
                App.Frame.Watch(() => _showroomView.ShouldShow.Value && isHidden.Value && !_liveGifts.IsRevealing)
                    .Subscribe(isShown => _showroomView.Owner.Active = isShown),
                _service.OnServerError.Subscribe(error => ShowErrorAndCloseAsync(error).Forget())
            )
            .AddTo(this);
        SetupAsync().Forget();
    }

    private void ShowPanel(bool isShown)
    {
        _service.ItemListVisible.Value = isShown;
        _furnitureGachaView.Owner.Active = isShown;
    }

    private async Task SetupAsync()
    {
        var gacha = await _service.InitByLaunchOptionAsync(_opening, Lifetime);
        _furnitureGachaView.SetupGacha(gacha);
        _splashView.Owner.Active = true;
        _showroom.Start(gacha.GetShowroomPlacements(0), skipAvailabilityCheck: false);
        _furnitureGachaView.SetupShowroomChangeView(gacha.Showrooms.Count, 0);
        _furnitureGachaView
            .OnClickShowroom.Subscribe(index =>
            {
                // Logged before Restart, while the avatar is still in the showroom that is being
                // left. The button's event counts from 1: index 0 is logged as 1.
                _movementLogger.Log(needReset: true);
                _eventLogger.Log(EventLogs.ShowroomChangeButton, index + 1);
                _furnitureGachaView.SetupShowroomChangeView(gacha.Showrooms.Count, index);
                _showroom.Restart(gacha.GetShowroomPlacements(index));
            })
            .AddTo(this);
    }

    private async Task ShowErrorAndCloseAsync(PumloError error)
    {
        // The window closes only if the handler reports CanRecover. Waiting with Lifetime ends the
        // wait once the window is gone, so Close isn't called for it later.
        if (await _errorHandler.ThrowError(error).WaitAsync(Lifetime) == ErrorHandleResult.CanRecover)
            Close();
    }

    private void Close()
    {
        _movementLogger.Log(needReset: true);
        Router.GoToVantorCloseState(startFromDownload: false, VantorViewCloseType.OpenGachaAvatarShopList);
    }
}
