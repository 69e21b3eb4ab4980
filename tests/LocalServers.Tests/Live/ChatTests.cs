/*
 * Tests the comments of a live from both ends: calls to the gateway send comments, likes, follows
 * and bans, and web sockets receive what the servers pass on. HearAsync takes the next frame from
 * a socket, so each test must read the frames in the order in which they were sent. A frame that
 * is missing or too many shows up as a wrong line at the next read, which is also how the tests
 * prove that something was not announced.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class ChatTests
{
    private static Task<ClientWebSocket> ListenAsync(HttpClient user, int live) => StreamTests.OpenAsync(user, $"comments/{live}");

    private static async Task<HttpStatusCode> SendAsync(HttpClient user, string path, object body) =>
        (await user.PostAsJsonAsync("gateway/api/" + path, body)).StatusCode;

    /// <summary>
    /// The id of the live goes out as a text here, while the calls for likes and bans send it as a
    /// number.
    /// </summary>
    private static Task<HttpStatusCode> SayAsync(HttpClient user, int live, string comment) =>
        SendAsync(user, "v1/live/comment", new { comment, mediaId = $"{live}" });

    /// <summary>
    /// Takes one receive as one whole frame, so a frame must fit into the 64 KiB. If the servers
    /// close the socket instead, the check of the type fails.
    /// </summary>
    private static async Task<JsonNode> HearAsync(ClientWebSocket socket)
    {
        var buffer = new byte[1 << 16];
        var frame = await socket.ReceiveAsync(buffer, OneMinute);
        Assert.Equal(WebSocketMessageType.Text, frame.MessageType);
        return JsonNode.Parse(buffer.AsSpan(0, frame.Count))!;
    }

    /// <summary>Who, what and of which kind, as one text.</summary>
    private static async Task<string> HearLineAsync(ClientWebSocket socket)
    {
        var frame = await HearAsync(socket);
        // For example "ben: Hi all 1", or "ben: Hi all 1 again" for a comment that is sent once
        // more to somebody who joins late.
        return $"{frame["nickname"]}: {frame["content"]} {frame["content_type"]}{((bool)frame["is_resent"]! ? " again" : "")}";
    }

    [Fact]
    public async Task All_receive_all_comments_and_late_joiners_the_latest_ones()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var eva = await servers.SignInAsync("eva");
        var live = await LiveTests.BeginAsync(anna);
        // Anna listens before ben, so both sockets get ben's arrival. Her own is not announced, as
        // the first line she hears is his.
        using var annas = await ListenAsync(anna, live);
        using var bens = await ListenAsync(ben, live);
        foreach (var socket in new[] { annas, bens })
            Assert.Equal("ben: ben joined 8", await HearLineAsync(socket));

        await SayAsync(anna, live, "こんにちは 👋🏽");
        await SayAsync(ben, live, " Hi\nall ");
        // Likes and follows are repeated on purpose. The loop below expects one line for each
        // kind, although both likes are counted at the end.
        await SendAsync(ben, "v1/live/like", new { mediaId = live });
        await SendAsync(ben, "v1/live/like", new { mediaId = live });
        foreach (var call in new[] { "follow", "unfollow", "follow" })
            await SendAsync(ben, "v1/streamer/" + call, new { targetPumloId = "user-1" });
        foreach (var socket in new[] { annas, bens })
        {
            Assert.Equal("anna: こんにちは 👋🏽 0", await HearLineAsync(socket));
            var frame = await HearAsync(socket);
            // The line break and the outer blanks are gone, and the frame is marked as the
            // listener's own on ben's socket alone.
            Assert.Equal(("Hi all", 1, socket == bens), ((string)frame["content"]!, (int)frame["content_type"]!, (bool)frame["is_self"]!));
            Assert.Equal("ben: ben likes this 2", await HearLineAsync(socket));
            Assert.Equal("ben: ben is a new follower 4", await HearLineAsync(socket));
        }
        // Only ben hears of his own follower; anna next hears of eva.
        await SendAsync(anna, "v1/streamer/follow", new { targetPumloId = "user-2" });
        Assert.Equal("anna: live_comment_follows_you 4", await HearLineAsync(bens));

        using var evas = await ListenAsync(eva, live);
        // Eva gets the two comments but not the earlier arrival, like or followers, since her own
        // arrival is the very next line.
        Assert.Equal("anna: こんにちは 👋🏽 0 again", await HearLineAsync(evas));
        Assert.Equal("ben: Hi all 1 again", await HearLineAsync(evas));
        foreach (var socket in new[] { annas, evas })
            Assert.Equal("eva: eva joined 8", await HearLineAsync(socket));
        Assert.Equal(2, (await LiveTests.StatusAsync(eva, live)).Likes);

        await LiveTests.CallAsync(anna, "v1/live/finish", live);
        // Receiving the close frame is what sets CloseStatus. It carries no comment, so a small
        // buffer will do.
        await evas.ReceiveAsync(new byte[100], OneMinute);
        Assert.Equal(4003, (int)evas.CloseStatus!);
    }

    [Fact]
    public async Task All_read_that_a_viewer_comes_back_but_not_after_a_short_network_fault()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var live = await LiveTests.BeginAsync(anna);
        using var annas = await ListenAsync(anna, live);
        // The socket is closed at the end of this statement, and ben comes back at once in the
        // next one.
        using (await ListenAsync(ben, live))
            Assert.Equal("ben: ben joined 8", await HearLineAsync(annas));
        using (var bens = await ListenAsync(ben, live))
        {
            await SayAsync(anna, live, "Hi");
            // Anna's next line is the comment and not a second arrival, which proves that the
            // quick return was not announced.
            foreach (var socket in new[] { annas, bens })
                Assert.Equal("anna: Hi 0", await HearLineAsync(socket));
        }
        // Has to be longer than the time for which the servers still take a viewer as present.
        await Task.Delay(TimeSpan.FromSeconds(8));
        using var again = await ListenAsync(ben, live);
        Assert.Equal("ben: ben joined 8", await HearLineAsync(annas));
    }

    [Fact]
    public async Task The_owner_of_a_live_can_hide_comments_and_ban_viewers()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var live = await LiveTests.BeginAsync(anna);
        using var annas = await ListenAsync(anna, live);
        // Ben comments without listening, so no arrival comes before his two comments on anna's
        // socket.
        await SayAsync(ben, live, "One");
        await SayAsync(ben, live, "Two");
        var first = await HearAsync(annas);
        var second = await HearAsync(annas);
        var viewer = new { mediaId = live, pumloId = (string)first["pumlo_id"]! };

        // Ben does not own the live, so he may not ban anybody.
        Assert.Equal(HttpStatusCode.BadRequest, await SendAsync(ben, "v2/live/comment/ban", viewer));
        Assert.Equal(
            HttpStatusCode.OK,
            await SendAsync(anna, "v2/live/comment/hide", new { mediaId = live, commentId = (string)first["comment_id"]! })
        );
        var order = (await HearAsync(annas))["comment_operation"]!;
        Assert.Equal(
            ("live_comment_hidden", (string)first["comment_id"]!),
            ((string)order["operator_message"]!, (string)order["target_comment_id"]!)
        );
        using var bens = await ListenAsync(ben, live);
        // Ben joins after the hiding and still gets the comment, with its text replaced and its
        // kind unchanged.
        Assert.Equal(["ben: live_comment_hidden 1 again", "ben: Two 1 again"], [await HearLineAsync(bens), await HearLineAsync(bens)]);

        // The ban leaves ben's socket open. He hears that his comments are hidden, and after the
        // unban gets "Two" once more, but not "One". The refused "Three" leaves no line.
        await SendAsync(anna, "v2/live/comment/ban", viewer);
        Assert.Equal(HttpStatusCode.BadRequest, await SayAsync(ben, live, "Three"));
        await SendAsync(anna, "v2/live/comment/unban", viewer);
        // The comment that was hidden by itself stays hidden.
        foreach (var line in new[] { "ben: ben joined 8", "anna: live_comment_hidden 102", "anna:  103", "ben: Two 1 again" })
            Assert.Equal(line, await HearLineAsync(bens));
        Assert.Equal(HttpStatusCode.OK, await SayAsync(ben, live, "Four"));
        Assert.Equal("ben: Four 1", await HearLineAsync(bens));
        Assert.Equal("Two", (string)second["content"]!);
    }

    [Fact]
    public async Task Empty_and_long_and_spammed_comments_are_refused()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var live = await LiveTests.BeginAsync(anna);
        // The cases are an empty text, blanks, invisible characters, 201 characters, and a live
        // that does not exist. They must not use up the allowance, as five comments still have to
        // pass below.
        foreach (
            var (where, comment) in new[] { (live, ""), (live, " \n\u3000"), (live, "\u200B\u3164"), (live, new string('w', 201)), (live + 1, "Hi") }
        )
            Assert.Equal(HttpStatusCode.BadRequest, await SayAsync(anna, where, comment));

        // Taken before the first request, so the measured time is not shorter than what the
        // servers saw. After 7 seconds there was one pause, and 5 to 10 comments may have passed.
        var startTime = Stopwatch.GetTimestamp();
        var answers = await Task.WhenAll(Enumerable.Range(0, 50).Select(_ => SayAsync(anna, live, "Spam")));
        // Five are granted at once, and five more whenever a busy machine takes another five seconds.
        var pauses = (int)(Stopwatch.GetElapsedTime(startTime).TotalSeconds / 5);
        Assert.InRange(answers.Count(answer => answer == HttpStatusCode.OK), 5, 5 + 5 * pauses);

        var stranger = new HttpClient { BaseAddress = servers.Http.BaseAddress };
        stranger.DefaultRequestHeaders.TryAddWithoutValidation("Authorization", "Bearer 1234");
        Assert.Equal(HttpStatusCode.Unauthorized, await SayAsync(stranger, live, "Hi"));
        // The servers refuse the token during the handshake, which the client reports as an
        // exception and not as a status.
        await Assert.ThrowsAsync<WebSocketException>(() => ListenAsync(stranger, live));
    }
}
