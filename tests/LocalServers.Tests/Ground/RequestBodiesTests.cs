/*
 * Checks the limits on request bodies: their size, how early a request is refused, and how many
 * one user may have open at once. Most tests send real requests to running servers, one of them
 * over a bare socket. The last calls RequestBodies directly, with pipes as bodies, so that it
 * decides when each body ends.
 */
using System.IO.Pipelines;
using System.Net;
using System.Net.Http.Json;
using System.Net.Sockets;
using System.Text;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;

namespace Tesmira.LocalServers;

public class RequestBodiesTests
{
    [Theory]
    [InlineData("gateway/api/v1/streamer/get", 2 << 20)] // JSON
    [InlineData("gateway/api/v2/form_submission/get", 2 << 20)] // a message
    [InlineData("games/api/v1/leaderboard/entry/update", 2 << 20)]
    [InlineData("fishing/season/pass/buy", 2 << 20)]
    [InlineData("gateway/api/v1/streamer/image/upload", 3 << 20)]
    public async Task The_sender_of_a_too_large_body_receives_the_refusal(string path, int length)
    {
        await using var servers = await RunningServers.StartAsync(prepare: folder =>
        {
            EveryRouteTests.AddFishingTables(folder);
            // The game has the id 1 that the header X-PUMLO-GAME-ID names below.
            File.WriteAllText(Path.Combine(folder, "content", "master", "live-games.json"), """[{"id":1,"name":"G","serviceName":"g"}]""");
        });
        var eve = await servers.SignInAsync("eve");
        eve.DefaultRequestHeaders.Add("x-pumlo-session-token", eve.DefaultRequestHeaders.Authorization!.Parameter);
        eve.DefaultRequestHeaders.Add("X-PUMLO-GAME-ID", "1");

        // For the upload, the blanks become the content of a file part whose closing boundary
        // never comes. The other paths get nothing but blanks.
        var start = path.EndsWith("upload") ? "--x\r\nContent-Disposition: form-data; name=file; filename=a\r\n\r\n" : "";
        // Unchunked, the Content-Length tells the size in advance. Chunked, the servers can find
        // out only by counting while they read, so both ways need a try.
        foreach (var isChunked in new[] { false, true })
        {
            // Blanks may go on for ever before JSON begins.
            var body = new ByteArrayContent(Encoding.ASCII.GetBytes(start.PadRight(length)));
            body.Headers.TryAddWithoutValidation("Content-Type", "multipart/form-data; boundary=x");
            using var request = new HttpRequestMessage(HttpMethod.Post, path) { Content = body };
            request.Headers.TransferEncodingChunked = isChunked;
            // The client must get the answer itself. A connection cut while it is still sending
            // would throw here instead.
            Assert.Equal(HttpStatusCode.RequestEntityTooLarge, (await eve.SendAsync(request)).StatusCode);
        }
    }

    [Theory]
    [InlineData("gateway/api/v1/streamer/get", "Transfer-Encoding: chunked\r\n\r\nFFFFFFFFFFFF\r\n", 413)] // more than Kestrel can count
    [InlineData("host/users/user-1/coins", "Content-Type: application/json\r\nContent-Length: 9\r\n\r\n", 401)] // without the key, nothing is read
    public async Task A_request_that_cannot_be_accepted_is_refused_before_its_body_is_read(string path, string rest, int status)
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        // A bare socket, because HttpClient would not send a request whose announced body never
        // follows. Servers that waited for that body would leave the read below without an answer.
        using var line = new TcpClient("127.0.0.1", servers.Http.BaseAddress!.Port);
        using var reader = new StreamReader(line.GetStream());

        // The head has no blank line at its end, as the rest adds more headers and then closes
        // them.
        var head = $"POST /{path} HTTP/1.1\r\nHost: localhost\r\nAuthorization: {anna.DefaultRequestHeaders.Authorization}\r\n";
        await line.Client.SendAsync(Encoding.ASCII.GetBytes(head + rest));

        Assert.Contains($" {status} ", await reader.ReadLineAsync(TestContext.Current.CancellationToken));
    }

    [Fact]
    public async Task The_largest_wardrobe_can_be_saved()
    {
        await using var servers = await RunningServers.StartAsync();
        var item = new WornItem(1, "0001", "#bcabf2", "#5b46b0", "#f1e8ff", "10", 1.25m, 10.25m, 10.25m, 10.25m, 10.25m, 10.25m, 10.25m);
        // 100 looks with 200 items each make 20,000 items in one body, which must still fit under
        // the size limit.
        var avatars = Enumerable.Range(0, 100).Select(id => new Look(id, "F001", [.. Enumerable.Repeat(item, 200)]).ToJson());

        var reply = await (await servers.SignInAsync("anna")).PostAsJsonAsync(
            "gateway/api/v1/avatar/update/multi",
            new { avatars, selectAvatarId = 99 }
        );

        Assert.Equal(HttpStatusCode.OK, reply.StatusCode);
    }

    [Fact]
    public async Task The_limit_of_simultaneous_request_bodies_applies_to_each_user_separately()
    {
        var bodies = new RequestBodies();
        var lines = new List<Pipe>();
        // ToList matters: without it, each use of eves would begin 33 further requests. It also
        // keeps lines[i] the body of eves[i].
        var eves = Enumerable.Range(0, 33).Select(_ => Begin("eve")).ToList();
        // Nothing was written to the pipes, so accepted requests are still waiting. Of the 33,
        // exactly one has ended, with 429, which puts the limit at 32. The refusal has to come
        // before LimitAsync returns its task, as nothing is awaited here.
        Assert.Equal([429], eves.Where(request => request.End.IsCompleted).Select(request => request.Context.Response.StatusCode));
        Assert.False(Begin("ben").End.IsCompleted);

        // Ending the first body frees its place, and awaiting the request makes sure of that
        // before eve begins another.
        lines[0].Writer.Complete();
        await eves[0].End;
        Assert.False(Begin("eve").End.IsCompleted);

        // Without a length, each counts as the largest call.
        (HttpContext Context, Task End) Begin(string user)
        {
            var line = new Pipe();
            lines.Add(line);
            var context = new DefaultHttpContext { RequestServices = new ServiceCollection().AddLogging().BuildServiceProvider() };
            context.Items[typeof(User)] = new User(user, user, 1, "", "");
            context.Request.Body = line.Reader.AsStream();
            return (context, bodies.LimitAsync(context, request => request.Request.Body.CopyToAsync(Stream.Null)));
        }
    }
}
