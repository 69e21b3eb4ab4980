/*
 * Covers the life of a live from creation to its end, who may act on it, and its title and music,
 * and provides helpers that other test classes use too. A live is made in two steps: CreateAsync
 * registers it and returns its id, and a call to v1/live/start puts it on air; BeginAsync does
 * both. CallAsync returns the payload of a granted and of a refused call alike, so tests look for
 * an errorCode in it. Each test runs its own servers, and a restart calls for signing in again.
 */
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class LiveTests
{
    /// <summary>
    /// Given for an unknown live and also for somebody else's, so that a stranger gets the same
    /// answer in both cases.
    /// </summary>
    private const uint NoLive = 839122945;
    /// <summary>
    /// Given to the owner when the live is theirs but has already ended.
    /// </summary>
    private const uint NotOpen = 839122949;

    /// <summary>
    /// Does not look at the status of the reply: a refusal comes back as a payload with an
    /// errorCode, and a caller that does not read it will not notice.
    /// </summary>
    internal static async Task<JsonNode> CallAsync(HttpClient user, string path, JsonObject body)
    {
        var reply = await user.PostAsJsonAsync("gateway/api/" + path, body);
        return (await reply.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!;
    }

    /// <summary>
    /// For calls that need nothing but the id of the live.
    /// </summary>
    internal static Task<JsonNode> CallAsync(HttpClient user, string path, int live) => CallAsync(user, path, new JsonObject { ["mediaId"] = live });

    /// <summary>
    /// The live is not on air yet after this. A refusal makes it throw, as the payload then has no
    /// media.
    /// </summary>
    internal static async Task<int> CreateAsync(HttpClient user) =>
        (int)(await CallAsync(user, "v1/media/create", new JsonObject { ["title"] = "Hello" }))["media"]!["mediaId"]!;

    /// <summary>
    /// Ends the user's previous live, if one is on air. The answer to the start is not checked, so
    /// a refused start shows only in what the test does next.
    /// </summary>
    internal static async Task<int> BeginAsync(HttpClient user)
    {
        var live = await CreateAsync(user);
        await CallAsync(user, "v1/live/start", live);
        return live;
    }

    /// <summary>
    /// Sends JSON but reads the body as a binary message, without the payload wrapper that
    /// CallAsync unpacks.
    /// </summary>
    internal static async Task<Api.LiveStatusGetResponse.Types.Media> StatusAsync(HttpClient user, int live)
    {
        var reply = await user.PostAsJsonAsync("gateway/api/v2/live/status/get", new { mediaId = live });
        return Api.LiveStatusGetResponse.Parser.ParseFrom(await reply.Content.ReadAsByteArrayAsync()).Media;
    }

    [Fact]
    public async Task A_live_survives_a_restart_of_the_servers_until_its_owner_ends_it()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var live = await CreateAsync(anna);
        await CallAsync(anna, "v1/live/start", live);

        await servers.RestartAsync();
        // The client is replaced by a new one after the restart. The live must still belong to
        // her, since she ends it below.
        anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var status = await StatusAsync(ben, live);
        Assert.Equal(("Hello", "anna"), (status.Title, status.OwnerStreamer.Username));
        // The address is built from the base address as it is after the restart, so the servers
        // must give out the host and port under which they can be reached now.
        Assert.Equal($"ws://{servers.Http.BaseAddress!.Authority}/stream/{live}/view", status.SarnetServer.ViewEndpoint);
        var found = await CallAsync(ben, "v1/media/streamer/list_from_pumloid", new JsonObject { ["pumloId"] = status.OwnerPumloId });
        Assert.Equal(live, (int)found["medias"]![0]!["mediaId"]!);

        await CallAsync(anna, "v1/live/finish", live);
        // The clock was not moved in this test, so the closing time can be compared with real
        // time.
        Assert.True((await StatusAsync(ben, live)).CloseTime.ToDateTime() < DateTime.UtcNow);
    }

    [Fact]
    public async Task Beginning_another_live_ends_the_previous_one()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var first = await CreateAsync(anna);
        // Both are created before either starts, which shows that it is the second start, not the
        // creation, that ends the first live.
        var second = await CreateAsync(anna);
        await CallAsync(anna, "v1/live/start", first);
        await CallAsync(anna, "v1/live/start", second);
        // The owner gets the answer for a live of hers that has ended, rather than the one for an
        // unknown live.
        Assert.Equal(NotOpen, (uint)(await CallAsync(anna, "v1/live/finish", first))["errorCode"]!);
        Assert.Equal(second, (await StatusAsync(anna, second)).MediaId);
    }

    /// <summary>
    /// The two codes are what the owner and a stranger get for the same finished live. Starting is
    /// among the calls, so a finished live cannot be put on air again.
    /// </summary>
    [Theory]
    [InlineData("v1/live/start", NotOpen, NoLive)]
    [InlineData("v1/live/finish", NotOpen, NoLive)]
    [InlineData("v1/collab/kick_guest_all", NotOpen, NoLive)]
    public async Task Calls_about_a_finished_or_unknown_or_foreign_live_are_refused(string path, uint errorForOwner, uint errorForOthers)
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var live = await CreateAsync(anna);
        await CallAsync(anna, "v1/live/start", live);
        await CallAsync(anna, "v1/live/finish", live);

        Assert.Equal(errorForOwner, (uint)(await CallAsync(anna, path, live))["errorCode"]!);
        Assert.Equal(errorForOthers, (uint)(await CallAsync(ben, path, live))["errorCode"]!);
        // Only one live was created, so 99 is unknown, and even the owner of another live gets the
        // answer that strangers get.
        Assert.Equal(NoLive, (uint)(await CallAsync(anna, path, 99))["errorCode"]!);
    }

    [Fact]
    public async Task A_live_whose_title_is_empty_or_too_long_is_refused()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        // A blank alone counts as empty, and 101 characters are too many.
        foreach (var title in new[] { " ", new string('w', 101) })
            Assert.NotNull((await CallAsync(anna, "v1/media/create", new JsonObject { ["title"] = title }))["errorCode"]);
    }

    [Fact]
    public async Task Everybody_in_a_live_is_told_the_music_that_its_owner_chose()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var live = await BeginAsync(anna);
        // The same path reads and sets: without a track it only tells the current one, which is 0
        // until the owner chooses.
        Assert.Equal(0, (int)(await CallAsync(ben, "v1/live/music", live))["track"]!);

        await CallAsync(anna, "v1/live/music", new JsonObject { ["mediaId"] = live, ["track"] = 2 });
        await servers.SendCommandAsync("clock +40s");
        // Only the owner may set the track. Ben's attempt comes after the clock was moved, so the
        // checks below also show that it neither changed the track nor restarted its time.
        Assert.Equal(NoLive, (uint)(await CallAsync(ben, "v1/live/music", new JsonObject { ["mediaId"] = live, ["track"] = 1 }))["errorCode"]!);
        var music = await CallAsync(ben, "v1/live/music", live);
        Assert.Equal(2, (int)music["track"]!);
        // The 40 seconds come from the clock command; the 20 above them leave room for the real
        // time that the calls take.
        Assert.InRange((double)music["seconds"]!, 40, 60);
    }

    [Fact]
    public async Task A_title_is_one_line_that_can_be_seen()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        // A zero-width space and a Hangul filler: neither can be seen, so the title counts as
        // empty although it has two characters.
        Assert.NotNull((await CallAsync(anna, "v1/media/create", new JsonObject { ["title"] = "\u200B\u3164" }))["errorCode"]);
        // Two line separators and a line feed in a row become one single blank.
        var created = await CallAsync(anna, "v1/media/create", new JsonObject { ["title"] = "Up\u2028\u2028\ndown" });
        Assert.Equal("Up down", (string)created["media"]!["title"]!);
    }

    [Fact]
    public async Task Only_its_owner_can_begin_or_end_a_live()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var live = await CreateAsync(anna);
        Assert.Equal(NoLive, (uint)(await CallAsync(ben, "v1/live/start", live))["errorCode"]!);
        await CallAsync(anna, "v1/live/start", live);
        // Checked while the live is on air: ownership is tested even where the owner's own call
        // would succeed.
        Assert.Equal(NoLive, (uint)(await CallAsync(ben, "v1/live/finish", live))["errorCode"]!);
        Assert.Equal(live, (await StatusAsync(ben, live)).MediaId);
    }

    [Fact]
    public async Task A_test_live_is_visible_to_its_owner_only()
    {
        // The gift file has to be in place before the servers start, so that gift 8 exists and a
        // refusal of v1/gift/send can only be due to the live.
        await using var servers = await RunningServers.StartAsync(prepare: folder =>
            File.WriteAllText(Path.Combine(folder, "content", "master", "gifts.json"), """[{"id":8,"name":"Bear","coins":1,"mobileType":"DROP"}]""")
        );
        var anna = await servers.SignInAsync("anna");
        var eve = await servers.SignInAsync("eve");
        var test = (int)
            (await CallAsync(anna, "v1/media/create", new JsonObject { ["title"] = "Test", ["streamingType"] = 3 }))["media"]!["mediaId"]!;
        await CallAsync(anna, "v1/live/start", test);

        // The body of the last call is empty, so there the live is named by the header alone,
        // which TryAsync sends with every call.
        foreach (
            var (path, body) in new Dictionary<string, JsonObject>
            {
                ["v1/live/comment"] = new() { ["mediaId"] = test, ["comment"] = "Hi" },
                ["v1/live/like"] = new() { ["mediaId"] = test },
                ["v1/gift/send"] = new()
                {
                    ["mediaId"] = test,
                    ["giftId"] = 8,
                    ["amount"] = 1,
                    ["requestId"] = "one",
                },
                ["v1/live_gaming/game/status/get"] = [],
            }
        )
        {
            // The owner goes first with the same path and body: her success proves that the
            // request is valid, so the refusal that follows is about who asks.
            Assert.Equal(HttpStatusCode.OK, await TryAsync(anna));
            Assert.Equal(HttpStatusCode.BadRequest, await TryAsync(eve));

            async Task<HttpStatusCode> TryAsync(HttpClient user)
            {
                // Built anew for each user, as HttpClient does not send the same request message
                // twice.
                using var request = new HttpRequestMessage(HttpMethod.Post, "gateway/api/" + path)
                {
                    Headers = { { "X-PUMLO-MEDIA-ID", $"{test}" } },
                };
                request.Content = JsonContent.Create(body);
                return (await user.SendAsync(request)).StatusCode;
            }
        }
    }
}
