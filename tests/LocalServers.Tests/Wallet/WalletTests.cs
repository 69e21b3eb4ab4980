/*
 * Tests that coins are neither spent twice, lost in a failed purchase nor delivered twice. A
 * command gives anna, who becomes "user-1", a known balance, then the tests use the Wallet inside
 * the running servers or the host's HTTP call and compare what is left.
 */
using System.Net.Http.Json;

namespace Tesmira.LocalServers;

public class WalletTests
{
    [Fact]
    public async Task Nobody_spends_a_coin_twice()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SendCommandAsync("coins 250", "anna");
        var wallet = servers.Get<Wallet>();

        // Twenty payments of 100 compete for 250 coins: two succeed, 18 are refused and 50 remain.
        // Recording the exceptions turns refusals into results, as otherwise WhenAll would throw.
        var tries = await Task.WhenAll(
            Enumerable.Range(0, 20).Select(_ => Task.Run(() => Record.Exception(() => wallet.Pay("user-1", 100, "test"))))
        );

        Assert.Equal(18, tries.Count(error => error is RefusedException { Code: ErrorCode.CannotPay }));
        await servers.RestartAsync();
        Assert.Equal(50, servers.Get<Wallet>().Balance("user-1"));
    }

    [Fact]
    public async Task A_failed_purchase_is_not_charged()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SendCommandAsync("coins 250", "anna");
        var wallet = servers.Get<Wallet>();

        Assert.Throws<RefusedException>(() =>
            servers
                .Get<Database>()
                .Write(_ =>
                {
                    Assert.Equal(150, wallet.Pay("user-1", 100, "test"));
                    wallet.Receive("user-1", 1, "test", "ticket");
                    // There is no look 99, so this throws after the payment and the ticket have
                    // gone through. Leaving Write with an exception must undo both, along with the
                    // history entry.
                    servers.Get<Looks>().Select("user-1", 99);
                })
        );

        Assert.Equal((250, 0), (wallet.Balance("user-1"), wallet.Balance("user-1", "ticket")));
        Assert.DoesNotContain(wallet.History("user-1", 10), payment => payment.Reason == "test");
    }

    [Fact]
    public async Task A_repeated_purchase_of_coins_is_delivered_once()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SendCommandAsync("coins 0", "anna");
        // The second "one" repeats a request id. It succeeds like the first but adds nothing, so
        // the total is 500 + 500.
        foreach (var request in new[] { "one", "one", "two" })
        {
            var order = servers.HostRequest(HttpMethod.Post, "host/users/user-1/coins");
            order.Content = JsonContent.Create(new { amount = 500, requestId = request });
            (await servers.Http.SendAsync(order)).EnsureSuccessStatusCode();
        }
        Assert.Equal(1000, servers.Get<Wallet>().Balance("user-1"));
    }
}
