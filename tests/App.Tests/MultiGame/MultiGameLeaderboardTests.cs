/*
 * Makes the local server answer a leaderboard request with 500 and checks that the update still
 * returns its entry, leaving the owner's error list empty.
 */
namespace Tesmira.Features;

public sealed class MultiGameLeaderboardTests
{
    [Fact]
    public void A_failed_score_update_is_retried_without_an_error_message()
    {
        using var owner = new TestLive();
        owner.Start("Hello");
        owner.ServerCommand("once leaderboard=500");

        var entry = owner.App.Finish(owner.Get<MultiGameLeaderboardService>().UpdateScore(8, 1, "score", 7, default), withinSeconds: 20);

        Assert.Equal(7, entry?.Score);
        Assert.Empty(owner.Errors);
    }
}
