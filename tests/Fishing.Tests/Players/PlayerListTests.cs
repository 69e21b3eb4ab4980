/*
 * Checks whom PlayerManager counts as being at the marina or in a team battle, and when
 * TeamBattleManager stops listening. The constructor binds the services in a container, with ann
 * as the app's own user and ann and ben on stage. The tests then hand over player records through
 * OnUserChangeHost, keyed by sender, and read the lists that result.
 */
namespace Tesmira.Fishing;

public sealed class PlayerListTests : IDisposable
{
    private readonly TestApp _app = TestApp.Start();
    private readonly PlayerManager _players;

    public PlayerListTests()
    {
        var live = new LiveService(null!, null!, null!, null!, null!) { CollabUsers = [new("ann"), new("ben")] };
        var client = new MultiGameClientService(null!);
        var container = new Container();
        container.Bind<IAppPumloIdHolder>().ToInstance(new Guest());
        container.Bind<LiveService>().ToInstance(live);
        container.Bind<MultiGameClientService>().ToInstance(client);
        container.Bind<MatchManager>().ToInstance(new MatchManager(client));
        container.Bind<MultiGameService>().ToInstance(new MultiGameService(container, null!, null!, null!, null!, null!, null!));
        container.Bind<SynchronizeCommunicator>().Single();
        // Resolve comes after the bindings, so that whatever the communicator looks up in the
        // container is there.
        _players = new(container.Resolve<SynchronizeCommunicator>(), live, null!, null!, null!);
    }

    public void Dispose() => _app.Dispose();

    [Theory]
    [InlineData("ann", "ann", true)]
    [InlineData("ben", "ann", false)]
    [InlineData("eve", "eve", false)]
    public void A_record_counts_only_for_its_sender_and_only_while_they_are_on_stage(string sender, string named, bool counts)
    {
        // The key is who sent the record, PumloId is whom it names. Ben's record naming ann is
        // ignored because the two differ, and eve's because she is not among the CollabUsers.
        _players.OnUserChangeHost(new Dictionary<string, VodoPlayer?> { [sender] = new() { PumloId = named } });
        Assert.Equal(counts ? [named] : [], _players.GetMarinaPlayersPumloIds());
    }

    [Fact]
    public void A_guest_who_asks_to_join_again_is_answered_and_listed_once()
    {
        var records = new Dictionary<string, VodoPlayer?> { ["ann"] = new() { PumloId = "ann" } };
        _players.OnUserChangeHost(records);
        // A new record under the same key, as when ann asks again. It must get a status of its
        // own, although she is already listed.
        var again = records["ann"] = new() { PumloId = "ann" };
        _players.OnUserChangeHost(records);

        Assert.NotEqual(MatchStatus.Unset, again.MatchStatus);
        Assert.Single(_players.GetMarinaPlayers());
    }

    [Fact]
    public void A_player_who_leaves_during_the_countdown_is_not_in_the_battle()
    {
        _players.OnUserChangeHost(
            new Dictionary<string, VodoPlayer?>
            {
                ["ann"] = new() { PumloId = "ann" },
                ["ben"] = new() { PumloId = "ben" },
            }
        );
        // Ben is still among the ids given to StartTeamBattle, so his InActive status is what
        // keeps him out.
        _players.GetVodoPlayerById("ben")!.MatchStatus = MatchStatus.InActive;
        _players.StartTeamBattle(new(), ["ann", "ben"]);
        Assert.Equal("ann", Assert.Single(_players.GetTeamBattlePlayers()).PumloId);
    }

    [Fact]
    public void A_battle_that_has_ended_handles_no_more_messages()
    {
        using var link = new VodoDedicatedGameService(new Preference());
        using var fish = new FishBehaviourManager(new Container(), null!, null!, null!);
        using var battle = new TeamBattleManager(_players, fish, null!, link);
        var messages = new Subject<string?>();
        var scores = battle.OnScore.ToLiveList();
        const string Score = """{"key":"team_battle_score","value":{"scores":{"MYTEAM":{"score":3},"OPPONENTTEAM":{"score":2}}}}""";
        // From here on, what is pushed into messages reaches the link as if a server had sent it.
        link.EnableProxyClient(messages);

        battle.StartFishingGame();
        messages.OnNext(Score);
        battle.EndFishingGame();
        // The same message again after the end. If the battle were still subscribed, it could add
        // a second entry to scores.
        messages.OnNext(Score);

        Assert.Equal([(1, 3, 2)], scores);
    }

    private sealed class Guest : IAppPumloIdHolder
    {
        public string PumloId => "ann";
    }
}
