/*
 * Tests the servers over HTTP, from authorization and saved looks to injected faults, shutdown and
 * the protobuf catalogue. Each test starts its own RunningServers, signs users in to get clients
 * with their tokens, and posts through CallAsync or LooksAsync. Commands sent to the servers
 * change how later calls are answered until another command undoes it, so their order within a
 * test matters.
 */
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class ServersTests
{
    /// <summary>
    /// Without a body an empty JSON object is sent, not null. The reply has to be JSON even when
    /// the call fails, because the tests read error details from it too.
    /// </summary>
    private static async Task<(HttpStatusCode Status, JsonObject Body)> CallAsync(HttpClient user, string path, JsonObject? body = null)
    {
        var reply = await user.PostAsJsonAsync("gateway/api/v1/" + path, body ?? []);
        return (reply.StatusCode, (await reply.Content.ReadFromJsonAsync<JsonObject>())!);
    }

    private static async Task<JsonObject> LooksAsync(HttpClient user) => (await CallAsync(user, "avatar/list")).Body["payload"]!.AsObject();

    [Fact]
    public async Task Only_a_valid_token_gets_answers()
    {
        await using var servers = await RunningServers.StartAsync();
        // Null stands for no header at all. The others are a scheme without a token, a token that
        // nobody was given, and a different scheme.
        foreach (var token in new[] { null, "Bearer ", "Bearer 1234", "Basic x" })
        {
            var stranger = new HttpClient { BaseAddress = servers.Http.BaseAddress };
            // The checked way of adding a header can reject malformed values before they are sent,
            // so validation is skipped to let them reach the servers.
            if (token != null)
                stranger.DefaultRequestHeaders.TryAddWithoutValidation("Authorization", token);
            var (status, body) = await CallAsync(stranger, "avatar/list");
            Assert.Equal(HttpStatusCode.Unauthorized, status);
            Assert.Equal(1359020083u, (uint)body["payload"]!["errorCode"]!);
        }
        // Signing a user in is the host's privilege. This client sends no host key, so it is
        // turned away as well.
        Assert.Equal(HttpStatusCode.Unauthorized, (await servers.Http.PostAsync("host/session/anna", null)).StatusCode);
    }

    [Fact]
    public async Task A_new_user_has_a_look_and_changes_survive_a_restart()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        Assert.Single((await LooksAsync(anna))["avatars"]!.AsArray());

        // A new user already has look 0, so saving id 1 adds a second look instead of replacing
        // the first. Both it and the selection must be there after the restart.
        await CallAsync(anna, "avatar/update", new JsonObject { ["avatar"] = RunningServers.Look(1) });
        await CallAsync(anna, "avatar/select", new JsonObject { ["avatarId"] = 1 });
        await servers.RestartAsync();

        var looks = await LooksAsync(await servers.SignInAsync("anna"));
        Assert.Equal(2, looks["avatars"]!.AsArray().Count);
        Assert.Equal(1, (int)looks["currentId"]!);
        // Ben is new and still starts with a single look, so what anna saved is hers alone.
        Assert.Single((await LooksAsync(await servers.SignInAsync("ben")))["avatars"]!.AsArray());
    }

    /// <summary>
    /// Each row is a path and a raw body that must be refused for a user who has only look 0.
    /// Bodies are text because some aren't valid JSON, such as the truncated or empty one. Id 5 is
    /// refused though id 1 would be accepted as the next slot, and deleting look 0 would leave the
    /// user with none. In the first multi row the first look is fine and the second has no body, so
    /// a save in part would show up.
    /// </summary>
    public static TheoryData<string, string> Refused =>
        new()
        {
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[{"id":2}]}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[{"id":99}]}}""" },
            { "avatar/update", """{"avatar":{"id":5,"base_body":"F001","parts_sets":[]}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"X","parts_sets":[]}}""" },
            { "avatar/update", """{"avatar":7}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[null]}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[],"tall":1e20}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[{"id":1,"texture":"../x"}]}}""" },
            { "avatar/update", $$$"""{"avatar":{"id":0,"base_body":"F001","parts_sets":[],"name":"{{{new string('w', 101)}}}"}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[],"tall":"high"}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[],"tall":1e99}}""" },
            { "avatar/update", """{"avatar":{"id":0,"base_body":"F001","parts_sets":[],"name":"\ud800"}}""" },
            { "avatar/update", """{"avatar":{"id":0,"id":1,"base_body":"F001","parts_sets":[]}}""" },
            { "avatar/update", """{"avatar":""" },
            { "avatar/update", "" },
            { "avatar/get", """{"pumloId":"user-9"}""" },
            { "avatar/select", """{"avatarId":"0"}""" },
            { "avatar/delete", """{"avatarId":0}""" },
            { "avatar/update/multi", """{"avatars":[{"id":0,"base_body":"M001","parts_sets":[]},{"id":1,"parts_sets":[]}],"selectAvatarId":0}""" },
            { "avatar/update/multi", """{"avatars":[{"id":0,"base_body":"M001","parts_sets":[]}],"selectAvatarId":1}""" },
        };

    [Theory, MemberData(nameof(Refused))]
    public async Task An_invalid_save_changes_nothing(string path, string body)
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        // The whole list is compared as text, so a changed look, order or selection fails the
        // test, not just a changed count.
        var before = (await LooksAsync(anna)).ToJsonString();

        // StringContent sends the text exactly as written, whereas posting it as JSON would turn
        // it into a quoted string.
        var reply = await anna.PostAsync("gateway/api/v1/" + path, new StringContent(body));

        Assert.Equal(HttpStatusCode.BadRequest, reply.StatusCode);
        Assert.NotEqual("", (string?)(await reply.Content.ReadFromJsonAsync<JsonObject>())!["payload"]!["detailedError"]);
        Assert.Equal(before, (await LooksAsync(anna)).ToJsonString());
    }

    [Fact]
    public async Task Deleting_a_look_frees_its_slot_and_keeps_the_selected_one()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        // Each look's height equals its original id, which makes it recognisable after the ids
        // have shifted. Id 0 overwrites the look that a new user starts with.
        for (var id = 0; id < 3; id++)
        {
            var look = RunningServers.Look(id);
            look["tall"] = id;
            await CallAsync(anna, "avatar/update", new JsonObject { ["avatar"] = look });
        }
        await CallAsync(anna, "avatar/select", new JsonObject { ["avatarId"] = 2 });

        Assert.Equal(HttpStatusCode.OK, (await CallAsync(anna, "avatar/delete", new JsonObject { ["avatarId"] = 1 })).Status);

        var looks = await LooksAsync(anna);
        // Before the deletion the pairs of id and height were (0, 0), (1, 1) and (2, 2), with 2
        // selected. Removing 1 moves the last look down to id 1. The selection has to follow it
        // from 2 to 1, or it would point past the end.
        Assert.Equal([(0, 0), (1, 2)], looks["avatars"]!.AsArray().Select(look => ((int)look!["id"]!, (int)look["tall"]!)));
        Assert.Equal(1, (int)looks["currentId"]!);
    }

    /// <summary>
    /// The second address exists, but only for POST, so a GET is answered like an unknown one. Even
    /// these replies carry a JSON body with "ok" set to false.
    /// </summary>
    [Theory]
    [InlineData("gateway/api/v1/nobody")]
    [InlineData("gateway/api/v1/avatar/list")]
    [InlineData("bundles/missing.zip")]
    public async Task An_unknown_address_gets_404(string path)
    {
        await using var servers = await RunningServers.StartAsync();
        var reply = await servers.Http.GetAsync(path);
        Assert.Equal(HttpStatusCode.NotFound, reply.StatusCode);
        Assert.False((bool)(await reply.Content.ReadFromJsonAsync<JsonObject>())!["ok"]!);
    }

    [Fact]
    public async Task Commands_make_the_servers_fail_and_stop()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");

        // A fault stays on its path until "well" and leaves other paths alone, which the second
        // call shows.
        await servers.SendCommandAsync("fault avatar/list=503");
        Assert.Equal(HttpStatusCode.ServiceUnavailable, (await CallAsync(anna, "avatar/list")).Status);
        Assert.Equal(HttpStatusCode.OK, (await CallAsync(anna, "streamer/owner/get")).Status);

        await servers.SendCommandAsync("stop");
        // Stopped servers give no reply at all, so the client throws instead of returning a
        // status. "well" then ends both the stop and the earlier fault.
        await Assert.ThrowsAsync<HttpRequestException>(() => CallAsync(anna, "streamer/owner/get"));

        await servers.SendCommandAsync("well");
        Assert.Equal(HttpStatusCode.OK, (await CallAsync(anna, "avatar/list")).Status);
    }

    [Fact]
    public async Task A_command_makes_a_single_call_fail_or_delays_its_response()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");

        // "once" is used up by the first matching call, so the second one succeeds without "well".
        await servers.SendCommandAsync("once avatar/list=500");
        Assert.Equal(HttpStatusCode.InternalServerError, (await CallAsync(anna, "avatar/list")).Status);
        Assert.Equal(HttpStatusCode.OK, (await CallAsync(anna, "avatar/list")).Status);

        await servers.SendCommandAsync("once avatar/list=late");
        // The call is started but not awaited, since its response is held back. A full round trip
        // on another path shows that the servers still answer meanwhile, and "well" then releases
        // the held response.
        var late = CallAsync(anna, "avatar/list");
        Assert.Equal(HttpStatusCode.OK, (await CallAsync(anna, "streamer/owner/get")).Status);
        Assert.False(late.IsCompleted);
        await servers.SendCommandAsync("well");
        Assert.Equal(HttpStatusCode.OK, (await late).Status);
    }

    [Fact]
    public async Task The_servers_end_with_the_last_program_that_uses_them()
    {
        await using var servers = await RunningServers.StartAsync(alone: false);

        // On a busy machine a program may give up before it has signed in. It comes again.
        await UseAsync(static () => Task.CompletedTask);
        // The first program left without signing anybody in, so the servers must still be running.
        // The timeout is the expected result here.
        await Assert.ThrowsAsync<TimeoutException>(() => servers.WaitForEndAsync().WaitAsync(TimeSpan.FromSeconds(2)));

        await UseAsync(() => servers.SignInAsync("anna"));
        await servers.WaitForEndAsync();

        async Task UseAsync(Func<Task> use)
        {
            var request = servers.HostRequest(HttpMethod.Get, "host/alive");
            // Returning at the headers leaves the response open while "use" runs, which is how the
            // servers see a living program. Disposing of it closes the response and so tells them
            // that the program has gone. Reading to the end here would wait for a stream that
            // stays open.
            using var program = await servers.Http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead);
            await use();
        }
    }

    [Fact]
    public async Task The_catalogue_and_the_list_of_bundles_are_sent_as_messages()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");

        var master = Api.AvatarMasterResponse.Parser.ParseFrom(await anna.GetByteArrayAsync("gateway/api/v2/avatar/master?requireAll=true"));
        Assert.Equal(2, master.PartsSets.Count);

        var reply = await anna.GetAsync("gateway/api/v2/asset_bundle/url_list");
        Assert.Equal("application/x-protobuf", reply.Content.Headers.ContentType!.ToString());
        var list = Api.AssetBundleUrlListResponse.Parser.ParseFrom(await reply.Content.ReadAsByteArrayAsync());
        // The listed address is fetched with the plain client, so bundle lists must be available
        // without a user's token.
        Assert.Equal("{}", await servers.Http.GetStringAsync(list.ListUrls[0]));
    }
}
