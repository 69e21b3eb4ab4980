namespace Tesmira.LocalServers;

/// <summary>Pays for one fight, and records all its results.</summary>
internal sealed class Settlement(FishingTables tables, SpotRow spot, MatchPhase phase, Shadow shadow, Angler angler)
{
    private readonly Fight _fight = shadow.Fight!;
    private readonly long _boostBefore = angler.BoostAt(spot);
    private readonly LevelProgress _progress = new(tables, spot, angler);

    private FishingRules Rules => tables.Rules;

    /// <param name="others">The other anglers aboard, who share in a boss, and whether they have it on their line, too.</param>
    /// <param name="gauge">The gauge after this fight.</param>
    /// <param name="random">Draws the fish's size.</param>
    public CatchResult Pay(IEnumerable<(Angler Angler, bool IsPulling)> others, GaugeInfo gauge, Random random)
    {
        angler.Today.HasFished = true;
        angler.Medals -= _fight.Stake;
        angler.At(spot).StakedSinceBoss += _fight.Stake;
        var fish = _fight.IsCatch ? Measure(random) : null;
        var changes = fish is null ? null : angler.Land(fish);
        var shares = fish is not null && phase == MatchPhase.Boss ? ShareBoss(others) : null;
        var exp = fish is null ? Rules.MissExp : shadow.Rarity.Exp * angler.ConsumeExpBoost();
        var result = _progress.Gain(exp * (phase == MatchPhase.Boss ? 1 : _fight.Bet.Ratio), shadow.Id);
        var missions = changes?.Missions.ToLookup(mission => angler.CountFor(mission) >= mission.Count, mission => tables.Progress(mission, angler));
        return result with
        {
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
            BossGaugeInfo = gauge,
            BossBoostInfo = new { boss_boost = angler.BoostAt(spot), diff = angler.BoostAt(spot) - _boostBefore },
            BossCollaboBonus = shares,
            PicturebookInfo =
                changes?.Before.Count == 0
                    ? new
                    {
                        catch_fish_num = angler.CountCaught(tables.FishIn(spot.Area)),
                        total_fish_num = tables.FishIn(spot.Area).Count(),
                        location_unlock_num = result.UnlockLocationList!.Count,
                    }
                    : null,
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

    /// <summary>Pays everybody by their own boost, and resets it. Whoever pulled to the end gets the boss's experience, too.</summary>
    private List<BossShare> ShareBoss(IEnumerable<(Angler Angler, bool IsPulling)> others)
    {
        var shares = new List<BossShare>();
        foreach (var (other, isPulling) in others)
        {
            var progress = new LevelProgress(tables, spot, other);
            var medals = (long)(shadow.Kind.Medals * other.BoostAt(spot) * Rules.BossShare);
            other.Win(medals);
            other.At(spot).StakedSinceBoss = 0;
            other.Collaborate(angler, Rules.BossCollabPoints);
            var result = isPulling ? progress.Gain(shadow.Rarity.Exp * other.ConsumeExpBoost(), shadow.Id) : null;
            shares.Add(new BossShare(other.Id, other.Medals, medals, result));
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
}
