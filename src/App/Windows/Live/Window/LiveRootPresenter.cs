/*
 * OnStart wires everything once, and from then on the window reacts to streams. Whiteboard,
 * controls, settings, presentation, room and games are set up for every role; chat, gifts, gachas
 * and closet follow for the owner alone. The panels in _overStage depend on one condition,
 * NeedsClearStage, which is watched while the window lives. Subscriptions end with this presenter,
 * and OnDestroy resets the state that the window has left in the injected presentation service and
 * avatar gesture.
 */
namespace Tesmira.Features;

/// <summary>The window of a running live, for its owner, guests and viewers. It hands each presenter its views.</summary>
public sealed class LiveRootPresenter : AbstractPresenter
{
    [Authored]
    private readonly LiveView _liveView;

    [Authored]
    private readonly LiveUiToolKitLayerView _overlay;

    [Authored]
    private readonly StreamingInfoUiToolKitLayerView _streamerInfoPanel;

    [Authored]
    private readonly LiveControlUiToolKitLayerView _controls;

    [Authored]
    private readonly ChatUiToolKitLayerView _chat;

    [Authored]
    private readonly SceneObject _overReveal;

    /// <summary>What is shown over the stage: the icons of a crowd, a picture and, over the chat too, the whiteboard.</summary>
    [Authored]
    private readonly List<CanvasGroup> _overStage = [];

    [Authored]
    private readonly LiveWhiteBoardView _whiteBoard;

    [Authored]
    private readonly ReceivedWhiteBoardView _receivedWhiteBoard;

    [Authored]
    private readonly TextureImage _presentationRawImage;

    [Authored]
    private readonly LiveSettingsMenuPlateView _menuPlate;

    [Authored]
    private readonly LiveGameUiToolKitView _liveGameUiToolKitView;

    [Authored]
    private readonly LiveWindowLiveGameView _liveGameView;

    [Authored]
    private readonly RoomSplashView _roomSplash;

    [Authored]
    private readonly GachaView _gachaView;

    [Authored]
    private readonly FurnitureGachaView _furnitureGachaView;

    [Authored]
    private readonly GiftHighlightUiToolKitLayerView _giftHighlightLane;

    [Authored]
    private readonly CanvasGroup _giftBanners;

    [Authored]
    private readonly EquipGiftView _equipGift;

    [Authored]
    private readonly Button _giftDebugButton;

    [Authored]
    private readonly SceneObject _giftDebugPanel;

    [Inject]
    private readonly LiveControlPresenter _liveControlPresenter;

    [Inject]
    private readonly ChatPresenter _chatPresenter;

    [Inject]
    private readonly WhiteBoardPresenter _whiteBoardPresenter;

    [Inject]
    private readonly LiveSettingPresenter _liveSettingPresenter;

    [Inject]
    private readonly LiveWindowLiveGamePresenter _liveGamePresenter;

    [Inject]
    private readonly LiveGachaEntry _liveGachaEntry;

    [Inject]
    private readonly LiveGiftDisplay _liveGiftDisplay;

    [Inject]
    private readonly LiveAvatarEmoteTutorialPresenter _emoteTutorial;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly LivePresentationService _livePresentationService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly ShortsCameraService _shortsCameraService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly NativeEventInputBroadcaster _broadcaster;

    /// <summary>
    /// Compares the ids anew at each read, but the setup reads it only during OnStart. The id of
    /// the media's owner must therefore be known before this presenter starts: if it changes later,
    /// the owner's chat, gifts and gachas are not set up after the fact.
    /// </summary>
    private bool IsOwner => _liveService.MediaOwnerPumloId.Value == _appDataHolder.PumloId;

    public void OnSelectAlbumImage(string url) => _livePresentationService.LoadAndSendImage(url);

    protected override void OnStart()
    {
        _whiteBoardPresenter.Initialize(_whiteBoard, _receivedWhiteBoard, Lifetime);
        _liveControlPresenter.Initialize(_overlay, _streamerInfoPanel, _controls, Lifetime);
        _controls.OnWhiteBoardButtonTapped.Subscribe(_ => _whiteBoardPresenter.ToggleWhiteBoard()).AddTo(this);
        // On for guests and viewers, off for the owner. OnDestroy turns it off for everybody, so
        // the setting does not outlast the window.
        _avatarGesture.DoubleTapEnabled.Value = !IsOwner;
        // Watched as a function because part of the condition, such as IsLeaving and the search
        // for a ClearsStage in the scene, is no stream that could be subscribed to.
        App.Frame.Watch(NeedsClearStage).Subscribe(ClearStage).AddTo(this);
        InitializeSettings();
        InitializePresentation();
        InitializeRoom();
        InitializeGames();
        if (IsOwner)
            InitializeForOwner();
    }

    protected override void OnDestroy()
    {
        _chatPresenter.Dispose();
        // The presentation's picture must not be sent in the next live.
        _livePresentationService.PresentationImage = null;
        _livePresentationService.CloseImage();
        _avatarGesture.DoubleTapEnabled.Value = false;
    }

    /// <summary>Chat, gifts, gachas and closet. For everybody but the owner, the host shows the chat.</summary>
    private void InitializeForOwner()
    {
        _chatPresenter.Initialize(_chat, Lifetime);
        // Parent and position are remembered before the chat first moves, since MoveChat needs
        // both to put it back between the same neighbours. The chat must have a parent at this
        // point.
        var panel = _chat.Owner.Parent!;
        var place = _chat.Owner.SiblingIndex;
        // The first value is skipped: the chat is already in its place, and only a change of the
        // reveal has to move it.
        App.Frame.Watch(() => _uiManager.IsAvailableGachaCanvas).Skip(1).Subscribe(isRevealing => MoveChat(isRevealing, panel, place)).AddTo(this);
        // Under the banners' group the lane also follows that group's alpha, so HideTemporarily
        // hides the highlights without knowing of them.
        _giftHighlightLane.Owner.SetParent(_giftBanners.Owner, Keep.Local);
        _liveGiftDisplay.Initialize(_giftHighlightLane, _equipGift, _giftDebugButton, _giftDebugPanel, Lifetime);
        _liveGachaEntry.Initialize(_gachaView, _furnitureGachaView, _controls, Lifetime);
        _liveClosetStatus.IsOpen.Subscribe(MakeWayForCloset).AddTo(this);
        // Both have a way back of their own, beside which a cross would look like another one, and end the live.
        _roomService
            .IsBuildMode.CombineLatest(_shortsCameraService.EnableShortsCamera, static (isBuildMode, isFilming) => isBuildMode || isFilming)
            .DistinctUntilChanged()
            .Skip(1)
            .Subscribe(isElsewhere => _liveView.ChangeCloseButtonVisibility(!isElsewhere))
            .AddTo(this);
    }

    /// <summary>The reveal of a draw hides the panels, but what viewers say to it is half the fun.</summary>
    private void MoveChat(bool isRevealing, SceneObject panel, int place)
    {
        // The parent is set before the index, because the index counts among the children of the
        // new parent. During a reveal the chat becomes the first child of _overReveal; afterwards
        // it returns to its remembered place, for example index 3 if it started there.
        _chat.Owner.SetParent(isRevealing ? _overReveal : panel, Keep.Local);
        _chat.Owner.SiblingIndex = isRevealing ? 0 : place;
    }

    private void InitializeSettings()
    {
        _liveSettingPresenter.Initialize(_menuPlate, Lifetime);
        _liveSettingPresenter.ShouldRefreshComment.Subscribe(_ => _chatPresenter.UpdateCommentSize()).AddTo(this);
        // This button asks for the owner's menu whatever the role, while the native request below
        // uses the role that the user has when it arrives.
        _controls.OnSettingsButtonTapped.Subscribe(_ => _liveSettingPresenter.Open(LiveUserStatus.Owner)).AddTo(this);
        _broadcaster
            .NativeEventInputSettingView.Where(static input => input.EventAction == NativeEventInput.Action.Show)
            .Subscribe(_ => _liveSettingPresenter.Open(_liveControlPresenter.LiveUserStatus))
            .AddTo(this);
    }

    private void InitializePresentation()
    {
        _livePresentationService.PresentationImage = _presentationRawImage;
        // Only a long press closes the picture. The filter drops short taps, so touching the
        // picture by accident does not end the presentation.
        _presentationRawImage.Owner.OnTap(1).Where(static isLong => isLong).Subscribe(_ => _livePresentationService.CloseImage()).AddTo(this);
        // An event without a "url", or with one that is not a string, turns into null in the cast
        // and is dropped, so the handler gets a real string each time.
        _broadcaster
            .NativeEventInputAlbumPicker.Where(static input => input.EventAction == NativeEventInput.Action.Select)
            .Select(static input => input.Param.GetValueOrDefault("url") as string)
            .WhereNotNull()
            .Subscribe(OnSelectAlbumImage)
            .AddTo(this);
    }

    private void InitializeGames()
    {
        // Games use touches themselves, so the emote tutorial is only shown in a live that starts without a game.
        if (IsOwner && _liveService.AutoStartLiveGame is null)
            _emoteTutorial.InitializeAsync(Owner, _appDataHolder.PumloId, Lifetime).Forget();
        // LiveView emits on this stream, instead of asking whether to end the live, when somebody
        // other than a viewer taps the close button while a game with an id above 0 is playing, no
        // room runs in the live and no earlier attempt to end the game has failed. The game
        // presenter is thus what answers that tap.
        _liveGamePresenter.Initialize(_liveGameUiToolKitView, _liveGameView, _liveView.OnCloseLiveGame, Lifetime);
        _liveGamePresenter.LiveType.Subscribe(_liveView.ChangeLiveType).AddTo(this);
        _liveGamePresenter.OnShouldShowAudienceSettingView.Subscribe(_ => _liveSettingPresenter.Open(LiveUserStatus.Audience)).AddTo(this);
        // The tap opens the menu for the user's role at that moment, unlike the audience request
        // above, whose role is fixed.
        _liveGameView.WorldSettingsButton.Clicked.Subscribe(_ => _liveSettingPresenter.Open(_liveControlPresenter.LiveUserStatus)).AddTo(this);
        _liveGamePresenter.AddTo(this);
    }

    private void InitializeRoom() =>
        Disposable
            .Combine(
                _roomService.ShouldShowSplash.Subscribe(ShowSplash),
                _roomService.OnRoomInitializeProgressChanged.Subscribe(_roomSplash.SetProgress),
                _roomService.ShouldHideUiTemporarily.Subscribe(HideTemporarily)
            )
            .AddTo(this);

    /// <summary>
    /// The banners have a canvas group of their own, so hiding the overlay alone is not enough.
    /// Only their alpha changes: the objects stay active, and showing them again needs no new
    /// setup.
    /// </summary>
    private void HideTemporarily(bool isHidden)
    {
        _overlay.SetTemporaryHidden(isHidden);
        _giftBanners.Alpha = isHidden ? 0 : 1;
    }

    private void ShowSplash(bool isShown)
    {
        _roomSplash.Owner.Active = isShown;
        _roomSplash.Clear();
    }

    /// <summary>
    /// Whether panels over the stage must hide: while the owner tries on clothes, is at a gacha or decorates the room, and while the reveal of a
    /// draw, the menu or a game's menu, dialog or rules are shown, and when the live has ended.
    /// </summary>
    private bool NeedsClearStage() =>
        _liveView.IsLeaving
        || _liveClosetStatus.CoversLive
        || _roomService.IsBuildMode.Value
        || _uiManager.IsAvailableGachaCanvas
        || App.Scene.Get<ClearsStage>() != null;

    /// <summary>
    /// Alpha alone would leave invisible panels that still catch taps, so touches are switched
    /// along with it. With isClear true, a group gets alpha 0 and ignores touches; with false, it
    /// gets alpha 1 and takes them again, whatever values it had before.
    /// </summary>
    private void ClearStage(bool isClear)
    {
        foreach (var group in _overStage)
        {
            group.Alpha = isClear ? 0 : 1;
            group.TakesTouches = !isClear;
        }
    }

    /// <summary>
    /// While the closet is open the cross is gone. On closing, the cross is visible again at once
    /// but ignores taps for 0.6 seconds; that wait is not awaited here, so the bottom menu hides
    /// without delay.
    /// </summary>
    private void MakeWayForCloset(bool isOpen)
    {
        if (isOpen)
        {
            _liveView.SetCloseButtonVisible(false);
            return;
        }
        _liveView.ShowCloseButtonAfterClosetAsync().Forget();
        _controls.HideBottomMenu();
    }
}
