/*
 * Runs a battle between two teams on top of the common fishing rules. StartFishingGame creates
 * each player's cool-down, cast count and fight-end signal, then routes the game server's messages
 * by key to handlers that publish score, clock, damage and the opponents' notices. Per-player
 * state is also created on first request, so callers may ask in any order. Synchronized values
 * carry state between clients, and for cast counts and attacks a client writes only its own
 * user's. EndFishingGame drops the subscriptions and most of the per-player state, and
 * TeamBattleUIManager gives the display access to the running battle.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>The cool-down between two attacks of a player.</summary>
public sealed class TeamBattleFightCoolTime
{
    public required float MaxCoolTime { get; init; }
    public required string PumloId { get; init; }
    /// <summary>
    /// Starts as false, so a player begins by cooling down. TeamBattleManager itself only ever sets
    /// it back to false; whoever sets it to true must pass the object to SetFightCoolTime for
    /// subscribers to hear of it.
    /// </summary>
    public bool CanAttack { get; set; }
}

/// <summary>Fishing against another live: casts in place of medals, attacks that cool down, and the server's score and clock.</summary>
public sealed class TeamBattleManager(
    PlayerManager playerManager,
    FishBehaviourManager fishManager,
    PlayerStatusManager playerStatusManager,
    VodoDedicatedGameService gameServer
) : FishingManagerBase(playerManager, fishManager)
{
    public const string TeamBattleScoreKey = "team_battle_score";
    public const string TeamBattleTimeKey = "team_battle_time";
    public const string TeamBattleFishDamageKey = "team_battle_fish_damage_response";
    public const string VodoNotificationKey = "vodo_notification";
    public const string UserInfoKey = "user_info";
    private const float TeamBattleRandomPickRate = 1;

    private readonly PlayerManager _playerManager = playerManager;
    private readonly FishBehaviourManager _fishManager = fishManager;
    /// <summary>
    /// One stream for each fish shadow id, created when somebody first asks for it and dropped when
    /// the shadow is disabled.
    /// </summary>
    private readonly Dictionary<int, Subject<DGSTeamBattleFishDamage>> _fishDamages = [];
    private readonly Dictionary<string, SynchronizedValue<int>> _remainCastCounts = [];
    private readonly Dictionary<string, SynchronizedValue<string?>> _fightEnds = [];
    private readonly Subject<DGSTeamBattleFishDamage> _onAttack = new();
    private readonly Subject<(int Number, long Own, long Opposing)> _onScore = new();
    private readonly Subject<(int Number, DGSVodoNotification Notice)> _onOpponentNotice = new();
    private readonly SynchronizedValue<DGSTeamBattleScore?> _score = Synchronized.Transient<DGSTeamBattleScore?>(
        "TeamBattleManager_teamBattleScoreSynchronizedValue"
    );
    private readonly SynchronizedValue<DGSTeamBattleTime?> _time = Synchronized.Transient<DGSTeamBattleTime?>(
        "TeamBattleManager_teamBattleTimeSynchronizedValue"
    );
    private readonly SynchronizedValue<DGSTeamBattleFishDamage?> _onAttackForAudience = Synchronized.Retained<DGSTeamBattleFishDamage?>(
        "TeamBattleManager_onAttackForAudience"
    );
    private int _logScoreIndex;
    private int _logNotificationIndex;

    public override bool IsUseMedal => false;
    /// <summary>
    /// Read from the host's value, so the clients judge the end of the battle by the same clock.
    /// </summary>
    public ReadOnlyReactiveProperty<DGSTeamBattleTime?> TeamBattleTimeSynchronizedValue => _time.GetReactivePropertyOfHost();
    public Dictionary<string, ReactiveProperty<TeamBattleFightCoolTime>> FightCoolTimeDictionary { get; } = [];

    /// <summary>Fires before the attacker's cool time is reset.</summary>
    public Observable<DGSTeamBattleFishDamage> OnAttack => _onAttack;

    public Observable<(int Number, long Own, long Opposing)> OnScore => _onScore;

    /// <summary>What the other team does.</summary>
    public Observable<(int Number, DGSVodoNotification Notice)> OnOpponentNotice => _onOpponentNotice;

    /// <summary>
    /// Until a first time has arrived the battle counts as running. A current time equal to the end
    /// time already counts as over.
    /// </summary>
    private bool IsTimeUp => TeamBattleTimeSynchronizedValue.CurrentValue is { } time && time.CurrentTime >= time.EndTime;

    public override void StartFishingGame()
    {
        base.StartFishingGame();
        foreach (var player in _playerManager.GetTeamBattlePlayers())
        {
            // These three calls are made for their side effect: each creates the player's entry,
            // and creating the user's own cast count also sets it to the maximum.
            CoolTimeOf(player.PumloId);
            CastsOf(player.PumloId);
            FightEndOf(player.PumloId);
        }
        _onAttackForAudience.SetValue(new());
        Handle(TeamBattleScoreKey, DGSTeamBattleScore.GetResponse, PublishScore);
        Handle(TeamBattleTimeKey, DGSTeamBattleTime.GetResponse, _time.SetValue);
        Handle(TeamBattleFishDamageKey, DGSTeamBattleFishDamage.GetResponse, OnFishDamage);
        Handle(VodoNotificationKey, DGSVodoNotification.GetResponse, PublishNotice);
        Handle(UserInfoKey, value => value as JsonArray, OnUserInfo);
        // Damage that arrives for a removed id is dropped. Asking for the same id again creates a
        // new stream, which subscribers of the old one do not hear.
        GetOnDisableFishShadow.Subscribe(id => _fishDamages.Remove(id)).AddTo(Disposables);
    }

    public override void EndFishingGame()
    {
        _playerManager.IsShowHostConnectionError = true;
        // Clear disposes the subscriptions but leaves the container usable, so a later start can
        // add to it again.
        Disposables.Clear();
        FightCoolTimeDictionary.Clear();
        _remainCastCounts.Clear();
        _fishDamages.Clear();
    }

    public override bool CanCast(string pumloId) => !IsTimeUp && GetRemainCastCountAndCreateIfNotExist(pumloId).CurrentValue > 0;

    /// <summary>
    /// A fish is preferred when either side has no attribute or both have the same one. Only two
    /// different, non-empty attributes give false.
    /// </summary>
    public override bool IsHighPickPriority(PlayerStatusEntity? playerStatus, FishInfo fishInfo) =>
        fishInfo.TeamBattleFishInfo?.Attribute is not { Length: > 0 } attribute
        || string.IsNullOrEmpty(playerStatus?.Attribute)
        || playerStatus.Attribute == attribute;

    public override float GetRandomPickRate() => TeamBattleRandomPickRate;

    /// <summary>
    /// Emits when the property is notified, not when the flag is changed in place. For anyone but
    /// the user, a change made by this class therefore does not show up here.
    /// </summary>
    public override Observable<bool> CanAttack(string pumloId) => CoolTimeOf(pumloId).Select(coolTime => coolTime.CanAttack);

    public override void OnAttacked(DGSTeamBattleFishDamage damage)
    {
        _onAttack.OnNext(damage);
        ResetFightCoolTime(damage.UserId ?? "");
    }

    public ReadOnlyReactiveProperty<TeamBattleFightCoolTime> GetFightCoolTimeAndCreateIfNotExist(string pumloId) => CoolTimeOf(pumloId);

    public void ResetFightCoolTime(string pumloId)
    {
        CoolTimeOf(pumloId).Value.CanAttack = false;
        // The same object is sent again with its flag changed. OnNext notifies even so, whereas
        // assigning it to Value would be swallowed as equal.
        SetFightCoolTime(pumloId, CoolTimeOf(pumloId).Value);
    }

    /// <summary>Only the user's own cool time notifies its subscribers; the others' are changed in place, for the display.</summary>
    public void SetFightCoolTime(string pumloId, TeamBattleFightCoolTime fightCoolTime)
    {
        if (IsOwn(pumloId))
            CoolTimeOf(pumloId).OnNext(fightCoolTime);
    }

    public ReadOnlyReactiveProperty<int> GetRemainCastCountAndCreateIfNotExist(string pumloId) =>
        CastsOf(pumloId).GetReactivePropertySpecifiedByPumloId(pumloId);

    public void SetRemainCastCount(string pumloId, int remainCastCount)
    {
        // Other players' counts reach this client through their own synchronized values, so calls
        // for them do nothing. The comparison spares sending a count that hasn't changed.
        if (IsOwn(pumloId) && remainCastCount != GetRemainCastCountAndCreateIfNotExist(pumloId).CurrentValue)
            CastsOf(pumloId).SetValue(remainCastCount);
    }

    public ReadOnlyReactiveProperty<string?> GetOnFightEndAndCreateIfNotExist(string pumloId) =>
        FightEndOf(pumloId).GetReactivePropertySpecifiedByPumloId(pumloId);

    public void SetOnFightEnd(string pumloId)
    {
        if (IsOwn(pumloId))
            FightEndOf(pumloId).SetValue(pumloId);
    }

    public void SetOnAttackForAudience(DGSTeamBattleFishDamage damage)
    {
        if (IsOwn(damage.UserId))
            _onAttackForAudience.SetValue(damage);
    }

    public ReadOnlyReactiveProperty<DGSTeamBattleFishDamage?> GetOnAttackForAudience(string pumloId) =>
        _onAttackForAudience.GetReactivePropertySpecifiedByPumloId(pumloId);

    public Observable<DGSTeamBattleFishDamage> GetFishDamageAndCreateIfNotExist(FishInfo fishInfo)
    {
        if (!_fishDamages.TryGetValue(fishInfo.FishShadowId, out var damages))
        {
            damages = new();
            _fishDamages[fishInfo.FishShadowId] = damages;
        }
        // Ask for the stream before the damage is due: a subject replays nothing, and OnFishDamage
        // skips a fish without a stream.
        return damages;
    }

    /// <summary>Empty for a player whose status has not arrived.</summary>
    public string GetPlayerAttribute(string pumloId) => StatusOf(pumloId)?.Attribute ?? "";

    protected override void InitializeDgsSettings() => _playerManager.IsShowHostConnectionError = false;

    protected override void ChangeDefines() =>
        Defines.SetGeometry(Defines.FishDepthTeamBattle, Defines.BiteDistanceTeamBattle, Defines.BiteAngleTeamBattle);

    private bool IsOwn(string? pumloId) => _playerManager.IsOwnSelfVodoPlayerPumloId(pumloId);

    private PlayerStatusEntity? StatusOf(string pumloId) => playerStatusManager.GetPlayerStatus(pumloId).CurrentValue;

    /// <summary>A player without a status has a cool-down of one second, like a beginner.</summary>
    private ReactiveProperty<TeamBattleFightCoolTime> CoolTimeOf(string pumloId)
    {
        // The length is worked out once, from the status known at the first request, and a status
        // that arrives later does not alter the entry.
        if (!FightCoolTimeDictionary.TryGetValue(pumloId, out var coolTime))
        {
            var seconds = StatusOf(pumloId) is { } status ? TeamBattleFightUtility.CalcAttackCoolTime(status) : 1;
            coolTime = new(new() { PumloId = pumloId, MaxCoolTime = seconds });
            FightCoolTimeDictionary[pumloId] = coolTime;
        }
        return coolTime;
    }

    private SynchronizedValue<int> CastsOf(string pumloId)
    {
        if (_remainCastCounts.TryGetValue(pumloId, out var casts))
            return casts;
        casts = Synchronized.Retained<int>("TeamBattleManager_remainCastCountDictionary" + pumloId);
        // The entry must be stored before the next line. SetRemainCastCount comes back to this
        // method for the same id, and without the entry it would recurse without end.
        _remainCastCounts[pumloId] = casts;
        // Takes effect for the user's own id only. It stands until the server's user info brings
        // another count.
        SetRemainCastCount(pumloId, TeamBattleFightUtility.CalcMaxCastTimes(StatusOf(pumloId), _playerManager.GetFishingPlayers().Count));
        return casts;
    }

    private SynchronizedValue<string?> FightEndOf(string pumloId)
    {
        if (_fightEnds.TryGetValue(pumloId, out var signal))
            return signal;
        signal = Synchronized.Retained<string?>("TeamBattleManager_onFightEndDictionary" + pumloId);
        _fightEnds[pumloId] = signal;
        // The signal holds the player's id from its creation, so a value being present does not by
        // itself mean that a fight has ended.
        signal.SetValue(pumloId);
        return signal;
    }

    /// <summary>
    /// Messages that read turns into null are dropped, so handlers never receive null. The
    /// subscription lasts until EndFishingGame clears Disposables.
    /// </summary>
    private void Handle<T>(string key, Func<JsonNode?, T?> read, Action<T> handle)
        where T : class => gameServer.DgsObservable(key).Select(read).WhereNotNull().Subscribe(handle).AddTo(Disposables);

    private void PublishScore(DGSTeamBattleScore message)
    {
        // A score is published only with both teams in it. An incomplete message uses up no
        // number, so the first complete one is number 1 even if others came before it.
        if (
            message.Scores?.GetValueOrDefault(TeamBattleTeamType.MyTeam) is not { } own
            || message.Scores.GetValueOrDefault(TeamBattleTeamType.OpponentTeam) is not { } opposing
        )
            return;
        _logScoreIndex++;
        _onScore.OnNext((_logScoreIndex, own.Score, opposing.Score));
        _score.SetValue(message);
    }

    private void OnFishDamage(DGSTeamBattleFishDamage damage)
    {
        // A maximum of 0 is taken as not sent and is looked up from the fish. It stays 0 if the
        // fish is unknown or has no battle data.
        if (damage.MaxHp == 0)
            damage.MaxHp = _fishManager.GetFishInfo(damage.FishShadowId)?.TeamBattleFishInfo?.MaxHp ?? 0;
        _fishDamages.GetValueOrDefault(damage.FishShadowId)?.OnNext(damage);
    }

    private void PublishNotice(DGSVodoNotification notice)
    {
        // Notices about the user's own team are left out and take no number. One without a user id
        // normally matches no player and so counts as the opponents'.
        if (_playerManager.GetTeamBattlePlayers().Exists(player => player.PumloId == notice.UserId))
            return;
        _logNotificationIndex++;
        _onOpponentNotice.OnNext((_logNotificationIndex, notice));
    }

    private void OnUserInfo(JsonArray users)
    {
        // Entries lacking an id or info are skipped. The rest go through SetRemainCastCount, so of
        // the whole array only the user's own count is applied.
        foreach (var user in users.Select(DGSTeamBattleUserInfo.GetResponse))
            if (user is { UserId: { } id, UserInfo: { } info })
                SetRemainCastCount(id, info.CurrentCastCount);
    }
}

/// <summary>Finds the current battle for the display, because each trip has a manager of its own.</summary>
public sealed class TeamBattleUIManager(AreaDataPresenter areaDataPresenter, FishingPresenter fishingPresenter)
{
    /// <summary>
    /// Looked up on each read, so it follows a change of trip. It is null without a manager and
    /// also when the current trip is of another kind.
    /// </summary>
    public TeamBattleManager? Current => fishingPresenter.FishingManager as TeamBattleManager;
    public bool IsReady => Current is not null;
    /// <summary>
    /// Comes from the area data, not from the manager, so it can be true while Current is still
    /// null. Check IsReady before using Current.
    /// </summary>
    public bool IsTeamBattle => areaDataPresenter.IsTeamBattle;
}
