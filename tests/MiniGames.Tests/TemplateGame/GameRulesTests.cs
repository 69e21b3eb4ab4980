/*
 * Plays whole games of GameRules between an owner, a guest on stage and a viewer, and checks that
 * their devices agree on phase and points. Each test takes a running game from Started, acts
 * through a user's own game with As or sends raw messages with Forge, and compares the text that
 * Points makes for each device. The order of steps is part of each case, since it decides who is
 * connected or on stage when a press is made.
 */
namespace Tesmira.MiniGames.TemplateGame;

public class GameRulesTests
{
    [Fact]
    public void Players_score_for_themselves_and_viewers_together_until_the_owner_ends_the_game()
    {
        using var live = Started();
        live.As("owner", game => game.PushButton(true));
        live.As("ann", game => game.PushButton(false));
        live.As("eve", game => game.PushButton(true));
        live.As("owner", game => game.EndGame());
        // Comes after the end, so it must not count: ann stays at -1.
        live.As("ann", game => game.PushButton(true));

        // Someone who joins after the end must still receive the final phase and points.
        Assert.All([.. live.All, live.Join("late")], game => Assert.Equal("2: 1 -1 / 1", Points(game)));
        live.As("owner", game => game.Restart());
        Assert.All(live.All, game => Assert.Equal("1: 0 0 / 0", Points(game)));
    }

    [Fact]
    public void Who_has_left_the_stage_scores_with_the_viewers_until_they_return()
    {
        using var live = Started();
        live.As("ann", game => game.PushButton(true));
        live.OnStage.Value = ["owner"];
        live.As("ann", game => game.PushButton(true));
        // Ann keeps her first point while away: 1 on stage, 1 for the viewers, then 1 more on
        // stage give "0 2 / 1".
        live.OnStage.Value = ["owner", "ann"];
        live.As("ann", game => game.PushButton(true));

        Assert.All(live.All, game => Assert.Equal("1: 0 2 / 1", Points(game)));
    }

    /// <summary>
    /// Eve names the owner, yet scores for the viewers. A score of 100 is dropped, not cut down to
    /// 1, and types 2 and 9 add nothing.
    /// </summary>
    [Theory]
    [InlineData("eve", 1, "owner", 1, "1: 0 0 / 1")]
    [InlineData("ann", 1, "ann", 100, "1: 0 0 / 0")]
    [InlineData("ann", 2, "owner", 0, "1: 0 0 / 0")]
    [InlineData("ann", 9, "ann", 1, "1: 0 0 / 0")]
    public void A_command_counts_for_its_true_sender_and_only_as_one_press(string sender, int type, string named, int score, string points)
    {
        using var live = Started();
        live.Forge(sender, new GameStatus { InputCommand = new(type, named, score) });
        live.Forge(sender, new { inputCommand = "nonsense" });
        // No sender here is the owner, so the phase must stay 1.
        live.Forge(sender, new GameStatus { Phase = 2 }, GameMessageType.Phase);

        Assert.All(live.All, game => Assert.Equal(points, Points(game)));
    }

    [Fact]
    public void A_press_waits_for_a_disconnected_owner_who_resumes_from_the_last_phase()
    {
        using var live = Started();
        live.As("owner", game => game.PushButton(true));
        live.Kill("owner");
        live.As("ann", game => game.PushButton(true));
        live.Seconds(20);
        // The owner's own point from before the kill must come back too, not only ann's press.
        live.Join("owner");
        live.Seconds(5.1f);

        Assert.All(live.All, game => Assert.Equal("1: 1 1 / 0", Points(game)));
    }

    [Fact]
    public void The_game_survives_a_leaving_guest_and_a_lost_connection_and_a_new_relay()
    {
        using var live = Started();
        live.As("ann", game => game.Dispose());
        live.Join("ann");
        live.Disconnect("owner");
        live.As("owner", game => game.PushButton(true));
        live.Reconnect("owner");
        live.RestartRelay();
        live.As("ann", game => game.PushButton(true));

        Assert.All(live.All, game => Assert.Equal("1: 1 1 / 0", Points(game)));
    }

    [Fact]
    public void A_restart_while_disconnected_begins_after_the_reconnection()
    {
        using var live = Started();
        live.As("owner", game => game.PushButton(true));
        live.Disconnect("owner");
        // Made offline, yet it must clear the owner's earlier point on each device once the
        // connection is back.
        live.As("owner", game => game.Restart());
        live.Reconnect("owner");
        live.Seconds(1);

        Assert.All(live.All, game => Assert.Equal("1: 0 0 / 0", Points(game)));
    }

    [Fact]
    public void A_players_latest_press_is_sent_after_a_reconnection()
    {
        using var live = Started();
        live.Disconnect("ann");
        live.As("ann", game => game.PushButton(true));
        live.As("eve", game => game.PushButton(true));
        live.Reconnect("ann");
        live.Seconds(5.1f);
        live.Seconds(5.1f);

        Assert.All(live.All, game => Assert.Equal("1: 0 1 / 1", Points(game)));
    }

    [Fact]
    public void The_game_ends_for_all_when_the_owner_closes_it()
    {
        using var live = Started();
        live.As("owner", game => game.Dispose());
        // Another game may follow at once: until then, the lobby of this one would only flash up.
        Assert.All([live["ann"], live["eve"]], game => Assert.NotEqual(PartyStatus.PhaseBeforeStart, game.Phase));
        // The others leave the ended game only after the owner is back and 11 seconds have passed
        // without a new start.
        live.Join("owner");
        live.Seconds(11);

        Assert.All(live.All, game => Assert.Equal(PartyStatus.PhaseBeforeStart, game.Phase));
        live.As("owner", game => game.Start());
        Assert.All(live.All, game => Assert.Equal("1: 0 0 / 0", Points(game)));
    }

    private static TestLive<GameRules> Started()
    {
        var live = new TestLive<GameRules>(party => new(party), "owner", "ann");
        // Eve is not among the names given above, so her presses count for the viewers.
        live.Join("eve");
        live.As("owner", game => game.Start());
        return live;
    }

    /// <summary>
    /// "1: 0 2 / 1" is phase 1, owner 0, ann 2, viewers 1.
    /// </summary>
    private static string Points(GameRules game) =>
        $"{game.Phase}: {string.Join(' ', game.NowStatus.GetPlayers().Select(player => player.Point))} / {game.NowStatus.ViewerPoint}";
}
