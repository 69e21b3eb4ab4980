/*
 * Checks that clients cannot use up the servers' memory or sockets, and that a repeated photo
 * request is answered once. The two memory tests open sockets that never read, send frames of
 * about a megabyte past them and compare the peak memory before and after. SendFramesAsync keeps
 * sender and reader in step, so that frames pile up only for the silent sockets. The other tests
 * count how many sockets open and how many addresses come back.
 */
using System.Net;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class ResourceLimitTests
{
    private const string Games = """[{"id":1,"name":"Photos","serviceName":"photos","imageType":3}]""";
    private const int FrameBytes = 1_000_000;

    private static Task<RunningServers> StartAsync() => RunningServers.StartAsync(prepare: PutGames);

    private static void PutGames(string folder) => File.WriteAllText(Path.Combine(folder, "content", "master", "live-games.json"), Games);

    [Fact]
    public async Task A_client_that_reads_nothing_costs_little_memory()
    {
        await using var servers = await ServerProcess.StartAsync(log: "/dev/null", PutGames);
        var anna = await servers.SignInAsync("anna");
        var eve = await servers.SignInAsync("eve");
        var path = $"play/{await LiveTests.BeginAsync(anna)}/1";
        using var owner = await StreamTests.OpenAsync(anna, path);
        // Nothing ever receives from this socket, so what the servers send to it has to wait or be
        // dropped.
        using var deaf = await StreamTests.OpenAsync(eve, path);
        using var loud = await StreamTests.OpenAsync(eve, path);
        // Taken once the sockets are open, so that only the cost of the frames is measured.
        var before = servers.PeakMegabytes;

        await SendFramesAsync(loud, owner, 400);

        Assert.InRange(servers.PeakMegabytes, 0, before + 200); // without a limit, 400 MB would wait for the silent client
    }

    /// <summary>Otherwise each connection would have its own copy of a frame that waits for a viewer who does not read.</summary>
    [Fact]
    public async Task A_large_frame_queued_for_many_clients_is_in_memory_once()
    {
        await using var servers = await ServerProcess.StartAsync(log: "/dev/null", PutGames);
        var anna = await servers.SignInAsync("anna");
        var path = $"play/{await LiveTests.BeginAsync(anna)}/1";
        var deaf = new List<ClientWebSocket>();
        // The 240 silent sockets are spread over eight users because the number of sockets for one
        // user is limited.
        for (var user = 0; user < 8; user++)
        {
            var eve = await servers.SignInAsync($"eve{user}");
            for (var i = 0; i < 30; i++)
                deaf.Add(await StreamTests.OpenAsync(eve, path));
        }
        using var owner = await StreamTests.OpenAsync(anna, path);
        using var loud = await StreamTests.OpenAsync(anna, path);
        var before = servers.PeakMegabytes;

        // A copy for each silent socket would need 20 MB times 240, or 4.8 GB, far above the 200
        // MB allowed below. One shared copy needs about 20 MB.
        await SendFramesAsync(loud, owner, 20);

        Assert.InRange(servers.PeakMegabytes, 0, before + 200);
        foreach (var socket in deaf)
            socket.Dispose();
    }

    [Fact]
    public async Task The_number_of_sockets_for_each_user_is_limited()
    {
        await using var servers = await StartAsync();
        var eve = await servers.SignInAsync("eve");
        var live = await LiveTests.BeginAsync(await servers.SignInAsync("anna"));
        var open = new List<ClientWebSocket>();
        var refused = await Record.ExceptionAsync(async () =>
        {
            // The bound ends the loop if no socket is refused. Then no exception is recorded and
            // the type check fails.
            while (open.Count < 200)
                open.Add(await StreamTests.OpenAsync(eve, $"play/{live}/1"));
        });
        Assert.IsType<WebSocketException>(refused);

        // Eve's sockets are still open here, so ben gets in only if the limit counts each user
        // separately.
        using var bens = await StreamTests.OpenAsync(await servers.SignInAsync("ben"), $"play/{live}/1");
        foreach (var socket in open)
            socket.Dispose();
    }

    [Fact]
    public async Task A_request_that_repeats_a_photo_gets_one_address_for_it()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        await LiveTests.BeginAsync(anna);
        // Fifty times the same pair of user and image type, which must shrink to one user with one
        // address.
        var body = new { pumloIds = Enumerable.Repeat("user-1", 50), imageTypes = Enumerable.Repeat(3, 50) };

        var response = await anna.PostAsJsonAsync("gateway/api/v1/avatar/image/upload_url/gets", body);

        Assert.Equal(HttpStatusCode.OK, response.StatusCode);
        var user = Assert.Single((await response.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!["userUploadUrls"]!.AsArray());
        Assert.Single(user!["uploadUrls"]!.AsArray());
    }

    /// <param name="reader">Reads what the sender sends, so that each frame has been passed on to all before the next.</param>
    private static async Task SendFramesAsync(ClientWebSocket sender, ClientWebSocket reader, int count)
    {
        // With three dollar signs only triple braces insert a value, so the double braces that
        // close the JSON stay as they are.
        var frame = Encoding.UTF8.GetBytes($$$"""{"type":"gameCommand","game":{"command":"{{{new string('x', FrameBytes)}}}"}}""");
        var buffer = new byte[2 * FrameBytes];
        // A new connection is sent a frame of its own on joining. Left unread, it would put each
        // later read one frame behind the sender.
        await ReadAsync(reader, buffer);
        for (var i = 0; i < count; i++)
        {
            await sender.SendAsync(frame, WebSocketMessageType.Text, true, OneMinute);
            await ReadAsync(reader, buffer);
        }
    }

    private static async Task ReadAsync(ClientWebSocket socket, byte[] buffer)
    {
        // One message can arrive in several pieces. Each overwrites the buffer's start, which does
        // no harm as the content is not used.
        while (!(await socket.ReceiveAsync(buffer, OneMinute)).EndOfMessage) { }
    }
}
