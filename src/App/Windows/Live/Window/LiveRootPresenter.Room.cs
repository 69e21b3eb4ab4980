/*
 * Binds the room service to the window: the splash and its progress, the temporary hiding of the
 * overlay, the close button, which is hidden in build mode, and the gacha button, whose tap is
 * logged before the gacha opens. The subscriptions are combined into one disposable and so end
 * together with this presenter.
 */
namespace Tesmira.Features;

// Going live from the room.
public sealed partial class LiveRootPresenter
{
    [Authored]
    private readonly RoomSplashView _roomSplash;

    [Authored]
    private readonly FurnitureGachaView _furnitureGachaView;

    [Authored]
    private readonly LiveUiToolKitLayerView _overlayLayer;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly LiveFurnitureGachaPresenter _liveFurnitureGachaPresenter;

    [Inject]
    private readonly IEventLogger _roomEvents;

    private void InitializeRoom()
    {
        _liveFurnitureGachaPresenter.Initialize(_furnitureGachaView, Lifetime);
        // Skip(1) drops the current build mode, so the close button keeps the visibility it
        // already has until the mode first changes.
        Disposable
            .Combine(
                _roomService.ShouldShowSplash.Subscribe(ShowSplash),
                _roomService.OnRoomInitializeProgressChanged.Subscribe(_roomSplash.SetProgress),
                _roomService.ShouldHideUiTemporarily.Subscribe(_overlayLayer.SetTemporaryHidden),
                _roomService.IsBuildMode.Skip(1).Subscribe(isBuildMode => _liveView.ChangeCloseButtonVisibility(!isBuildMode)),
                _roomService.OnRoomGachaButtonTapped.Do(_ => _roomEvents.Log(EventLogs.GachaList)).Subscribe(_ => ShowGacha())
            )
            .AddTo(this);
    }

    private void ShowSplash(bool isShown)
    {
        _roomSplash.Owner.Active = isShown;
        _roomSplash.Clear();
    }
}
