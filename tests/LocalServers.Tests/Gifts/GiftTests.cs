/*
 * Tests the sale of gifts in a live: what an order costs, what it delivers, who chooses the wearer
 * and how the results are added up. Each test starts servers with its own small gift table, begins
 * a live and gives gifts either as paid orders over HTTP or with the gift command. The outcome is
 * then read from the responses, the wallet and the host's pages.
 */
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class GiftTests
{
    /// <summary>
    /// The expected balances and scores below are worked out from these prices.
    /// </summary>
    private const string Table = """
        [
            {"id":2,"name":"Heart","coins":0,"mobileType":"LIKE_BACK_FALL"},
            {"id":8,"name":"Teddy bear","coins":100,"mobileType":"FRONT_FALL"},
            {"id":42,"name":"Crown","coins":20,"mobileType":"ACC_CenterEye"}
        ]
        """;

    /// <summary>
    /// Ben has 250 coins. Two bears cost 200 and leave 50; three would cost 300, so the order is
    /// refused whole and he keeps all 250.
    /// </summary>
    [Theory]
    [InlineData(8, 2, HttpStatusCode.OK, 50, 2)]
    [InlineData(8, 3, HttpStatusCode.BadRequest, 250, 0)] // too few coins
    [InlineData(8, -1, HttpStatusCode.BadRequest, 250, 0)]
    [InlineData(2, 1, HttpStatusCode.BadRequest, 250, 0)] // the heart of a like is not sold
    public async Task An_order_that_is_sent_twice_is_charged_and_delivered_once_or_not_at_all(
        int giftId,
        int amount,
        HttpStatusCode status,
        int coinsLeft,
        int received
    )
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var mediaId = await LiveTests.BeginAsync(anna);
        await servers.SendCommandAsync("coins 250", "ben");

        // Both orders run at the same time with the same request id. Both must get the same
        // status, though only one may take coins.
        var answers = await Task.WhenAll(Send(), Send());

        Assert.All(answers, response => Assert.Equal(status, response.StatusCode));
        Assert.Equal(coinsLeft, servers.Get<Wallet>().Balance(servers.Get<Users>().FindOrMake("ben").Id));
        var list = await (
            await anna.PostAsJsonAsync("gateway/api/v1/media_gifts/list", new { mediaId = $"{mediaId}" })
        ).Content.ReadFromJsonAsync<JsonNode>();
        // A delivered order is listed as one entry for each piece, numbered from 1: two bears give
        // 1 and 2. For a refused order the range is empty, and so must the list be.
        Assert.Equal(Enumerable.Range(1, received), list!["payload"]!["mediaGifts"]!.AsArray().Select(gift => (int)gift!["mediaGiftId"]!));
        // After the end of the live, the same order still gets the same response.
        await LiveTests.CallAsync(anna, "v1/live/finish", mediaId);
        Assert.Equal(status, (await Send()).StatusCode);

        // The fixed request id is what makes each call a repeat of the same order.
        Task<HttpResponseMessage> Send() => SendAsync(ben, mediaId, giftId, amount, "one");
    }

    /// <summary>
    /// Only the crown with a guest present leaves a choice, and the live's owner makes it. In the
    /// other cases the field is an empty string, not null.
    /// </summary>
    [Theory]
    [InlineData(42, 1, "anna")]
    [InlineData(42, 0, "")] // alone the owner wears it at once
    [InlineData(8, 1, "")]
    public async Task The_sender_of_a_wearable_gift_is_told_who_chooses_its_wearer(int giftId, int guests, string chosenBy)
    {
        await using var servers = await StartAsync();
        var mediaId = await LiveTests.BeginAsync(await servers.SignInAsync("anna"));
        await servers.SendCommandAsync("collab 3", "anna");
        await servers.SendCommandAsync($"guests {guests}", "anna");
        var ben = await servers.SignInAsync("ben");
        await servers.SendCommandAsync("coins 250", "ben");

        var response = await SendAsync(ben, mediaId, giftId, 1, "one");

        Assert.Equal(chosenBy, (string?)(await response.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!["chosenBy"]);
    }

    [Fact]
    public async Task The_results_of_a_live_list_all_givers_with_all_their_gifts_and_the_most_generous_first()
    {
        await using var servers = await StartAsync();
        var mediaId = await LiveTests.BeginAsync(await servers.SignInAsync("anna"));
        // Ben gives 3 x 20 = 60 coins' worth, cora 2 x 20 + 100 = 140. Cora must therefore come
        // first, although ben gave earlier and gave more crowns.
        await servers.SendCommandAsync("gift ben 42 3", "anna");
        await servers.SendCommandAsync("gift cora 42 2", "anna");
        await servers.SendCommandAsync("gift cora 8 1", "anna");

        var response = await servers.Http.SendAsync(servers.HostRequest(HttpMethod.Get, $"host/lives/{mediaId}/gifts"));

        var results = await response.Content.ReadFromJsonAsync<JsonNode>();
        // Cora's "1 2" is one bear and then two crowns, so the gifts are not listed in the order
        // they were given.
        Assert.Equal(
            [("cora", "1 2"), ("ben", "3")],
            results!
                .AsArray()
                .Select(giver => ((string)giver!["name"]!, string.Join(' ', giver["gifts"]!.AsArray().Select(static gift => gift!["count"]))))
        );
        var score = await servers.Http.SendAsync(servers.HostRequest(HttpMethod.Get, $"host/lives/{mediaId}/score"));
        // Five crowns at 20 and one bear at 100 make 200, whoever gave them.
        Assert.Equal(5 * 20 + 100, await score.Content.ReadFromJsonAsync<int>());
    }

    private static Task<RunningServers> StartAsync() =>
        RunningServers.StartAsync(prepare: folder => File.WriteAllText(Path.Combine(folder, "content", "master", "gifts.json"), Table));

    /// <summary>
    /// The parameter names become the JSON field names, so renaming one changes the request.
    /// </summary>
    private static Task<HttpResponseMessage> SendAsync(HttpClient sender, int mediaId, int giftId, int amount, string requestId) =>
        sender.PostAsJsonAsync(
            "gateway/api/v1/gift/send",
            new
            {
                mediaId,
                giftId,
                amount,
                requestId,
            }
        );
}
