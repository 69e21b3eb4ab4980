/*
 * Plays many seeded sessions with simulated players and checks that progress, rare fish and
 * winnings stay within limits, then checks the tables themselves for gaps and contradictions. Play
 * builds a trip, gives each of its users a SimulatedPlayer and advances the clock; the figures are
 * then taken from the host's player. Seeds make a run repeatable, so a failure points to a changed
 * table or rule and not to chance.
 */
namespace Tesmira.LocalServers;

/// <summary>Simulates the game with its real tables, and so shows what a changed number there does to it.</summary>
public class FishingBalanceTests(ITestOutputHelper output)
{
    [Fact]
    public void In_a_thousand_sessions_progress_rare_fish_and_winnings_stay_within_limits()
    {
        // Every fourth session has a crew: seed 3 gives 2 players, seed 7 gives 3 and seed 11
        // gives 4. The others are played alone.
        var players = Enumerable.Range(0, 1000).Select(seed => Play(seed, players: seed % 4 == 3 ? 2 + seed % 3 : 1, minutes: 8)).ToList();
        var results = players.SelectMany(player => player.Results).ToList();
        var bosses = TestTrip.Tables.Spots.Select(spot => spot.Boss).ToList();
        // Results without a fish are lost fights and drop out here. Bosses are left out too, as
        // they would distort the share of rare fish.
        var fish = results.Select(result => result.FishInfo).OfType<CaughtFishInfo>().Where(info => !bosses.Contains(info.FishId)).ToList();
        var rare = fish.Count(info => info.Rarity >= 4) / (double)fish.Count;
        // DiffMedal is the prize less the bet, so the bet is the prize less DiffMedal: 30 won with
        // a difference of 20 means 10 staked, and a loss of 10 without a fish means 10 as well.
        var staked = results.Sum(result => (result.FishInfo?.MedalNum ?? 0) - result.DiffMedal);
        // 1 means that players get back just what they bet. With 1000 staked and a total
        // difference of -100 it is 0.9.
        var returned = 1 + results.Sum(result => result.DiffMedal) / (double)staked;
        output.WriteLine($"rare: {rare:P1} of {fish.Count} catches; fish and boss pay back {returned:P0} of the bets");

        var bite = Spread("first bite", player => player.FirstBite);
        var level = Spread("first level", player => player.FirstLevel);
        var boss = Spread("first boss", player => player.FirstBoss);

        Assert.InRange(bite.Worst, 0, 15);
        Assert.InRange(level.Worst, 0, 180);
        Assert.InRange(boss.Median, 150, 300);
        Assert.InRange(boss.Worst, 0, 360);
        Assert.InRange(rare, 0.005, 0.03);
        Assert.InRange(returned, 0.8, 1.25);

        (double Median, double Worst) Spread(string name, Func<SimulatedPlayer, double?> time)
        {
            // Whoever never got there counts as infinitely late, so a single such player breaks
            // the limit for the worst time.
            var times = players.Select(player => time(player) ?? double.PositiveInfinity).Order().ToList();
            // The fixed indexes rely on the thousand sessions above.
            output.WriteLine($"{name}: median {times[500]:0} s, 99th percentile {times[990]:0} s, worst {times[^1]:0} s");
            return (times[500], times[^1]);
        }
    }

    [Fact]
    public void A_player_without_medals_who_loses_every_fight_can_always_continue()
    {
        var trip = new TestTrip();
        trip.Anglers.Change(
            "anna",
            angler =>
            {
                angler.EmptyBank();
                angler.Medals = 0;
                // Makes each fight end in a loss, so that medals can come only from the bank.
                angler.Debug.LandsFish = false;
                return true;
            }
        );
        var anna = new SimulatedPlayer(trip, "anna", 1);

        trip.Advance(3600);

        Assert.False(anna.WasStuck);
        // In 3600 seconds this is a visit every 36 to 360 seconds, so the bank is needed regularly
        // but not constantly.
        Assert.InRange(anna.BankVisits, 10, 100);
        Assert.InRange(anna.Results.Count, 200, 1000);
    }

    [Fact]
    public void Every_spot_has_fish_of_each_rarity_and_every_row_names_what_exists()
    {
        var tables = TestTrip.Tables;
        Assert.All(
            tables.Spots,
            spot =>
                Assert.Equal([1, 2, 3, 4, 5], tables.FishAt(spot).Where(fish => fish.Id != spot.Boss).Select(fish => fish.Rarity).Distinct().Order())
        );
        // The range includes its ends, hence the -1: Push must stay below the boss's boosted
        // prize. With 20 medals and a boost of 3 it may be 59 at most.
        Assert.All(tables.Spots, spot => Assert.InRange(spot.Push, 1, tables.Fish.Get(spot.Boss).Medals * spot.Boost - 1));
        // For the lowest bet, the boss is the best catch of a trip, also when it comes before anything was staked.
        Assert.All(
            tables.Spots,
            spot =>
                Assert.InRange(
                    tables.FishAt(spot).Where(fish => fish.Id != spot.Boss).Max(fish => fish.Medals),
                    1,
                    tables.Fish.Get(spot.Boss).Medals * spot.Boost - 1
                )
        );
        // Compares two truths, so it holds both ways: a boss must have a large shape, and a fish
        // with a large shape must be the boss of some spot.
        Assert.All(
            tables.Fish,
            fish =>
                Assert.Equal(
                    tables.Spots.Any(spot => spot.Boss == fish.Id),
                    tables.Shapes.Single(shape => shape.Id == fish.Shape).Size is "LARGE" or "HUGE"
                )
        );
        // The bank fills in equal steps, which must come out as whole medals.
        Assert.All(tables.Levels, level => Assert.Equal(0, level.Bank % tables.Rules.BankSteps));
        // Gathers the rewards of levels, logins, invitations, missions and products, so that their
        // names and texts can be looked up in both languages.
        Reward[] rewards =
        [
            .. tables.Levels.SelectMany(level => level.FreeRewards.Concat(level.PassRewards)),
            .. tables.Logins.Concat(tables.Invitations).Select(row => row.Reward),
            .. tables.Missions.Select(row => row.Reward),
            .. tables.Products.Select(row => row.Goods),
        ];
        foreach (var texts in new[] { tables.Texts(japanese: false), tables.Texts(japanese: true) })
        {
            Assert.All(rewards, reward => Assert.True(texts.ContainsKey(reward.NameKey) && texts.ContainsKey(reward.TextKey), $"{reward}"));
            Assert.DoesNotContain("", texts.Values);
        }
    }

    /// <summary>Simulates a trip, and returns the host's player.</summary>
    private static SimulatedPlayer Play(int seed, int players, int minutes)
    {
        var trip = new TestTrip(seed, [.. Enumerable.Range(0, players).Select(number => $"player-{number}")]);
        // Each player gets a seed of their own, apart from the trip's: for seed 7 these are 10007,
        // 20007 and so on. As seeds stay below 1000, no two sessions share one.
        var crew = trip.Users.Select((user, number) => new SimulatedPlayer(trip, user.Id, 10_000 * (number + 1) + seed)).ToList();
        trip.Advance(60 * minutes);
        // Checks the whole crew, although only the host is returned.
        Assert.DoesNotContain(crew, player => player.WasStuck);
        return crew[0];
    }
}
