namespace Tesmira.Features;

public sealed class MultiGameLeaderboardTests
{
    [Fact]
    public void A_score_that_the_servers_refused_is_stored_later_without_a_word()
    {
        using var owner = new TestLive();
        owner.Start("Hello");
        owner.Servers("once leaderboard=500");

        var entry = owner.App.Finish(owner.Get<MultiGameLeaderboardService>().UpdateScore(8, 1, "score", 7, default), withinSeconds: 20);

        Assert.Equal(7, entry?.Score);
        Assert.Empty(owner.Errors);
    }
}
