namespace Tesmira.Worlds;

/// <summary>Gives each member's avatar what it needs in this world, and the user's own its controls.</summary>
public sealed class WorldAvatarSetup(
    WorldManagers managers,
    IWorldLiveService liveService,
    AvatarGesture avatarGesture,
    WorldTaps taps,
    WorldGiftManager giftManager,
    WorldPropManager propManager,
    WorldThemeManager themeManager,
    ShortsCameraService shortsCameraService,
    WorldRidableItemManager ridableItemManager,
    WorldSpawnManager spawnManager,
    WorldClosetCamera closetCamera,
    RevealSeat revealSeat,
    WorldEmoteTurn emoteTurn,
    WalkerEmoteHint emoteHint,
    FriendProfile friendProfile,
    UIManager uiManager,
    IDeviceUtil deviceUtil
) : IDisposable
{
    private const double SecondsToAim = 1;

    /// <summary>Of the camera to which somebody seems to look in the others' windows, in degrees.</summary>
    private const float MaxSentPitch = 20;

    private static readonly TimeSpan JumpThrottle = TimeSpan.FromMilliseconds(100);

    private readonly CompositeDisposable _subscriptions = [];
    private DunmereGameContext _context = null!;
    private Observable<bool> _showNameplate = null!;

    /// <summary>On the screen, where the button to sit was last shown.</summary>
    private Rect _seatButtonArea;
    private double _seatButtonGoneAt = double.NegativeInfinity;

    private WorldStage WorldStage => _context.WorldStage;

    /// <summary>The world is closing: its buttons may already be the live's again.</summary>
    public bool IsReleased { private get; set; }

    /// <summary>Sets up the avatars that are there now, and each that joins later.</summary>
    public void Start(DunmereGameContext context, Observable<bool> showNameplate)
    {
        _context = context;
        _showNameplate = showNameplate;
        // Who only watches sees the arrival point until the owner's avatar has come.
        if (WorldStage.GetAvatarSpawnPosition(0, layerMask: 0) is { } arrival)
            managers.Camera.ApplyParameterToTransform(managers.Camera.Parameter, arrival, managers.Camera.CameraTransform);
        managers.Avatars.PresentAndAddedAvatars.Subscribe(SetupAvatar).AddTo(_subscriptions);
        managers
            .Avatars.OnBeforeAvatarRemoved.Where(static avatar => avatar.WorldPlayer.IsMyAvatar)
            .Subscribe(_ =>
            {
                managers.Camera.DisableGesture();
                WorldStage.HideWorldUI();
            })
            .AddTo(_subscriptions);
    }

    public void Dispose() => _subscriptions.Dispose();

    private void SetupAvatar(SimpleWorldAvatarContext avatar)
    {
        var player = avatar.WorldPlayer;
        var memberId = avatar.Member.MemberId;
        var isMine = avatar.WorldPlayer.IsMyAvatar;
        SetupCamera(avatar);
        var controller = new WorldAvatarController(
            memberId,
            "c",
            isMine,
            player,
            avatar.AvatarModerator,
            managers.Camera,
            _context.WorldAnimatorController,
            WorldStage.WorldWarpController,
            ridableItemManager,
            new WorldAvatarCommandManager(managers.Messages, DunmereGameRunner.JumpMessageId, memberId)
        )
        {
            AvatarDespawnHeight = WorldStage.AvatarDespawnHeight,
        };
        if (WorldStage.AvatarRespawnPosition != null)
            controller.AvatarRespawnPosition = WorldStage.AvatarRespawnPosition.Position;
        player.GetPlayerIndex = () => GetAvatarSpawnPositionIndex(avatar.Member);
        player.RegisterFeature(controller.WorldAvatarRidableController);
        managers.Register(avatar, controller);
        SetupAvatarNameplate(avatar, managers.Register(avatar, new ShortsCameraSyncComponent(memberId, "shorts", isMine, shortsCameraService)));
        var gifts = managers.Register(avatar, new WorldAvatarGiftSyncComponent(memberId, "gift", isMine, avatar, giftManager, themeManager));
        var props = managers.Register(avatar, new WorldAvatarPropSyncComponent(memberId, "prop", isMine, avatar, propManager, themeManager));
        gifts
            .TakenByTheme.Merge(props.TakenByTheme)
            .Subscribe(_ => deviceUtil.ShowToast(Localizer.GetString(Label.WorldThemeTakesBack), ToastStyle.pink))
            .AddTo(avatar.Root);
        if (isMine)
            SetupMyAvatar(avatar, controller);
        HideIfUnseen(avatar);
    }

    /// <summary>
    /// The areas lie far apart in the same sky, in which those who are elsewhere would hang as tiny figures. And nobody looks into a body from inside.
    /// </summary>
    private void HideIfUnseen(SimpleWorldAvatarContext avatar) =>
        App
            .Frame.Watch(() =>
                IsInThisArea(avatar.WorldPlayer) && !managers.Camera.IsTooNear(avatar.WorldPlayer) && !closetCamera.Hides(avatar.WorldPlayer)
            )
            .Subscribe(isSeen =>
            {
                avatar.AvatarModerator.Loader.SetVisibility(isSeen);
                avatar.Root.GetBelow<WorldNameplate>(inactiveToo: true)?.Owner.Active = isSeen;
            })
            .AddTo(avatar.Root);

    private bool IsInThisArea(WorldPlayer player) =>
        player.IsMyAvatar
        || WorldStage.WorldWarpController == null
        || player.WarpComponentIndex == WorldStage.WorldWarpController.CurrentEnableAreaIndex;

    private void SetupCamera(SimpleWorldAvatarContext avatar)
    {
        var member = avatar.Member;
        var camera = managers.Camera;
        var sync = managers.SetupCamera(avatar, WorldStage.Owner);
        var lookAt = new SceneObject($"lookat--{member.MemberId}-{member.PumloId}", avatar.Root);
        sync.OnCameraTransformUpdated.Subscribe(placed =>
            {
                if (managers.Match.IsMainPlayer(avatar.WorldPlayer))
                {
                    if (placed != camera.CameraTransform)
                        WorldPose.Of(placed).ApplyTo(camera.CameraTransform);
                    camera.ApplyFovAndNearClipToCamera(sync.Parameter);
                    camera.KeepViewFree(sync.Parameter, avatar.WorldPlayer, uiManager.IsAvailableGachaCanvas);
                }
                // In first person friends see where somebody looks. Otherwise faces turn to whoever watches: a camera of one's own, high above
                // oneself, would let one stare at the ceiling in all others' windows.
                var isFirstPerson = sync.Parameter.Mode == WorldCameraMode.Fps;
                var watcher = avatar.WorldPlayer.PhotoPose?.Camera ?? camera.CameraTransform;
                avatar.AvatarModerator.Controller.SetLookAtTransform(isFirstPerson || avatar.AvatarModerator.SendsBones ? lookAt : watcher);
                if (!isFirstPerson)
                {
                    var pitch = Rotations.Difference(0, watcher.LocalAngles.X);
                    lookAt.LocalAngles = new(Math.Clamp(pitch, -MaxSentPitch, MaxSentPitch), 0, 0);
                    return;
                }
                lookAt.LocalRotation = placed.LocalRotation;
                lookAt.LookAt(lookAt.Position - lookAt.Forward);
            })
            .AddTo(avatar.Root);
    }

    private void SetupAvatarNameplate(SimpleWorldAvatarContext avatar, ShortsCameraSyncComponent shorts)
    {
        if (_context.Config.NameplatePrefab == null)
            return;
        var plate = _context.InstantiatePrefab(_context.Config.NameplatePrefab);
        (plate.Get<WorldNameplate>() ?? Container.Of(WorldStage.Owner).Add<WorldNameplate>(plate)).Setup(
            avatar.WorldPlayer.IsMyAvatar,
            avatar,
            _showNameplate,
            shorts
        );
    }

    private void SetupMyAvatar(SimpleWorldAvatarContext avatar, WorldAvatarController controller)
    {
        var root = avatar.Root;
        var camera = managers.Camera;
        var tapWalk = FollowTaps(avatar.WorldPlayer);
        var stepAside = new WorldStepAside(avatar, managers.Avatars, camera);
        // The way there may have led around it.
        tapWalk
            .OnMet.Subscribe(met =>
            {
                LookAt(met, avatar);
                if (met.Get<WorldPlayer>() is null)
                    ShowBoardAsync(avatar, stepAside).Forget();
            })
            .AddTo(root);
        avatar.WorldPlayer.IsLockInput.Subscribe(isLocked => WorldStage.SetActiveJoystick(!isLocked)).AddTo(root);
        WorldStage.ShowWorldUI();
        WorldStage
            .OnCameraChangeToggle.Subscribe(isFirstPerson =>
            {
                camera.SetCameraMode(isFirstPerson ? WorldCameraMode.Fps : WorldCameraMode.Tps);
                camera.UpdateCameraAngleYByAvatar(root);
                ShowBoardAsync(avatar, stepAside).Forget();
            })
            .AddTo(root);
        WorldStage.OnJumpClick.Subscribe(_ => controller.WorldAvatarRidableController.Leave()).AddTo(root);
        WorldStage.OnJumpClick.ThrottleFirst(JumpThrottle).Where(_ => controller.CanJump).Subscribe(_ => controller.Jump()).AddTo(root);
        SetupRidableItem(avatar, controller);
        closetCamera.Follow(avatar);
        revealSeat.Follow(avatar.WorldPlayer);
        emoteTurn.Follow(avatar);
        emoteHint.ShowAsync(root.Lifetime).Forget();
        root.Each(Stage.Update)
            .Subscribe(_ =>
            {
                var stick = camera.ToWorldDirection(WorldStage.GetJoystickInput()) ?? Vector2.Zero;
                controller.SetInput(stepAside.GetDirection(tapWalk.GetDirection(stick)));
            })
            .AddTo(root);

        InitialSpawn(avatar);
        spawnManager
            .OnRequestInitialSpawn.Subscribe(_ =>
            {
                InitialSpawn(avatar);
                controller.UpdatePositionVersion();
            })
            .AddTo(root);
        spawnManager.OnRequestRespawn.Subscribe(_ => controller.Respawn()).AddTo(root);
    }

    /// <summary>
    /// In first person, shows the board or film before the user whole, once they stand: that view ends with their next step. Whoever walks on or turns
    /// the view before has something else in mind.
    /// </summary>
    private async Task ShowBoardAsync(SimpleWorldAvatarContext avatar, WorldStepAside stepAside)
    {
        var camera = managers.Camera;
        var angle = camera.Parameter.Angle;
        await App.Frame.Until(() => avatar.StandsStill || !IsWanted(), avatar.Root.Lifetime);
        if (IsWanted())
            camera.LookAtTargetBefore(avatar.Root, () => stepAside.IsStepping);

        bool IsWanted() =>
            camera.Parameter.Mode == WorldCameraMode.Fps
            && camera.Parameter.Angle == angle
            && avatar.WorldPlayer.RidableItem == null
            && WorldStage.GetJoystickInput() == Vector2.Zero;
    }

    /// <summary>In first person, the body faces wherever the camera looks. Else the camera turns to a board, which can't be read from the side.</summary>
    private void LookAt(SceneObject met, SimpleWorldAvatarContext avatar)
    {
        // Whoever sits down or dances beside a friend faces as the seat does, and only turns their head.
        if (avatar.WorldPlayer.RidableItem != null)
        {
            if (managers.Camera.Parameter.Mode == WorldCameraMode.Fps && WorldSeatView.FindFilm(avatar.WorldPlayer.RidableItem.Owner) == null)
                managers.Camera.TurnHeadTo(avatar.WorldPlayer, met.Require<WorldPlayer>());
            return;
        }
        if (managers.Camera.Parameter.Mode == WorldCameraMode.Fps)
        {
            managers.Camera.LookTo(avatar.YawTo(met));
            return;
        }
        avatar.TurnTo(avatar.YawTo(met));
        if (met.GetBelow<ViewTarget>() is { } board && board.IsBefore(avatar.Root.Position))
            managers.Camera.LookBeside(avatar.Root, board);
    }

    private WorldTapWalk FollowTaps(WorldPlayer player)
    {
        var walk = new WorldTapWalk(player, ridableItemManager) { IgnoresWalls = _context.Config.EnableGiftRoomMode };
        player.RegisterFeature(walk);
        taps.OnThings.Subscribe(point =>
            {
                // Whoever taps during a fade means a place that is gone, or not there yet.
                if (WorldStage.WorldWarpController != null && WorldStage.WorldWarpController.IsWarping)
                    return;
                // It may move on, as the star of a race does, and must not draw the user after it.
                if (Waypoint.FindTargetAt(point) is { } target)
                    walk.Begin(WorldStage.Owner, target.Position);
                else if (!IsForGoneSeatButton(point) && !walk.TryBegin(managers.Camera.RayOfTap(point)))
                    return;
                KeepInterface();
            })
            .AddTo(player);
        taps.OnFriends.Subscribe(friend =>
            {
                walk.Address(friend, WorldStage.Owner);
                KeepInterface();
            })
            .AddTo(player);
        walk.OnAddressed.Subscribe(friend => friendProfile.OpenAsync(friend.Member!.PumloId, player.Lifetime).Forget()).AddTo(player);
        // Here one clicks in order to walk or sit down. A click that misses must not take the buttons away.
        taps.OnNothing.Subscribe(_ => KeepInterface()).AddTo(player);
        ridableItemManager.OnSeatLost.Subscribe(walk.LeadBeside).AddTo(player);
        return walk;
    }

    /// <summary>Whoever is led to a seat sits there by themselves, perhaps just before their finger comes to the button.</summary>
    private bool IsForGoneSeatButton(Vector2 point) => App.Time.Now - _seatButtonGoneAt < SecondsToAim && _seatButtonArea.Contains(point);

    /// <summary>The tap was meant for the world. If an earlier one has hidden the interface, perhaps by accident, it comes back.</summary>
    private void KeepInterface()
    {
        avatarGesture.ShouldUiHidden.Value = false;
        avatarGesture.RequestToggleCancel.OnNext(default);
    }

    /// <summary>
    /// The owner's spawn point is the first, then come those of the guests. Visitors take theirs in the order in which they came: the others may not
    /// have appeared yet on their device, so a random point would put some inside one another.
    /// </summary>
    private int GetAvatarSpawnPositionIndex(WorldMatchMember member) =>
        member.PumloId == liveService.MediaOwnerPumloId.CurrentValue ? 0
        : liveService.CollabUsers.ToList().FindIndex(guest => guest.PumloId == member.PumloId) is >= 0 and var guestIndex ? guestIndex + 1
        : 1 + liveService.CollabUsers.Count + managers.Match.Match.EnumerateAllMembers().Count(other => IsEarlierVisitor(other, member));

    private static bool IsEarlierVisitor(WorldMatchMember other, WorldMatchMember than) =>
        other.Role == WorldMatchMemberRole.Visitor && other.MemberId < than.MemberId;

    private void InitialSpawn(SimpleWorldAvatarContext avatar)
    {
        if (WorldStage.GetAvatarSpawnPosition(GetAvatarSpawnPositionIndex(avatar.Member), WorldLayerMask.PlayerCollisionLayerMask) is not { } point)
            return;
        // The spawn points lie in the first area, so the player leaves their seat and returns there.
        ridableItemManager.RequestGetOff(immediate: true);
        if (WorldStage.WorldWarpController != null)
            WorldStage.WorldWarpController.ReturnToInitialArea(avatar.WorldPlayer);
        WorldPose.Of(point).ApplyTo(avatar.Root);
        managers.Camera.UpdateCameraAngleYByAvatar(avatar.Root);
    }

    private void SetupRidableItem(SimpleWorldAvatarContext avatar, WorldAvatarController controller)
    {
        var root = avatar.Root;
        var camera = managers.Camera;
        if (WorldStage.RidableItemButton != null)
            SetupRidableItemButton(WorldStage.RidableItemButton, avatar, controller.WorldAvatarRidableController);
        controller
            .WorldAvatarRidableController.CurrentRidableMotionState.Subscribe(_ =>
            {
                ridableItemManager.SetIsRideOn(controller.IsPlayingRidableMotion);
                camera.FreezeRotationYIfFps(controller.IsPlayingRidableMotion);
            })
            .AddTo(root);
        root.Each(Stage.Late)
            .Where(_ => controller.IsPlayingRidableMotion && camera.Parameter is { Mode: WorldCameraMode.Fps, LookAtPositionOrigin: null })
            .Subscribe(_ => camera.UpdateCameraAngleYByAvatar(root))
            .AddTo(root);
    }

    private void SetupRidableItemButton(Button button, SimpleWorldAvatarContext avatar, WorldAvatarRidableController ride)
    {
        var root = avatar.Root;
        var isLocked = avatar.WorldPlayer.IsLockInput;
        var image = button.Owner.GetAllBelow<Image>(inactiveToo: true).Last();
        var defaultSprite = image.Sprite;
        WorldRidableItem? target = null;
        ride.CurrentRidableMotionState.AsUnitObservable()
            .Merge(ridableItemManager.OnCandidateItemsChanged)
            .Merge(isLocked.AsUnitObservable())
            .Where(_ => !IsReleased && button != null)
            .Subscribe(_ =>
            {
                target = ridableItemManager.FindOffered();
                var (isShown, sprite) =
                    ride.RidableItem != null ? (!ridableItemManager.IsGetOffWhenInputEnabled, ride.RidableItem.ExitButtonImage)
                    : target != null ? (true, target.EntryButtonImage)
                    : (false, null);
                if (button.Owner.ActiveInScene && !isShown)
                {
                    _seatButtonArea = button.Owner.Rect.OnScreen();
                    _seatButtonGoneAt = App.Time.Now;
                }
                button.Owner.Active = isShown && !isLocked.Value;
                image.Sprite = sprite != null ? sprite : defaultSprite;
            })
            .AddTo(root);
        button
            .Clicked.Subscribe(_ =>
            {
                if (ride.IsPlayingRidableMotion)
                    ridableItemManager.RequestGetOff(immediate: false);
                else if (target != null)
                    ridableItemManager.RequestRide(target);
            })
            .AddTo(root);
        ridableItemManager.IsRidableItemButtonInteractive.Subscribe(isOn => button.Interactable = isOn).AddTo(root);
        // The button may be the live window's, which outlives the world and its sprites.
        Disposable
            .Create(() =>
            {
                image.Sprite = defaultSprite;
                button.Interactable = true;
            })
            .AddTo(root);
    }
}
