using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class GiftTests
{
    private const string Table = """[{"id":2,"name":"Heart","coins":0},{"id":8,"name":"Teddy bear","coins":100}]""";

    [Theory]
    [InlineData(8, 2, HttpStatusCode.OK, 50, 2)]
    [InlineData(8, 3, HttpStatusCode.BadRequest, 250, 0)] // too few coins
    [InlineData(8, -1, HttpStatusCode.BadRequest, 250, 0)]
    [InlineData(2, 1, HttpStatusCode.BadRequest, 250, 0)] // the heart of a like is not sold
    public async Task An_order_that_is_sent_twice_pays_and_gives_once_or_not_at_all(
        int giftId,
        int amount,
        HttpStatusCode status,
        int coinsLeft,
        int received
    )
    {
        await using var servers = await RunningServers.StartAsync(prepare: folder =>
            File.WriteAllText(Path.Combine(folder, "content", "master", "gifts.json"), Table)
        );
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var mediaId = await LiveTests.BeginAsync(anna);
        await servers.BehaveAsync("coins 250", "ben");

        var answers = await Task.WhenAll(Send(), Send());

        Assert.All(answers, answer => Assert.Equal(status, answer.StatusCode));
        Assert.Equal(coinsLeft, servers.Get<Wallet>().Balance(servers.Get<Users>().FindOrMake("ben").Id));
        var list = await (
            await anna.PostAsJsonAsync("gateway/api/v1/media_gifts/list", new { mediaId = $"{mediaId}" })
        ).Content.ReadFromJsonAsync<JsonNode>();
        Assert.Equal(Enumerable.Range(1, received), list!["payload"]!["mediaGifts"]!.AsArray().Select(gift => (int)gift!["mediaGiftId"]!));

        Task<HttpResponseMessage> Send() =>
            ben.PostAsJsonAsync(
                "gateway/api/v1/gift/send",
                new
                {
                    mediaId,
                    giftId,
                    amount,
                    requestId = "one",
                }
            );
    }
}
