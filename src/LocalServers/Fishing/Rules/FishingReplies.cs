/*
 * Builds the objects about spots, bets, boats, prizes and missions that are sent to programs, from
 * the rows of the tables and the state of an angler. The extension methods keep no state, and the
 * snake_case names of the anonymous objects are the names that programs receive. Location joins
 * most of it: it takes the bets and boost from the angler, the lock and gauge from the host, and
 * uses Gauge, PhaseAt and Phases for the rest. The phase is not stored but worked out from the
 * gauge points, so both must come from the same number.
 */
namespace Tesmira.LocalServers;

/// <summary>
/// CurrentPoint must already contain the points just gained: DiffPoint only reports them and is not
/// added to anything.
/// </summary>
internal sealed record GaugeInfo(float CurrentPercent, int CurrentPoint, int MaxPoint, int DiffPoint);

/// <summary>The records that both the REST server and the game server send.</summary>
internal static class FishingReplies
{
    /// <summary>
    /// Multiplying by a float first avoids integer division: 50 of 200 points give 25 percent, not
    /// 0.
    /// </summary>
    public static GaugeInfo Gauge(this FishingTables tables, int points, int added = 0) =>
        new(100f * points / tables.Rules.GaugePoints, points, tables.Rules.GaugePoints, added);

    /// <summary>The gauge alone determines the phase: the second half begins at half of it, the boss when it is full.</summary>
    public static MatchPhase PhaseAt(this FishingTables tables, int points) =>
        points >= tables.Rules.GaugePoints ? MatchPhase.Boss
        : 2 * points >= tables.Rules.GaugePoints ? MatchPhase.SecondHalf
        : MatchPhase.FirstHalf;

    /// <summary>
    /// The last arm takes the boss phase and also any value added to MatchPhase later, so a new
    /// phase needs its own arm.
    /// </summary>
    public static string Category(this MatchPhase phase) =>
        phase switch
        {
            MatchPhase.FirstHalf => "FIRST_HALF",
            MatchPhase.SecondHalf => "SECOND_HALF",
            _ => "BOSS",
        };

    /// <summary>
    /// The id depends on the numeric value of the phase: spot 12 with a phase of value 0 gives 121.
    /// Renumbering MatchPhase would change the ids that programs get.
    /// </summary>
    public static int PhaseId(this SpotRow spot, MatchPhase phase) => spot.Id * 10 + (int)phase + 1;

    public static object Phases(this SpotRow spot) =>
        Array.ConvertAll(Enum.GetValues<MatchPhase>(), phase => new { location_phase_id = spot.PhaseId(phase), phase_category = phase.Category() });

    public static object ToReply(this BetRow bet) =>
        new
        {
            bet_id = bet.Id,
            cost = bet.Cost,
            boss_gauge_ratio = bet.Ratio,
        };

    /// <summary>
    /// The required level is that of the first row in the level table whose free or pass rewards
    /// contain the boat, or 1 if no level gives it. The obtained date is 0 for a boat that the
    /// angler doesn't own.
    /// </summary>
    public static object Boat(this FishingTables tables, int id, Angler angler) =>
        new
        {
            ship_skin_id = id,
            required_user_level = tables
                .Levels.FirstOrDefault(level =>
                    level.FreeRewards.Concat(level.PassRewards).Any(reward => reward.Category == Reward.Boat && reward.Id == id)
                )
                ?.Id
                ?? 1,
            ship_name_lang_key = tables.Boats.Get(id).NameKey,
            ship_description_lang_key = tables.Boats.Get(id).TextKey,
            obtained_date_timestamp = angler.Boats.GetValueOrDefault(id),
        };

    /// <summary>
    /// Looks at the free rewards only, and returns 0 if the next level gives no boat or there is no
    /// next level.
    /// </summary>
    public static int NextBoat(this Angler angler) => angler.NextRewards.FirstOrDefault(reward => reward.Category == Reward.Boat)?.Id ?? 0;

    public static object PrizeReply(this AreaRow area) =>
        new
        {
            area_id = area.Id,
            area_name_lang_key = area.NameKey,
            item_id = area.Prize.Id,
            item_name_lang_key = area.Prize.NameKey,
            amount = area.Prize.Amount,
        };

    /// <summary>
    /// A mission has just one reward, so its own id serves as the id of both.
    /// </summary>
    public static object Progress(this FishingTables tables, MissionRow mission, Angler angler) =>
        new
        {
            progress_mission_id = mission.Id,
            event_mission_reward_id = mission.Id,
            reward_id = mission.Reward.Id,
            reward_type = mission.Reward.Category,
            amount = mission.Reward.Amount,
            fish_id = mission.Fish,
            name_lang_key = tables.Fish.Get(mission.Fish).NameKey,
            fish_num = angler.CountFor(mission),
            need_fish_num = mission.Count,
        };

    /// <summary>The lock and the gauge are the host's; the picture book, the bet and the boost are the angler's own.</summary>
    public static object Location(this FishingTables tables, SpotRow spot, Angler angler, Angler host)
    {
        var boss = tables.Fish.Get(spot.Boss);
        // The boost grows by one for each least bet staked since the last boss, rounded down: a
        // base of 10, a least bet of 100 and 250 staked give 12.
        var boost = angler.BoostAt(spot);
        // At adds an empty progress for a spot that has none, so even building this reply can add
        // an entry to the host's Spots.
        var hostProgress = host.At(spot);
        // Suggests the last bet in table order that the angler has opened, can pay, and that
        // exceeds neither limit of the spot. With spot.Bet at 3 and medals enough for bets 1 and 2
        // only, it is bet 2. The first bet is shown even to an angler who can't pay it.
        var bet = angler.BetsAt(spot).LastOrDefault(bet => bet.Id <= spot.Bet && angler.CanPay(bet.Cost)) ?? tables.Bets[0];
        var index = tables.IndexInArea(spot);
        // The remaining time is the share of the boss phase not yet spent: 15 of 60 seconds leave
        // 75 percent.
        return new
        {
            area_id = spot.Area,
            location_id = spot.Id,
            area_location_id = index,
            sort = index,
            type = tables.Areas.Get(spot.Area).Type,
            name_lang_key = spot.NameKey,
            location_name_lang_key = spot.NameKey,
            flavor_text_lang_key = spot.TextKey,
            locked = !host.HasOpened(spot),
            is_open = host.HasOpened(spot),
            unlock_level = spot.Level,
            // A fish that lives at several spots is marked as new at one only: the other marks would stay after the user has looked at it.
            is_new = angler.HasUnseen(tables.FishFirstAt(spot)) ? 1 : 0,
            location_bet_info = new { bet_id = bet.Id, cost = bet.Cost },
            total_fish_num = tables.FishAt(spot).Count(),
            catch_fish_num = angler.CountCaught(tables.FishAt(spot)),
            fished_boss_fish_num = angler.Book.GetValueOrDefault(boss.Id)?.Count ?? 0,
            location_phase = spot.Phases(),
            boss_feature_info = new
            {
                fish_id = boss.Id,
                medal_num = boss.Medals * boost,
                fished = angler.Book.ContainsKey(boss.Id),
            },
            boss_gauge_info = tables.Gauge(hostProgress.GaugePoints),
            boss_boost_info = new { boss_boost = boost, diff = 0 },
            boss_phase_info = new
            {
                is_boss_phase = tables.PhaseAt(hostProgress.GaugePoints) == MatchPhase.Boss,
                boss_boost = int.CreateSaturating(boost),
                remain_time_percent = 100 * (1 - hostProgress.BossTimeSpent / tables.Rules.BossTime),
            },
        };
    }
}
