namespace Tesmira.LocalServers;

public class ProfileTests
{
    [Theory]
    [InlineData("Cats\r\nPancakes\n\n Tea ", "Cats\nPancakes\nTea")]
    [InlineData("1\n2\n3\n4\n5\n6\n7\n8\n9\n10", "1\n2\n3\n4\n5\n6\n7\n8 9 10")]
    public async Task A_description_keeps_its_lines_but_not_endlessly_many(string typed, string shown)
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SignInAsync("anna");
        var profiles = servers.Get<Profiles>();
        profiles.Describe("user-1", typed);
        Assert.Equal(shown, profiles.DescriptionOf("user-1"));
    }
}
