/*
 * Drives a FishingMatch by direct calls on a clock stepped by hand, then compares medals, stakes,
 * events and phases. xUnit builds the class anew for each test case, so the trip and its two
 * joined players are not shared between cases. A fight goes through Pick, Hit and Catch in that
 * order; Player.Hook does the first two and the test calls Catch itself. Outcomes are read from
 * what Catch returns, from the stored angler and from the messages that Player has recorded.
 */
namespace Tesmira.LocalServers;

public class FishingMatchTests
{
    private readonly TestTrip _trip = new(1, "anna", "ben");
    private readonly Player _anna;
    private readonly Player _ben;

    public FishingMatchTests()
    {
        _anna = new Player(_trip, "anna");
        _ben = new Player(_trip, "ben");
        // Player.Hook fails when no free shadow is in the water, so the match gets five seconds
        // before a test begins.
        _trip.Advance(5);
    }

    private FishingMatch Match => _trip.Match;

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_fight_is_rewarded_once_even_if_its_messages_are_repeated(bool lands)
    {
        var before = _anna.Angler.Medals;
        var fish = _anna.Hook(lands);
        Match.Hit(_anna.Seat, fish, betId: 1);

        // The first Catch settles the fight. The second Catch, the repeated Hit and the minute
        // that follows must neither pay again nor stake again.
        var result = Match.Catch(_anna.Seat, fish)!;
        Assert.Null(Match.Catch(_anna.Seat, fish));
        Match.Hit(_anna.Seat, fish, betId: 1);
        _trip.Advance(60);

        Assert.Equal(lands, result.IsCatch);
        // Bet 1 costs 100. A result without FishInfo adds nothing, so 1000 medals would end as
        // 900.
        Assert.Equal(before - 100 + (result.FishInfo?.MedalNum ?? 0), _anna.Angler.Medals);
        Assert.Equal((_anna.Angler.Medals, 0), (result.LatestMedalNum, _anna.Angler.Staked));
    }

    [Fact]
    public void A_newcomers_first_fish_is_landed_and_pays_more_than_its_bet()
    {
        // Hook leaves the outcome to the draw here, so one lucky seed would prove little. Each
        // trip has its own store of anglers, which makes cleo a newcomer thirty times.
        for (var seed = 0; seed < 30; seed++)
        {
            var trip = new TestTrip(seed, "cleo");
            var cleo = new Player(trip, "cleo");
            trip.Advance(5);

            var result = trip.Match.Catch(cleo.Seat, cleo.Hook(lands: null))!;

            Assert.True(result.IsCatch);
            Assert.InRange(result.DiffMedal, 20, long.MaxValue);
        }
    }

    [Theory]
    [InlineData("leaves")]
    [InlineData("connects again")]
    [InlineData("is put ashore")]
    [InlineData("sees the match end")]
    public void An_interrupted_fight_costs_nothing(string ben)
    {
        var before = _ben.Angler.Medals;
        var fish = _ben.Hook(lands: false);

        // The text selects how the fight is cut off; the last arm stands for the end of the match.
        // A second Player for "ben" joins the same seat while the first is still connected.
        Action cut = ben switch
        {
            "leaves" => () => Match.Leave(_ben.Seat),
            "connects again" => () => _ = new Player(_trip, "ben"),
            "is put ashore" => () => Match.SetMembers([_trip.Users[0]]),
            _ => Match.End,
        };
        cut();
        _trip.Advance(60);

        // The fish can no longer be caught, the stake is back in the balance, and Anna has been
        // told that the shadow no longer just moves.
        Assert.Null(Match.Catch(_ben.Seat, fish));
        Assert.Equal((before, 0), (_ben.Angler.Medals, _ben.Angler.Staked));
        Assert.Contains(_anna.All<ShadowInfo>(), info => info.FishShadowId == fish && info.State != ShadowState.Move);
    }

    [Fact]
    public void A_bet_cannot_be_spent_again_and_is_charged_even_if_the_player_waits()
    {
        // 250 medals less the bet of 100 leave 150. The push must count the staked 100 as gone: it
        // takes nothing and the phase stays.
        _trip.Anglers.Change("anna", angler => angler.Medals = 250);
        _anna.Hook(lands: false);

        Match.PushGauge(_anna.Seat);
        // Catch is not called, so time alone has to settle the fight and charge the bet.
        _trip.Advance(30);

        Assert.Equal(150, _anna.Angler.Medals);
        Assert.Equal(MatchPhase.FirstHalf, Match.Phase);
    }

    [Theory]
    [InlineData(99, 1)] // too few medals
    [InlineData(3000, 2)] // a bet of a later level
    [InlineData(3000, -1)]
    public void An_invalid_bet_hooks_no_fish(long medals, int bet)
    {
        _trip.Anglers.Change("anna", angler => angler.Medals = medals);
        Match.Cast(_anna.Seat, new Vector2(-1.5f, -5.5f));

        // Hook returns the id of the fish even when Hit is refused, so Catch can be tried on it
        // and must find no fight.
        Assert.Null(Match.Catch(_anna.Seat, _anna.Hook(lands: true, bet)));

        // The refused bet also takes in the float that Cast put out, and it leaves the medals
        // alone.
        Assert.Null(_anna.Seat.Float);
        Assert.False(Assert.Single(_anna.All<HitAnswer>()).Success);
        Assert.Equal(medals, _anna.Angler.Medals);
    }

    [Fact]
    public void Claiming_another_players_fish_is_refused_and_not_sent_to_others()
    {
        var fish = _anna.Hook(lands: true);
        // Counted after Hook, so that Anna's own answers are included and anything Ben's attempts
        // send her would show.
        var messageCount = _anna.Messages.Count;

        Match.Pick(_ben.Seat, fish);
        Match.Hit(_ben.Seat, fish, betId: 1);
        Assert.Null(Match.Catch(_ben.Seat, fish));

        Assert.Equal(messageCount, _anna.Messages.Count);
        // The alternatives are joined by "or" under Assert.False, so all three of Ben's last
        // answers must be refusals. Last throws if one of those kinds was not sent to him.
        Assert.False(
            _ben.All<PickAnswer>().Last().Success || _ben.All<HitAnswer>().Last().Success || ((CatchResult)_ben.Events.Last().Payload!).Success
        );
        Assert.True(Match.Catch(_anna.Seat, fish)!.IsCatch);
    }

    [Fact]
    public void Fish_keep_coming_to_a_float_after_a_missed_nibble()
    {
        var far = new Vector2(-1.5f, -5.5f);
        Match.Cast(_anna.Seat, far);
        _trip.Advance(3);
        // Picking without a Hit is the missed nibble. First throws if no shadow has been lured
        // after three seconds.
        Match.Pick(_anna.Seat, Match.Shadows.First(shadow => shadow.IsLured).Id);

        _trip.Advance(30);

        var around = Match.Shadows.Where(shadow => shadow.IsLured).ToList();
        Assert.True(around.Count > 1);
        // The goals lie on a circle of 0.7 around the float. Two of them must be at least 0.2
        // apart, which on that circle is an angle of about 16 degrees.
        Assert.All(around, shadow => Assert.Equal(0.7f, Vector2.Distance(shadow.Goal, far), 0.01f));
        Assert.All(around, shadow => Assert.DoesNotContain(around, other => other != shadow && Vector2.Distance(other.Goal, shadow.Goal) < 0.2f));
    }

    [Fact]
    public void Without_acknowledgements_the_match_continues_and_resending_stops()
    {
        // Half a gauge alone does not start the next phase; Ben's push fills the rest, and 200
        // seconds are enough for the whole round to play out.
        Match.TrySetGauge(50);
        _trip.Advance(15);
        Match.PushGauge(_ben.Seat);
        _trip.Advance(200);

        // Distinct folds resent events into one, which leaves the order in which they first came.
        Assert.Equal([3, 4, 5, 6, 7, 8, 9, 1, 2, 3], _anna.Events.Distinct().Select(matchEvent => (int)matchEvent.EventType));
        // More than one copy shows that an event is resent while unacknowledged, and the upper
        // bound that resending is limited.
        Assert.InRange(_anna.Events.Count(matchEvent => matchEvent.EventId == 2), 2, 20);
        Assert.Equal((0, 0), (Match.Gauge.CurrentPoint, _anna.Angler.At(Match.Spot).GaugePoints));
        // Only what is sent from here on counts, and for thirty seconds no event may come, new or
        // resent.
        _anna.Messages.Clear();
        _trip.Advance(30);
        Assert.Empty(_anna.Events);
    }

    [Fact]
    public void A_new_phase_waits_for_the_fish_on_the_line()
    {
        var fish = _anna.Hook(lands: true);
        // The push comes while Anna's fish is hooked. Ten seconds later the phase must still be
        // the old one and her fish must still be there to catch.
        Match.PushGauge(_ben.Seat);
        _trip.Advance(10);

        Assert.Equal(MatchPhase.FirstHalf, Match.Phase);
        Assert.True(Match.Catch(_anna.Seat, fish)!.IsCatch);
    }

    [Fact]
    public void The_boss_costs_no_bet_and_rewards_each_player_once_with_their_own_boost()
    {
        // These two lost fights raise Ben's boost, which is why his share below is reckoned with
        // 42 and Anna's with 40.
        for (var i = 0; i < 2; i++)
            Match.Catch(_ben.Seat, _ben.Hook(lands: false));
        Match.TrySetGauge(100);
        _trip.Advance(40);
        // Both balances are read before the hooks. The sums below subtract nothing from them, so a
        // bet charged at the boss would show.
        var anna = _anna.Angler.Medals;
        var ben = _ben.Angler.Medals;
        var annas = _anna.Hook(lands: true);
        var bens = _ben.Hook(lands: true);

        var result = Match.Catch(_anna.Seat, annas)!;

        // Anna's catch has already settled the boss for everybody, so Ben's own Catch has nothing
        // left to return.
        Assert.Null(Match.Catch(_ben.Seat, bens));
        Assert.Equal(30 * 40, result.DiffMedal);
        // The experience from the boss lifts both to the second level, whose free medals come on
        // top: 30 * 40 = 1200 for Anna and 30 * 42 = 1260 for Ben.
        var levelUp = Reward.MedalsIn(TestTrip.Tables.Levels[1].FreeRewards);
        Assert.Equal(anna + 1200 + levelUp, _anna.Angler.Medals);
        var share = Assert.Single(result.BossCollaboBonus!);
        Assert.Equal(("ben", ben + 30 * 42 + levelUp, 30 * 42), (share.UserId, share.LatestMedalNum, share.DiffMedal));
        // Landing the boss puts Ben's boost back to 40 and empties the gauge points.
        Assert.Equal((40, 0), (_ben.Angler.BoostAt(Match.Spot), _anna.Angler.At(Match.Spot).GaugePoints));
        Assert.Equal([MatchEventType.CelebrationStart, MatchEventType.FishCatch], _ben.Events.TakeLast(2).Select(matchEvent => matchEvent.EventType));
    }

    [Fact]
    public void The_clock_of_the_boss_waits_for_its_opening_scenes()
    {
        Match.TrySetGauge(100);
        // Player acknowledges nothing by itself, so the match stays before the countdown. The loop
        // ends only when BossStart is sent.
        while (!_anna.Events.Any(matchEvent => matchEvent.EventType == MatchEventType.BossStart))
            _trip.Advance(1);
        Assert.DoesNotContain(_anna.Messages, message => message.Key == "count_down_gauge_info");

        // Both seats must confirm, here with the highest event id seen, before the countdown may
        // start.
        foreach (var player in new[] { _anna, _ben })
            Match.Acknowledge(player.Seat, _anna.Events.Max(matchEvent => matchEvent.EventId));
        _trip.Advance(1);
        Assert.Contains(_anna.Messages, message => message.Key == "count_down_gauge_info");
    }

    [Fact]
    public void The_collab_bonus_and_the_paid_gauge_work_once_a_day()
    {
        var before = _ben.Angler.Medals;
        // Each of them asks twice. Ben gains 500 once, Anna gains nothing, and the gauge stands at
        // 10 percent.
        for (var i = 0; i < 2; i++)
        {
            Match.UseCollabBonus(_anna.Seat);
            Match.UseCollabBonus(_ben.Seat);
        }
        Assert.Equal((before + 500, before, 10f), (_ben.Angler.Medals, _anna.Angler.Medals, Match.Gauge.CurrentPercent));

        Match.PushGauge(_ben.Seat);
        // The gauge is already full from Ben's push, so Anna must not be charged.
        Match.PushGauge(_anna.Seat);
        _trip.Advance(200);
        // The round has emptied the gauge, and a second push on the same day neither fills it nor
        // costs anything.
        Match.PushGauge(_ben.Seat);
        Assert.Equal(
            (before + 500 - TestTrip.Tables.Spots[0].Push, before, 0f),
            (_ben.Angler.Medals, _anna.Angler.Medals, Match.Gauge.CurrentPercent)
        );

        // The clock jumps a whole day without a tick, so the push itself has to notice the new
        // date.
        _trip.Clock.Seconds += 86_400;
        Match.PushGauge(_ben.Seat);
        Assert.Equal(100, Match.Gauge.CurrentPercent);
    }

    [Fact]
    public void A_returning_player_gets_their_result_and_the_current_phase_and_the_boss_waits_for_the_host()
    {
        var own = Match.Catch(_anna.Seat, _anna.Hook(lands: false));
        // Anna is the first user, whose id the match was created with. Without her the boss phase
        // is still there after 300 seconds, though a full round otherwise fits into 200.
        Match.Leave(_anna.Seat);
        Match.Catch(_ben.Seat, _ben.Hook(lands: false));
        Match.TrySetGauge(100);
        _trip.Advance(300);

        var back = new Player(_trip, "anna");

        // Her own lost fight comes first, as the very object Catch returned, followed by the
        // events of the current phase. Ben's result from her absence is not among them.
        Assert.Equal([16, 7, 8, 9], back.Events.Select(matchEvent => (int)matchEvent.EventType));
        Assert.Same(own, back.Events.First().Payload);
        Match.End();
        // The new match shares only the anglers with the old one, so the boss phase must have been
        // kept with them.
        _trip.StartMatch(2);
        Assert.Equal(MatchPhase.Boss, Match.Phase);
    }

    [Fact]
    public void A_new_season_sends_the_player_home_with_level_one_and_all_that_was_opened()
    {
        // The experience is given first, so that a fall back to level one can be seen after 90
        // days.
        _trip.Anglers.Change("anna", angler => angler.GainExp(1000));
        _trip.Clock.Seconds += 90 * 86_400;

        // The hook is the first call in the new season and draws the error that sends her away.
        _anna.Hook(lands: true);

        Assert.Contains("\"20001\"", _anna.Messages.Single(message => message.Key == "error").Value!.ToString());
        Assert.Equal(1, _anna.Angler.Season.Level);
        Assert.True(_anna.Angler.HasOpened(TestTrip.Tables.Spots[2]));
    }

    [Fact]
    public void Everybody_who_pulls_at_the_boss_when_it_is_landed_gets_its_experience()
    {
        var trip = new TestTrip(1, "anna", "ben", "cleo");
        var anna = new Player(trip, "anna");
        var ben = new Player(trip, "ben");
        var cleo = new Player(trip, "cleo");
        trip.Match.TrySetGauge(100);
        trip.Advance(40);
        // Ben only hooks and never calls Catch, and Cleo does neither. That alone separates who
        // gets the experience.
        ben.Hook(lands: false);

        var result = trip.Match.Catch(anna.Seat, anna.Hook(lands: true))!;

        Assert.Equal(anna.Angler.Season.Exp, ben.Angler.Season.Exp);
        Assert.Equal((2, 2, 1), (anna.Angler.Season.Level, ben.Angler.Season.Level, cleo.Angler.Season.Level));
        // OfType drops the nulls of shares that carry no result, so only Ben's remains.
        Assert.Equal(["ben"], result.BossCollaboBonus!.Select(share => share.Result?.UserId).OfType<string>());

        // The result may have been lost with the connection.
        trip.Match.Leave(ben.Seat);
        trip.Match.Leave(cleo.Seat);
        trip.Advance(300);
        // Old messages are cleared so that First sees what Join sends. Ben is owed the result,
        // while Cleo, who did not pull, must not get it.
        ben.Messages.Clear();
        cleo.Messages.Clear();
        trip.Match.Join(ben.Seat, ben);
        trip.Match.Join(cleo.Seat, cleo);
        Assert.Same(result, ben.Events.First().Payload);
        Assert.Equal(MatchEventType.CelebrationEnd, ben.Events.ElementAt(1).EventType);
        Assert.DoesNotContain(result, cleo.Events.Select(matchEvent => matchEvent.Payload));
    }

    /// <summary>Listens, and acknowledges nothing.</summary>
    private sealed class Player : IPlayerLink
    {
        private readonly TestTrip _trip;

        /// <summary>
        /// The user must belong to the crew of the trip. Seat is set before Join, and Messages
        /// already exists when Join starts to send.
        /// </summary>
        public Player(TestTrip trip, string user)
        {
            _trip = trip;
            Seat = trip.Match.SeatOf(user)!;
            trip.Match.Join(Seat, this);
        }

        public Seat Seat { get; }
        public List<GameMessage> Messages { get; } = [];
        /// <summary>
        /// Read again at each use, so a test must note a balance before the act it wants to
        /// compare.
        /// </summary>
        public Angler Angler => _trip.Anglers.Read(Seat.Id);
        /// <summary>
        /// Resent events appear again here, once for each list that carried them.
        /// </summary>
        public IEnumerable<MatchEvent> Events => All<List<MatchEvent>>().SelectMany(events => events);

        public IEnumerable<T> All<T>() => Messages.Select(message => message.Value).OfType<T>();

        /// <param name="lands">Null for the draw.</param>
        /// <param name="bet">Its id.</param>
        public int Hook(bool? lands, int bet = 1)
        {
            // The wish is stored with the angler before the fight begins, and it stays in force
            // until the next Hook.
            _trip.Anglers.Change(Seat.Id, angler => angler.Debug.LandsFish = lands);
            // Takes the most common shadow that nobody holds.
            var fish = _trip.Match.Shadows.Where(shadow => shadow.Holder is null).MinBy(shadow => shadow.Kind.Rarity)!.Id;
            _trip.Match.Pick(Seat, fish);
            _trip.Match.Hit(Seat, fish, bet);
            return fish;
        }

        public void Send(GameMessage message) => Messages.Add(message);

        public void Close() { }
    }
}
