/*
 * Synchronizes two things between the owner's device and the viewers': whether the room is being
 * decorated, and which surface the camera faces. Connect creates the shared values and must run
 * before SetupBuildMode, which subscribes to them. The owner's arrows, swipes and category taps
 * write _buildIndex, and the camera turns when that value comes back through
 * ChangeBuildModeCameraByIndex, which is also how it turns for viewers. ChangeBuildMode switches
 * the mode itself. Both paths end in ShowBuildView, which derives the view from the present state.
 * Changes to the furniture go through _decorator, and _changes saves them when the mode ends.
 */
namespace Tesmira.Worlds;

// Build mode: the camera faces one surface, and the owner changes what is on it. Viewers see the owner's view.
public sealed partial class RoomController
{
    /// <summary>Avatars and gifts, which would stand in the way of decorating.</summary>
    private const uint AvatarLayers =
        1u << LayerValue.DefaultLayer | 1u << LayerValue.HostAvatarLayer | 1u << LayerValue.WorldLayer | LayerValue.GiftLayerMask;

    [Inject]
    private readonly LiveClosetStatus _closet;

    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    /// <summary>
    /// Assigning a new value disposes the previous one, so replaced hides don't pile up, and null
    /// ends the last one.
    /// </summary>
    private readonly SerialDisposable _hiddenAvatars = new();
    private readonly ReactiveProperty<bool> _isEnableBuild = new();
    /// <summary>
    /// Null until Connect has run, which uses that to recognize a second call. Holds a
    /// RoomCameraMode as a number.
    /// </summary>
    private SynchronizedValue<int>? _buildIndex;
    /// <summary>
    /// The inverse of build mode: true while people walk about, false while the owner decorates.
    /// </summary>
    private SynchronizedValue<bool> _isRoomMode = null!;
    /// <summary>
    /// A counter. An increase is one request to put everything away, and the number itself means
    /// nothing.
    /// </summary>
    private SynchronizedValue<int> _putAwayAll = null!;

    public bool IsEnableBuild => _isEnableBuild.Value;
    public RoomCameraMode CurrentRoomCameraMode { get; private set; }

    /// <summary>False while the user draws clothes, which the avatar tries on.</summary>
    private bool ShowsSurface => IsEnableBuild && !_closet.IsGachaOpen.Value;

    /// <summary>Only the owner can enter build mode; other members keep walking.</summary>
    public void ChangeBuildMode(bool isEnable)
    {
        // A member whose role is known and isn't Owner gets false. While Me is null the request
        // passes unchanged.
        isEnable &= _matchManager.Me is not { Role: not WorldMatchMemberRole.Owner };
        // Has to be read before _isEnableBuild is set below, or it would always be false.
        var hasChanged = isEnable != IsEnableBuild;
        _moveController.IsInputEnable = isEnable && IsMyAvatarHost;
        _isEnableBuild.Value = isEnable;
        // On the owner's device this may call ChangeBuildMode again through the subscription in
        // SetupBuildMode. The inner call finds _isEnableBuild already set, so its hasChanged is
        // false, and the tutorial, log and save below run once, in the outer call.
        _roomService.IsBuildMode.Value = isEnable;
        if (!IsMyAvatarHost)
            return;
        // Being inverses, the two are out of step when they are equal. On entering, roomMode is
        // still true and isEnable is true, so false is sent. If they agree already, nothing is
        // sent.
        if (_isRoomMode.GetReactivePropertyOfHost().CurrentValue == isEnable)
            _isRoomMode.SetValue(!isEnable);
        // Closes the guide, which is about decorating. It may still be open from before the program was killed.
        if (!isEnable)
            _roomGuide.Close();
        // The subscription calls this at once with the current value. If that is false, as at a
        // usual start, nothing has changed, and neither a log entry nor a save follows.
        if (hasChanged && isEnable)
            _tutorial.StepTutorialIfNeed(TutorialType.Decoration);
        else if (hasChanged)
        {
            _ui.Hide();
            _tutorial.ForceCancelIfNeed();
            _eventLogger.Log(EventLogs.RoomDecoration);
            // Not awaited, so leaving build mode doesn't wait for the server. If nothing has
            // changed since the last save was sent, and it didn't fail, SaveAsync sends nothing
            // new.
            _changes.SaveAsync().Forget();
        }
    }

    /// <summary>Left and right turn to the next wall, up shows the front wall, and down shows the floor.</summary>
    public void ChangeBuildModeCameraByDirection(Vector2 direction) =>
        _buildIndex!.SetValue(
            (int)(
                direction switch
                {
                    { Y: > 0 } => RoomCameraMode.FrontWall,
                    { Y: < 0 } => RoomCameraMode.Floor,
                    { X: > 0 } => RoomUtility.GetNextBuildMode(CurrentRoomCameraMode),
                    _ => RoomUtility.GetPrevBuildMode(CurrentRoomCameraMode),
                }
            )
        );

    /// <summary>
    /// The surface counts as well as the space: with the floor in view, a piece of a wall's group
    /// is refused even if there is room for it.
    /// </summary>
    public bool CanPlaceFurniture(RoomFurnitureInventoryItemModel itemModel) =>
        IsEnableBuild && FitsCamera(itemModel.Furniture?.Category?.CategoryGroup) && _decorator.HasSpaceFor(itemModel.FurnitureId);

    private void Connect()
    {
        // A second call would replace the values that subscribers already listen to.
        if (_buildIndex is not null)
            return;
        _buildIndex = new("buildIndex", isRemained: true);
        _isRoomMode = new("roomMode", isRemained: true, defaultValue: true);
        _putAwayAll = new("putAwayAll");
        _changes.Connect();
        _furnitureUse.Connect();
        _cameras.Connect();
        // Passed as a function, so the guide gets the answer of the moment when it asks, not the
        // one at connection.
        _roomGuide.Initialize(() => IsMyAvatarHost);
    }

    /// <summary>
    /// Pieces of the group Other fit whichever surface is in view. The rest need the group that
    /// belongs to the present one.
    /// </summary>
    private bool FitsCamera(RoomFurnitureCategoryGroup? group) =>
        group == RoomFurnitureCategoryGroup.Other || group == RoomUtility.GetCategoryGroupByCameraMode(CurrentRoomCameraMode);

    /// <summary>
    /// Needs Connect first. What comes before the check of IsMyAvatarHost applies to viewers too;
    /// what follows it is the owner's input. Reactive properties emit their current value on
    /// subscribing, so the view is set up right here.
    /// </summary>
    private void SetupBuildMode(CancellationToken cancel)
    {
        _isEnableBuild.AsUnitObservable().Merge(_closet.IsGachaOpen.AsUnitObservable()).Subscribe(_ => ShowBuildView()).RegisterTo(cancel);
        _isEnableBuild
            .CombineLatest(_interfaceVisibility.Changes, (builds, isHidden) => (builds || isHidden) && !_roomService.IsShowroomMode)
            .Subscribe(isLocked => _mainPlayer.Player.IsLockInput.Value = isLocked)
            .RegisterTo(cancel);
        // Without the interface there is no stick, so whoever wants to walk gets both back.
        App.Input.Keys.Where(_ => IsMyAvatarHost && !IsEnableBuild && Joystick.KeyDirection() != Vector2.Zero)
            .Subscribe(_ => _avatarGesture.ShouldUiHidden.Value = false)
            .RegisterTo(cancel);
        if (_roomService.IsShowroomMode)
            _cameras.ShowAbovePanel(_avatarGesture.ShouldUiHidden.Select(static isHidden => !isHidden)).RegisterTo(cancel);
        _buildIndex!.GetReactivePropertyOfHost().Subscribe(index => ChangeBuildModeCameraByIndex((RoomCameraMode)index)).RegisterTo(cancel);
        if (!IsMyAvatarHost)
        {
            // A viewer's mode follows the owner's, inverted. ChangeBuildMode still applies the
            // role check and returns before it would send anything back.
            _isRoomMode.GetReactivePropertyOfHost().Subscribe(isRoomMode => ChangeBuildMode(!isRoomMode)).RegisterTo(cancel);
            return;
        }
        // The user goes on choosing furniture after a call.
        if (_roomService.IsInventoryUiShown.Value)
            ShowInventory();
        // A swipe turns to another surface, so it must not compete with dragging a piece or
        // panning by mouse.
        _swipeController.IsSwipeAble = () => IsEnableBuild && !_moveController.OnMovingFurniture.CurrentValue && !_cameras.IsPannedByMouse;
        // Must follow the check of IsInventoryUiShown above: the subscription to IsShownUi writes
        // its current value there at once, and a closed inventory would erase what the check
        // reads. Putting everything away waits for 30 frames without another tap, so a quick
        // double tap counts once. Its listener skips the value found at setup: a counter that
        // stands at 3 clears nothing, and the step to 4 does.
        Disposable
            .Combine(
                _roomService.IsBuildMode.Subscribe(ChangeBuildMode),
                _roomHelpButton.Clicked.Subscribe(_ => _roomGuide.Open()),
                _roomService.OnRoomItemButtonTapped.Subscribe(_ => ShowInventory()),
                _roomService
                    .OnPutAwayAllDialogOkTapped.DebounceFrame(30)
                    .Subscribe(_ => _putAwayAll.SetValue(_putAwayAll.GetReactivePropertyOfHost().CurrentValue + 1)),
                _roomService
                    .IsTakingPhoto.CombineLatest(_avatarGesture.ShouldUiHidden, static (takesPhoto, isHidden) => !takesPhoto && !isHidden)
                    .Subscribe(_ui.SetVisible),
                _ui.OnArrow.Merge(_swipeController.OnSwipeEndDirection).Subscribe(ChangeBuildModeCameraByDirection),
                _ui.OnCategoryTapped.Where(group => IsEnableBuild && !FitsCamera(group))
                    .Subscribe(group => _buildIndex.SetValue((int)RoomUtility.GetCameraModeByCategoryGroup(group))),
                _putAwayAll.GetReactivePropertyOfHost().DistinctUntilChanged().Skip(1).Subscribe(_ => PutAwayAllFurnitureAsync().Forget()),
                // While a piece loads, taps place no other: mostly they are for the same one again. In a slot, as for wallpaper, the newest choice counts.
                _ui.OnSelectFurniture.Where(item =>
                        _ui.IsShownUi.CurrentValue
                        && (!_decorator.IsLoading || _furnisher.GetSlotOf(item.FurnitureId) is not null)
                        && CanPlaceFurniture(item)
                    )
                    .Subscribe(item => PlaceFromInventoryAsync(item.FurnitureId).Forget()),
                // What fills a slot, as wallpaper does, has no place to be dragged to.
                _ui.OnDragOut.Where(drag =>
                        _ui.IsShownUi.CurrentValue && _furnisher.GetSlotOf(drag.Item.FurnitureId) is null && CanPlaceFurniture(drag.Item)
                    )
                    .Subscribe(drag => PlaceFromInventoryAsync(drag.Item.FurnitureId, drag).Forget()),
                _ui.IsShownUi.Subscribe(isShown => _roomService.IsInventoryUiShown.Value = isShown),
                _avatarGesture
                    .ScreenTapEvent.Where(_ => _ui.IsShownUi.CurrentValue && _moveController.SelectedFurniture == null)
                    .Do(_ => _avatarGesture.RequestToggleCancel.OnNext(default))
                    .Subscribe(_ => _ui.Hide()),
                _moveController.OnSelect.Subscribe(_ => _tutorial.StepTutorialIfNeed(TutorialType.TapAndMove)),
                _moveController
                    .OnMovingFurniture.Skip(1)
                    .Do(isMoving => _roomService.ShouldHideUiTemporarily.Value = isMoving)
                    .Subscribe(_ => RefreshBuildUi()),
                _moveController.OnEndInput.Subscribe(end =>
                {
                    _decorator.FinishEdit(end.Furniture, end.Stays, Lifetime);
                    _ui.RefreshAllInventoryItemView();
                })
            )
            .RegisterTo(cancel);
        _tutorial.Initialize(_tutorialParent, _roomGuide.Owner);
        _tutorial.ShowTutorialAsync(1, Lifetime).Forget();
    }

    private void ShowInventory()
    {
        _eventLogger.Log(EventLogs.RoomFurnitureInventory);
        // Filtered before it is shown, so the list opens with what suits the surface in view.
        _ui.FilterCategory(RoomUtility.GetCategoryGroupByCameraMode(CurrentRoomCameraMode));
        _ui.Show();
        _tutorial.StepTutorialIfNeed(TutorialType.OpenFurnitureList);
    }

    private async Task PlaceFromInventoryAsync(long furnitureId, RoomFurnitureDrag? drag = null)
    {
        _ui.GiveWay(isForSlot: _furnisher.GetSlotOf(furnitureId) is not null);
        // The surface is passed as it is now. If the camera turns while the piece loads, the piece
        // still belongs to the surface it was chosen for.
        var piece = await _decorator.PlaceAsync(furnitureId, CurrentRoomCameraMode, drag, Lifetime);
        // Checked after the wait, because the finger may have let go while the piece was loading.
        // A tap has no drag, so nothing is taken hold of.
        if (piece != null && drag is { IsHeld: true })
            _moveController.TakeHold(piece);
        _ui.RefreshAllInventoryItemView();
        await SaveOutsideBuildModeAsync();
    }

    private async Task PutAwayAllFurnitureAsync()
    {
        await _decorator.PutAwayAllAsync(Lifetime);
        await SaveOutsideBuildModeAsync();
    }

    /// <summary>Saves if build mode has ended meanwhile, because the save at its end didn't contain this change.</summary>
    private Task SaveOutsideBuildModeAsync() => IsEnableBuild ? Task.CompletedTask : _changes.SaveAsync();

    private void ChangeBuildModeCameraByIndex(RoomCameraMode surface)
    {
        // The index is a plain number from another device, so values other than the four surfaces
        // are ignored. An index of 0 equals CurrentRoomCameraMode before its first change and does
        // nothing either.
        if (
            surface == CurrentRoomCameraMode
            || surface is not (RoomCameraMode.Floor or RoomCameraMode.FrontWall or RoomCameraMode.LeftWall or RoomCameraMode.RightWall)
        )
            return;
        // Set before the calls below, since ShowBuildView reads it.
        CurrentRoomCameraMode = surface;
        _moveController.CurrentRoomCameraMode = surface;
        if (IsMyAvatarHost)
            _eventLogger.Log(EventLogs.RoomDecorateCameraMode, surface.ToString());
        _tutorial.StepTutorialIfNeed(TutorialType.ChangeCamera);
        _ui.FilterCategory(RoomUtility.GetCategoryGroupByCameraMode(surface));
        ShowBuildView();
    }

    /// <summary>
    /// Computes everything anew from the present state, so it may be called after any change and as
    /// often as needed.
    /// </summary>
    private void ShowBuildView()
    {
        // Null stands for the ordinary view of the room. It also applies in build mode while
        // clothes are drawn.
        RoomCameraMode? surface = ShowsSurface ? CurrentRoomCameraMode : null;
        _wallDisableChecker.Enabled = !ShowsSurface;
        _objectHolder.SetBuildSurface(surface);
        _cameras.SetVirtualCamera(surface);
        // Asks IsEnableBuild rather than ShowsSurface, so gestures stay off while the owner draws
        // clothes during decorating.
        _gestureEmoteService.IsActive.Value = !IsEnableBuild && !_profile.IsOthers;
        // On a turn from one surface to another, the new hide is made before the old one is
        // disposed.
        _hiddenAvatars.Disposable = ShowsSurface ? _worldCamera.Hide(AvatarLayers) : null;
        if (ShowsSurface || _matchManager.Me is null)
            _cameraManager.DisableGesture();
        else
            _cameraManager.EnableGesture();
        RefreshBuildUi();
    }

    private void RefreshBuildUi()
    {
        // Also refreshed when a drag starts or ends, so the arrows and the slot are gone while a
        // piece moves and come back afterwards. Viewers don't get them.
        var isShown = IsMyAvatarHost && ShowsSurface && !_moveController.OnMovingFurniture.CurrentValue;
        _ui.UpdateArrowButtons(isShown ? CurrentRoomCameraMode : null);
        _roomSlot.Active = isShown;
    }
}
