/*
 * Tests of what a profile shows: the lines of a description, and how following and blocking change
 * what one user sees of another. The users are addressed by numbers given in order of sign-in, so
 * Anna must sign in first to be user-1, and Ben second to be user-2. The description is tested on
 * the Profiles service directly, the relations through the HTTP interface by way of CallAsync.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class ProfileTests
{
    /// <summary>
    /// Line ends become "\n", empty lines disappear and the others are trimmed. At most eight lines
    /// remain: of ten, the first seven keep their breaks and the rest is joined by spaces into "8 9
    /// 10".
    /// </summary>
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

    /// <summary>
    /// The calls run from left to right, written as name and verb. The count is of Anna's
    /// followers, so "anna follow" leaves it at 0 and appears just as "followed". A block by either
    /// side ends Ben's following, and while Anna blocks him he cannot follow anew; after her
    /// unblock he can.
    /// </summary>
    [Theory]
    [InlineData("", 0, "")]
    [InlineData("ben follow", 1, "following")]
    [InlineData("ben follow, ben follow", 1, "following")]
    [InlineData("ben follow, ben unfollow", 0, "")]
    [InlineData("anna follow", 0, "followed")]
    [InlineData("anna follow, ben follow", 1, "followed following")]
    [InlineData("ben follow, anna block", 0, "")]
    [InlineData("ben follow, ben block", 0, "")]
    [InlineData("anna block, ben follow", 0, "")]
    [InlineData("anna block, anna unblock, ben follow", 1, "following")]
    public async Task Anna_as_ben_sees_her(string calls, int followers, string relation)
    {
        await using var servers = await RunningServers.StartAsync();
        // The initializer runs in the order written, which gives Anna user-1 and Ben user-2.
        var people = new Dictionary<string, HttpClient> { ["anna"] = await servers.SignInAsync("anna"), ["ben"] = await servers.SignInAsync("ben") };
        // For the row without calls, RemoveEmptyEntries yields an empty list instead of one empty
        // call that has no verb.
        foreach (var call in calls.Split(", ", StringSplitOptions.RemoveEmptyEntries))
        {
            var words = call.Split(' ');
            // The target is the other one of the two: user-2 when Anna acts, user-1 when Ben does.
            await CallAsync(people[words[0]], words[1], new { targetPumloId = words[0] == "anna" ? "user-2" : "user-1" });
        }

        var seen = await CallAsync(people["ben"], "get", new { pumloId = "user-1" });
        Assert.Equal(followers, (int)seen["streamer"]!["followerCount"]!);
        // Turns the flags that are true into words by cutting off "is": isFollowed and isFollowing
        // give "followed following", in this fixed order.
        Assert.Equal(
            relation,
            string.Join(' ', new[] { "isFollowed", "isFollowing" }.Where(key => (bool)seen[key]!).Select(key => key[2..].ToLowerInvariant()))
        );
    }

    private static async Task<JsonNode> CallAsync(HttpClient user, string path, object body)
    {
        using var response = await user.PostAsJsonAsync("gateway/api/v1/streamer/" + path, body);
        // An answer without a payload becomes an empty object, so that calls made for their effect
        // alone need no special case. The status is not checked here; a call that failed shows in
        // what Ben sees at the end.
        return (await response.Content.ReadFromJsonAsync<JsonNode>())!["payload"] ?? new JsonObject();
    }
}
