/*
 * Tests the text commands that steer running servers: moving the clock, seeding random draws and
 * explaining wrong input. Each test starts its own servers, runs commands and looks at the effect
 * on the services that the servers share, such as their clock.
 */
namespace Tesmira.LocalServers;

public class CommandTests
{
    [Fact]
    public async Task Moving_the_clock_completes_waits_that_are_due()
    {
        await using var servers = await RunningServers.StartAsync();
        var clock = servers.Get<TimeProvider>();
        // Both waits run on the servers' clock, not on real time, so the command can make 23 hours
        // pass at once.
        var soon = Task.Delay(TimeSpan.FromHours(23), clock);
        var later = Task.Delay(TimeSpan.FromHours(25), clock);

        await servers.SendCommandAsync("clock +1d");
        await soon.WaitAsync(TimeSpan.FromMinutes(1));
        Assert.False(later.IsCompleted);
        // The margin of six minutes either way leaves room for the real time the test takes.
        Assert.InRange((clock.GetUtcNow() - DateTimeOffset.UtcNow).TotalHours, 23.9, 24.1);

        // An absolute time is accepted too, even one before the present.
        await servers.SendCommandAsync("clock 2001-02-03T12:00Z");
        Assert.Equal(new DateTime(2001, 2, 3), clock.GetUtcNow().Date);
    }

    [Fact]
    public async Task A_seed_repeats_a_features_random_draws_independently_of_others()
    {
        await using var servers = await RunningServers.StartAsync();
        var chance = servers.Get<Chance>();
        await servers.SendCommandAsync("seed 42");
        var first = (chance.Next("a").Next(), chance.Next("a").Next());

        await servers.SendCommandAsync("seed 42");
        // If the features shared one sequence, this use of "b" could shift what "a" draws next.
        chance.Next("b");
        Assert.Equal(first, (chance.Next("a").Next(), chance.Next("a").Next()));
        Assert.NotEqual(first.Item1, first.Item2);
    }

    /// <summary>
    /// The commands are run directly, because the text of the exception is what is checked. An
    /// unknown command is answered with one that exists.
    /// </summary>
    [Theory]
    [InlineData("nonsense", "coins")]
    [InlineData("coins many", "coins AMOUNT")]
    [InlineData("coins", "coins AMOUNT")]
    [InlineData("coins -1", "negative")]
    [InlineData("clock soon", "+1d")]
    public async Task The_reply_to_a_wrong_command_shows_its_usage(string line, string advice)
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = servers.Get<Users>().FindOrMake("anna");
        Assert.Contains(advice, (await Assert.ThrowsAsync<RefusedException>(() => servers.Get<Commands>().RunAsync(line, anna))).Message);
    }
}
