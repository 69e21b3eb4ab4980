namespace Tesmira.Features;

/// <summary>
/// Turns received gifts into objects on stage, each kind within its limits. The owner's device simulates them; a viewer's gets them
/// from the motion stream.
/// </summary>
public sealed partial class GiftManager : Component
{
    /// <summary>Of the owner's chest above their feet, and about that of the stage's table.</summary>
    public const float SpineHeight = 1.04f;

    /// <summary>How far above the chest a falling gift is when its cloud begins to form. What is held there bobs as the owner breathes.</summary>
    private const float HeldReach = 0.25f;

    /// <summary>The first guest's index in the default avatars, after the user's own and the one that shows viewers the owner.</summary>
    private const int FirstGuest = 2;

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly OrderedDictionary<int, GiftBox> _box = [];
    private readonly Dictionary<string, GiftBoxGroup> _boxGroup = [];
    private readonly Dictionary<(int GiftId, string Sender), int> _receivedGiftNumListBySender = [];
    private readonly Subject<MGift> _onSpawnGift = new();
    private readonly Subject<GiftEvent> _giftEvent = new();
    private readonly ReactiveProperty<bool> _isInitialized = new();
    private readonly CompositeDisposable _disposables = [];

    /// <summary>The user's own avatar, then those of the four remote positions.</summary>
    [Authored(Count = 5)]
    private readonly List<AvatarModerator> _defaultAvatars = [];

    /// <summary>An inactive object below which gifts are parked.</summary>
    [Authored]
    private readonly SceneObject _warehouse;

    /// <summary>Goes with the owner, with the gifts that fall on them, lie before them on the table or are held beside them.</summary>
    [Authored]
    public GiftAnchor BesideOwner { get; private set; }

    /// <summary>Goes with the owner through worlds, with what hangs behind them.</summary>
    [Authored]
    public GiftAnchor BehindOwner { get; private set; }

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly PeopleAroundOwner _peopleAroundOwner;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly SarnetGiftSync _sync;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly GiftErrorLog _errorLog;

    [Inject]
    private readonly GiftMasterFlow _giftMasterFlow;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    [Inject]
    private readonly LikeGift _likeGift;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly LiveClosetStatus _closet;

    [Inject]
    private readonly LoadingManager _loading;

    [Inject]
    private readonly UIManager _uiManager;

    private IReadOnlyList<MGift>? _master;
    private GiftWarehouse? _giftWarehouse;
    private CancellationTokenSource _giftManagerSpawnCts = new();
    private SceneObject? _hostAvatarSpine1;
    private bool _isWorldMode;
    private bool _isRoomMode;

    public IReadOnlyList<AvatarModerator> DefaultAvatars => _defaultAvatars;
    public ReadOnlyReactiveProperty<bool> Initialized => _isInitialized;

    /// <summary>Each gift that is queued.</summary>
    public Observable<MGift> OnSpawnGift => _onSpawnGift;

    public bool IsPause { get; private set; }
    public bool IsInRoom => _isRoomMode;

    /// <summary>Each time the owner, those near them and the view have come to rest.</summary>
    public Observable<Unit> OwnerRests => _peopleAroundOwner.StillFor(0.4f);

    public Vector3 HostChest
    {
        get
        {
            if (_hostAvatarSpine1 == null || !_hostAvatarSpine1.ActiveInScene)
                _hostAvatarSpine1 = HostAvatar.CharacterView.GetTransform("Spine1");
            return _hostAvatarSpine1 != null ? _hostAvatarSpine1.Position : HostAvatar.Owner.Position + SpineHeight * Vector3.UnitY;
        }
    }

    /// <summary>
    /// The space that is taken by the gifts that lie on the table, or are about to; in worlds, by those that are held instead. Null if there are none.
    /// </summary>
    /// <remarks>StayPut tells whether any of them stays where it is when the owner makes room.</remarks>
    /// <param name="maxHeight">Above it they are still in the air, or on somebody's head.</param>
    public (Vector3 Min, Vector3 Max, bool StayPut)? FindGiftsOnTable(float maxHeight)
    {
        (Vector3 Min, Vector3 Max, bool StayPut)? space = null;
        foreach (var (_, box) in _box)
        foreach (var gift in box.Now)
            if (gift != null && gift.Running && IsOnTable(gift, maxHeight))
            {
                var position = gift.LowestPosition;
                var staysPut = gift.Owner.Parent != BesideOwner.Owner;
                space = space is var (min, max, stayPut)
                    ? (Vector3.Min(min, position), Vector3.Max(max, position), stayPut || staysPut)
                    : (position, position, staysPut);
            }
        return space;
    }

    /// <summary>Whether falling gifts stop at a certain height, as in worlds, which have no table for them.</summary>
    public bool IsRigidbodyStopYPositionAvailable => _isWorldMode;

    /// <summary>Starts over with a list of gifts; loads none of them yet.</summary>
    /// <returns>The id of the first gift that has no template, or 0.</returns>
    public int Init(IReadOnlyList<MGift>? master)
    {
        if (master is null)
            return 0;
        Clear();
        _master = master;
        GiftAssets.Clear();
        GiftMotions.Clear();
        _errorLog.Clear();
        IsPause = false;
        SetupWarehouse();
        // On every device a card would lie over the capsule of a draw.
        App.Frame.Watch(() => _uiManager.IsAvailableGachaCanvas)
            .Where(static isRevealing => isRevealing)
            .Subscribe(_ => SpawnAgain(static gift => gift.IsToBeRead))
            .AddTo(_disposables);
        if (!_sync.IsViewer)
            InitOwner(master);
        _sync.SarnetActive.Where(static isActive => isActive).Subscribe(_ => _sync.StartSync(this)).AddTo(_disposables);
        if (_configuration.Env == DeploymentTarget.Development)
            _sync
                .OnReceiveGiftDebugCommand.Where(static command => command.Type == GiftDebugCommandType.ExpireAllGift)
                .Subscribe(_ => ExpireAllGift())
                .AddTo(_disposables);
        _isInitialized.Value = true;
        return CheckGift(master);
    }

    /// <param name="isGiftInitializing">Keeps what is loaded, since another <see cref="Init"/> follows.</param>
    public async Task DeInit(bool isGiftInitializing, CancellationToken token)
    {
        _master = null;
        Clear();
        _sync.StopSync();
        _receivedGiftNumListBySender.Clear();
        _isInitialized.Value = false;
        _defaultAvatars[0].Controller.Animation?.ClearGiftAnimation();
        if (_sync.IsViewer)
            _defaultAvatars[1].Controller.Animation?.ClearGiftAnimation();
        // A bundle must not be unloaded while it is loading. If Init was called again meanwhile, it needs what is loaded.
        await App.Frame.Until(() => !_isLoading.Value.CurrentValue, token);
        if (!isGiftInitializing && _master is null)
            _unLoader.UnloadAll();
    }

    public void SetMaster(IReadOnlyList<MGift>? master) => _master = master;

    /// <summary>Whether there is a list of gifts, and whether it holds this one.</summary>
    public bool IsInitialized(MGift? gift = null) => _master is not null && (gift is null || _master.Contains(gift));

    /// <summary>The gift with this icon, named in the user's language; null if it is not on the list.</summary>
    public MGift? Find(string iconUrl) => _master?.FirstOrDefault(gift => gift.IconUrl == iconUrl);

    public void InitForGachaEffectIfNeeded()
    {
        if (!IsInitialized())
            Init(MGiftUtil.GachaEffectMGiftList());
    }

    public Task<List<MGift>?> GetGiftMasterAsync(int mediaId, CancellationToken token) => _giftMasterFlow.GetGiftMasterAsync(mediaId, token);

    public Task<List<MGift>?> GetGiftMasterForDevelopAsync(CancellationToken token) => _giftMasterFlow.GetGiftMasterForDevelopAsync(token);

    /// <summary>Cancelled by the next <see cref="Init"/> or <see cref="DeInit"/>.</summary>
    public CancellationToken GetGiftManagerSpawnCancelToken() => _giftManagerSpawnCts.Token;

    public IEnumerable<GiftController> GetAllGiftControllers() => _box.Values.SelectMany(static box => box.Now).Where(static gift => gift != null);

    public void CountReceivedGiftNumBySender(MediaGift mediaGift)
    {
        var key = (mediaGift.GiftId, mediaGift.SentByPumloId);
        if (!_sync.IsViewer)
            _receivedGiftNumListBySender[key] = _receivedGiftNumListBySender.GetValueOrDefault(key) + 1;
    }

    /// <summary>Lets the next pass remove all gifts from the stage. Those that wait stay in their queues.</summary>
    public void ExpireAllGift()
    {
        foreach (var gift in GetAllGiftControllers())
            gift.SetLifeTimeExpired();
    }

    /// <summary>Empties the stage and all queues at once.</summary>
    public void DestroyAllGift()
    {
        GiftBox[] boxes = [.. _box.Values];
        _box.Clear();
        _boxGroup.Clear();
        EquipGiftList.Clear();
        foreach (var box in boxes)
        {
            foreach (var gift in box.Now)
                Remove(gift);
            GiftStatus[] waiting = [.. box.Wait, .. box.SetAside];
            box.Now.Clear();
            box.Wait.Clear();
            box.SetAside.Clear();
            foreach (var status in waiting)
                status.InstantiateTask.TrySetCanceled();
        }
    }

    /// <summary>While paused, the owner's gifts are hidden and new ones wait. A viewer's are thrown away; the stream brings them again.</summary>
    public void SetPauseState(bool pause)
    {
        IsPause = pause;
        if (pause && _sync.IsViewer)
            DestroyAllGift();
        _giftWarehouse?.SetPauseState(pause);
    }

    public void SetEnabledWorldMode(bool enabledRoomMode) => SetMode(isWorldMode: true, enabledRoomMode);

    public void SetDisabledWorldMode() => SetMode(isWorldMode: false, isRoomMode: false);

    /// <summary>Hides all gifts, for example for a photo.</summary>
    public void EscapeGift() => _giftWarehouse?.EscapeAll();

    public void RestoreGift() => _giftWarehouse?.RestoreAll();

    public float GetRigidbodyStopYPosition() => _isWorldMode ? HostChest.Y : 0;

    protected override void OnCreate() => _giftManagerService.Register(this);

    protected override void OnDestroy()
    {
        _master = null;
        _giftManagerSpawnCts.Cancel();
        _disposables.Dispose();
        _sync.StopSync();
        _unLoader.Dispose();
    }

    private bool IsOnTable(GiftController gift, float maxHeight) =>
        gift.RestsOnTable
        && (!_isWorldMode || gift.Status.Gift.FallsOnHead)
        && gift.LowestPosition.Y <= (_isWorldMode ? HostChest.Y + HeldReach : maxHeight);

    /// <summary>Viewers have one, too: they would see worn gifts vanish whenever the wearer changes clothes, until the stream brings them again.</summary>
    private void SetupWarehouse()
    {
        var warehouse = new GiftWarehouse(this, _warehouse);
        _giftWarehouse = warehouse;
        _disposables.Add(warehouse);
        warehouse.OnBeforeEscape.Subscribe(gift => EndMotion(gift.Status)).AddTo(_disposables);
        warehouse.OnAfterRestore.Subscribe(gift => StartMotion(gift.Status)).AddTo(_disposables);
        foreach (var avatar in _defaultAvatars.Concat(_avatarManagerService.GetAvatars()))
            warehouse.Register(avatar);
        _avatarManagerService.OnAvatarAdded.Subscribe(warehouse.Register).AddTo(_disposables);
        _gameAvatars
            .Avatars.Subscribe(avatars =>
            {
                foreach (var avatar in avatars)
                    warehouse.Register(avatar.Avatar);
            })
            .AddTo(_disposables);
        // Before the avatars that have gone are destroyed, with all that they wear.
        _avatarManagerService
            .CurrentAvatarManager.AsUnitObservable()
            .Merge(_gameAvatars.Avatars.AsUnitObservable())
            .Subscribe(_ =>
            {
                warehouse.EscapeAvatarGiftAll();
                warehouse.RestoreAvatarGiftAll();
            })
            .AddTo(_disposables);
        _liveService.CollabUsersChanged.Subscribe(_ => SetAsideForLeavers(gone: null)).AddTo(_disposables);
    }

    private void InitOwner(IReadOnlyList<MGift> master)
    {
        // The closet hides all gifts.
        _closet.IsOpen.Where(static isOpen => isOpen).Subscribe(_ => SpawnAgain(static gift => gift.IsToBeRead)).AddTo(_disposables);

        _likeGift.SetupLikeGift(master.LastOrDefault(gift => MobileGiftType.IsLikeGift(gift.MobileType))?.Id ?? 0);
        _liveService.LikeCount.Subscribe(SpawnLikeGifts).AddTo(_disposables);
    }

    private void SpawnLikeGifts(int likeCount)
    {
        var like = _likeGift.MediaGift;
        if (like.GiftId == 0 || likeCount <= _likeGift.LastLikeGiftCount)
            return;
        _likeGift.Enqueue(likeCount - _likeGift.LastLikeGiftCount);
        _likeGift.LastLikeGiftCount = likeCount;
        for (var left = _likeGift.Dequeue(); left > 0; left--)
        {
            CountReceivedGiftNumBySender(like);
            Spawn(GiftMotion.CreateLikeGift(like, _likeGift.IncrementEntityId()), waitOnlyLoadGift: true, GetGiftManagerSpawnCancelToken()).Forget();
        }
    }

    private void SetMode(bool isWorldMode, bool isRoomMode)
    {
        if (_isWorldMode != isWorldMode)
        {
            SpawnAgain(static gift => gift.StaysWithOwner);
            foreach (var gift in GetAllGiftControllers())
                gift.ForgetDirection();
        }
        _isWorldMode = isWorldMode;
        if (_isRoomMode == isRoomMode)
            return;
        _isRoomMode = isRoomMode;
        foreach (var gift in GetAllGiftControllers())
            gift.UpdateTransform(isRoomMode);
        if (_boxGroup.TryGetValue(MobileGiftType.BackGroupStand, out var stands))
            GiftGroupStandUtil.UpdateActives(stands, isRoomMode);
    }

    /// <summary>
    /// Takes these gifts off the stage. The owner's go back into their queues, to appear where they are seen now; a viewer's come again with the stream.
    /// </summary>
    private void SpawnAgain(Func<GiftController, bool> isMeant)
    {
        foreach (var box in _box.Values)
        foreach (var gift in box.Now.FindAll(gift => !gift.IsShouldDestroyed && isMeant(gift)))
        {
            gift.KeepStatuses();
            gift.Status.HasMoved = true;
            box.RemoveAt(box.Now.IndexOf(gift));
            Remove(gift);
            // The reveal of a draw is over with the world. Spawned again, it would have no prizes to show.
            if (!_sync.IsViewer && gift.Status.Gift.Id != GiftMotion.GachaResultGiftId)
                box.Enqueue(gift.Status);
        }
    }

    /// <summary>Ends everything that the last <see cref="Init"/> began.</summary>
    private void Clear()
    {
        using var former = _giftManagerSpawnCts;
        _giftManagerSpawnCts = new();
        former.Cancel();
        _isEvaluateRunning = false;
        _loads.Clear();
        DestroyAllGift();
        _disposables.Clear();
        _giftWarehouse = null;
    }
}
