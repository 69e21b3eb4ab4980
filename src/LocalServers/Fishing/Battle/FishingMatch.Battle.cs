/*
 * Runs a match as one side of a battle, on the seats, sea and gauge that it shares with the rest
 * of the class. `BeginBattleFight` gives a hooked fish its deadline, `Attack` wears its hit points
 * down, and `Score` ends the fight, crediting the fighter, the team and the boss gauge. `Battle`
 * drives the rest from its tick: it repeats `AnnounceFighters` and at last calls `Conclude`, which
 * stores what the fighters have gathered. Until then catches and scores live only in `_fighters`.
 */
namespace Tesmira.LocalServers;

// A match as one side of a battle: casts in place of bets, hit points in place of luck, and one payment at the end.
internal sealed partial class FishingMatch
{
    private static readonly object Quit = new { signal = "quit" };

    /// <summary>
    /// By seat id. It is indexed without a check, so each seat of a battle needs an entry here.
    /// </summary>
    private readonly Dictionary<string, Fighter> _fighters = [];
    /// <summary>
    /// Seconds from the battle's start; null while no boss has come, which the results list as 0.
    /// </summary>
    private double? _bossCameAfter;
    /// <summary>
    /// Set only once the payment is stored. If the other team's payment fails, the next tick
    /// concludes both again, and this keeps the first from being paid twice.
    /// </summary>
    private bool _isConcluded;

    /// <summary>Whether the battle was decided while the host was away. Then there are no results, and nothing goes on.</summary>
    private bool _isDeserted;

    /// <summary>Null for a trip to a spot.</summary>
    public Team? Team { get; }
    public bool HasHost => !IsOver && SeatOf(Host)?.Link is not null;
    public bool IsFullyManned => _seats.TrueForAll(seat => seat.Link is not null);

    /// <summary>
    /// On a trip `Team` is null, and null differs from false, so only `_isFishingOpen` counts
    /// there.
    /// </summary>
    private bool MayFish => _isFishingOpen && Team?.Battle.IsRunning != false;

    public void Attack(Seat seat, int shadowId, long claimed)
    {
        // An attack may arrive after its fish has gone; the id keeps it from hurting the one held
        // now.
        if (Team is not { Battle.IsRunning: true } || seat.Held is not { Fight: not null } shadow || shadow.Id != shadowId)
            return;
        var damage = _fighters[seat.Id].Attack(claimed, shadow.Shape.Attribute, Phase == MatchPhase.Boss, Now);
        if (damage == 0)
            return;
        // Stops at 0 because `Score` takes exactly 0 for a catch. With 30 points left, damage of
        // 50 leaves 0, though -50 is still reported.
        shadow.Hp = Math.Max(0, shadow.Hp!.Value - damage);
        Broadcast(
            "team_battle_fish_damage_response",
            new
            {
                fish_shadow_id = shadowId,
                max_hp = shadow.Rarity.Hp,
                hp = shadow.Hp,
                diff_damage = -damage,
                user_id = seat.Id,
            }
        );
        // Programs count the next attack from these hit points.
        Broadcast("fish_info", shadow.Info(ShadowState.Hit, Now));
        if (shadow.Hp > 0)
            return;
        Score(seat, shadow);
        Advance();
    }

    public void AnnounceFighters() =>
        Broadcast(
            "user_info",
            _fighters
                .Select(entry => new
                {
                    user_id = entry.Key,
                    user_info = new
                    {
                        max_cast_count = entry.Value.MaxCasts,
                        current_cast_count = entry.Value.CastsLeft,
                        str = entry.Value.Strengths[0],
                        dex = entry.Value.Strengths[1],
                        agi = entry.Value.Strengths[2],
                        luc = entry.Value.Strengths[3],
                        attribute = entry.Value.Attribute,
                        score = entry.Value.Score,
                        zako_get_count = entry.Value.Catches,
                        boss_result_count = entry.Value.Bosses,
                    },
                })
                .ToList()
        );

    /// <summary>Pays everybody aboard in one change, and tells them. A match that has ended earlier is settled already.</summary>
    public void Conclude(bool isWin)
    {
        if (IsOver || _isConcluded)
            return;
        ClearSea(LeaveReason.EndFishing);
        // Without a host the team has deserted, so even players who are still present count as
        // gone and earn no experience.
        var paid = HasHost ? Present.ToList() : [];
        var gone = _seats.Except(paid).ToList();
        var ratio = 1 + Rules.BattleMemberBonus * (paid.Count - 1);
        var results = _anglers.Change(anglerOf =>
        {
            CountInterrupted(gone, anglerOf);
            // The list must be completed inside the change, because `Settle` alters the anglers
            // while it is enumerated. Players who left without a score aren't listed.
            return paid.Concat(gone.Where(seat => _fighters[seat.Id].Score > 0))
                .Select(seat => Settle(seat, anglerOf(seat.Id), hasLeft: gone.Contains(seat), isWin, ratio))
                .ToList();
        });
        _isConcluded = true;
        if (HasHost)
            Raise(MatchEventType.BattleResultStart, results);
        else
        {
            _isDeserted = true;
            Broadcast("signal", Quit);
        }
    }

    /// <summary>Players who never connected called the matching off in its last moment, and aren't counted.</summary>
    private void CountInterrupted(IEnumerable<Seat> seats, Func<string, Angler> anglerOf)
    {
        foreach (var seat in seats.Where(seat => _fighters[seat.Id].HasJoined))
        {
            anglerOf(seat.Id).Status.Battles++;
            anglerOf(seat.Id).Status.Interrupted++;
        }
    }

    private void Forfeit() =>
        _anglers.Change(anglerOf =>
        {
            // `Conclude` has already counted those who left, so after it nobody is counted again.
            CountInterrupted(_isConcluded ? [] : _seats, anglerOf);
            return true;
        });

    /// <summary>
    /// Pays a player and lists their figures. Those of a player who has left are listed too, because the team's score would not add up without
    /// them.
    /// </summary>
    private object Settle(Seat seat, Angler angler, bool hasLeft, bool isWin, double ratio)
    {
        var fighter = _fighters[seat.Id];
        // Both levels are read before the experience is added. A best level of 4 then lists a
        // newly opened spot of level 5, but not one of level 4.
        var level = angler.Season.Level;
        var best = angler.BestLevel;
        foreach (var fish in fighter.Landed)
            angler.Register(new LandedFish(fish, fish.Cm, fish.Grams, SizeRank: 0, WeightRank: 0, Medals: 0));
        // Those who left keep their catches but earn nothing. `CountBattle` is skipped for them,
        // since `CountInterrupted` has counted their battle.
        var exp = hasLeft ? 0 : CountBattle(angler, fighter.Score, isWin, ratio);
        var rewards = angler.GainExp(exp);
        return new
        {
            user_id = seat.Id,
            icon_url = seat.User.IconUrl,
            has_left = hasLeft,
            is_win = isWin,
            has_rival_left = !Team!.Rival.Match.HasHost,
            win_count = angler.Status.Wins,
            score = fighter.Score,
            zako_get_count = fighter.Catches,
            boss_result_count = fighter.Bosses,
            boss_phase_get_percent = 100.0 * fighter.GaugePoints / Rules.GaugePoints,
            boss_phase_reach_time = (int)(1000 * (_bossCameAfter ?? 0)),
            member_num_exp_ratio = ratio,
            before_level = level,
            level = angler.Season.Level,
            add_exp = exp,
            exp = angler.Season.Exp,
            need_exp = angler.LevelRow.Exp,
            feature_reward_list = rewards.FindAll(entry => entry.IsFeatured).ConvertAll(entry => entry.Reward.ToReply()),
            received_reward_list = rewards.ConvertAll(entry => entry.Reward.ToReply()),
            unlock_location_list = _tables
                .Spots.Where(spot => spot.Level > best && angler.HasOpened(spot))
                .Select(spot => _tables.Location(spot, angler, angler))
                .ToList(),
        };
    }

    /// <summary>Returns the experience that the battle is worth.</summary>
    private long CountBattle(Angler angler, long score, bool isWin, double ratio)
    {
        angler.Status.Battles++;
        angler.Status.Wins += isWin ? 1 : 0;
        angler.Season.BattleWins += isWin ? 1 : 0;
        var exp = (isWin ? Rules.BattleWinExp : Rules.BattleLoseExp) + score / Rules.BattleScorePerExp;
        // Halves are rounded to the even number: 12.5 becomes 12.
        return (long)Math.Round(exp * ratio * angler.ConsumeExpBoost());
    }

    /// <summary>Luck lengthens a fight, and the basic time is doubled for a boss.</summary>
    private void BeginBattleFight(Seat seat, Shadow shadow)
    {
        var fighter = _fighters[seat.Id];
        var seconds = Rules.BattleFightTime * (Phase == MatchPhase.Boss ? 2 : 1);
        // Luck is added after the doubling. If the basic time were 20 seconds and luck gave 5, a
        // fight would last 25 seconds, or 45 with a boss. Programs get the time without luck as
        // the maximum and this one as what remains.
        var granted = seconds + Rules.BattleLuckTime * fighter.Strengths[3];
        fighter.HasCast = false;
        seat.Float = null;
        // Nothing is staked, as the cast was the price. `IsCatch` is true only for a developer's
        // setting, and then the fish is landed even with hit points left.
        shadow.Fight = new Fight(_tables.Bets[0], Stake: 0, IsCatch: _anglers.Read(seat.Id).Debug.LandsFish == true);
        shadow.Deadline = Now + granted;
        Broadcast(
            "fish_hit_response",
            new
            {
                fish_shadow_id = shadow.Id,
                user_id = seat.Id,
                success = true,
                team_battle_info = new { score_coeff = shadow.Color.Factor },
                fight_max_duration = 1000 * seconds,
                fight_remain_time = 1000 * granted,
            }
        );
    }

    /// <summary>Ends a fight. A fish with no hit points left is landed, and scores its full ones times the factors for colour and boss.</summary>
    private CatchResult Score(Seat seat, Shadow shadow)
    {
        var team = Team!;
        var fighter = _fighters[seat.Id];
        var kind = shadow.Kind;
        var isBoss = Phase == MatchPhase.Boss;
        var isCatch = shadow.Hp == 0 || shadow.Fight!.IsCatch;
        var points = isCatch ? (long)(shadow.Rarity.Hp * shadow.Color.Factor * (isBoss ? Rules.BattleBossFactor : 1)) : 0;
        // A miss fills the gauge too. The root keeps larger crews from filling it too fast: with
        // four seats each fish gives half of what it gives a lone player.
        var gained = (isCatch ? shadow.Rarity.Gauge : Rules.MissGauge) * Rules.BattleGaugeFactor / Math.Sqrt(_seats.Count);
        // Rounded up, then cut to the room left: at 97 of 100, a gain of 4.2 becomes 5 and adds 3.
        var added = Math.Min(Rules.GaugePoints - _gaugePoints, (int)Math.Ceiling(gained));
        _gaugePoints += added;
        fighter.GaugePoints += added;
        fighter.Score += points;
        _sea.Remove(shadow);
        // The book learns of these catches only in `Settle`, so `Landed` must be searched as well,
        // and before this fish is added to it.
        var isNew = !fighter.Landed.Contains(kind) && !_anglers.Read(seat.Id).Book.ContainsKey(kind.Id);
        // `Success` is true even for a miss, which shows in the null `FishInfo` and 0 points.
        var result = new CatchResult(seat.Id, shadow.Id, Success: true)
        {
            LatestMedalNum = _anglers.Read(seat.Id).Medals,
            DiffScore = points,
            BossGaugeInfo = _tables.Gauge(_gaugePoints, added),
            FishShadowInfo = new { shadow_shape = shadow.Shape.Id },
            FishInfo = isCatch
                ? new(kind.Id, kind.NameKey, kind.TextKey, kind.Rarity, kind.Grams, kind.Cm, 0, 0, shadow.Color.Id, 0, false, false, false, isNew)
                : null,
        };
        _isResultOver = PlayedOrTimedOut(Raise(MatchEventType.FishCatch, result), [seat], Rules.ResultTime);
        if (!isCatch)
            return result;
        fighter.Landed.Add(kind);
        if (isBoss)
            fighter.Bosses++;
        else
            fighter.Catches++;
        // Comes before the announcement, which sends the team's total along with these points.
        team.Add(points);
        team.Battle.AnnounceScores(team, points);
        team.Battle.Notify("footer_catchup", seat.Id, kind);
        return result;
    }

    private void AnnounceBoss()
    {
        if (Team?.Battle is not { } battle)
            return;
        // The battle's clock starts before the play does: a start at 20 and a boss at 95 give 75
        // seconds.
        _bossCameAfter = battle.Now - battle.StartsAt;
        battle.Notify("footer_bossphase", Host, _tables.Fish.Get(Spot.Boss));
    }
}
