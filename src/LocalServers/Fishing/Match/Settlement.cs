namespace Tesmira.LocalServers;

/// <summary>Pays for one fight, and records all its results.</summary>
internal sealed class Settlement(FishingTables tables, SpotRow spot, MatchPhase phase, Shadow shadow, Angler angler)
{
    private readonly Fight _fight = shadow.Fight!;
    private readonly (int Level, long Exp, int Best, long Boost, long InvitationMedals, int[] Boats) _before = (
        angler.Season.Level,
        angler.Season.Exp,
        angler.BestLevel,
        angler.BoostAt(spot),
        angler.InvitationMedals,
        [.. angler.Boats.Keys]
    );

    private FishingRules Rules => tables.Rules;

    /// <param name="others">The other anglers aboard, who share in a boss.</param>
    /// <param name="gauge">The gauge after this fight.</param>
    /// <param name="random">Draws the fish's size.</param>
    public CatchResult Pay(IEnumerable<Angler> others, GaugeInfo gauge, Random random)
    {
        angler.Today.HasFished = true;
        angler.Medals -= _fight.Stake;
        angler.At(spot).StakedSinceBoss += _fight.Stake;
        var fish = _fight.IsCatch ? Measure(random) : null;
        var changes = fish is null ? null : angler.Land(fish);
        var shares = fish is not null && phase == MatchPhase.Boss ? ShareBoss(others) : null;
        var exp = fish is null ? Rules.MissExp : shadow.Rarity.Exp * angler.ConsumeExpBoost();
        var rewards = angler.GainExp((long)Math.Round(exp * (phase == MatchPhase.Boss ? 1 : _fight.Bet.Ratio)));
        var opened = tables.Spots.Where(other => other.Level > _before.Best && angler.HasOpened(other)).ToList();
        var missions = changes?.Missions.ToLookup(mission => angler.CountFor(mission) >= mission.Count, mission => tables.Progress(mission, angler));
        return new CatchResult(angler.Id, shadow.Id, Success: true)
        {
            LatestMedalNum = angler.Medals,
            DiffMedal = (fish?.Medals ?? 0) - _fight.Stake,
            FishInfo = fish is null ? null : Describe(fish, changes!.Before),
            FishShadowInfo = new
            {
                location_phase_shadow_id = shadow.Id,
                location_phase_id = spot.PhaseId(phase),
                shadow_size = shadow.Shape.Size,
                shadow_color = shadow.Color.Id,
                shadow_scale = shadow.Shape.Scale,
                shadow_shape = shadow.Shape.Id,
            },
            LevelInfo = LevelInfo(rewards),
            BossGaugeInfo = gauge,
            BossBoostInfo = new { boss_boost = angler.BoostAt(spot), diff = angler.BoostAt(spot) - _before.Boost },
            BossCollaboBonus = shares,
            PicturebookInfo =
                changes?.Before.Count == 0
                    ? new
                    {
                        catch_fish_num = angler.CountCaught(tables.FishIn(spot.Area)),
                        total_fish_num = tables.FishIn(spot.Area).Count(),
                        location_unlock_num = opened.Count,
                    }
                    : null,
            UnlockedBetInfo = [.. angler.BetsAt(spot).Where(bet => bet.Level > _before.Best).Select(bet => bet.ToReply())],
            UnlockLocationList = opened.ConvertAll(other => tables.Location(other, angler, angler)),
            UnlockedShipInfo = [.. angler.Boats.Keys.Except(_before.Boats).Select(boat => tables.Boat(boat, angler))],
            CompleteItemList = changes?.Areas.ConvertAll(area => area.PrizeReply()),
            CompleteEventMissionList = missions?[true].ToList(),
            ProgressEventMissionList = missions?[false].ToList(),
        };
    }

    /// <summary>Most fish are on the small side. A larger one pays more, but the boss pays exactly what the harbour promised.</summary>
    private LandedFish Measure(Random random)
    {
        var kind = shadow.Kind;
        var length = random.NextDouble();
        var girth = double.Lerp(length, random.NextDouble(), Rules.BigShare);
        var medals =
            phase == MatchPhase.Boss
                ? kind.Medals * angler.BoostAt(spot)
                : (long)Math.Round(kind.Medals * Growth(length) * shadow.Color.Factor * _fight.Stake / tables.LeastBet);
        // Common fish pay less than their bet.
        if (angler.HasCaughtNothing)
            medals = Math.Max(medals, (long)(Rules.FirstFishPays * _fight.Stake));
        return new LandedFish(
            kind,
            (int)Math.Round(kind.Cm * Growth(length)),
            // Twice as long is eight times as heavy.
            (int)Math.Round(kind.Grams * Math.Pow(Growth(girth), 3)),
            Rank(length),
            Rank(girth),
            medals
        );

        double Growth(double draw) => double.Lerp(Rules.Smallest, Rules.Largest, draw * draw);

        int Rank(double draw) =>
            draw > 1 - Rules.GiantShare ? 1
            : draw > 1 - Rules.BigShare ? 2
            : 0;
    }

    /// <summary>Pays everybody by their own boost, and resets it.</summary>
    private List<BossShare> ShareBoss(IEnumerable<Angler> others)
    {
        var shares = new List<BossShare>();
        foreach (var other in others)
        {
            var medals = (long)(shadow.Kind.Medals * other.BoostAt(spot) * Rules.BossShare);
            other.Win(medals);
            other.At(spot).StakedSinceBoss = 0;
            other.Collaborate(angler, Rules.BossCollabPoints);
            shares.Add(new BossShare(other.Id, other.Medals, medals));
        }
        angler.At(spot).StakedSinceBoss = 0;
        return shares;
    }

    private CaughtFishInfo Describe(LandedFish fish, BookEntry before) =>
        new(
            fish.Kind.Id,
            fish.Kind.NameKey,
            fish.Kind.TextKey,
            fish.Kind.Rarity,
            fish.Weight,
            fish.Size,
            fish.WeightRank,
            fish.SizeRank,
            shadow.Color.Id,
            fish.Medals,
            // The first of a kind is new, and not a record as well.
            WeightUpdated: before.Count > 0 && fish.Weight > before.Weight,
            SizeUpdated: before.Count > 0 && fish.Size > before.Size,
            MedalUpdated: before.Count > 0 && fish.Medals > before.Medals,
            IsPicturebookNew: before.Count == 0
        );

    private object LevelInfo(List<(Reward Reward, bool IsFeatured)> rewards) =>
        new
        {
            before_level = _before.Level,
            before_exp = _before.Exp,
            level = angler.Season.Level,
            exp = angler.Season.Exp,
            need_exp = angler.LevelRow.Exp,
            medal_generator_max = angler.BankCapacity,
            exchange_coin_rate = Rules.CoinRate,
            send_invite_reward_medal = angler.InvitationMedals > _before.InvitationMedals ? angler.InvitationMedals : 0,
            received_reward_medal = Reward.MedalsIn(rewards.Select(entry => entry.Reward)),
            next_level_reward_medal = Reward.MedalsIn(angler.NextRewards),
            next_level_reward_ship_skin = angler.NextBoat(),
            feature_reward_list = rewards.FindAll(entry => entry.IsFeatured).ConvertAll(entry => entry.Reward.ToReply()),
            received_reward_list = rewards.ConvertAll(entry => entry.Reward.ToReply()),
        };
}
