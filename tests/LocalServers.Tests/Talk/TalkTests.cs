/*
 * Tests talks between users, from opening, ringing, declining and missing calls over HTTP to the
 * sockets that carry motion, states and voice. Users are numbered in the order in which they sign
 * in, so the first is "user-1", and the tests rely on that when they name a callee or somebody to
 * block. Most go through OpenAsync, CallAsync and ListAsync, then read a call's state with
 * CallOfAsync. Listing isn't a mere read: it also tells the servers that the user is there, so the
 * order of these calls matters.
 */
using System.Net;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.LocalServers;

public class TalkTests
{
    [Fact]
    public async Task A_talk_is_for_its_members_only_and_holds_six()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var eve = await servers.SignInAsync("eve");
        var talk = await OpenAsync(anna);

        Assert.Equal(HttpStatusCode.BadRequest, (await CallAsync(eve, "v2/vossel/status/get", talk)).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await CallAsync(eve, "v1/vossel/streamer/info", talk)).StatusCode);
        await Assert.ThrowsAsync<WebSocketException>(() => ConnectAsync(eve, $"talk/{talk}"));
        await Assert.ThrowsAsync<WebSocketException>(() => ConnectAsync(eve, $"voice/talk/{talk}"));
        // Anna and five guests make six, so eve is refused as the seventh. Once anna has left, the
        // same request succeeds.
        for (var guest = 0; guest < 5; guest++)
            (await CallAsync(await servers.SignInAsync($"guest{guest}"), "v1/vossel/join", talk)).EnsureSuccessStatusCode();
        Assert.Equal(HttpStatusCode.BadRequest, (await CallAsync(eve, "v1/vossel/join", talk)).StatusCode);

        using var socket = await ConnectAsync(anna, $"voice/talk/{talk}");
        (await CallAsync(anna, "v2/vossel/leave", talk)).EnsureSuccessStatusCode();
        // Leaving over HTTP must also end the voice connection that was opened before, which
        // arrives here as an empty read.
        Assert.Empty(await NextAsync(socket));
        (await CallAsync(eve, "v1/vossel/join", talk)).EnsureSuccessStatusCode();
        (await CallAsync(eve, "v1/vossel/streamer/info", talk)).EnsureSuccessStatusCode();

        // Members who are away leave the talk, even after the clock was set back.
        await servers.SendCommandAsync("clock -90d");
        await servers.SendCommandAsync("clock +1d");
        Assert.Empty(servers.Get<Talks>().All());
    }

    [Fact]
    public async Task A_call_reaches_whoever_waits_alone_but_nobody_who_is_blocked()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var eve = await servers.SignInAsync("eve");
        // Ben blocks anna, who signed in first and is therefore "user-1". The block works in both
        // directions: neither sees or can join the other's talk, and ben's own call below opens a
        // second talk instead of meeting hers.
        await BlockAsync("block");

        var talk = await OpenAsync(anna);
        var apart = await OpenAsync(ben);
        Assert.Null(await CallOfAsync(ben, talk));
        Assert.Null(await CallOfAsync(anna, apart));
        Assert.Equal(HttpStatusCode.BadRequest, (await CallAsync(anna, "v1/vossel/join", apart)).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await CallAsync(ben, "v1/vossel/join", talk)).StatusCode);

        // Another call from the same talk rings again.
        await BlockAsync("unblock");
        var firstCall = await CallOfAsync(ben, talk);
        // Opening without a callee joins a talk that is already waiting, so eve gets anna's id
        // back. This counts as a new call, which is why ben sees another call number.
        Assert.Equal(talk, await OpenAsync(eve));
        var secondCall = await CallOfAsync(ben, talk);
        Assert.NotEqual(firstCall, secondCall);

        // Whoever comes later can join, but isn't called.
        Assert.Equal((true, true), (secondCall!.Value.IsForUser, secondCall.Value.IsRinging));
        Assert.False((await CallOfAsync(await servers.SignInAsync("newcomer"), talk))!.Value.IsForUser);
        // Forty seconds are longer than a call rings. The talk stays in ben's list, but is silent.
        await servers.SendCommandAsync("clock +40s");
        Assert.False((await CallOfAsync(ben, talk))!.Value.IsRinging);

        // Nor does it ring again because somebody has joined and the callers have left.
        await CallAsync(await servers.SignInAsync("dora"), "v1/vossel/join", talk);
        await CallAsync(anna, "v2/vossel/leave", talk);
        await CallAsync(eve, "v2/vossel/leave", talk);
        Assert.False((await CallOfAsync(ben, talk))!.Value.IsRinging);

        async Task BlockAsync(string path) =>
            (await ben.PostAsJsonAsync("gateway/api/v1/streamer/" + path, new { targetPumloId = "user-1" })).EnsureSuccessStatusCode();
    }

    [Fact]
    public async Task A_call_that_finds_nobody_rings_for_the_first_who_can_be_called()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var talk = await OpenAsync(anna);
        // At this point nobody else is signed in, so the call finds no one, and its ringing time
        // then runs out.
        await ListAsync(anna);
        await servers.SendCommandAsync("clock +40s");

        var ben = await servers.SignInAsync("ben");
        // Ben has to list first so that he counts as present. Anna's next listing then reports
        // that her talk is ringing, and ben sees the call as his.
        await ListAsync(ben);
        Assert.Equal(talk, (string?)(await ListAsync(anna))["ringing"]);
        var call = await CallOfAsync(ben, talk);
        Assert.Equal((true, true), (call!.Value.IsForUser, call.Value.IsRinging));

        // Only once: neither for those who come later, nor again for whoever has declined.
        await CallAsync(ben, "v1/vossel/decline", talk);
        var eve = await servers.SignInAsync("eve");
        await ListAsync(anna);
        Assert.False((await CallOfAsync(ben, talk))!.Value.IsForUser);
        Assert.False((await CallOfAsync(eve, talk))!.Value.IsForUser);
    }

    [Fact]
    public async Task A_call_to_one_friend_is_between_the_two_who_can_decline_and_call_back()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var eve = await servers.SignInAsync("eve");

        // "user-2" is ben. A call with a callee is hidden from eve, who can neither join nor
        // decline it, and her own call to everybody opens a different talk.
        var talk = await OpenAsync(anna, callee: "user-2");
        Assert.True((await CallOfAsync(ben, talk))!.Value.IsForUser);
        Assert.Null(await CallOfAsync(eve, talk));
        foreach (var path in new[] { "v1/vossel/join", "v1/vossel/decline" })
            Assert.Equal(HttpStatusCode.BadRequest, (await CallAsync(eve, path, talk)).StatusCode);
        Assert.NotEqual(talk, await OpenAsync(eve));
        Assert.Null(await DeclinedAsync(anna));

        (await CallAsync(ben, "v1/vossel/decline", talk)).EnsureSuccessStatusCode();
        Assert.False((await CallOfAsync(ben, talk))!.Value.IsForUser);
        Assert.Equal(talk, await DeclinedAsync(anna));

        // Calling back leads into the talk that anna is still waiting in, not into a second one,
        // even though ben has just declined.
        Assert.Equal(talk, await OpenAsync(ben, callee: "user-1"));

        // Whoever calls everybody while a friend calls them meets that friend.
        Assert.Equal(await OpenAsync(eve, callee: "user-1"), await OpenAsync(anna));

        static async Task<string?> DeclinedAsync(HttpClient user) => (string?)(await ListAsync(user))["declined"];
    }

    [Fact]
    public async Task A_missed_call_is_kept_for_whoever_was_away()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");

        var talk = await OpenAsync(anna, callee: "user-2");
        // Ben has signed in but not listed yet, so the caller is told that he is away.
        Assert.Equal(talk, await AwayAsync());
        Assert.Equal(["user-1"], await MissedAsync());
        // Reading the missed calls was itself a listing by ben, so he no longer counts as away.
        // Forty seconds without another one make him away again.
        Assert.Null(await AwayAsync());
        await servers.SendCommandAsync("clock +40s");
        Assert.Equal(talk, await AwayAsync());
        await CallAsync(anna, "v2/vossel/leave", talk);
        // The missed call outlives the talk that anna has left. It goes only when ben reports it
        // as seen.
        Assert.Equal(["user-1"], await MissedAsync());

        (await ben.PostAsJsonAsync("gateway/api/v1/vossel/missed/seen", new { callers = new[] { "user-1" } })).EnsureSuccessStatusCode();
        Assert.Empty(await MissedAsync());

        // Nor is a call missed that was declined or answered.
        await CallAsync(ben, "v1/vossel/decline", await OpenAsync(anna, callee: "user-2"));
        Assert.Empty(await MissedAsync());
        talk = await OpenAsync(anna, callee: "user-2");
        await CallAsync(ben, "v1/vossel/join", talk);
        // Joining over HTTP doesn't yet count as answering. The call stays in the missed list
        // until ben has also connected to the talk's socket.
        Assert.Equal(["user-1"], await MissedAsync());
        using var socket = await ConnectAsync(ben, $"talk/{talk}");
        Assert.Empty(await MissedAsync());

        async Task<string?> AwayAsync() => (string?)(await ListAsync(anna))["away"];
        async Task<string[]> MissedAsync() => [.. (await ListAsync(ben))["missed"]!.AsArray().Select(caller => (string)caller!["pumloId"]!)];
    }

    [Fact]
    public async Task Each_channel_forwards_only_a_members_own_data()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var talk = await OpenAsync(anna);
        await CallAsync(ben, "v1/vossel/join", talk);
        var path = $"talk/{talk}";
        using ClientWebSocket statesIn = await ConnectAsync(anna, path, "audio"),
            motionIn = await ConnectAsync(anna, path),
            statesOut = await ConnectAsync(ben, path, "audio"),
            motionOut = await ConnectAsync(ben, path);

        // Only the last frame may pass. The others claim to come from user-1, or are no message at
        // all: a lone 0xFF is a truncated protobuf tag. Since the receiver reads just the first
        // frame that arrives, getting ben's own state proves that the earlier ones were dropped.
        await SendAsync(statesOut, State("user-1"), Pack("vosLoudness", new VosselLoudnessData { PumloId = "user-1" }), [0xFF], State("user-2"));
        Assert.Equal(State("user-2"), await NextAsync(statesIn));
        await SendAsync(motionOut, Motion("user-1"), [0xFF], Motion("user-2"));
        Assert.Equal(Motion("user-2"), await NextAsync(motionIn));

        static byte[] State(string user) => Pack("vosState", new VosselStateData { PumloId = user, IsMicMuted = true });
        static byte[] Motion(string user) => Pack("motion", new MotionData { AvatarMotionTrackMap = { [user] = new() } });
        // A packet carries its entry as bytes under a key. With one entry in each map, equal
        // content serializes to equal bytes here, so whole frames can be compared.
        static byte[] Pack(string key, IMessage entry) => new Packet { DataMap = { [key] = entry.ToByteString() } }.ToByteArray();
    }

    [Fact]
    public async Task In_a_live_the_owner_is_heard_and_a_viewer_is_not()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var eve = await servers.SignInAsync("eve");
        var path = $"voice/live/{await LiveTests.BeginAsync(anna)}";
        using ClientWebSocket owner = await ConnectAsync(anna, path),
            viewer = await ConnectAsync(ben, path),
            heckler = await ConnectAsync(eve, path);

        await SendAsync(heckler, [9]);
        await heckler.CloseAsync(WebSocketCloseStatus.NormalClosure, null, OneMinute); // the servers have read all before it
        await SendAsync(owner, new byte[2000], [7]);

        // The first frame to arrive is the owner's 7 behind four leading bytes. Had the viewer's 9
        // or the frame of 2000 bytes been forwarded, it would have come first.
        Assert.Equal([1, 0, 0, 0, 7], await NextAsync(viewer));
    }

    /// <param name="callee">Null calls everybody.</param>
    private static async Task<string> OpenAsync(HttpClient user, string? callee = null)
    {
        var response = await user.PostAsJsonAsync("gateway/api/v1/vossel/open", new { callee });
        return (string)JsonNode.Parse(await response.Content.ReadAsStringAsync())!["payload"]!["vosselId"]!;
    }

    private static async Task<JsonNode> ListAsync(HttpClient user) =>
        JsonNode.Parse(await (await CallAsync(user, "v1/vossel/list", "")).Content.ReadAsStringAsync())!["payload"]!;

    /// <summary>The talk's latest call; null if the talk is not in the user's list.</summary>
    private static async Task<(int Number, bool IsForUser, bool IsRinging)?> CallOfAsync(HttpClient user, string talk)
    {
        var entry = (await ListAsync(user))["talks"]!.AsArray().FirstOrDefault(entry => (string?)entry!["vosselId"] == talk);
        return entry is null ? null : ((int)entry["call"]!, (bool)entry["isForUser"]!, (bool)entry["isRinging"]!);
    }

    /// <summary>
    /// Sends both ids with every request, whoever the caller is, so a path that asks about a user
    /// gets anna. The path includes the version because the calls are spread over v1 and v2.
    /// </summary>
    private static Task<HttpResponseMessage> CallAsync(HttpClient user, string path, string vosselId) =>
        user.PostAsJsonAsync("gateway/api/" + path, new { vosselId, pumloId = "user-1" });

    private static Task<ClientWebSocket> ConnectAsync(HttpClient user, string path, string? channel = null) =>
        StreamTests.OpenAsync(user, path, channel);

    private static async Task SendAsync(ClientWebSocket socket, params byte[][] frames)
    {
        // Each array becomes one complete message. They are sent one after another because a
        // socket allows only one send at a time, and the tests depend on the order.
        foreach (var frame in frames)
            await socket.SendAsync(frame, WebSocketMessageType.Binary, true, OneMinute);
    }

    /// <summary>Empty when the servers hang up.</summary>
    private static async Task<byte[]> NextAsync(ClientWebSocket socket)
    {
        // A single read is enough because the frames in these tests are well below 4096 bytes. A
        // close message has a count of zero and so gives an empty array.
        var buffer = new byte[4096];
        return buffer[..(await socket.ReceiveAsync(buffer.AsMemory(), OneMinute)).Count];
    }
}
