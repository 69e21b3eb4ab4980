/*
 * Connects a running battle's events to the views for fish, players, time and footer.
 * OnStartTeamBattle must run first: it stores the battle and subscribes to its streams. A
 * successful hit enters the player in _attackedAt with a full gauge; each attack stamps a new time
 * there, and OnUpdate refills the gauge from it until EnableAttack allows the next attack. Reset
 * takes the player out again when the fight ends. The cool times themselves are kept by the
 * battle, while _attackedAt holds only the moments from which they are measured.
 */
namespace Tesmira.Fishing;

/// <summary>The display of a battle. It runs every player's attack gauge on every device; when the user's own is full, they can attack.</summary>
public sealed class TeamBattleUIPresenter : Component
{
    [Inject]
    private readonly TeamBattleUIManager _teamBattleUIManager;

    [Inject]
    private readonly FishBehaviourManager _fishManager;

    [Inject]
    private readonly MatchingManager _matchingManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerStatusManager _playerStatusManager;

    [Inject]
    private readonly VodoResourceManager _vodoResourceManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly VodoFooter _footer;

    [Inject]
    private readonly StageObjects _stage;

    [Authored]
    private readonly TeamBattleUIView _teamBattleUIView;

    [Authored]
    private readonly FishermenStatusUIGroupView _fishermenStatusUIGroupView;

    [Authored]
    private readonly FishStatusUIGroupView _fishStatusUIGroupView;

    [Authored]
    private readonly PlayTimeView _playTimeView;

    /// <summary>Says which fish the user is best against, until they cast or anybody has a fish on the line.</summary>
    [Authored]
    private readonly SceneObject _attributeHint;

    [Authored]
    private readonly TextGraphic _attributeHintText;

    /// <summary>For each player who fights, when they last attacked.</summary>
    private readonly Dictionary<string, double> _attackedAt = [];
    /// <summary>
    /// Null until OnStartTeamBattle. The handlers use it without a check, because they are
    /// subscribed only after it is set, and OnUpdate reaches it only once a hit has filled
    /// _attackedAt.
    /// </summary>
    private TeamBattleManager? _battle;

    public Observable<Unit> OnStartObservable => _playTimeView.OnStartObservable;
    public Observable<Unit> OnEndObservable => _playTimeView.OnEndObservable;

    /// <summary>Presses on the players' slots, behind which lies water.</summary>
    public Observable<PointerEvent> SlotPresses => Fishermen.Owner.On(PointerAction.Press);

    private FishermenStatusUIGroupView Fishermen => _fishermenStatusUIGroupView;
    private FishStatusUIGroupView Fish => _fishStatusUIGroupView;
    private List<string> Players => _playerManager.GetTeamBattlePlayers().ConvertAll(player => player.PumloId);

    public void Initialize()
    {
        _playTimeView.Initialize();
        Fishermen.Initialize();
    }

    public async Task OnStartTeamBattle()
    {
        var battle = _teamBattleUIManager.Current ?? throw new InvalidOperationException("No battle is on.");
        _battle = battle;
        await ShowLeaders(_matchingManager.GetEnemyHostId());
        ShowAttributeHint();
        _playerManager.PlayersChange.Subscribe(_ => SetUpSlots()).AddTo(this);
        // Caught or escaped, the fish's fight is over, so both streams end in the same call with
        // the fish's id.
        battle
            .GetOnCatch.Select(result => result.FishShadowId)
            .Merge(battle.GetOnEscape.Select(fish => fish.FishShadowId))
            .Subscribe(Fish.OnFightEnd)
            .AddTo(this);
        battle.GetOnCast.Subscribe(OnCast).AddTo(this);
        battle.OnAttack.Subscribe(OnAttack).AddTo(this);
        battle.OnScore.Subscribe(score => _footer.SetScore(score.Number, score.Own, score.Opposing)).AddTo(this);
        battle.OnOpponentNotice.Subscribe(news => Log(news.Number, news.Notice)).AddTo(this);
        var clock = battle.TeamBattleTimeSynchronizedValue.WhereNotNull();
        // Only the first time sets up the timer, because each SetupTimer call starts another
        // interval, and two would run the clock at double speed. This subscription comes before
        // the next one, since SetDgsTime needs the end time that SetupTimer stores. With start
        // 10000, end 70000 and current 12000, the display goes from 60 to 58.
        clock.Take(1).Subscribe(time => _playTimeView.SetupTimer(time.StartTime, time.EndTime, time.CurrentTime)).AddTo(this);
        clock.Subscribe(time => _playTimeView.SetDgsTime(time.CurrentTime)).AddTo(this);
        battle.GetOnEnableFishShadow.Subscribe(OnFishAppeared).AddTo(this);
        battle.GetOnDisableFishShadow.Subscribe(Fish.DestroyUI).AddTo(this);
        battle.GetOnFishHit.Subscribe(OnHit).AddTo(this);
        foreach (var id in Players)
        {
            battle.GetRemainCastCountAndCreateIfNotExist(id).Subscribe(count => Fishermen.SetFukidashiText(id, count)).AddTo(this);
            battle.GetOnReady(id).Merge(battle.GetOnFightEnd(id)).Subscribe(Reset).AddTo(this);
            if (_playerManager.IsAudience)
                battle.GetOnFightEndAndCreateIfNotExist(id).Skip(1).Subscribe(_ => Reset(id)).AddTo(this);
        }
    }

    public Task ShowTeamBattleUI() => InBattle(_teamBattleUIView.ShowTeamBattleUI);

    public Task HideTeamBattleUI() => InBattle(_teamBattleUIView.HideTeamBattleUI);

    public Task ShowRightMenu() => InBattle(_teamBattleUIView.ShowRightMenu);

    public Task HideRightMenu() => InBattle(_teamBattleUIView.HideRightMenu);

    protected override void OnUpdate()
    {
        foreach (var (id, attackedAt) in _attackedAt)
        {
            // Skips players without a cool time as well as those who can already attack.
            // EnableAttack sets CanAttack, so a full gauge gets here once and its sound isn't
            // repeated every frame.
            if (_battle!.FightCoolTimeDictionary.GetValueOrDefault(id)?.Value is not { CanAttack: false } coolTime)
                continue;
            // Three units after the attack, a cool time of 4 gives 0.75. MaxCoolTime must be in
            // the same unit as App.Time.Now. The gauge is capped at 1, as a frame rarely falls on
            // the exact end.
            var share = (float)(App.Time.Now - attackedAt) / coolTime.MaxCoolTime;
            Fishermen.SetFillAmount(id, Math.Min(share, 1));
            // Runs while _attackedAt is being enumerated, so EnableAttack must not add a player to
            // it: that would throw.
            if (share >= 1)
                EnableAttack(coolTime);
        }
    }

    /// <summary>
    /// Outside a team battle the returned task is already complete, so callers can await it without
    /// asking first.
    /// </summary>
    private Task InBattle(Func<Task> slide) => _teamBattleUIManager.IsTeamBattle ? slide() : Task.CompletedTask;

    private TeamBattleFightCoolTime CoolTimeOf(string pumloId) => _battle!.GetFightCoolTimeAndCreateIfNotExist(pumloId).CurrentValue;

    private Task<Sprite?> LoadFace(string pumloId) => _vodoResourceManager.LoadAvatarIcon(pumloId, Defines.ImageSize, Lifetime);

    private async Task ShowLeaders(string? enemy)
    {
        // Both loads start before either is awaited, so they overlap. Without an enemy the
        // opposing icon is null.
        var ownFace = LoadFace(_playerManager.GetHostVodoPumloId());
        var opposingFace = enemy is null ? Task.FromResult<Sprite?>(null) : LoadFace(enemy);
        var ownIcon = await ownFace;
        var opposingIcon = await opposingFace;
        _footer.SetInitialize(ownIcon, opposingIcon);
        _stage.TeamBattleResultPlayerIcon[0].SetIcon(ownIcon);
        _stage.TeamBattleResultPlayerIcon[1].SetIcon(opposingIcon);
        // Preloads the faces for the battle's result.
        Players.ForEach(id => LoadFace(id).Forget());
    }

    private void Log(int number, DGSVodoNotification notice)
    {
        // A message type not listed here becomes Error and is dropped without a log entry.
        var type = notice.MessageType switch
        {
            "footer_catchup" => VodoFooterBattleLogType.FooterCatchup,
            "footer_bossphase" => VodoFooterBattleLogType.FooterBossphase,
            "footer_left" => VodoFooterBattleLogType.FooterLeft,
            _ => VodoFooterBattleLogType.Error,
        };
        if (type != VodoFooterBattleLogType.Error)
            _footer.SetBattleLog(number, type, notice.UserId ?? "", [notice.NameLangKey]);
        if (type == VodoFooterBattleLogType.FooterLeft)
            _playTimeView.EndWithoutRival();
    }

    /// <summary>
    /// Rebuilds all slots from the current players, so nobody who left keeps one. While the manager
    /// isn't ready, the slots stay empty.
    /// </summary>
    private void SetUpSlots()
    {
        Fishermen.Initialize();
        foreach (var id in _teamBattleUIManager.IsReady ? Players : [])
        {
            // Has to come first: the calls below find the slot by the id that this one writes.
            Fishermen.SetupPlayerUI(id, _playerManager.GetPlayerSlotNumSafe(id));
            if (_playerManager.IsOwnSelfVodoPlayerPumloId(id))
                Fishermen.MarkAsOwn(id);
            Fishermen.SetFukidashiText(id, _battle!.GetRemainCastCountAndCreateIfNotExist(id).CurrentValue);
            ShowAttribute(id).Forget();
            // Initialize has wiped the gauge and the tap sign, so a player in a fight needs them
            // back. A gauge that is still filling is drawn again by OnUpdate.
            if (_attackedAt.ContainsKey(id))
                ShowFight(id);
        }

        // The slot is looked up after the sprite has loaded. If the slots were rebuilt meanwhile,
        // the image goes to the player's present slot, or nowhere if they have none.
        async Task ShowAttribute(string id) =>
            Fishermen.SetAttributeImage(id, await _vodoResourceManager.GetAttributeSprite(_battle!.GetPlayerAttribute(id), Lifetime));
    }

    private void ShowAttributeHint()
    {
        var attribute = _battle!.GetPlayerAttribute(_playerManager.GetSelfVodoPlayerPumloId());
        if (_playerStatusManager.GetAttributeInfo(attribute) is not { DescriptionLangKey: { } description })
            return;
        _attributeHintText.LocalizeFormatted("battle_hint_attribute", GameLocalizer.GetString(description));
        _attributeHint.Active = true;
    }

    /// <summary>
    /// Hearts appear for whoever casts; the hint and the sound concern only the user.
    /// </summary>
    private void OnCast(string pumloId)
    {
        Fish.DisplayHeart(_battle!.GetPlayerAttribute(pumloId), pumloId);
        if (!_playerManager.IsOwnSelfVodoPlayerPumloId(pumloId))
            return;
        // The float may land below it.
        _attributeHint.Active = false;
        _soundManager.PlaySE(VodoSoundNames.SeLove);
    }

    /// <summary>Damage by others is shown when the server reports it, the user's own as soon as they attack.</summary>
    private void OnFishAppeared(FishInfo fish)
    {
        var shadow = _fishManager.GetShadow(fish.FishShadowId)!;
        Fish.CreateUI(fish, shadow, _playerManager.GetMonitorPlayerPumloId(), _playerManager.GetSelfVodoPlayerPumloId());
        // The user's own damage is filtered out here because OnAttack has already shown it;
        // otherwise it would pop twice. The subscription is tied to the fish's token instead of
        // this component, so it can end before the battle does.
        _battle!
            .GetFishDamageAndCreateIfNotExist(fish)
            .Where(damage => !_playerManager.IsOwnSelfVodoPlayerPumloId(damage.UserId))
            .Subscribe(ShowDamage)
            .RegisterTo(shadow.FishBehaviour.Ct);
    }

    /// <summary>
    /// The fish's view negates DiffDamage for the number it pops, so -120 appears as 120.
    /// </summary>
    private void ShowDamage(DGSTeamBattleFishDamage damage) =>
        Fish.OnDamage(damage.FishShadowId, damage.DiffDamage, damage.Hp, damage.MaxHp, damage.UserId);

    private void OnHit(FishHit hit)
    {
        var id = hit.UserId ?? "";
        // Removed before the check, so a failed hit also ends the gauge of any earlier fight.
        _attackedAt.Remove(id);
        Fish.OnFishHit(hit);
        Fishermen.OnFightStart(id, hit);
        if (!hit.Success)
            return;
        _attributeHint.Active = false;
        _attackedAt[id] = App.Time.Now;
        // The first attack of a fight needs no waiting: the gauge starts full.
        EnableAttack(CoolTimeOf(id));
    }

    private void EnableAttack(TeamBattleFightCoolTime coolTime)
    {
        var id = coolTime.PumloId;
        var isOwn = _playerManager.IsOwnSelfVodoPlayerPumloId(coolTime.PumloId);
        coolTime.CanAttack = true;
        ShowAttackReady(id);
        _battle!.SetFightCoolTime(id, coolTime);
        if (isOwn)
            _soundManager.PlayManagementSE(VodoSoundNames.SeWaitMax, isReset: true);
    }

    /// <summary>
    /// Only the look of a ready attack. It is apart from EnableAttack so that ShowFight can restore
    /// a slot without playing the sound again or touching the cool time.
    /// </summary>
    private void ShowAttackReady(string pumloId)
    {
        Fishermen.SetFillAmount(pumloId, 1);
        Fishermen.EnableTapObj(pumloId, _playerManager.IsOwnSelfVodoPlayerPumloId(pumloId));
    }

    /// <summary>Shows a fight that is already under way, in a slot that was set up again.</summary>
    private void ShowFight(string pumloId)
    {
        Fishermen.EnableRecastTimer(pumloId);
        if (CoolTimeOf(pumloId).CanAttack)
            ShowAttackReady(pumloId);
    }

    private void OnAttack(DGSTeamBattleFishDamage damage)
    {
        var id = damage.UserId ?? "";
        // An attack reported while the player's gauge is still filling is ignored, and the gauge
        // goes on undisturbed.
        if (!CoolTimeOf(id).CanAttack)
            return;
        _battle!.SetOnAttackForAudience(damage);
        Fishermen.ResetTimer(id);
        // Restarts the measurement: OnUpdate fills the gauge from zero again for as long as the
        // battle's cool time has CanAttack false.
        _attackedAt[id] = App.Time.Now;
        if (_playerManager.IsOwnSelfVodoPlayerPumloId(id))
            ShowDamage(damage);
        if (id == _playerManager.GetMonitorPlayerPumloId())
            _footer.OnAttackPlayParticle();
    }

    private void Reset(string pumloId)
    {
        // Without its entry the player is passed over by OnUpdate, which would otherwise go on
        // filling the gauge emptied below.
        _attackedAt.Remove(pumloId);
        _battle!.ResetFightCoolTime(pumloId);
        _battle.SetOnFightEnd(pumloId);
        Fishermen.ResetTimer(pumloId);
        Fishermen.DisableRecastTimer(pumloId);
    }
}

/// <summary>
/// Slides the parts of the battle display in and out. The play time moves together with the
/// battle's panel, and the task ends when both have arrived; the right menu moves on its own.
/// </summary>
public sealed class TeamBattleUIView : Component
{
    [Authored]
    private readonly UISlideAnimation _teamBattleAnimation;

    [Authored]
    private readonly UISlideAnimation _playTimeView;

    [Authored]
    private readonly UISlideAnimation _rightMenuAnimation;

    public Task ShowTeamBattleUI() => Task.WhenAll(_teamBattleAnimation.Show(), _playTimeView.Show());

    public Task HideTeamBattleUI() => Task.WhenAll(_teamBattleAnimation.Hide(), _playTimeView.Hide());

    public Task ShowRightMenu() => _rightMenuAnimation.Show();

    public Task HideRightMenu() => _rightMenuAnimation.Hide();
}
