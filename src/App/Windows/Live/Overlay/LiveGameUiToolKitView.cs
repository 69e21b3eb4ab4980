namespace Tesmira.Features;

/// <summary>The overlay's buttons for games, worlds, the room and the camera, and what moves or hides to make room for them.</summary>
public sealed partial class LiveGameUiToolKitView : Component
{
    private const float SecondsToMakeWay = 0.2f;

    private static readonly Vector2 CommentDisplayBesideComments = new(-16, 70);
    private static readonly Vector2 CommentDisplayAmongWorldButtons = new(-16, -188);

    /// <summary>Also beside the comments. The button to sit down comes and goes beside it, and above it are the gifts that wait for a wearer.</summary>
    private static readonly Vector2 CommentDisplayInRoom = new(-16, 184);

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
    private readonly Button _roomButtonSwitchToBoothButton;

    [Authored]
    private readonly SceneObject _roomBottom;

    [Authored]
    private readonly SceneObject _streamerInfoPanel;

    [Authored]
    private readonly CanvasGroup _infoChips;

    /// <summary>The buttons that hide the comments and show them again.</summary>
    [Authored]
    private readonly SceneObject _commentDisplay;

    [Authored]
    private readonly ChatUiToolKitLayerView _chat;

    [Authored]
    private readonly GiftHighlightUiToolKitLayerView _giftHighlightLane;

    /// <summary>The controls along the lower edge.</summary>
    [Authored]
    private readonly List<SceneObject> _bottom = [];

    /// <summary>
    /// What is hidden while the owner decorates, dresses or films. Comments and banners of gifts stay: what somebody says or pays is seen.
    /// </summary>
    [Authored]
    private readonly List<CanvasGroup> _hiddenWhileBusy = [];

    [Authored]
    public Button RoomBuildButton { get; private set; }

    [Authored]
    public Button RoomCommentSwitchToWorldButton { get; private set; }

    /// <summary>The same in the menu, which <see cref="ExtraButton"/> opens.</summary>
    [Authored]
    public Button RoomBuildLargeButton { get; private set; }

    [Authored]
    public Button ExtraButton { get; private set; }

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
    public Observable<Unit> OnCloseShortsCameraButtonTapped => _closeShortsCamera.ClickedOrBackKey();
    public Observable<Unit> OnRoomButtonTapped => FromMenu(_roomEntryButton);
    public Observable<Unit> OnNormalStreamingButtonTapped => FromMenu(_normalStreamingButton);
    public Observable<Unit> OnRoomBuildButtonTapped => RoomBuildButton.Clicked.Merge(FromMenu(RoomBuildLargeButton));

    /// <summary>
    /// The keys that walk press it, too. One that is still held while the user stops to talk doesn't, nor does an arrow that moves the focus.
    /// </summary>
    public Observable<Unit> OnRoomCommentSwitchToWorldButtonTapped =>
        RoomCommentSwitchToWorldButton.Clicked.Merge(
            App.Input.Keys.Where(press =>
                    !press.Repeated
                    && (App.Ui.IsTyping || !App.Ui.TookKey)
                    && Joystick.KeyDirection() != Vector2.Zero
                    && RoomCommentSwitchToWorldButton.Owner.IsInReach()
                )
                .AsUnitObservable()
        );

    public Observable<Unit> OnRoomCommentSwitchToBoothButtonTapped => _roomButtonSwitchToBoothButton.Clicked;
    public Observable<bool> IsBottomMenuShowing => App.Frame.Watch(() => Controls.IsMenuOpen);

    private LiveControlUiToolKitLayerView Controls => Owner.Require<LiveControlUiToolKitLayerView>();

    public void HideBottomMenu() => Controls.HideBottomMenu();

    public void SetWorldInfoVisibility(bool visibility) => _worldInfoPanel.Owner.Active = visibility;

    /// <summary>Decides on all buttons and on the comments' position at once, so that the order of events does not matter.</summary>
    public void Show(in LiveButtonsState now)
    {
        var isOnStage = now.HasStage && !now.IsGameActive;
        var hasPicture = now.HasStage || now.IsGameActive;
        Controls.ShowButtons(
            closet: now.HasCloset && (isOnStage || now.IsWorldActive),
            gacha: isOnStage || now.IsInRoom,
            whiteBoard: hasPicture && now.HasWhiteBoard,
            youTube: now.HasYouTube && (!now.IsGameActive || now.IsInRoom),
            bgm: !now.IsGameActive || now.IsInRoom
        );
        _cameraButton.Owner.Active = hasPicture;
        _roomEntryButton.Owner.Active = now.HasRoom && !now.IsInRoom && !now.IsGameActive;
        _normalStreamingButton.Owner.Active = now.IsInRoom;
        RoomBuildLargeButton.Owner.Active = now.IsInRoom && now.IsRoomReady && !now.IsDecorating;
        RoomCommentSwitchToWorldButton.Owner.Active = now.IsInRoom && now.HasOwnControls && !now.IsWalking;
        _roomButtonSwitchToBoothButton.Owner.Active = now.IsInRoom && now.HasOwnControls && now.IsWalking;
        _closeShortsCamera.Owner.Active = now.IsCameraOpen;
        _roomBottom.Active = now.IsDecorating && !now.IsInventoryShown;
        CloseRoomBuild.Owner.Active = _roomBottom.Active;
        foreach (var control in _bottom.Append(_streamerInfoPanel))
            control.Active = now.HasOwnControls;
        // The layer of a game has a toggle of its own for the comments.
        _commentDisplay.Active = now.HasOwnControls && now.Layout != LiveGameUiType.UiType1;
        PlaceCommentDisplay(now.IsWalking, now.IsInRoom);
        foreach (var group in _hiddenWhileBusy)
        {
            group.Alpha = now.HasOwnControls ? 1 : 0;
            group.TakesTouches = now.HasOwnControls;
        }
        var chat = _chat.Owner.Require<CanvasGroup>();
        chat.Alpha = now.IsInventoryShown ? 0 : 1;
        // A tap on a comment means the furniture or the avatar behind it.
        chat.TakesTouches = !now.IsDecorating && !now.IsDressing && !now.IsRevealing;

        _chat.Place.IsAboveShutter = now.IsCameraOpen;
        // A game with a layer of its own needs the lower part of the screen.
        var comments =
            now.IsRevealing ? ChatUIType.RevealMode
            : now.IsDressing ? ChatUIType.DressingMode
            : now.IsDecorating ? ChatUIType.DecoratingMode
            : now.IsWalking && now.IsInRoom ? ChatUIType.RoomMode
            : now.IsWalking ? ChatUIType.WorldMode
            : now.Layout == LiveGameUiType.UiType1 ? ChatUIType.TopMode
            : ChatUIType.BottomMode;
        _chat.SetMode(comments);
        _giftHighlightLane.MoveBelowComments(comments, now.IsInRoom, isOverGame: now.IsGameActive && !now.IsWorldActive);
    }

    protected override void OnStart()
    {
        MakeWay(_streamerInfoPanel.Require<CanvasGroup>(), () => _giftHighlightLane.IsOverTitle);
        MakeWay(_infoChips, () => _giftHighlightLane.IsOverInfoChips);
    }

    /// <summary>Hides the group while a gift's banner lies in its place.</summary>
    private void MakeWay(CanvasGroup group, Func<bool> isCovered) =>
        App
            .Frame.Watch(isCovered)
            .Skip(1)
            .Subscribe(isHidden =>
            {
                group.KillTweens();
                group.FadeTo(isHidden ? 0 : 1, SecondsToMakeWay);
            })
            .AddTo(this);

    /// <summary>Moves the comments' buttons up while the owner walks, because the jump button is in their usual place.</summary>
    private void PlaceCommentDisplay(bool isWalking, bool isInRoom)
    {
        var rect = _commentDisplay.Rect;
        var anchor = new Vector2(1, isWalking && !isInRoom ? 1 : 0);
        rect.AnchorMin = anchor;
        rect.AnchorMax = anchor;
        rect.Pivot = anchor;
        rect.Position =
            !isWalking ? CommentDisplayBesideComments
            : isInRoom ? CommentDisplayInRoom
            : CommentDisplayAmongWorldButtons;
    }

    private Observable<Unit> FromMenu(Button button) => button.Clicked.Do(_ => HideBottomMenu());
}
