namespace Tesmira.Worlds;

/// <summary>The room: builds it around the main player, and joins its pieces. The other files are decorating, furniture, saving, and following the owner.</summary>
public sealed partial class RoomController : Component
{
    private const int AvatarAmountMovedRecordInterval = 500;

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

    [Authored("RoomSlot")]
    private readonly RoomSlotSelectView _slotSelectView;

    [Authored]
    private readonly SceneObject _tutorialParent;

    [Authored]
    private readonly RoomActionableFurnitureIconPopup _actionIcon;

    [Inject]
    private readonly RoomPlacedFurnitureEntity _placed;

    [Inject]
    private readonly RoomResourceLoader _loader;

    [Inject]
    private readonly RoomTriedOnSaveService _triedOn;

    [Inject]
    private readonly RoomTutorialPresenter _tutorial;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly RoomRepository _repository;

    [Inject]
    private readonly RoomFurnitureMasterService _masterService;

    [Inject]
    private readonly RoomAvatarMovementLogger _movementLogger;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Inject]
    private readonly WorldSpawnManager _spawnManager;

    [Inject]
    private readonly WorldRidableItemManager _ridableItems;

    [Inject]
    private readonly MultiGameResourceManager _resources;

    [Inject]
    private readonly MultiGameSoundService _sounds;

    [Inject]
    private readonly AvatarEmoteService _gestureEmoteService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly ProfileAvatarService _profileAvatarService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly IPreference _preference;

    [Inject]
    private readonly ILightColorService _lightColorService;

    [Inject]
    private readonly IScreenController _screenController;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly IEventLogger _eventLogger;

    [Inject]
    private readonly NativeEventInputBroadcaster _broadcaster;

    [Inject]
    private readonly INativeInterfaceOutput _host;

    private WorldPlayer? _mainPlayer;
    private CancellationTokenSource? _mainPlayerLifetime;

    /// <summary>Where the owner's avatar was last; null where that is not kept. The avatar may be gone before the room is.</summary>
    private (Vector3 Position, Quaternion Rotation, string Seat)? _lastPlace;

    /// <summary>This device is the owner's, and shows their room in order to change it: no showroom, no profile.</summary>
    public bool IsMyAvatarHost { get; private set; }

    /// <summary>Whose room a profile shows; empty elsewhere.</summary>
    public string ProfileAvatarTargetPumloId { get; private set; } = "";

    private bool IsProfile => ProfileAvatarTargetPumloId != "";
    private bool IsOthersProfile => IsProfile && ProfileAvatarTargetPumloId != _appDataHolder.PumloId;

    /// <summary>Each time the player changes that the room is shown around.</summary>
    /// <param name="role">The user's; null while they only watch.</param>
    public async Task SetMainPlayerAsync(WorldMatchMemberRole? role, WorldPlayer worldPlayer)
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _mainPlayerLifetime);
        _mainPlayer = worldPlayer;
        _wallDisableChecker.TargetPlayer = worldPlayer.Owner;
        IsMyAvatarHost = role == WorldMatchMemberRole.Owner && !_roomService.IsShowroomMode && !IsProfile;
        PlaceMainPlayer(role);
        CreateSynchronizedValues();
        ChangeBuildMode(false);
        try
        {
            _ =
                await _masterService.FetchAsync(forceFetch: false, cancel)
                ?? _masterService.Master
                ?? throw new RoomLoadException("The furniture catalogue cannot be read.");
            await (IsMyAvatarHost ? SetupMyRoomAsync(cancel) : SetupOthersRoomAsync(cancel));
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"The room cannot be opened: {error}");
            _roomService.NotifyRoomFailed();
            return;
        }
        SetupBuildMode(cancel);
        SetupSynchronizedValue(cancel);
        _cameras.SetCameraChaiseSettings(_matchManager.Me is null);
        _avatarManager.OnAvatarAdded.Subscribe(avatar => PlayMemberAppearEffectAsync(avatar.Root, cancel).Forget()).RegisterTo(cancel);
        _avatarGesture
            .RawScreenTapEvent.Where(_ => !IsEnableBuild && !IsOthersProfile && _matchManager.Me is not null)
            .Subscribe(UseFurnitureAt)
            .RegisterTo(cancel);
        StartRecordingMainAvatarMovement(cancel);
        _isSetUp.TrySetResult();
    }

    protected override void OnCreate()
    {
        _roomService.RoomCamera = _worldCamera;
        if (ProfileAvatarLaunchOption.MatchType(_appDataHolder.LaunchOption))
            SetupProfileAvatar();
    }

    protected override void OnUpdate()
    {
        if (IsOthersProfile)
            _cameraManager.DisableGesture();
        if (_lastPlace is not null && _mainPlayer != null)
            _lastPlace = (
                _mainPlayer.Owner.LocalPosition,
                _mainPlayer.Owner.LocalRotation,
                _mainPlayer.RidableItem != null ? _mainPlayer.RidableItem.SyncHint : ""
            );
    }

    protected override void OnDestroy()
    {
        SaveBeforeClosingAsync().Forget();
        CancellationTokenSourceHelper.SafeRelease(ref _mainPlayerLifetime);
        CancellationTokenSourceHelper.SafeRelease(ref _catchingUp);
        if (_lastPlace is var (position, rotation, seat))
        {
            new RoomMyAvatarPositionSaveParameter(position, rotation).SaveToPreference(_appDataHolder.PumloId, _preference);
            new RoomRidableItemSyncHintSaveParameter(seat).SaveToPreference(_appDataHolder.PumloId, _preference);
        }
        _lightColorService.ResetLightColor();
        _roomService.Reset();
        _roomService.RoomCamera = null;
        _roomService.IsInventoryUiShown.Value = false;
        _gestureEmoteService.IsActive.Value = true;
    }

    /// <summary>It faces the camera. Visitors stay where they came in, so that they do not stand in one another.</summary>
    private void PlaceMainPlayer(WorldMatchMemberRole? role)
    {
        if (!_mainPlayer!.IsMyAvatar && !IsProfile)
            return;
        // Another user's avatar would wait for word from their device, which a profile never gets.
        _mainPlayer.Owner.Active = true;
        _mainPlayer.Owner.Rotation = Quaternion.Identity;
        if (role == WorldMatchMemberRole.Owner || IsProfile)
            _mainPlayer.SetPosition(Vector3.Zero, useGlobalPosition: true);
        if (!IsMyAvatarHost)
            return;
        _cameras.LoadAndSetCameraPositionFromLocalSave();
        SetMainPlayerLocalPositionFromParameter(RoomMyAvatarPositionSaveParameter.LoadFromPreference(_appDataHolder.PumloId, _preference));
    }

    private void SetMainPlayerLocalPositionFromParameter(RoomMyAvatarPositionSaveParameter? parameter)
    {
        if (parameter is not { IsValid: true })
            return;
        _mainPlayer!.SetPosition(parameter.LocalPosition, useGlobalPosition: false);
        _mainPlayer.Owner.LocalRotation =
            parameter.LocalRotation.LengthSquared() > 0.5f ? Quaternion.Normalize(parameter.LocalRotation) : Quaternion.Identity;
    }

    private async Task ApplyInitialParameterAsync(RoomShowroomParameter? start, CancellationToken cancel)
    {
        _cameras.SetupCameraPositionFromParameter(start?.CameraParameter);
        SetMainPlayerLocalPositionFromParameter(start?.AvatarPositionParameter);
        await SetupFurnitureRidableItemStateAsync(start?.RidableItemSyncHint, cancel);
    }

    private async Task SetupFurnitureRidableItemStateAsync(string? hint, CancellationToken cancel)
    {
        if (string.IsNullOrEmpty(hint))
            return;
        // Seats get their names when their furniture starts.
        for (var frame = 0; frame < 3 && !_ridableItems.FindRidableItemsByHint(hint).Any(); frame++)
            await App.Frame.Next(cancel);
        _ridableItems.FindRidableItemsByHint(hint).FirstOrDefault()?.Ride();
    }

    private async Task PlayMemberAppearEffectAsync(SceneObject avatar, CancellationToken cancel)
    {
        await App.Frame.Next(cancel);
        if (avatar != null)
            _effects.PlayAvatarAppearEffect(avatar.Position with { Y = 0 });
    }

    private void UseFurnitureAt(Vector2 screenPoint)
    {
        if (
            !App.Physics.Cast(_worldCamera.RayThrough(screenPoint), out var hit, layerSet: 1u << LayerValue.MultiGameLayer)
            || hit.Collider.Owner.GetAbove<RoomFurnitureTapDispatcher>() is not { } tapped
        )
            return;
        _avatarGesture.RequestToggleCancel.OnNext(default);
        _actionIcon.ShowAt(screenPoint);
        tapped.Tap();
    }

    private void StartRecordingMainAvatarMovement(CancellationToken cancel)
    {
        _movementLogger.Reset();
        Observable
            .Interval(TimeSpan.FromMilliseconds(AvatarAmountMovedRecordInterval))
            .Prepend(Unit.Default)
            .Where(_ => _mainPlayer != null)
            .Select(_ => _mainPlayer!.Owner.Position with { Y = 0 })
            .Pairwise()
            .Subscribe(way => _movementLogger.Record(Vector3.Distance(way.Previous, way.Current)))
            .RegisterTo(cancel);
        if (_roomService.IsRunningInLive.CurrentValue && !_isSetUp.Task.IsCompleted)
            _roomService
                .IsRunningInLive.Where(static runs => !runs)
                .Take(1)
                .Subscribe(_movementLogger, static (_, logger) => logger.Log(needReset: true));
    }

    private void SetupProfileAvatar()
    {
        ProfileAvatarTargetPumloId = ProfileAvatarLaunchOption.GetProfilePumloId(_appDataHolder.LaunchOption) ?? "";
        _profileAvatarService
            .IsFullScreenObservable.Subscribe(isFull => _profileAvatarService.ShouldDisableTracker.Value = !isFull || IsOthersProfile)
            .AddTo(this);
        _screenController
            .CurrentScreenSize.Skip(1)
            .AsUnitObservable()
            .Merge(_profileAvatarService.IsFullScreenObservable.Skip(1).AsUnitObservable())
            .Subscribe(_ => SetProfileAvatarCameraAsync().Forget())
            .AddTo(this);
        TellReadyAsync().Forget();

        async Task TellReadyAsync()
        {
            await _isSetUp.Task.WaitAsync(Lifetime);
            await SetProfileAvatarCameraAsync();
            await App.Frame.Next(Lifetime);
            _host.SendEvent(NativeEventOutput.MakeProfileAvatarDetailsReadyEvent());
        }
    }

    private Task SetProfileAvatarCameraAsync() => _cameras.ApplyProfileAvatarCameraParameterAsync(_profileAvatarService.IsFullScreen, Lifetime);

    private sealed class RoomLoadException(string message) : Exception(message);
}
