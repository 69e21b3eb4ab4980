/*
 * Wires the room's window: OnStart connects the gachas, the ways out and the visibility rules,
 * then has OfflineRoomHelper load the room behind the splash. Bars and buttons follow observables
 * of RoomService, FurnitureGachaService, AvatarGesture and ProfileAvatarService, so a change there
 * reaches the screen without a call from here. What the user did before an interruption is taken
 * up at the start and restored by GoOn once the room is ready. The launch option decides which
 * parts show and where Close leads.
 */
namespace Tesmira.Features;

/// <summary>The window of the user's room while they are off air. A profile shows it too, without its bars.</summary>
public sealed class RoomPresenter : AbstractPresenter
{
    [Authored]
    private readonly SceneObject _topView;

    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly OfflineRoomView _offlineRoomView;

    [Authored]
    private readonly RoomSplashView _splashView;

    [Authored("ShowroomView")]
    private readonly FurnitureGachaShowroomView _view;

    [Authored]
    private readonly SceneObject _mainUi;

    [Authored("GachaView")]
    private readonly GachaView _avatarGachaView;

    [Authored]
    private readonly FurnitureGachaView _furnitureGachaView;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly OfflineRoomHelper _offlineRoom;

    [Inject]
    private readonly RoomAvatarMovementLogger _movementLogger;

    [Inject]
    private readonly LiveGachaPresenter _liveGachaPresenter;

    [Inject]
    private readonly LiveFurnitureGachaPresenter _liveFurnitureGachaPresenter;

    [Inject]
    private readonly FurnitureGachaService _furnitureGachaService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly ProfileAvatarService _profileAvatarService;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    private LaunchOption Option => _appDataHolder.LaunchOption;
    private bool IsProfile => ProfileAvatarLaunchOption.MatchType(Option);

    /// <summary>The back key closes a gacha's panel before it leaves the room.</summary>
    private bool IsGachaOpen => _avatarGachaView.Owner.Active || _furnitureGachaView.Owner.Active;

    /// <summary>What the user did before a call, until the room is ready for it. Whoever leaves earlier doesn't want to go on.</summary>
    private Activity? _interrupted;

    protected override void OnStart()
    {
        // The helper is disposed here, in OnDestroy and in one branch of Close. Its Dispose
        // returns at once when repeated, so these may come in whatever order.
        _appLifecycleService.OnClosing.Subscribe(_ => _offlineRoom.Dispose()).AddTo(this);
        _liveGachaPresenter.Initialize(_avatarGachaView, Lifetime);
        _liveFurnitureGachaPresenter.Initialize(_furnitureGachaView, Lifetime);
        _roomService.OnRoomGachaButtonTapped.Subscribe(_ => _liveFurnitureGachaPresenter.OpenAndSetupGachaMenu()).AddTo(this);
        // Three sources lead to Close: the button, the back key while no gacha is open, and a
        // failed setup. In a profile a failure doesn't close the window from here.
        _closeButton
            .Clicked.Merge(BackKeyHelper.PressesFor(_closeButton, () => !IsGachaOpen))
            .Merge(_offlineRoom.OnRoomSetupFailed.Where(_ => !IsProfile))
            .Subscribe(_ => Close())
            .AddTo(this);
        SetupVisibility();
        // Must precede Start: Initialize stores the view and the splash that loading uses, and
        // subscribes to progress and failure.
        _offlineRoom.Initialize(_view, _splashView);
        // A profile has checked the availability itself before it opened this window.
        _offlineRoom.Start(placements: null, skipAvailabilityCheck: IsProfile);
        _interrupted = App.UnsavedWork.TakeUp<Activity>();
        // Until GoOn has run, the earlier activity is reported again. A second interruption during
        // loading would otherwise record the still idle room and lose, for example, an open gacha.
        App.UnsavedWork.ReportStep(() => _interrupted ?? PutAside()).AddTo(this);
        // Take(1) restores once only; if the room becomes ready again later, the user's current
        // state is left alone.
        _roomService.IsRoomInitialized.Where(static isReady => isReady).Take(1).Subscribe(_ => GoOn()).AddTo(this);
    }

    protected override void OnDestroy() => _offlineRoom.Dispose();

    /// <summary>
    /// Captures the state at the moment of the call. A gacha's id is kept only while its panel is
    /// active, so null means that there is nothing to reopen.
    /// </summary>
    private Activity PutAside() =>
        new(
            _roomService.IsBuildMode.Value,
            _roomService.IsInventoryUiShown.Value,
            IsPosing: Router.Top == WindowType.Photography,
            _avatarGachaView.Owner.Active ? _avatarGachaView.GroupId : null,
            _furnitureGachaView.Owner.Active ? _furnitureGachaService.FurnitureGachaId : null
        );

    /// <summary>A gacha reveals by itself what was drawn and not seen yet.</summary>
    private void GoOn()
    {
        if (_interrupted is not { } activity)
            return;
        // Cleared before the restoring starts, so that reports from now on come from PutAside and
        // describe the live state.
        _interrupted = null;
        if (activity.IsDecorating)
            _roomService.IsBuildMode.Value = true;
        // Set after build mode, so that an open inventory ends with both flags true, which hides
        // both bottom bars. With false it closes the inventory.
        _roomService.IsInventoryUiShown.Value = activity.IsChoosingFurniture;
        if (activity.IsPosing)
            Router.Push(WindowType.Photography);
        if (activity.GachaGroup is { } group)
            _liveGachaPresenter.Open(_avatarGachaView, group);
        if (activity.FurnitureGacha is { } id)
            _liveFurnitureGachaPresenter.OpenAsync(_furnitureGachaView, id, Lifetime).Forget();
    }

    /// <summary>
    /// Subscribes each part of the window to the states that hide it. It runs before the room
    /// starts loading, so the rules already hold while the splash shows.
    /// </summary>
    private void SetupVisibility()
    {
        var room = _roomService;
        var isHidden = _avatarGesture.ShouldUiHidden;
        // The flag lives in AvatarGesture, outside this window, so a hidden state left there is
        // reset before anything subscribes.
        isHidden.Value = false;
        // Either flag triggers the update, but both are read afresh, since the merged value
        // doesn't tell which one changed.
        room.IsBuildMode.Merge(room.IsInventoryUiShown)
            .Subscribe(_ => _offlineRoomView.SetUiVisibilityByModeParameter(room.IsBuildMode.Value, room.IsInventoryUiShown.Value))
            .AddTo(this);
        // In a profile the second condition is false throughout, so the main bars stay off even
        // when the room no longer asks to hide them.
        room.ShouldHideUiTemporarily.Subscribe(isAway => _mainUi.Active = !isAway && !IsProfile).AddTo(this);
        // One true reason is enough to hide the top bar: with no photo, no result dialog and a
        // visible interface, build mode alone still does it.
        Observable
            .CombineLatest<bool>(room.IsTakingPhoto, _furnitureGachaService.ResultDialogVisible, isHidden, room.IsBuildMode)
            .Subscribe(reasons => _topView.Active = !reasons.Contains(true))
            .AddTo(this);
        // In a profile one walks once the room fills the window.
        _view
            .ShouldShow.CombineLatest(
                room.IsTakingPhoto,
                room.ShouldHideUiTemporarily,
                _profileAvatarService.IsFullScreenObservable,
                (hasAvatar, isTakingPhoto, isAway, isFull) => hasAvatar && !isTakingPhoto && !isAway && (isFull || !IsProfile)
            )
            .Subscribe(isShown => _view.Owner.Active = isShown)
            .AddTo(this);
        // Inactive groups are included because they may be activated later and must follow the
        // flag too. Each subscription ends with its group.
        foreach (var group in Owner.GetAllBelow<LiveCanvasGroup>(inactiveToo: true))
            isHidden.Subscribe(hidden => group.UpdateVisibility(hidden, enableShortsCamera: false, isRecording: false)).AddTo(group);
        _closeButton.Owner.Active = !PhotoShootLaunchOption.MatchType(Option);
        if (!IsProfile)
            return;
        // Replaces the value set above: in a profile the close button shows only at full screen.
        _profileAvatarService.IsFullScreenObservable.Subscribe(isFull => _closeButton.Owner.Active = isFull).AddTo(this);
        // A tap must not hide the only button, which leads out.
        _avatarGesture.RawScreenTapEvent.Subscribe(_ => _avatarGesture.RequestToggleCancel.OnNext(default)).AddTo(this);
    }

    /// <summary>
    /// Picks the exit by launch option. Only the last branch disposes the room here; in the others
    /// that is left to OnDestroy or the closing event.
    /// </summary>
    private void Close()
    {
        _movementLogger.Log(needReset: true);
        if (RoomLaunchOption.MatchType(Option))
            Router.GoToVantorCloseState(startFromDownload: false);
        else if (PhotoShootLaunchOption.MatchType(Option))
            Router.Pop(); // The photo's window lies below.
        else if (IsProfile)
            _profileAvatarService.RequestClose();
        else
        {
            // Stops the offline world and destroys its root before the transition to Home begins.
            _offlineRoom.Dispose();
            // Refreshed so that the closet offers what was drawn here.
            if (_liveClosetStatus.NeedFetchUserAvatars)
                _userAvatarService.RefreshAsync(CancellationToken.None).Forget();
            // Reset so that leaving again without a new draw skips the refresh. The refresh
            // started above takes CancellationToken.None, so the end of this window can't cancel
            // it.
            _liveClosetStatus.NeedFetchUserAvatars = false;
            Router.Transition(WindowType.Home);
        }
    }

    /// <summary>What the user does in the room.</summary>
    private sealed record Activity(bool IsDecorating, bool IsChoosingFurniture, bool IsPosing, string? GachaGroup, long? FurnitureGacha);
}
