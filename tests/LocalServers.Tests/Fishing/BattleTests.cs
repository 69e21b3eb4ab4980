/*
 * Plays battles between two teams on a stepped clock, with anglers kept in memory, and checks
 * damage, scores, rewards and what happens when somebody leaves. The constructor builds one battle
 * and a match for each of its teams, hosted by anna and rio. A test lets hosts join with Start,
 * fishes with Hook or Land, and moves time on with Wait, which ticks both matches. Nothing happens
 * between these calls, so their order is the course of the battle. Results are read from the
 * anglers' records or from the messages that a Recorder has collected.
 */
using System.Numerics;
using System.Text;

namespace Tesmira.LocalServers;

public sealed class BattleTests
{
    private readonly TestTrip.SteppedClock _clock = new();
    private readonly TestTrip.MemoryAnglers _anglers;
    private readonly Battle _battle;

    public BattleTests()
    {
        _anglers = new TestTrip.MemoryAnglers(_clock);
        _battle = new(TestTrip.Tables.Rules, _clock, () => null);
        // A match enters itself in the team it is given, which is how Anna and Rio find it below.
        // Team order matters: anna's is the first and wins a draw.
        foreach (var (team, host) in _battle.Teams.Zip(["anna", "rio"]))
            _ = new FishingMatch(
                TestTrip.Tables,
                _anglers,
                _clock,
                new Random(1),
                TestTrip.Tables.Spots[0],
                host,
                [new User(host, host, 0, "", "")],
                team
            );
    }

    private FishingMatch Anna => _battle.Teams[0].Match;
    private FishingMatch Rio => _battle.Teams[1].Match;

    /// <summary>
    /// A claim of a million is cut to the limit, which is rounded up: 100.0003 becomes 101, 691.5
    /// becomes 692 and 405.75 becomes 406.
    /// </summary>
    [Theory]
    [InlineData(1, 1, "ATTRIBUTE_2", false, 101)] // 94.01 + 6.0098 - 0.0195
    [InlineData(50, 1, "ATTRIBUTE_1", false, 692)] // 2 × 345.75
    [InlineData(50, 50, "ATTRIBUTE_2", true, 406)] // 60 + 345.75
    public void Claimed_damage_is_limited_by_the_players_strengths(int str, int dex, string fish, bool isBoss, long most) =>
        Assert.Equal(most, new Fighter(new() { Strengths = [str, dex, 1, 1] }, 10).Attack(1_000_000, fish, isBoss, now: 0));

    [Fact]
    public void Attacks_count_no_faster_than_the_pause_between_them_allows()
    {
        var fighter = new Fighter(new(), 10);
        // A hundred attacks in ten seconds, with a pause of 0.99 seconds after each and one second of slack.
        Assert.Equal(11, Enumerable.Range(0, 100).Sum(tenth => fighter.Attack(1, "", false, tenth / 10.0)));
    }

    [Fact]
    public void The_higher_score_wins_and_is_paid_once()
    {
        Start(Anna, Rio);
        var score = Land("rio");
        Assert.Equal([0, score], _battle.Teams.Select(team => team.Score));
        // The catch is entered in the angler's book only when the battle is rewarded, not when the
        // fish is landed.
        Assert.Empty(_anglers.Read("rio").Book);
        Wait(300);
        Anna.End();
        Rio.End();
        Assert.Equal([(1, 0, 0), (1, 1, 0)], Records());
        // The first two levels take 35 and 90.
        Assert.Equal((2, 60 - 35), (_anglers.Read("anna").Season.Level, _anglers.Read("anna").Season.Exp));
        // Winning gives 120 and a fortieth of the score, in whole points. The two levels use up 35
        // + 90 = 125, so a second payment would show here.
        Assert.Equal((3, 120 + score / 40 - 125), (_anglers.Read("rio").Season.Level, _anglers.Read("rio").Season.Exp));
        Assert.Equal(1, Assert.Single(_anglers.Read("rio").Book).Value.Count);
    }

    [Fact]
    public void The_results_add_up_although_a_member_has_left()
    {
        Rio.SetMembers([new("rio", "rio", 0, "", ""), new("yuki", "yuki", 0, "", "")]);
        var rio = new Recorder();
        Rio.Join(Rio.SeatOf("rio")!, rio);
        Rio.Join(Rio.SeatOf("yuki")!, new Recorder());
        // Rio's crew has joined already, with links that the test can read, so only Anna is still
        // to come.
        Start(Anna);
        var score = Land("yuki");
        Rio.Leave(Rio.SeatOf("yuki")!);
        Wait(300);
        Assert.Contains(rio.Heard, message => message.Contains("\"has_left\":true") && message.Contains($"\"score\":{score}"));
        // Yuki's points stay with the team, but leaving early costs her the win.
        Assert.Equal((0, 1), (_anglers.Read("yuki").Status.Wins, _anglers.Read("yuki").Status.Interrupted));
    }

    [Fact]
    public void A_fish_with_hit_points_left_escapes_and_the_cast_is_used_up()
    {
        Start(Anna, Rio);
        var fish = Hook(Anna, "anna");
        // Tries to land the fish without a single attack before.
        Anna.Catch(Anna.SeatOf("anna")!, fish.Id);
        Wait(8);
        // Picking needs a cast. As the last one was used up by the escape, this must leave the
        // seat without a fish.
        Anna.Pick(Anna.SeatOf("anna")!, Anna.Shadows[0].Id);
        Assert.Equal((0, null), (_battle.Teams[0].Score, Anna.SeatOf("anna")!.Held));
    }

    [Theory]
    [InlineData(30, true)]
    [InlineData(20, false)]
    public void A_full_gauge_brings_the_boss_only_if_there_is_time_to_fish_it(double left, bool comes)
    {
        Start(Anna, Rio);
        // Time can be skipped only while the battle is running, not during its opening.
        while (!_battle.IsRunning)
            Wait(1);
        Assert.True(_battle.TrySkip(left));
        Anna.TrySetGauge(100);
        Wait(10);
        Assert.Equal(comes, Anna.Phase == MatchPhase.Boss);
    }

    /// <summary>
    /// Anna "dies" when only her connection is lost, and "leaves" when her match is ended. Either
    /// counts as an interrupted battle, while a team that never joined gets no record at all. Rio
    /// has fought one battle in each case and wins whenever anna does not.
    /// </summary>
    [Theory]
    [InlineData("stays", 1, 1, 0)]
    [InlineData("dies", 1, 0, 1)]
    [InlineData("leaves", 1, 0, 1)]
    [InlineData("never comes", 0, 0, 0)]
    public void Without_any_score_the_first_team_wins_unless_it_left_or_never_came(string anna, int battles, int wins, int interrupted)
    {
        Start(anna == "never comes" ? [Rio] : [Anna, Rio]);
        if (anna == "dies")
            Anna.Leave(Anna.SeatOf("anna")!);
        if (anna == "leaves")
            Anna.End();
        Wait(300);
        Anna.End();
        Assert.Equal([(battles, wins, interrupted), (1, 1 - wins, 0)], Records());
    }

    [Fact]
    public void A_team_whose_rival_has_left_is_told_and_wins_at_once()
    {
        Start(Anna, Rio);
        var link = new Recorder();
        Rio.Join(Rio.SeatOf("rio")!, link);
        Anna.Leave(Anna.SeatOf("anna")!);
        // A lost connection is tolerated for a while: after 4 seconds the rival has heard nothing,
        // after 9 the team counts as gone.
        Wait(4);
        Assert.DoesNotContain(link.Heard, message => message.Contains("footer_left"));
        Wait(5);
        Assert.Single(link.Heard, message => message.Contains("footer_left"));
        Assert.Equal(1, _anglers.Read("rio").Status.Wins);
        Assert.Contains(link.Heard, message => message.Contains("\"has_rival_left\":true"));
    }

    [Fact]
    public void A_host_who_returns_after_the_battle_was_decided_without_them_is_sent_home()
    {
        Start(Anna, Rio);
        Anna.Leave(Anna.SeatOf("anna")!);
        // Long enough for the battle to be decided against the absent host.
        Wait(9);
        var link = new Recorder();
        Anna.Join(Anna.SeatOf("anna")!, link);
        Assert.Single(link.Heard, message => message.Contains("quit"));
    }

    [Fact]
    public void A_battle_that_ends_on_a_full_disk_is_rewarded_once_there_is_space()
    {
        Start(Anna, Rio);
        _anglers.IsDiskFull = true;
        // The exception comes out of the tick that tries to save the rewards. The battle must stay
        // unrewarded then, so that a later tick can try again.
        Assert.Throws<DiskFullException>(() => Wait(300));
        _anglers.IsDiskFull = false;
        Wait(10);
        Anna.End();
        // One battle for each, so the failed attempt has left nothing behind that would be counted
        // twice.
        Assert.Equal([(1, 1, 0), (1, 0, 0)], Records());
    }

    /// <summary>
    /// Battles, wins and interruptions of the two hosts, anna first.
    /// </summary>
    private List<(int, int, int)> Records() =>
        [.. _battle.Teams.Select(team => _anglers.Read(team.Match.Host).Status).Select(status => (status.Battles, status.Wins, status.Interrupted))];

    /// <summary>
    /// Lets the given hosts join and waits until there are fish. If a battle is decided without
    /// any, as when a team never came, the second condition ends the loop.
    /// </summary>
    private void Start(params FishingMatch[] coming)
    {
        foreach (var match in coming)
            match.Join(match.SeatOf(match.Host)!, new Recorder());
        while (Rio.Shadows.Count == 0 && !_battle.IsDecided)
            Wait(1);
    }

    /// <summary>Returns the points for a fish that one of Rio's crew has landed.</summary>
    private long Land(string member)
    {
        var fish = Hook(Rio, member);
        while (fish.Hp > 0)
        {
            // The claim is cut to what the member's strengths allow, so a fish may take several
            // attacks. The second between them is just longer than the pause of 0.99, so none is
            // lost.
            Rio.Attack(Rio.SeatOf(member)!, fish.Id, 1000);
            Wait(1);
        }
        return (long)(fish.Rarity.Hp * fish.Color.Factor);
    }

    /// <summary>
    /// Takes a fish through the steps that must precede an attack: the line is cast, a shadow
    /// picked and the bite hit, in this order.
    /// </summary>
    private static Shadow Hook(FishingMatch match, string member)
    {
        var seat = match.SeatOf(member)!;
        var fish = match.Shadows[0];
        match.Cast(seat, Vector2.Zero);
        match.Pick(seat, fish.Id);
        match.Hit(seat, fish.Id, betId: 0);
        return fish;
    }

    private void Wait(double seconds)
    {
        // Both matches tick at the same time before the clock moves, so neither is ahead of the
        // other. If a tick throws, the clock stays where it was.
        for (var end = _clock.Seconds + seconds; _clock.Seconds < end; _clock.Seconds += TestTrip.Step)
        {
            Anna.Tick();
            Rio.Tick();
        }
    }

    private sealed class Recorder : IPlayerLink
    {
        public List<string> Heard { get; } = [];

        /// <summary>
        /// Keeps the frame as text, so that tests can search it for message names and JSON fields.
        /// </summary>
        public void Send(GameMessage message) => Heard.Add(Encoding.UTF8.GetString(message.Frame));

        public void Close() { }
    }
}
