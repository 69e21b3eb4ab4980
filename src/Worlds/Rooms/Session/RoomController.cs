namespace Tesmira.Worlds;

/// <summary>The room: opens it around the main player, and closes it. Build mode is in the other file.</summary>
public sealed partial class RoomController : Component
{
    private readonly TaskCompletionSource _isSetUp = new();

    [Authored]
    private readonly Camera _worldCamera;

    [Authored]
    private readonly RoomObjectHolder _objectHolder;

    [Authored]
    private readonly RoomWallDisableChecker _wallDisableChecker;

    [Authored]
    private readonly RoomFurnitureMoveController _moveController;

    [Authored]
    private readonly RoomVirtualCameraController _cameras;

    [Authored]
    private readonly RoomSwipeController _swipeController;

    [Authored]
    private readonly RoomEffectController _effects;

    [Authored("RoomUI")]
    private readonly RoomUIPresenter _ui;

    [Authored]
    private readonly SceneObject _roomSlot;

    [Authored]
    private readonly SceneObject _tutorialParent;

    [Authored]
    private readonly RoomTutorialView _roomGuide;

    [Authored]
    private readonly Button _roomHelpButton;

    [Authored]
    private readonly RoomActionableFurnitureIconPopup _actionIcon;

    [Inject]
    private readonly MyRoom _myRoom;

    [Inject]
    private readonly RoomVisit _visit;

    [Inject]
    private readonly RoomProfile _profile;

    [Inject]
    private readonly RoomMainPlayer _mainPlayer;

    [Inject]
    private readonly RoomCameraMover _cameraMover;

    [Inject]
    private readonly RoomFurnisher _furnisher;

    [Inject]
    private readonly RoomChanges _changes;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Inject]
    private readonly AvatarEmoteService _gestureEmoteService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly RoomDecorator _decorator;

    [Inject]
    private readonly RoomFurnitureUse _furnitureUse;

    [Inject]
    private readonly RoomTutorialPresenter _tutorial;

    [Inject]
    private readonly EventLogger _eventLogger;

    private CancellationTokenSource? _mainPlayerLifetime;

    /// <summary>Whether the user owns this room and can change it here. Not in a showroom or a profile.</summary>
    public bool IsMyAvatarHost { get; private set; }

    /// <summary>The user whose room a profile shows; empty elsewhere.</summary>
    public string ProfileAvatarTargetPumloId => _profile.TargetPumloId;

    private bool IsProfile => ProfileAvatarTargetPumloId != "";

    /// <summary>Call it whenever the camera and the walls are to follow another player.</summary>
    /// <param name="role">The user's; null while they only watch.</param>
    public async Task SetMainPlayerAsync(WorldMatchMemberRole? role, WorldPlayer worldPlayer)
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _mainPlayerLifetime);
        _wallDisableChecker.TargetPlayer = worldPlayer.Owner;
        IsMyAvatarHost = role == WorldMatchMemberRole.Owner && !_roomService.IsShowroomMode && !IsProfile;
        _furnisher.IsOwner = IsMyAvatarHost;
        _mainPlayer.Set(worldPlayer, isCentred: role == WorldMatchMemberRole.Owner, IsProfile);
        _cameraMover.Settled.Subscribe(_mainPlayer.FaceViewers).RegisterTo(cancel);
        if (IsMyAvatarHost)
            _mainPlayer.Return();
        Connect();
        ChangeBuildMode(false);
        if (!await TryOpenAsync(cancel))
        {
            // Not in a profile, where the host's sheet would cover the notice.
            if (!IsProfile)
                _roomService.NotifyRoomFailed();
            // The owner can open the room again. Visitors of a live or a profile can't, so it is retried for them.
            if (IsMyAvatarHost || !(IsProfile || _roomService.IsRunningInLive.CurrentValue))
                return;
            await NetworkUtil.PauseAsync(cancel);
            await NetworkUtil.RepeatUntilAsync(() => TryOpenAsync(cancel), cancel);
        }
        SetupBuildMode(cancel);
        _cameras.SetCameraChaiseSettings(_matchManager.Me is null);
        _effects.FollowArrivals(cancel);
        _furnitureUse.Follow(cancel);
        _avatarGesture
            .RawScreenTapEvent.Merge(_avatarGesture.NearScreenTapEvent)
            .Where(_ => !IsEnableBuild && !_profile.IsOthers && _matchManager.Me is not null)
            .Subscribe(UseFurnitureAt)
            .RegisterTo(cancel);
        _mainPlayer.RecordDistance(cancel);
        _roomService
            .IsBuildMode.Skip(1)
            .Where(static builds => !builds)
            .Subscribe(_ => _mainPlayer.StandClearAsync(cancel).Forget())
            .RegisterTo(cancel);
        // A showroom says itself from where it is seen, above its panel.
        if (!_roomService.IsShowroomMode)
            _cameraMover.Follow(Owner, cancel);
        _isSetUp.TrySetResult();
    }

    private async Task<bool> TryOpenAsync(CancellationToken cancel)
    {
        try
        {
            await _furnisher.PrepareAsync(cancel);
            if (IsMyAvatarHost)
                await _myRoom.SetupAsync(cancel);
            else
                await _visit.SetupAsync(ProfileAvatarTargetPumloId, cancel);
            return true;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"The room cannot be opened: {error}");
            return false;
        }
    }

    /// <summary>Saves if the room is closed in build mode, whose end would have saved it, or if the last save has failed.</summary>
    private Task SaveBeforeClosingAsync() => IsMyAvatarHost && (IsEnableBuild || _changes.HasFailed) ? _changes.SaveAsync() : Task.CompletedTask;

    /// <summary>For developers: the room as it stands, to be used as a showroom.</summary>
    public RoomShowroomPlacements DebugCreateShowroomPlacements() => new(_furnisher.CreateSaveEntity(), _mainPlayer.CreateParameter());

    public async Task DebugLoadShowroomPlacementsAsync(RoomShowroomPlacements showroom)
    {
        await _furnisher.FurnishAsync(showroom.Placements, Lifetime);
        await _mainPlayer.ApplyAsync(showroom.InitialParameter, Lifetime);
        if (!IsMyAvatarHost)
            return;
        _changes.MarkDirty();
        await _changes.SaveAsync();
    }

    protected override void OnCreate()
    {
        App.UnsavedWork.ReportDraft(SaveBeforeClosingAsync).AddTo(this);
        _roomService.RoomCamera = _worldCamera;
        _profile.RunAsync(_isSetUp.Task, Lifetime).Forget();
    }

    protected override void OnUpdate()
    {
        if (_profile.IsOthers)
            _cameraManager.DisableGesture();
    }

    protected override void OnDestroy()
    {
        SaveBeforeClosingAsync().Forget();
        CancellationTokenSourceHelper.SafeRelease(ref _mainPlayerLifetime);
        _roomService.Reset();
        _roomService.RoomCamera = null;
        _roomService.IsInventoryUiShown.Value = false;
        _gestureEmoteService.IsActive.Value = true;
    }

    private void UseFurnitureAt(Vector2 screenPoint)
    {
        if (RoomFurnitureTapDispatcher.FindAt(_cameraManager.RayOfTap(screenPoint)) is not { } tapped)
            return;
        _avatarGesture.RequestToggleCancel.OnNext(default);
        _actionIcon.ShowAt(screenPoint);
        tapped.Tap();
    }
}
