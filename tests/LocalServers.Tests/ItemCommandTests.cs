/*
 * Sends the item command on behalf of anna and checks that the item with the id 2 is then the one
 * she has.
 */
namespace Tesmira.LocalServers;

public class ItemCommandTests
{
    [Fact]
    public async Task A_command_gives_a_user_an_item()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SignInAsync("anna");

        await servers.SendCommandAsync("item 2", user: "anna");

        Assert.Equal(2, (int)Assert.Single(servers.Get<Looks>().ItemsOf("user-1"))!["id"]!);
    }
}
