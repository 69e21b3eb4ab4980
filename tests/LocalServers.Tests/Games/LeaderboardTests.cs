/*
 * Tests the leaderboard of a game through HTTP: which scores are accepted, how ranks are given and
 * that lives are kept apart. A test starts servers with one game, signs users in, begins a live
 * and then sends its requests through AskAsync, which names the game and the live in headers. The
 * live must exist first because its number goes into each request.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class LeaderboardTests
{
    /// <summary>
    /// The id must equal the game id that AskAsync sends in its header.
    /// </summary>
    private const string Games = """[{"id":1,"name":"Taps","serviceName":"taps"}]""";

    [Fact]
    public async Task Invalid_scores_of_one_user_do_not_break_the_leaderboard()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var live = await LiveTests.BeginAsync(anna);

        // A score may come as a string or as a number. Both are listed as strings.
        await AskAsync(anna, live, "update", """{"name":"score","score":"70"}""");
        await AskAsync(ben, live, "update", """{"name":"score","score":5}""");
        // Too long, too large for 32 bits, negative, fractional, empty or of another type: each is
        // answered with ok set to false, and ben's earlier 5 must survive them all.
        foreach (var invalidScore in new[] { $"\"{new string('9', 200)}\"", "99999999999", "-1", "1.5", "\"\"", "null", "[]", "true" })
            Assert.False((bool)(await AskAsync(ben, live, "update", $$"""{"name":"score","score":{{invalidScore}}}"""))["ok"]!, invalidScore);

        var page = (await AskAsync(ben, live, "list", """{"name":"score","count":10}"""))["payload"]!["leaderboardEntries"]!.AsArray();
        Assert.Equal(["70", "5"], page.Select(entry => (string?)entry!["score"]));
    }

    [Fact]
    public async Task Equal_scores_share_a_rank()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var live = await LiveTests.BeginAsync(anna);
        foreach (var (name, score) in new[] { ("ben", 7), ("cleo", 9), ("dora", 9), ("emil", 9) })
            await AskAsync(await servers.SignInAsync(name), live, "update", $$"""{"name":"score","score":{{score}}}""");

        // The offset skips cleo, the first of the three who have 9 points. Dora and emil still
        // have rank 1 although they open the page, and ben has rank 4 because three players are
        // ahead of him.
        var page = (await AskAsync(anna, live, "list", """{"name":"score","offset":1,"count":3}"""))["payload"]!["leaderboardEntries"]!.AsArray();
        Assert.Equal(["dora 1", "emil 1", "ben 4"], page.Select(entry => $"{entry!["player"]!["nickname"]} {entry["rank"]}"));
    }

    [Fact]
    public async Task Each_live_has_its_own_scores()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var first = await LiveTests.BeginAsync(anna);
        await AskAsync(anna, first, "update", """{"name":"score","score":"7"}""");
        var second = await LiveTests.BeginAsync(anna);

        // Nothing was sent for the second live, so its score reads as 0, while the first live's 7
        // can still be read after the second has begun.
        Assert.Equal(("7", "0"), (await OwnAsync(anna, first), await OwnAsync(anna, second)));
    }

    private static async Task<string?> OwnAsync(HttpClient user, int live) =>
        (string?)(await AskAsync(user, live, "get", """{"name":"score"}"""))["payload"]!["leaderboardEntry"]!["score"];

    private static Task<RunningServers> StartAsync() =>
        RunningServers.StartAsync(prepare: folder => File.WriteAllText(Path.Combine(folder, "content", "master", "live-games.json"), Games));

    /// <summary>
    /// The body is raw JSON text, so that tests can send values of the wrong type. The HTTP status
    /// is not checked here; callers look at the returned JSON.
    /// </summary>
    private static async Task<JsonNode> AskAsync(HttpClient user, int live, string verb, string body)
    {
        using var request = new HttpRequestMessage(HttpMethod.Post, "games/api/v1/leaderboard/entry/" + verb)
        {
            Headers = { { "X-PUMLO-GAME-ID", "1" }, { "X-PUMLO-MEDIA-ID", $"{live}" } },
            Content = new StringContent(body),
        };
        return (await (await user.SendAsync(request)).Content.ReadFromJsonAsync<JsonNode>())!;
    }
}
