namespace Tesmira.Features;

/// <summary>The overlay's buttons for games, worlds, the room and the camera, and what makes way for them.</summary>
public sealed partial class LiveGameUiToolKitView : Component
{
    [Authored]
    private readonly Button _liveGameButton;

    [Authored]
    private readonly Button _worldInfoPanel;

    [Authored]
    private readonly Button _cameraButton;

    [Authored]
    private readonly Button _closeShortsCamera;

    [Authored]
    private readonly Button _roomEntryButton;

    [Authored]
    private readonly Button _normalStreamingButton;

    [Authored]
    private readonly Button _roomBuildLargeButton;

    [Authored]
    private readonly Button _roomCommentSwitchToWorldButton;

    [Authored]
    private readonly Button _roomButtonSwitchToBoothButton;

    [Authored]
    private readonly SceneObject _roomBottom;

    [Authored]
    private readonly SceneObject _streamerInfoPanel;

    [Authored]
    private readonly ChatUiToolKitLayerView _chat;

    [Authored]
    private readonly GiftUiContainerView _giftArea;

    /// <summary>The controls along the lower edge.</summary>
    [Authored]
    private readonly List<SceneObject> _bottom = [];

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly YouTubeService _youTubeService;

    private bool _isRoomMode;
    private bool _isRoomAvailable;

    public enum RoomCommentMode
    {
        Booth,
        World,
    }

    [Authored]
    public Button RoomBuildButton { get; private set; }

    [Authored]
    public Button CloseRoomBuild { get; private set; }

    [Authored]
    public Button RoomItemButton { get; private set; }

    [Authored]
    public Button RoomGachaButton { get; private set; }

    [Authored]
    public Button RoomTrashButton { get; private set; }

    public Observable<Unit> OnLiveGameButtonTapped => FromMenu(_liveGameButton).FirstOfFrame();
    public Observable<Unit> OnInfoButtonTapped => _worldInfoPanel.Clicked;
    public Observable<Unit> OnCameraButtonTapped => FromMenu(_cameraButton);
    public Observable<Unit> OnCloseShortsCameraButtonTapped => _closeShortsCamera.Clicked;
    public Observable<Unit> OnRoomButtonTapped => FromMenu(_roomEntryButton);
    public Observable<Unit> OnNormalStreamingButtonTapped => FromMenu(_normalStreamingButton);
    public Observable<Unit> OnRoomBuildButtonTapped => RoomBuildButton.Clicked.Merge(FromMenu(_roomBuildLargeButton));
    public Observable<Unit> OnRoomCommentSwitchToWorldButtonTapped => _roomCommentSwitchToWorldButton.Clicked;
    public Observable<Unit> OnRoomCommentSwitchToBoothButtonTapped => _roomButtonSwitchToBoothButton.Clicked;
    public Observable<bool> IsBottomMenuShowing => App.Frame.Watch(() => Controls.IsMenuOpen);

    private LiveControlUiToolKitLayerView Controls => Owner.Require<LiveControlUiToolKitLayerView>();

    public void HideBottomMenu() => Controls.HideBottomMenu();

    public void SetIsRoomAvailable(bool available) => _isRoomAvailable = available;

    public void SetRoomEntryIconActive(bool isActive) => _roomEntryButton.Owner.Active = isActive;

    public void SetRoomCommentSwitchButtonActive(bool isActive) => _roomCommentSwitchToWorldButton.Owner.Active = isActive;

    public void SetWorldInfoVisibility(bool visibility) => _worldInfoPanel.Owner.Active = visibility;

    public void UpdateCommentSwitchButtonVisibility(RoomCommentMode mode)
    {
        SetRoomCommentSwitchButtonActive(mode == RoomCommentMode.Booth);
        _roomButtonSwitchToBoothButton.Owner.Active = mode == RoomCommentMode.World;
    }

    public void HideCommentSwitchButtons()
    {
        _roomCommentSwitchToWorldButton.Owner.Active = false;
        _roomButtonSwitchToBoothButton.Owner.Active = false;
    }

    public void SetCurrentShortCameraMode(bool isOn)
    {
        _closeShortsCamera.Owner.Active = isOn;
        _chat.MakeWayForShutter(isOn);
        ShowOwnControls(!isOn);
    }

    public void ShowBuildMode(bool isBuildMode, bool isInventoryShown)
    {
        var hasBuildControls = isBuildMode && !isInventoryShown;
        _roomBottom.Active = hasBuildControls;
        CloseRoomBuild.Owner.Active = hasBuildControls;
        ShowOwnControls(!isBuildMode);
    }

    public void SwitchToWorldComment()
    {
        _chat.SetMode(ChatUIType.WorldMode);
        _giftArea.SwitchToWorldLayout();
    }

    public void SwitchToNormalComment()
    {
        _chat.SetMode(ChatUIType.BottomMode);
        _giftArea.SwitchToNormalLayout();
    }

    /// <summary>A game with a layer of its own needs the lower part of the screen.</summary>
    public void SwitchToTopComment() => _chat.SetMode(ChatUIType.TopMode);

    public void SetIsMultiGame(bool isMultiGame)
    {
        if (!isMultiGame)
        {
            SetCurrentShortCameraMode(false);
            UpdateRoomMode(roomMode: false, forceUpdate: false, isLive: false);
        }
        Controls.SetActiveClosetButton(!isMultiGame || _multiGameService.IsWorld);
        if (!_isRoomMode)
            Controls.SetActiveGachaButton(!isMultiGame);
        Controls.SetActiveYouTubeButton(_youTubeService.AvailableYouTube && (!isMultiGame || _multiGameService.IsRoom));
        SetRoomEntryIconActive(!isMultiGame && _isRoomAvailable);
    }

    public void UpdateRoomMode(bool roomMode, bool forceUpdate, bool isLive)
    {
        if (roomMode == _isRoomMode && !forceUpdate)
            return;
        _isRoomMode = roomMode;
        _normalStreamingButton.Owner.Active = roomMode;
        Controls.SetActiveGachaButton(roomMode);
        SetRoomEntryIconActive(!roomMode && _isRoomAvailable);
        _roomBuildLargeButton.Owner.Active = roomMode && isLive;
        RoomBuildButton.Owner.Active = roomMode && !isLive;
    }

    public void UpdateRoomBuildModeButtonVisibility(bool visibility, bool isLive)
    {
        if (!visibility)
        {
            _roomBuildLargeButton.Owner.Active = false;
            RoomBuildButton.Owner.Active = false;
        }
        else if (isLive)
            _roomBuildLargeButton.Owner.Active = true;
        else
            RoomBuildButton.Owner.Active = true;
    }

    private void ShowOwnControls(bool isShown)
    {
        foreach (var control in _bottom.Append(_streamerInfoPanel))
            control.Active = isShown;
    }

    private Observable<Unit> FromMenu(Button button) => button.Clicked.Do(_ => HideBottomMenu());
}
