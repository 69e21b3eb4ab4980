/*
 * Checks how MedalManager takes, refunds and settles the bet of a fight, and how MedalModel holds
 * a balance to its limit. The constructor applies 250 medals with a limit of 1000 before each
 * test, and the manager's tests read the outcome through AtHand. The test of the limit works on a
 * MedalModel of its own.
 */
namespace Tesmira.Fishing;

public sealed class MedalTests : IDisposable
{
    private readonly TestApp _app = TestApp.Start();

    // These tests only calculate with balances, which needs neither the server nor the players.
    private readonly MedalManager _medals = new(null!, null!);

    public MedalTests() => _medals.Apply(new() { Medal = 250, MaxMedalNum = 1000 });

    private long AtHand => _medals.GetModel(MedalType.BringMedal).Saving.CurrentValue;

    public void Dispose() => _app.Dispose();

    [Fact]
    public void Only_one_bet_is_open_at_a_time_and_it_is_refunded_once()
    {
        // The calls run from left to right. 251 is more than the 250 at hand, 100 is taken, and
        // another 100 is refused although 150 are left, because a bet is already open.
        Assert.Equal((false, true, false), (_medals.BetMedal(251), _medals.BetMedal(100), _medals.BetMedal(100)));
        Assert.Equal(150, AtHand);
        Assert.Equal((true, false), (_medals.RefundBetMedal(), _medals.RefundBetMedal()));
        Assert.Equal(250, AtHand);
    }

    [Theory]
    [InlineData(true, 198)]
    [InlineData(false, 150)]
    public void The_end_of_a_fight_settles_the_bet(bool isLanded, long left)
    {
        _medals.BetMedal(100);
        // The 198 is the new balance, not a win added to the remaining 150. Without a catch the
        // stake of 100 is lost.
        if (isLanded)
            _medals.SetResultForFishing(198);
        else
            _medals.ReleaseBetMedal();

        Assert.False(_medals.RefundBetMedal());
        Assert.Equal(left, AtHand);
    }

    [Fact]
    public void A_balance_received_during_a_fight_does_not_refund_the_bet()
    {
        _medals.BetMedal(100);
        // The received balance of 250 still contains the stake, so the open bet must be taken off
        // again to leave 150.
        _medals.Apply(new() { Medal = 250, MaxMedalNum = 1000 });
        _medals.ReleaseBetMedal();
        Assert.Equal(150, AtHand);
    }

    [Fact]
    public void Medals_are_cut_to_their_limit()
    {
        using var medals = new MedalModel();
        medals.Initialize(250);
        Assert.Equal((300, 250), (medals.SetLimit(300), medals.Saving.CurrentValue));
        // 250 and 70 are 20 above the limit of 300. An unforced 320 yields 0, a forced one is cut
        // to 300.
        Assert.Equal((20, 0), (medals.GetExcess(70), medals.SetSafe(320)));
        Assert.Equal((300, 300), (medals.SetSafe(320, force: true), medals.Saving.CurrentValue));
        medals.SetLimit(200);
        Assert.Equal((200, -100), (medals.Saving.CurrentValue, medals.DifferenceToPrev));
        Assert.Equal((true, false), (medals.IsShortage(201), medals.IsShortage(200)));
    }
}
