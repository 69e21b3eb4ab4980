/*
 * Checks what users find in the pages around lives: the list, the random match, missions, and a
 * streamer's own figures. Each test starts its own servers and signs users in one by one; ids
 * follow that order, so the second user is "user-2" and the first live is 1. Requests go through
 * CallAsync, where null means refused and any other failure throws. Tests that depend on days set
 * the clock to a fixed noon first and then move it by command.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public sealed class LivePagesTests
{
    [Fact]
    public async Task A_test_live_stays_hidden_through_an_edit()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        // Streaming type 3 makes it a test live, which is what the rest of the test relies on.
        await CallAsync(anna, "v1/media/create", new { title = "Test", streamingType = 3 });
        await CallAsync(anna, "v1/live/start", new { mediaId = 1 });
        // The edit asks for type 0 and for random guests, both of which would expose an ordinary
        // live. It is granted, yet must not lift the hiding.
        Assert.NotNull(
            await CallAsync(
                anna,
                "v1/media/edit",
                new
                {
                    mediaId = 1,
                    title = "Still a test",
                    streamingType = 0,
                    isCollab = true,
                    guestsLimit = 3,
                    collabAcceptanceType = 2,
                }
            )
        );
        // Gives the list an ordinary live, number 2, so that the check below cannot pass merely
        // because the list is empty. That live takes no guests, so the random match still has to
        // answer 0.
        await LiveTests.BeginAsync(ben);

        Assert.Equal([2], (await ListedForAsync(ben)).Select(live => (int)live!["mediaId"]!));
        Assert.Null(await CallAsync(ben, "v2/live/status/get", new { mediaId = 1 }));
        Assert.Equal(0, (int)(await CallAsync(ben, "v1/collab/random_match", new { }))!["payload"]!["mediaId"]!);
        foreach (var socket in new[] { "stream/1/view", "comments/1" })
            await Assert.ThrowsAsync<System.Net.WebSockets.WebSocketException>(() => StreamTests.OpenAsync(ben, socket));
    }

    [Fact]
    public async Task Lives_of_those_whom_one_follows_are_listed_first()
    {
        await using var servers = await RunningServers.StartAsync();
        // The lives get the ids 1, 2 and 3 in the order of the names, each belonging to the user
        // with the same number.
        foreach (var name in new[] { "anna", "ben", "eva" })
            await LiveTests.BeginAsync(await servers.SignInAsync(name));
        var mia = await servers.SignInAsync("mia");
        await CallAsync(mia, "v1/streamer/follow", new { targetPumloId = "user-2" });

        var listed = (await CallAsync(mia, "v1/live/list", new { }))!["payload"]!["contents"]![0]!["segments"]![0]!["medias"]!.AsArray();
        // Ben's live comes first because Mia follows him; of the other two, the later one precedes
        // the earlier.
        Assert.Equal([2, 3, 1], listed.Select(live => (int)live!["mediaId"]!));
    }

    [Fact]
    public async Task Setting_the_clock_back_neither_ends_nor_revives_a_live()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        await LiveTests.BeginAsync(anna);
        await servers.SendCommandAsync("clock -90d");
        // Opening throws if the server refuses the socket, so getting both shows that the live is
        // still on air, although it now began 90 days in the future.
        foreach (var socket in new[] { "stream/1/publish", "comments/1" })
            (await StreamTests.OpenAsync(anna, socket)).Dispose();

        await LiveTests.CallAsync(anna, "v1/live/finish", 1);
        // Puts the present before the moment at which the live ended. A server that only asked
        // whether the closing time has passed would count it as on air again.
        await servers.SendCommandAsync("clock -1d");
        Assert.Empty(servers.Get<Lives>().OnAir());
    }

    [Fact]
    public async Task A_completed_mission_is_rewarded_once_a_day()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SendCommandAsync("clock 2030-01-01T12:00Z"); // or midnight could come between the two claims
        var anna = await servers.SignInAsync("anna");
        // Without a live there is nothing to reward yet.
        Assert.False(await ClaimAsync());
        await LiveTests.BeginAsync(anna);
        Assert.Equal((true, true), (await ClaimAsync(), await ClaimAsync())); // as after a lost answer
        // Both claims were granted, but the wallet holds only one reward.
        Assert.Equal(10_100, servers.Get<Wallet>().Balance("user-1"));
        await servers.SendCommandAsync("clock +1d");
        await LiveTests.BeginAsync(anna);
        Assert.True(await ClaimAsync());

        // A clock that was ahead once gives no reward on each day until then.
        await servers.SendCommandAsync("clock +400d");
        // The inner call runs first: a live begins and ends on a day more than a year ahead.
        await LiveTests.CallAsync(anna, "v1/live/finish", await LiveTests.BeginAsync(anna));
        // From 2 January, 400 days forward and 398 back lead to 4 January 2030. No live was begun
        // on that day, so the claim must fail in spite of the one recorded in the future.
        await servers.SendCommandAsync("clock -398d");
        Assert.False(await ClaimAsync());

        // True when the claim is granted, which a repeated claim on the same day is as well.
        async Task<bool> ClaimAsync() => await CallAsync(anna, "v1/mission/claim", new { missionId = 1 }) is not null;
    }

    [Fact]
    public async Task Whoever_watches_several_lives_is_one_viewer_for_the_mission()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SendCommandAsync("clock 2030-01-01T12:00Z");
        var anna = await servers.SignInAsync("anna");
        // Signed in only so that "user-2" and "user-3" exist; their clients are not needed.
        foreach (var name in new[] { "ben", "eva" })
            await servers.SignInAsync(name);
        foreach (
            var viewers in (string[][])
                [
                    ["user-2"],
                    ["user-2", "user-3"],
                    ["user-2"],
                ]
        )
        {
            // Each round begins a new live of the same owner, and the viewers are added straight
            // to the service, without a socket.
            var live = await LiveTests.BeginAsync(anna);
            foreach (var viewer in viewers)
                servers.Get<Lives>().AddViewer(live, viewer);
        }
        var today = servers.Get<Standings>().Today("user-1");
        // The three lives had 1 + 2 + 1 = 4 viewers, but these were only 2 different people. The
        // mission goes by people, so its claim is still refused.
        Assert.Equal((4, 2), (today.Viewers, today.People));
        Assert.Null(await CallAsync(anna, "v1/mission/claim", new { missionId = 2 }));
    }

    [Fact]
    public async Task A_streamer_gets_their_likes_and_their_number_of_streaming_days()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SendCommandAsync("clock 2030-01-01T12:00Z");
        var anna = await servers.SignInAsync("anna");
        await LiveTests.BeginAsync(anna);
        await CallAsync(await servers.SignInAsync("ben"), "v1/live/like", new { mediaId = 1 });
        Assert.Equal((1, 1), await OwnAsync());
        await servers.SendCommandAsync("clock +1d");
        // The next day counts as a second streaming day although no other live was begun; the like
        // is kept.
        Assert.Equal((1, 2), await OwnAsync());

        async Task<(int Likes, int Day)> OwnAsync()
        {
            var own = (await CallAsync(anna, "v1/streamer/owner/get", new { isLatestCounting = false }))!["payload"]!;
            return ((int)own["streamer"]!["likes"]!, (int)own["totalBroadcastStatus"]!["today"]!);
        }
    }

    /// <summary>
    /// The calls are run in the given order, so the second case shows that unblocking undoes
    /// everything that the first one checks.
    /// </summary>
    [Theory]
    [InlineData("block", false)]
    [InlineData("block unblock", true)]
    public async Task A_blocked_user_neither_finds_nor_enters_a_live(string calls, bool mayEnter)
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        await LiveTests.BeginAsync(anna);
        // Opens the live to random guests without a password; otherwise the random match would
        // give 0 for Ben even when he is not blocked.
        await CallAsync(
            anna,
            "v1/media/edit",
            new
            {
                mediaId = 1,
                title = "Drop in",
                isCollab = true,
                guestsLimit = 3,
                collabAcceptanceType = 2,
            }
        );
        foreach (var call in calls.Split(' '))
            await CallAsync(anna, "v1/streamer/" + call, new { targetPumloId = "user-2" });

        Assert.Equal(mayEnter ? 1 : 0, (await ListedForAsync(ben)).Count);
        Assert.Equal(mayEnter ? 1 : 0, (int)(await CallAsync(ben, "v1/collab/random_match", new { }))!["payload"]!["mediaId"]!);
        Assert.Equal(mayEnter, await CallAsync(ben, "v1/live/like", new { mediaId = 1 }) is not null);
        Assert.Equal(mayEnter, await CallAsync(ben, "v1/live/comment", new { mediaId = 1, comment = "Hi" }) is not null);
        // Only the refusal is checked here, as OpenAsync throws when the handshake fails.
        if (!mayEnter)
            await Assert.ThrowsAsync<System.Net.WebSockets.WebSocketException>(() => StreamTests.OpenAsync(ben, "comments/1"));
    }

    /// <summary>
    /// Reads the first segment of the first content block, which is where the tests expect the
    /// lives.
    /// </summary>
    private static async Task<JsonArray> ListedForAsync(HttpClient user) =>
        (await CallAsync(user, "v1/live/list", new { }))!["payload"]!["contents"]![0]!["segments"]![0]!["medias"]!.AsArray();

    /// <summary>Null when the call is refused.</summary>
    private static async Task<JsonNode?> CallAsync(HttpClient user, string path, object body)
    {
        // Only status 400 counts as a refusal. Other errors throw, so a crash in the server cannot
        // pass for a refused call.
        using var response = await user.PostAsJsonAsync("gateway/api/" + path, body);
        return response.StatusCode == System.Net.HttpStatusCode.BadRequest
            ? null
            : await response.EnsureSuccessStatusCode().Content.ReadFromJsonAsync<JsonNode>();
    }
}
