/*
 * Shows and hides the bottom bars of the room's window and turns their buttons into calls on the
 * shared RoomService. The window passes the build and inventory state to
 * SetUiVisibilityByModeParameter, while OnStart follows the photo state by itself. Each time no
 * photo is being taken, the user's icon is loaded again.
 */
namespace Tesmira.Features;

/// <summary>The bars of the room's window: one for living in it, one for decorating.</summary>
public sealed class OfflineRoomView : Component
{
    [Authored]
    private readonly SceneObject _bottom;

    [Authored]
    private readonly SceneObject _roomBottom;

    [Authored]
    private readonly Button _roomTakePhotoButton;

    [Authored]
    private readonly Button _roomBuildButton;

    [Authored]
    private readonly Button _bottomGachaButton;

    [Authored]
    private readonly Button _closeRoomBuild;

    [Authored]
    private readonly Button _roomItemButton;

    [Authored]
    private readonly Button _roomGachaButton;

    [Authored]
    private readonly Button _roomTrashButton;

    [Authored]
    private readonly TextureImage _selfProfileIcon;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly ProfileService _profileService;

    [Inject]
    private readonly NetworkImageRepository _networkImageRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    /// <summary>
    /// Leaves three outcomes. Outside build mode the living bar shows, unless a photo is being
    /// taken; in build mode the decorating bar shows; in build mode with the second flag set, as
    /// while the inventory is open, neither does.
    /// </summary>
    public void SetUiVisibilityByModeParameter(bool isBuildMode, bool isBottomButtonsHiddenTemporarily)
    {
        _bottom.Active = !isBuildMode && !_roomService.IsTakingPhoto.Value;
        var showsBuildButtons = isBuildMode && !isBottomButtonsHiddenTemporarily;
        _closeRoomBuild.Owner.Active = showsBuildButtons;
        _roomBottom.Active = showsBuildButtons;
    }

    protected override void OnStart()
    {
        new RoomButtons(Owner, _roomBuildButton, _closeRoomBuild, _roomItemButton, _roomGachaButton, _roomTrashButton).Connect(
            _roomService,
            _dialogFactory
        );
        _bottomGachaButton.Clicked.Subscribe(_ => _roomService.NotifyRoomGachaButtonTapped()).AddTo(this);
        _roomTakePhotoButton
            .Clicked.Subscribe(_ =>
            {
                RootNavigator.GetRouter().Push(WindowType.Photography);
                _roomService.IsTakingPhoto.Value = true;
            })
            .AddTo(this);
        _roomService
            .IsTakingPhoto.Subscribe(isTakingPhoto =>
            {
                _bottom.Active = !isTakingPhoto;
                if (!isTakingPhoto)
                    UpdateUserIconAsync(_selfProfileIcon.AcquireExclusiveToken()).Forget();
            })
            .AddTo(this);
    }

    private async Task UpdateUserIconAsync(CancellationToken cancel)
    {
        // The profile has to be fetched first, because the icon's address is read from it. With a
        // null or empty address the method ends and the picture stays as it was.
        await NetworkUtil.SilentRetryAsync(_profileService.FetchSelfProfileAsync, _errorHandler, cancel);
        if (_profileService.StreamerUser.IconUrl is not { Length: > 0 } url)
            return;
        var icon = await NetworkUtil.SilentRetryAsync(token => _networkImageRepository.GetImageAsync(url, token), _errorHandler, cancel);
        // A failed download switches the picture off, so no icon shows until a later load
        // succeeds.
        _selfProfileIcon.Enabled = icon.Ok;
        if (icon.Ok)
            GachaImageFetcher.SetOwnedTexture(icon.Result, _selfProfileIcon);
    }
}
