/*
 * Exercises guest appearances in a live against running servers: applying, accepting, leaving,
 * kicking, blocking, and the sockets for chat and motion. xUnit makes a new instance for each test
 * and awaits InitializeAsync first, so a test starts with fresh servers, three signed-in clients
 * and live 1, open to two guests whom the owner must accept. Tests act through the gateway with
 * CallAsync and its wrappers, which return null or the refusal text, and then compare the stage as
 * GuestsAsync reads it. Some reach into the server's own services through _servers.Get, or move
 * its clock by command instead of waiting.
 */
using System.Diagnostics;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.LocalServers;

/// <summary>Anna gives live 1; she is "user-1", ben "user-2" and eva "user-3".</summary>
public sealed class CollabTests : IAsyncLifetime
{
    private RunningServers _servers = null!;
    private HttpClient _anna = null!;
    private HttpClient _ben = null!;
    private HttpClient _eva = null!;

    /// <summary>
    /// The order matters: signing in anna, ben and eva in this sequence gives them the ids that the
    /// tests write out, and the live must exist before EditAsync can open it to guests, as that
    /// helper edits live 1.
    /// </summary>
    public async ValueTask InitializeAsync()
    {
        _servers = await RunningServers.StartAsync();
        await SignInAsync();
        await LiveTests.BeginAsync(_anna);
        await EditAsync(2);
    }

    public ValueTask DisposeAsync() => _servers.DisposeAsync();

    [Fact]
    public async Task Only_the_owner_can_accept_guests_and_only_those_who_applied()
    {
        // Nobody has applied yet, so even the owner is refused.
        Assert.Equal("live_collab_gone", await CallAboutUserAsync(_anna, "v1/collab/request_accept", "user-2"));
        Assert.Null(await ApplyAsync(_ben));
        // The waiting request is shown to the owner (1) but not to another user (0).
        Assert.Equal(
            (1, 0),
            ((await LiveTests.StatusAsync(_anna, 1)).Collab.Requests.Count, (await LiveTests.StatusAsync(_eva, 1)).Collab.Requests.Count)
        );
        // An applicant cannot let himself in; the request must still be waiting afterwards, or the
        // owner's acceptance below would fail.
        Assert.NotNull(await CallAboutUserAsync(_ben, "v1/collab/request_accept", "user-2"));
        Assert.Null(await CallAboutUserAsync(_anna, "v1/collab/request_accept", "user-2"));
        // Eva is signed in with the debug flag, and even so none of these calls about somebody
        // else's live or guest may succeed. The paths are joined into one string only to be split
        // at the blanks.
        foreach (
            var path in "collab/kick_guest collab/kick_guest_all collab/leave_guest collab/add_guest_force media/edit media/switch live_gaming/game/end".Split(
                ' '
            )
        )
            Assert.NotNull(await CallAboutUserAsync(_eva, "v1/" + path, "user-2"));
        // Ben is still the only guest, which shows that the refused kicks and the refused forced
        // guest changed nothing.
        Assert.Equal(("ben", 2L), (await GuestsAsync(), (await LiveTests.StatusAsync(_ben, 1)).Collab.State));
        // The owner's status carries a key of 32 characters; a guest gets an empty one, although
        // he is on stage.
        Assert.Equal(
            (32, 0),
            (
                (await LiveTests.StatusAsync(_anna, 1)).StreamingServer.StreamingKey.Length,
                (await LiveTests.StatusAsync(_ben, 1)).StreamingServer.StreamingKey.Length
            )
        );
    }

    [Fact]
    public async Task The_chat_tells_when_a_guest_comes_on_stage_and_leaves_but_not_when_a_request_ends()
    {
        // Opened before anybody applies, so that a notice about Eva's withdrawn request would
        // arrive first and fail the comparison below.
        using var chat = await StreamTests.OpenAsync(_anna, "comments/1");
        Assert.Null(await ApplyAsync(_eva));
        Assert.Null(await CallAboutUserAsync(_eva, "v1/collab/leave_guest", "user-3"));
        Assert.Null(await ApplyAsync(_ben));
        Assert.Null(await CallAboutUserAsync(_anna, "v1/collab/request_accept", "user-2"));
        Assert.Null(await CallAboutUserAsync(_ben, "v1/collab/leave_guest", "user-2"));

        var buffer = new byte[1 << 12];
        foreach (var notice in (string[])["ben joined", "live_comment_joined_stage", "live_comment_left_stage"])
        {
            // One receive is taken as one whole notice, which holds while a notice fits into the
            // 4096 bytes of the buffer.
            var length = (await chat.ReceiveAsync(buffer, OneMinute)).Count;
            var frame = JsonNode.Parse(buffer.AsSpan(0, length))!;
            Assert.Equal($"ben: {notice}", $"{frame["nickname"]}: {frame["content"]}");
        }
    }

    [Fact]
    public async Task A_random_collab_accepts_everybody_with_the_password_until_it_is_full()
    {
        await EditAsync(1, random: true, password: "pear");
        // A live with a password is not offered by the random match, which answers with id 0 when
        // it has none to offer.
        Assert.Equal(0, await MatchAsync(_ben));
        for (var guess = 0; guess < 6; guess++)
            Assert.Equal("live_collab_wrong_password", await ApplyAsync(_eva, $"000{guess}"));
        // After six wrong guesses, "0000" to "0005", even the right password is refused. The count
        // does not touch other users: Ben gets in with the same password right after.
        Assert.Equal("live_collab_too_often", await ApplyAsync(_eva, "pear"));
        Assert.Null(await ApplyAsync(_ben, "pear"));

        await _servers.SendCommandAsync("clock +2m");
        // Leaving out the password removes it, and a limit of 2 leaves a free place even while Ben
        // is on stage, so the live can now be matched.
        await EditAsync(2, random: true);
        Assert.Equal(1, await MatchAsync(_eva));
    }

    [Fact]
    public async Task A_lowered_limit_applies_to_new_guests_and_the_stage_never_holds_more_than_three()
    {
        await JoinBothAsync();
        await EditAsync(1, random: true);
        // Two guests were on stage under a limit of 1. With Ben gone, Eva alone fills it, so he
        // cannot come back.
        await CallAboutUserAsync(_ben, "v1/collab/leave_guest", "user-2");
        Assert.Equal(("eva", "live_collab_full"), (await GuestsAsync(), await ApplyAsync(_ben)));

        await EditAsync(99, random: true);
        // Joins by way of the service, forced, so that the only thing left to stop a guest is the
        // size of the stage. Eva, Hana and Ren make three; Sora is turned away.
        foreach (var name in (string[])["Hana", "Ren", "Sora"])
            _servers.Get<Guests>().TryJoin(_servers.Get<Lives>().Find(1)!, _servers.Get<Users>().FindOrMake(name).Id, isForced: true);
        // Lowering the limit below the number of guests removes nobody.
        await EditAsync(1, random: true);
        Assert.Equal("eva Hana Ren", await GuestsAsync());
    }

    [Fact]
    public async Task Only_those_on_stage_can_send_motion_and_only_their_own()
    {
        // Before he is on stage the server refuses the handshake, which the client reports as an
        // exception.
        await Assert.ThrowsAsync<WebSocketException>(() => StreamTests.OpenAsync(_ben, "collab/1"));
        await JoinBothAsync();
        using var anna = await StreamTests.OpenAsync(_anna, "collab/1");
        using var ben = await StreamTests.OpenAsync(_ben, "collab/1");
        // The one acceptable frame: Ben moves only his own avatar.
        var own = Frame(new() { AvatarMotionTrackMap = { ["user-2"] = new() } });
        // In order: a frame that also moves Eva, one that moves Anna's camera, one cut short by a
        // byte so that it no longer parses, and the good one. The good one must come last, as the
        // test relies on it being the first that Anna receives.
        byte[][] frames =
        [
            Frame(new() { AvatarMotionTrackMap = { ["user-2"] = new(), ["user-3"] = new() } }),
            Frame(new() { CameraTrack = new() { CameraMap = { ["user-1"] = new() } } }),
            own[..^1],
            own,
        ];
        foreach (var frame in frames)
            await ben.SendAsync(frame, WebSocketMessageType.Binary, true, OneMinute);
        var buffer = new byte[100];
        // Equality with the good frame proves that the three before it were dropped and that they
        // did not cost Ben his connection.
        Assert.Equal(own, buffer[..(await anna.ReceiveAsync(buffer, OneMinute)).Count]);

        await CallAboutUserAsync(_anna, "v1/collab/kick_guest", "user-2");
        // Ben has read nothing from his socket until now, so this also shows that his own frame
        // was not sent back to him.
        Assert.Equal(WebSocketMessageType.Close, (await ben.ReceiveAsync(buffer, OneMinute)).MessageType);
        // One byte more than 1,048,576, sent by the owner herself: the size limit holds for her as
        // well.
        await anna.SendAsync(new byte[(1 << 20) + 1], WebSocketMessageType.Binary, true, OneMinute);
        Assert.Equal(WebSocketCloseStatus.MessageTooBig, (await anna.ReceiveAsync(buffer, OneMinute)).CloseStatus);

        // Motion travels as bytes inside a packet, under the key "motion", so it is serialized
        // twice.
        static byte[] Frame(MotionData motion) => new Packet { DataMap = { ["motion"] = motion.ToByteString() } }.ToByteArray();
    }

    [Fact]
    public async Task A_disconnected_guest_leaves_the_stage_and_a_disconnected_owner_ends_the_live()
    {
        await JoinBothAsync();
        // Eva connects and Ben does not, so only Ben should be taken for disconnected when time
        // passes.
        using var eva = await StreamTests.OpenAsync(_eva, "collab/1");
        await _servers.SendCommandAsync("clock -90d"); // must not keep anybody on air longer
        // Measured from real time, as the server's clock is now 90 days behind it.
        var setBack = DateTimeOffset.UtcNow.AddDays(-90);
        using (await StreamTests.OpenAsync(_anna, "collab/1")) // connected, or she could count as away, too, if the disk is slow
            await PassTimeUntilAsync("+5s", () => _servers.Get<Guests>().StateOf(1, "user-2") == GuestState.Left);
        Assert.Equal("eva", await GuestsAsync());
        // Anna's socket was closed at the end of the using block, so from here on she counts as
        // away.
        await PassTimeUntilAsync("+2m", () => !_servers.Get<Lives>().Find(1)!.IsOnAir);
        // The close time must follow the clock that was set back. Taken from the earlier clock it
        // would lie about 129,600 minutes (90 days) after setBack, far above 600. The wide range
        // allows for the number of two-minute steps that the loop happens to need.
        Assert.InRange((_servers.Get<Lives>().Find(1)!.CloseTime!.Value - setBack).TotalMinutes, 4, 600);
    }

    [Fact]
    public async Task The_list_of_viewers_ends_with_those_who_have_left()
    {
        // Ben comes first and leaves at once; Eva stays connected. The expected list has her in
        // front, so it is not in order of arrival.
        using (await StreamTests.OpenAsync(_ben, "comments/1")) { }
        using var eva = await StreamTests.OpenAsync(_eva, "comments/1");
        await PassTimeUntilAsync("+6s", () => _servers.Get<Presence>().IsAway(1, "user-2"));

        var response = await _servers.Http.SendAsync(_servers.HostRequest(HttpMethod.Get, "host/lives/1/viewers"));

        var viewers = (await response.Content.ReadFromJsonAsync<JsonNode>())!.AsArray();
        Assert.Equal([("eva", false), ("ben", true)], viewers.Select(static viewer => ((string)viewer!["name"]!, (bool)viewer["hasLeft"]!)));
    }

    [Fact]
    public async Task A_guest_whom_the_owner_blocks_leaves_the_stage_and_cannot_comment()
    {
        await JoinBothAsync();
        await CallAboutUserAsync(_anna, "v1/streamer/block", "user-2");
        // A single block does both: it takes Ben off the stage and bans him from the live.
        // Unblocking must lift the ban again.
        Assert.Equal(("eva", true), (await GuestsAsync(), _servers.Get<Moderation>().IsBanned(1, "user-2")));
        await CallAboutUserAsync(_anna, "v1/streamer/unblock", "user-2");
        Assert.False(_servers.Get<Moderation>().IsBanned(1, "user-2"));
    }

    [Fact]
    public async Task Moderators_can_ban_everybody_but_the_owner_and_a_ban_survives_a_restart()
    {
        Assert.NotNull(await CallAboutUserAsync(_ben, "v2/live/comment/ban", "user-3"));
        await CallAboutUserAsync(_anna, "v2/moderator/add", "user-2");
        Assert.NotNull(await CallAboutUserAsync(_ben, "v2/live/comment/ban", "user-1"));
        Assert.Null(await CallAboutUserAsync(_ben, "v2/live/comment/ban", "user-3"));

        await _servers.RestartAsync();
        // The clients are replaced by new ones after the restart; the names stay the same, and so
        // do the ids.
        await SignInAsync();
        Assert.Equal(
            ("live_comment_silenced", "live_prepare_collab_disallow"),
            (await CallAsync(_eva, "v1/live/comment", new { mediaId = "1", comment = "Hi" }), await ApplyAsync(_eva))
        );
        await CallAboutUserAsync(_anna, "v2/moderator/remove", "user-2");
        // Ben could ban Eva before; without the role he cannot lift that ban.
        Assert.NotNull(await CallAboutUserAsync(_ben, "v2/live/comment/unban", "user-3"));
    }

    [Fact]
    public async Task Likes_count_no_faster_than_a_finger_taps()
    {
        var start = Stopwatch.GetTimestamp();
        await Task.WhenAll(Enumerable.Range(0, 200).Select(_ => CallAsync(_ben, "v1/live/like", new { mediaId = 1 })));
        // The servers count 50 in five seconds. A busy machine takes longer for the calls.
        var periods = (int)(Stopwatch.GetElapsedTime(start).TotalSeconds / 5) + 2;
        Assert.InRange((await LiveTests.StatusAsync(_anna, 1)).Likes, 50, 50 * periods);
    }

    /// <summary>Null when it is granted, else the words of the refusal.</summary>
    private static async Task<string?> CallAsync(HttpClient user, string path, object body)
    {
        var reply = await user.PostAsJsonAsync("gateway/api/" + path, body);
        return reply.IsSuccessStatusCode ? null : (string)(await reply.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!["message"]!;
    }

    /// <summary>
    /// Sends the id of the live as text, while the other calls send a number; the servers take
    /// both.
    /// </summary>
    private static Task<string?> ApplyAsync(HttpClient user, string password = "") =>
        CallAsync(user, "v1/collab/request_apply", new { mediaId = "1", password });

    /// <summary>With every field that any call about somebody wants.</summary>
    private static Task<string?> CallAboutUserAsync(HttpClient user, string path, string id) =>
        CallAsync(
            user,
            path,
            new
            {
                mediaId = 1,
                pumloId = id,
                targetPumloId = id,
                moderatorPumloId = id,
                title = "Mine",
                broadcastingMethod = 0,
            }
        );

    /// <summary>
    /// Returns the id of the offered live, or 0 for none. The 0 passed in only fills the body that
    /// the shared helper sends.
    /// </summary>
    private static async Task<int> MatchAsync(HttpClient user) => (int)(await LiveTests.CallAsync(user, "v1/collab/random_match", 0))["mediaId"]!;

    private async Task SignInAsync()
    {
        _anna = await _servers.SignInAsync("anna");
        _ben = await _servers.SignInAsync("ben");
        _eva = await _servers.SignInAsync("eva", debug: true);
    }

    /// <summary>
    /// Replaces the settings of live 1 as a whole, so a password that is left out is cleared. With
    /// random, an applicant comes on stage at once (type 2); otherwise the owner has to accept
    /// (type 1). Fails the test if the edit is refused.
    /// </summary>
    private async Task EditAsync(int limit, bool random = false, string password = "") =>
        Assert.Null(
            await CallAsync(
                _anna,
                "v1/media/edit",
                new
                {
                    mediaId = 1,
                    title = "Hello",
                    isCollab = true,
                    guestsLimit = $"{limit}",
                    password,
                    collabAcceptanceType = random ? 2 : 1,
                }
            )
        );

    /// <summary>
    /// Switches to random acceptance so that both are on stage without the owner's help, Ben before
    /// Eva. The live keeps that setting and the limit of 2 afterwards.
    /// </summary>
    private async Task JoinBothAsync()
    {
        await EditAsync(2, random: true);
        Assert.Equal((null, null), (await ApplyAsync(_ben), await ApplyAsync(_eva)));
    }

    private async Task<string> GuestsAsync() =>
        string.Join(' ', (await LiveTests.StatusAsync(_anna, 1)).Collab.Guests.Select(guest => guest.Username));

    /// <summary>
    /// Moves the server's clock by step until the condition holds, with a real pause after each
    /// move so that the servers can act on the new time. How far the clock has moved in the end is
    /// therefore not fixed.
    /// </summary>
    private async Task PassTimeUntilAsync(string step, Func<bool> condition)
    {
        // Taken once, outside the loop, so that a single limit covers all rounds; when it runs
        // out, Task.Delay throws and the test fails.
        var timeout = OneMinute;
        while (!condition())
        {
            await _servers.SendCommandAsync("clock " + step);
            await Task.Delay(100, timeout);
        }
    }
}
