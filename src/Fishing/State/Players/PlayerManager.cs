/*
 * Keeps the list of players and derives from it who is fishing, in the harbour or gone. Initialize
 * has to run first, because it creates the synchronized values. A guest then publishes its own
 * record, still Unset, until the owner's device takes it in OnUserChangeHost and publishes the
 * whole list. Each device that receives a list replaces its own in OnPlayerChange, where a guest
 * also finds out that it has been added. When the guests on stage change, the owner's device marks
 * those who left as InActive in OnCollabUsersChanged and publishes again.
 */
namespace Tesmira.Fishing;

/// <summary>Knows the players, with their roles and states. The owner's device keeps the list, and the other devices follow it.</summary>
public sealed partial class PlayerManager(
    SynchronizeCommunicator communicator,
    LiveService liveService,
    VodoAPIAdapter apiAdapter,
    VodoResourceManager resourceManager,
    SarnetMotionSyncService stream
) : IDisposable
{
    /// <summary>A guest announces itself again after this time, until the owner has added it to the list.</summary>
    private const float JoinRetrySeconds = 3;
    private const float MaxWaitSeconds = 15;

    private readonly CompositeDisposable _disposables = [];
    private readonly CancellationTokenSource _lifetime = new();
    /// <summary>
    /// Holds ids and not players, so a block outlasts the replacement of the list.
    /// </summary>
    private readonly HashSet<string> _blockedAnimations = [];
    private SynchronizedValue<List<VodoPlayer>?>? _synchronizedPlayers;
    /// <summary>
    /// Each device publishes its user's own record here, and the owner reads them all by sender.
    /// </summary>
    private SynchronizedValue<VodoPlayer?>? _synchronizedPlayer;
    /// <summary>
    /// OnPlayerChange replaces the whole list, so a player object kept from earlier may no longer
    /// be the one in use.
    /// </summary>
    private List<VodoPlayer> _players = [];
    private List<CollabUser> _cachedCollabUsers = [];
    /// <summary>
    /// At first a record of its own outside the list; once the owner has added the user, the entry
    /// from the list.
    /// </summary>
    private VodoPlayer? _player;
    /// <summary>
    /// Turns true when a received list holds the user's active entry, and stops the repeated
    /// announcements.
    /// </summary>
    private bool _isGuestPlayerReady;
    private double _waitEndsAt;

    public Subject<string> PlayerEnteredSubject { get; } = new();
    public Subject<string> PlayerLeftSubject { get; } = new();
    public Subject<string> PlayerEndFishingSubject { get; } = new();
    public Subject<FishingPlayerState> PlayerStateChange { get; } = new();
    public SynchronizedValue<bool>? SynchronizedIsAlreadyPlayGameStart { get; private set; }
    /// <summary>
    /// Throws before Initialize, which creates the value behind it.
    /// </summary>
    public ReadOnlyReactiveProperty<List<VodoPlayer>?> PlayersChange => _synchronizedPlayers!.GetReactivePropertyOfHost();
    public string HostNickName { get; set; } = "";

    /// <summary>The list itself, not a copy, for code that reads it every frame.</summary>
    public IReadOnlyList<VodoPlayer> Players => _players;

    /// <summary>
    /// The role is asked anew each time, so these answers can change while the game runs.
    /// </summary>
    public bool IsOwner => GetGameRole() == RoleType.Owner;
    public bool IsPlayer => !IsAudience;
    public bool IsAudience => GetGameRole() == RoleType.Audience;
    public bool IsMonitorPlayerInCampaign => GetMonitorPlayer()?.MatchStatus == MatchStatus.Exist;
    public bool IsMonitorPlayerInTeamBattle => GetMonitorPlayer()?.MatchStatus == MatchStatus.TeamBattleExist;
    /// <summary>
    /// A host missing from the list, or one whose phase is still 0, counts as being in the first
    /// half.
    /// </summary>
    public PhaseCategory HostPhase => GetHostPlayer()?.PhaseCategory is { } phase and > 0 ? phase : PhaseCategory.FirstHalf;
    /// <summary>
    /// A viewer is judged by the first entry of the list, and an empty list gives false.
    /// </summary>
    public bool IsSelfPlayerExistFishing => (IsPlayer ? _player : _players.FirstOrDefault())?.MatchStatus == MatchStatus.Exist;

    /// <summary>Whether the user may act now. It is kept when a new list arrives from the owner.</summary>
    public FishingPlayerState FishingPlayerState
    {
        get;
        set
        {
            field = value;
            // The state is stored twice because _player is exchanged with each new list, while the
            // value here stays. Subscribers are told even if the value is the same as before.
            _player?.FishingPlayerState = value;
            PlayerStateChange.OnNext(value);
        }
    }

    /// <summary>Whether the user has come on stage during a trip, and watches it until the next one.</summary>
    public bool IsWaitingForBoat => IsAudience && GetVodoPlayerById(GetSelfVodoPlayerPumloId()) is { MatchStatus: MatchStatus.None };

    private bool IsHostFishing => GetHostPlayer() is { } host && IsFishingStatus(host.MatchStatus);

    public static bool IsFishingStatus(MatchStatus status) => IsCampaignStatus(status) || IsTeamBattleStatus(status);

    public static bool IsCampaignStatus(MatchStatus status) => status == MatchStatus.Exist;

    public static bool IsTeamBattleStatus(MatchStatus status) => status == MatchStatus.TeamBattleExist;

    public void Initialize(int teamBattleAreaId)
    {
        _teamBattleAreaId = teamBattleAreaId;
        _synchronizedPlayers = new("players", isRemained: true, allowViewerSending: false, null);
        _synchronizedPlayer = new("player", isRemained: false, allowViewerSending: false, null);
        SynchronizedIsAlreadyPlayGameStart = new("is_already_play_gamestart", isRemained: true, allowViewerSending: false, false);
        ShareProgress();
        WatchPresence();
        // The new record is Unset by default, which is what OnUserChangeHost looks for. The owner
        // enters the list by the same way as the guests.
        _player = CreateOwnPlayer();
        _synchronizedPlayer.SetValue(_player);
        if (IsOwner)
        {
            _synchronizedPlayer.GetReactivePropertyForAll().Subscribe(OnUserChangeHost).AddTo(_disposables);
            // Handles the guests who are already on stage; the subscription below covers later
            // changes. A repeat of the same guests is ignored there.
            OnCollabUsersChanged(liveService.CollabUsers);
            liveService.CollabUsersChanged.Subscribe(OnCollabUsersChanged).AddTo(_disposables);
        }
        else
            Observable
                .Interval(TimeSpan.FromSeconds(JoinRetrySeconds))
                .Where(_ => !_isGuestPlayerReady)
                .Subscribe(_ => _synchronizedPlayer.SetValue(_player))
                .AddTo(_disposables);
        // Subscribed last, because OnPlayerChange uses _player and _synchronizedPlayer, which must
        // exist by then.
        PlayersChange.Subscribe(OnPlayerChange).AddTo(_disposables);
    }

    /// <summary>
    /// Ownership is tested first, so an owner who is also a match member still counts as the owner.
    /// </summary>
    public RoleType GetGameRole() =>
        communicator.IsOwner() ? RoleType.Owner
        : communicator.GetIsMatchMember() ? RoleType.Member
        : RoleType.Audience;

    /// <summary>Null before <see cref="Initialize"/>.</summary>
    public VodoPlayer? GetSelfVodoPlayer() => _player;

    public string GetSelfVodoPlayerPumloId() => communicator.GetSelfPumloId();

    public bool IsOwnSelfVodoPlayerPumloId(string? pumloId) => pumloId == GetSelfVodoPlayerPumloId();

    public string GetHostVodoPumloId() => communicator.GetOwnerPumloID();

    public VodoPlayer? GetHostPlayer() => GetVodoPlayerById(GetHostVodoPumloId());

    /// <summary>The player whose game this device shows: the user, or for a viewer the owner.</summary>
    public VodoPlayer? GetMonitorPlayer() => IsPlayer ? _player : GetHostPlayer();

    public string GetMonitorPlayerPumloId() => IsPlayer ? GetSelfVodoPlayerPumloId() : GetHostVodoPumloId();

    /// <summary>
    /// A guest is ready when its own entry has come back from the owner; the owner and the viewers
    /// are ready as soon as the host is in the list.
    /// </summary>
    public bool GetIsPlayerReady() => GetGameRole() == RoleType.Member ? _isGuestPlayerReady : GetHostPlayer() is not null;

    public string GetNickName(string pumloId) =>
        pumloId == GetHostVodoPumloId() ? HostNickName : liveService.CollabUsers.FirstOrDefault(user => user.PumloId == pumloId)?.Nickname ?? "";

    /// <summary>
    /// Players who have left are found too, as InActive entries, so check the status and not only
    /// for null.
    /// </summary>
    public VodoPlayer? GetVodoPlayerById(string? pumloId)
    {
        foreach (var player in _players)
            if (player.PumloId == pumloId)
                return player;
        return null;
    }

    /// <summary>
    /// Only the list is copied. The players in it are the same objects, and changing one changes
    /// the entry here.
    /// </summary>
    public List<VodoPlayer> GetAllPlayers() => [.. _players];

    /// <summary>
    /// Everybody but InActive players, so those who are Matching are included, though they count
    /// neither as in the harbour nor as fishing.
    /// </summary>
    public List<VodoPlayer> GetExistingPlayers() => _players.FindAll(player => player.MatchStatus != MatchStatus.InActive);

    public List<VodoPlayer> GetMarinaPlayers() => _players.FindAll(player => player.MatchStatus == MatchStatus.None);

    public List<VodoPlayer> GetFishingPlayers() => _players.FindAll(player => IsFishingStatus(player.MatchStatus));

    public List<VodoPlayer> GetCampaignPlayers() => _players.FindAll(player => IsCampaignStatus(player.MatchStatus));

    public List<VodoPlayer> GetTeamBattlePlayers() => _players.FindAll(player => IsTeamBattleStatus(player.MatchStatus));

    public List<string> GetAllPlayersPumloIds() => IdsOf(_players);

    public List<string> GetExistsPlayersPumloIds() => IdsOf(GetExistingPlayers());

    public List<string> GetMarinaPlayersPumloIds() => IdsOf(GetMarinaPlayers());

    public List<string> GetFishingPlayersPumloIds() => IdsOf(GetFishingPlayers());

    /// <summary>
    /// Comes from the live service and not from the list, so guests who aren't enlisted yet are
    /// included. The index of an id equals its slot number.
    /// </summary>
    public List<string> GetLiveMemberPumloIds() => [GetHostVodoPumloId(), .. liveService.CollabUsers.Select(user => user.PumloId)];

    /// <summary>0 for the owner, then the guests in their order on stage; -1 for anybody else, or 0 if <paramref name="isSafe"/>.</summary>
    public int GetPlayerSlotNum(string? pumloId, bool isSafe = false)
    {
        if (pumloId == GetHostVodoPumloId())
            return 0;
        // With guests A and B the slots are 1 and 2. When A leaves, B moves up to 1, so a slot
        // number isn't a lasting id.
        for (var i = 0; i < liveService.CollabUsers.Count; i++)
            if (liveService.CollabUsers[i].PumloId == pumloId)
                return i + 1;
        return isSafe ? 0 : -1;
    }

    public int GetPlayerSlotNumSafe(string? pumloId) => GetPlayerSlotNum(pumloId, isSafe: true);

    /// <summary>A blocked player's avatar plays forced animations only.</summary>
    public void EnableAnimationBlock(string pumloId, bool isBlock)
    {
        if (isBlock)
            _blockedAnimations.Add(pumloId);
        else
            _blockedAnimations.Remove(pumloId);
    }

    /// <summary>Also unblocks players who left the stage while blocked, because they may come back.</summary>
    public void EnableAnimationBlockForAll(bool isBlock)
    {
        // Cleared in both cases, so that blocking leaves exactly the present players blocked.
        _blockedAnimations.Clear();
        if (isBlock)
            _blockedAnimations.UnionWith(GetExistsPlayersPumloIds());
    }

    public bool IsBlockingAnimation(string pumloId) => _blockedAnimations.Contains(pumloId);

    /// <summary>Keeps the user from playing until their state is changed, for 15 seconds at most.</summary>
    public async Task SetWaitPlayerState()
    {
        FishingPlayerState = FishingPlayerState.Waiting;
        // The deadline is a field, so a second call also prolongs a wait that is still running:
        // calls at 100 and 110 seconds first set 115, then 125, and both wait until 125.
        _waitEndsAt = App.Time.Now + MaxWaitSeconds;
        await App.Frame.Until(() => FishingPlayerState != FishingPlayerState.Waiting || App.Time.Now >= _waitEndsAt, _lifetime.Token);
        // Only a wait that ran out of time ends here; a state set by somebody else in the meantime
        // is kept.
        if (FishingPlayerState == FishingPlayerState.Waiting)
            FishingPlayerState = FishingPlayerState.CanPlay;
    }

    public void DEBUGShowBotAvatar(string dummyPumloId)
    {
        // On a device other than the owner's the bot isn't published, and it disappears with the
        // next list.
        _players.Add(
            new VodoPlayer
            {
                PumloId = dummyPumloId,
                RoleType = RoleType.Member,
                MatchStatus = MatchStatus.Exist,
            }
        );
        PublishPlayers();
    }

    /// <summary>On the owner's device: adds the players who have announced themselves.</summary>
    public void OnUserChangeHost(IReadOnlyDictionary<string, VodoPlayer?>? records)
    {
        var hasNewPlayers = false;
        // Loops over a copy, so the records may change while entries are handled. Null counts as
        // no records.
        foreach (var (sender, record) in records?.ToArray() ?? [])
        {
            // Ignores records that a player sent for somebody else, or while not on stage.
            if (record is not { MatchStatus: MatchStatus.Unset } || record.PumloId != sender || GetPlayerSlotNum(sender) < 0)
                continue;
            // Answered once: publishing the list brings the same records here again.
            hasNewPlayers = true;
            record.MatchStatus = MatchStatus.None;
            Enlist(record);
        }
        // Publishes once for the whole batch, and also when Enlist found the player already
        // listed, so a guest who is still announcing itself receives the list again.
        if (hasNewPlayers)
            PublishPlayers();
    }

    public void Dispose()
    {
        _lifetime.Cancel();
        CancellationTokenSourceHelper.SafeRelease(ref _memberUpdate);
        _disposables.Dispose();
    }

    private static List<string> IdsOf(List<VodoPlayer> players) => players.ConvertAll(player => player.PumloId);

    private VodoPlayer CreateOwnPlayer() => new() { PumloId = GetSelfVodoPlayerPumloId(), RoleType = GetGameRole() };

    private void Enlist(VodoPlayer newcomer)
    {
        // An unknown player is added and reported as entered. One who had left gets a fresh entry
        // without that report, and an active one keeps the present entry, so a repeated
        // announcement can't reset a status.
        var index = _players.FindIndex(player => player.PumloId == newcomer.PumloId);
        if (index < 0)
        {
            _players.Add(newcomer);
            PlayerEnteredSubject.OnNext(newcomer.PumloId);
        }
        else if (_players[index].MatchStatus == MatchStatus.InActive)
            _players[index] = newcomer;
    }

    private void PublishPlayers()
    {
        // Does nothing on other devices, which only follow the list, or before Initialize.
        if (IsOwner)
            _synchronizedPlayers?.SetValue(_players);
    }

    private void OnCollabUsersChanged(IReadOnlyList<CollabUser> collabUsers)
    {
        // Compares the ids in order. A changed nickname is ignored, but going from A, B to B, A
        // counts, and an empty first list ends here.
        if (collabUsers.Select(user => user.PumloId).SequenceEqual(_cachedCollabUsers.Select(user => user.PumloId)))
            return;
        _cachedCollabUsers = [.. collabUsers];
        foreach (var player in GetExistingPlayers())
            if (player.PumloId != GetHostVodoPumloId() && !_cachedCollabUsers.Exists(user => user.PumloId == player.PumloId))
            {
                // The entry is marked and not removed, because the other devices recognise a
                // departure in OnPlayerChange by this status.
                player.MatchStatus = MatchStatus.InActive;
                PlayerLeftSubject.OnNext(player.PumloId);
            }
        // Who comes during a trip watches it like a viewer, and so doesn't announce themselves.
        if (IsHostFishing)
            foreach (var user in _cachedCollabUsers)
                Enlist(
                    new()
                    {
                        PumloId = user.PumloId,
                        RoleType = RoleType.Member,
                        MatchStatus = MatchStatus.None,
                    }
                );
        PublishPlayers();
        UpdateFishingMemberForServer().Forget();
    }

    private void OnPlayerChange(List<VodoPlayer>? players)
    {
        if (players is null)
            return;
        // Must be worked out before _players is replaced, since it compares the old status with
        // the new. On the owner's device the old entry is already InActive by now, so the
        // departure reported by OnCollabUsersChanged isn't reported twice.
        var left = players.FindAll(player =>
            player.MatchStatus == MatchStatus.InActive && GetVodoPlayerById(player.PumloId) is { MatchStatus: not MatchStatus.InActive }
        );
        _players = players;
        if (IsPlayer && GetVodoPlayerById(GetSelfVodoPlayerPumloId()) is { MatchStatus: not MatchStatus.InActive } ownPlayer)
        {
            _player = ownPlayer;
            // The received entry may carry an older state, so the local one is written over it
            // before the record is published.
            ownPlayer.FishingPlayerState = FishingPlayerState;
            _isGuestPlayerReady = true;
            _synchronizedPlayer!.SetValue(ownPlayer);
        }
        else if (_isGuestPlayerReady && GetGameRole() == RoleType.Member && GetVodoPlayerById(GetSelfVodoPlayerPumloId()) is null)
        {
            // The owner has restarted the game and knows nobody yet: this guest announces itself again.
            _player = CreateOwnPlayer();
            // Lets the timer from Initialize send the new record at its next tick.
            _isGuestPlayerReady = false;
        }
        // Reported after the exchange, so that handlers looking at the list already see the new
        // one.
        foreach (var player in left)
            PlayerLeftSubject.OnNext(player.PumloId);
        communicator.MustWatch.Value = IsHostFishing;
    }
}
