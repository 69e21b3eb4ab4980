using System.Net.Sockets;
using System.Text;

namespace Tesmira.LocalServers;

public class RequestBodiesTests
{
    private const int TooLarge = 413;
    private const int TooMany = 429;

    /// <summary>The most for a picture of a user, and with room for the rest of the form.</summary>
    private const int Portrait = 2 << 20;

    [Theory]
    [InlineData("gateway/api/v1/streamer/get", 2 << 20)] // JSON
    [InlineData("gateway/api/v2/form_submission/get", 2 << 20)] // a message
    [InlineData("games/api/v1/leaderboard/entry/update", 2 << 20)]
    [InlineData("fishing/season/pass/buy", 2 << 20)]
    [InlineData("gateway/api/v1/streamer/image/upload", 3 << 20)]
    [InlineData("partner/upload", 17 << 20)]
    public async Task A_body_that_is_too_large_is_refused_before_it_comes(string path, int length)
    {
        await using var servers = await RunningServers.StartAsync(prepare: folder =>
        {
            EveryRouteTests.AddFishingTables(folder);
            File.WriteAllText(Path.Combine(folder, "content", "master", "live-games.json"), """[{"id":1,"name":"G","serviceName":"g"}]""");
        });
        using var request = await BeginAsync(await servers.SignInAsync("eve"), path, length);

        Assert.Equal(TooLarge, await StatusAsync(request));
    }

    [Fact]
    public async Task Nobody_has_bodies_under_way_without_end_and_others_do_not_notice()
    {
        await using var servers = await RunningServers.StartAsync();
        var eve = await servers.SignInAsync("eve");
        const string path = "gateway/api/v1/streamer/image/upload";
        var unfinished = new List<TcpClient>();
        for (var i = 0; i < 20; i++)
            unfinished.Add(await BeginAsync(eve, path, Portrait));

        Assert.Equal(TooMany, await await Task.WhenAny(unfinished.Select(StatusAsync)));
        using var anna = await BeginAsync(await servers.SignInAsync("anna"), path, 1, "-");
        Assert.Equal(400, await StatusAsync(anna));

        unfinished.ForEach(request => request.Dispose());
        var status = TooMany;
        while (status == TooMany)
        {
            using var again = await BeginAsync(eve, path, 1, "-");
            status = await StatusAsync(again);
        }
        Assert.Equal(400, status);
    }

    /// <summary>Sends the head of a request, and as much of its body as is given.</summary>
    private static async Task<TcpClient> BeginAsync(HttpClient user, string path, int length, string body = "")
    {
        var server = user.BaseAddress!;
        var token = user.DefaultRequestHeaders.Authorization!;
        var request = new TcpClient();
        await request.ConnectAsync(server.Host, server.Port);
        var head = $"""
            POST /{path} HTTP/1.1
            Host: {server.Authority}
            Authorization: {token}
            x-pumlo-session-token: {token.Parameter}
            X-PUMLO-GAME-ID: 1
            Content-Type: multipart/form-data; boundary=x
            Content-Length: {length}


            """;
        await request.GetStream().WriteAsync(Encoding.ASCII.GetBytes(head.ReplaceLineEndings("\r\n") + body));
        return request;
    }

    private static async Task<int> StatusAsync(TcpClient request)
    {
        using var reader = new StreamReader(request.GetStream(), leaveOpen: true);
        var line = await reader.ReadLineAsync().WaitAsync(TimeSpan.FromSeconds(30));
        return int.Parse(line!.Split(' ')[1]);
    }
}
