/*
 * Tests draws, exchanges and purchases on running servers with a small catalogue of its own.
 * StartAsync writes the tables and matching avatar parts, starts the servers and gives anna her
 * coins. The tests then send requests as signed-in clients, while Coins and Owned look into the
 * servers' own services to see what was really charged and granted. Item ids join a prize and a
 * colour: 302 is prize 3 in colour 2.
 */
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.LocalServers;

public class GachaTests
{
    /// <summary>
    /// The rows for the gacha and the shop have id 1, but requests address both as 11.
    /// </summary>
    private const int Id = 11;
    private const int Coin = 1;
    private const int Ticket = 2;

    /// <summary>
    /// The prizes come in 3, 2 and 2 colours, seven items in all. A single draw costs 150 once a
    /// day and 300 otherwise. Within ten draws the steps guarantee something at the 3rd, 6th and
    /// 10th, and the 5th brings two tickets.
    /// </summary>
    private static readonly Dictionary<string, string> Tables = new()
    {
        ["gachas"] = """[{"id":1,"group":"g","name":"G","exchange":true,"start":"2020-01-01","end":"2090-01-01"}]""",
        ["gacha-prizes"] = """
            [{"id":1,"gacha":1,"code":"Aa","name":"Plain","rarity":2,"colors":"1 2 3"},{"id":2,"gacha":1,"code":"Bb","name":"Fine","rarity":3,"colors":"1 2"},
             {"id":3,"gacha":1,"code":"Cc","name":"Rare","rarity":4,"colors":"1 2"}]
            """,
        ["gacha-prices"] = """
            [{"gacha":1,"currency":"Coin","times":1,"amount":300,"sale":150,"limit":1,"daily":true},{"gacha":1,"currency":"Coin","times":10,"amount":2700},
             {"gacha":1,"currency":"Ticket","times":1,"amount":1}]
            """,
        ["gacha-steps"] = """
            [{"id":1,"gacha":1,"draws":3,"kind":"Rare3","amount":1},{"id":2,"gacha":1,"draws":6,"kind":"Rare3Rare4Up","amount":1},
             {"id":3,"gacha":1,"draws":10,"kind":"Rare4","amount":1},{"id":4,"gacha":1,"draws":5,"kind":"Ticket","amount":2}]
            """,
        ["shops"] = """[{"id":1,"name":"S","start":"2020-01-01","end":"2090-01-01"}]""",
        ["shop-goods"] = """[{"id":1,"shop":1,"code":"Dd","name":"D","coins":400,"off":50,"colors":"1 2"}]""",
    };

    [Fact]
    public async Task A_hundred_thousand_draws_match_the_published_odds_and_guarantees()
    {
        await using var servers = await StartAsync(0);
        var gacha = servers.Get<GachaCatalogue>().All[0];
        // A fixed seed makes the run repeatable, so the tolerances below cannot fail by chance.
        var random = new Random(42);
        // 10,000 rolls of ten, sorted by position. Positions with a guarantee get a column of
        // their own, each with 10,000 draws, and those without share column 0.
        var drawn = Enumerable
            .Range(0, 10_000)
            .SelectMany(_ => Odds.Rolls(random, 10).Select((roll, index) => (Number: index + 1, Roll: roll)))
            .ToLookup(draw => gacha.Guarantees.ContainsKey(draw.Number) ? draw.Number : 0, draw => gacha.Draw(draw.Number, draw.Roll).Rarity);
        var page = await servers.Http.GetStringAsync($"gacha_odds/{Id}");

        int[] columns = [0, 3, 6, 10];
        // Percentages by rarity, in the order of the columns. Each column adds up to 100, such as
        // 78 + 18 + 4 for the ordinary draws.
        foreach (
            var (rarity, percents) in new Dictionary<int, int[]>
            {
                [2] = [78, 0, 0, 0],
                [3] = [18, 96, 80, 0],
                [4] = [4, 4, 20, 100],
            }
        )
        {
            // The page must show the same figures that the draws are measured against, so neither
            // can change alone.
            Assert.Contains($"<th>{new string('★', rarity)}{string.Concat(percents.Select(percent => $"<th>{percent}%"))}", page);
            // 0 and 100 percent are promises and allow no deviation; other odds may be off by one
            // point, so 4 passes from 3 to 5.
            foreach (var (column, percent) in columns.Zip(percents))
                Assert.Equal(percent, 100.0 * drawn[column].Count(got => got == rarity) / drawn[column].Count(), percent % 100 == 0 ? 0 : 1.0);
        }
    }

    [Fact]
    public async Task Two_programs_cannot_spend_the_same_coins_and_the_servers_count_the_guarantees()
    {
        // 3000 coins pay for one draw at 2700 but not for two. Both clients are the same user and
        // send at once.
        await using var servers = await StartAsync(3000);
        HttpClient[] programs = [await servers.SignInAsync("anna"), await servers.SignInAsync("anna")];

        var responses = await Task.WhenAll(programs.Select(program => DrawAsync(program, 10, 2700)));

        var draw = Api.GachaDrawResponse.Parser.ParseFrom(
            await Assert.Single(responses, response => response.IsSuccessStatusCode).Content.ReadAsByteArrayAsync()
        );
        Assert.Equal(ErrorCode.GachaCannotPay, await ErrorOf(responses.Single(response => !response.IsSuccessStatusCode)));
        // The guarantees fall on the 3rd, 6th and 10th item, whatever the request itself asked
        // for.
        Assert.Equal([0, 0, 1, 0, 0, 2, 0, 0, 0, 3], draw.GachaResult.Select(item => (int)item.GuaranteeType));
        Assert.Equal((300, 2), (Coins(servers), draw.UserGachaTickets[0].Amount));
        // An item drawn twice is owned once, hence Distinct.
        Assert.Equal(draw.GachaResult.Select(item => item.ItemId).Distinct().Order(), Owned(servers));
    }

    [Fact]
    public async Task Only_the_current_price_is_charged()
    {
        await using var servers = await StartAsync(1000);
        await servers.SendCommandAsync("clock 2030-01-01T12:00Z"); // the sale begins again at midnight
        var anna = await servers.SignInAsync("anna");

        // The client sends the price it has seen. Neither a wrong amount for ten draws nor a count
        // without any price may be charged.
        Assert.Equal(ErrorCode.PriceChanged, await ErrorOf(await DrawAsync(anna, 10, 0)));
        Assert.Equal(ErrorCode.PriceChanged, await ErrorOf(await DrawAsync(anna, 50, 300)));
        (await DrawAsync(anna, 1, 150)).EnsureSuccessStatusCode();
        // The sale price holds for one draw a day, so the same request is refused now and accepted
        // after the clock moves on a day.
        Assert.Equal(ErrorCode.PriceChanged, await ErrorOf(await DrawAsync(anna, 1, 150)));
        await servers.SendCommandAsync("clock +1d");
        (await DrawAsync(anna, 1, 150)).EnsureSuccessStatusCode();
        // About 82 years later the gacha, which ends in 2090, is closed.
        await servers.SendCommandAsync("clock +30000d");
        Assert.Equal(ErrorCode.GachaNotOpen, await ErrorOf(await DrawAsync(await servers.SignInAsync("anna"), 1, 150)));
        // Only the two accepted draws were paid: 1000 - 2 * 150 = 700.
        Assert.Equal(700, Coins(servers));
    }

    [Fact]
    public async Task A_missing_ticket_is_not_reported_as_missing_coins()
    {
        await using var servers = await StartAsync(1000);

        // The coins would be plenty, so an error about coins would be misleading here.
        var response = await DrawAsync(await servers.SignInAsync("anna"), 1, 1, Ticket);

        Assert.Contains("gacha_tickets_not_enough", await response.Content.ReadAsStringAsync());
    }

    [Fact]
    public async Task An_exchange_survives_a_restart_stays_in_its_group_and_may_be_sent_again()
    {
        // Exactly one draw at the sale price, so a single item is waiting to be settled.
        await using var servers = await StartAsync(150);
        await DrawAsync(await servers.SignInAsync("anna"), 1, 150);
        // The open choice must be stored, not just remembered. The client is signed in again
        // afterwards, and the local functions below use that new one.
        await servers.RestartAsync();
        var anna = await servers.SignInAsync("anna");
        var drawn = Assert.Single((await UnsettledAsync()).GachaResult).ItemId;
        // A neighbouring colour of the same prize: 101 becomes 102, and 103 also becomes 102.
        var otherColor = drawn % 100 == 1 ? drawn + 1 : drawn - 1;
        // An item of another prize, which must be refused: 101 for a draw of prize 3, otherwise
        // 301.
        var otherItem = drawn > 300 ? 101 : 301;
        Assert.Equal([drawn], Owned(servers));

        Assert.Equal(HttpStatusCode.BadRequest, await ExchangeAsync(otherItem));
        Assert.Equal(HttpStatusCode.OK, await ExchangeAsync(otherColor));
        // The same choice again is answered with success, as a client may not have seen the first
        // answer. Changing back to the drawn colour is a new choice and is refused.
        Assert.Equal(HttpStatusCode.OK, await ExchangeAsync(otherColor));
        Assert.Equal(HttpStatusCode.BadRequest, await ExchangeAsync(drawn));

        Assert.Equal([otherColor], Owned(servers));
        Assert.Empty((await UnsettledAsync()).GachaResult);

        async Task<Api.GachaUndeterminedItemListResponse> UnsettledAsync() =>
            Api.GachaUndeterminedItemListResponse.Parser.ParseFrom(await anna.GetByteArrayAsync("gateway/api/v2/gacha/undetermined_item_list"));

        async Task<HttpStatusCode> ExchangeAsync(long toItemId) =>
            (
                await anna.PostAsJsonAsync(
                    "gateway/api/v2/gacha/determine",
                    new { path = 2, determineItems = new[] { new { fromItemId = drawn, toItemId } } }
                )
            ).StatusCode;
    }

    [Fact]
    public async Task Of_the_colours_to_choose_from_only_those_owned_before_the_draw_are_duplicates()
    {
        await using var servers = await StartAsync(2 * 2700);
        var anna = await servers.SignInAsync("anna");

        // Nothing was owned before, so there are no duplicates even if this draw brought one item
        // twice.
        Assert.DoesNotContain(await DrawnAsync(), static group => group.DuplicatedItemIds.Count > 0);
        // Must be read between the two draws, since the second adds to it.
        var owned = Owned(servers);
        // Intersect keeps the order of the targets, so the duplicates are expected in that order
        // too.
        Assert.All(await DrawnAsync(), group => Assert.Equal(group.ExchangeTargetItemIds.Intersect(owned), group.DuplicatedItemIds));

        async Task<IEnumerable<Api.GachaExchangeGroup>> DrawnAsync() =>
            Api.GachaDrawResponse.Parser.ParseFrom(await (await DrawAsync(anna, 10, 2700)).Content.ReadAsByteArrayAsync()).GachaExchangeGroups;
    }

    [Fact]
    public async Task Whoever_has_every_colour_of_what_they_drew_is_not_asked_for_one()
    {
        // Enough for a thousand rounds of ten, far more than completing seven items should take.
        await using var servers = await StartAsync(1000 * 2700);
        var anna = await servers.SignInAsync("anna");
        // The seven are soon complete, but luck decides how soon.
        while (Owned(servers).Count() < 7)
            Assert.Equal(HttpStatusCode.OK, (await DrawAsync(anna, 10, 2700)).StatusCode);

        // With all colours owned there is nothing to exchange for, so this draw must be settled at
        // once and not wait in the list.
        var last = Api.GachaDrawResponse.Parser.ParseFrom(await (await DrawAsync(anna, 10, 2700)).Content.ReadAsByteArrayAsync());

        Assert.Empty(last.GachaExchangeGroups);
        var unsettled = await anna.GetByteArrayAsync("gateway/api/v2/gacha/undetermined_item_list");
        Assert.Empty(Api.GachaUndeterminedItemListResponse.Parser.ParseFrom(unsettled).GachaResult);
    }

    [Fact]
    public async Task A_program_can_fetch_the_result_of_a_draw_whose_response_was_lost()
    {
        await using var servers = await StartAsync(150);
        var anna = await servers.SignInAsync("anna");
        var eve = await servers.SignInAsync("eve");
        // The header names the request, and the result can be fetched under that number.
        anna.DefaultRequestHeaders.Add("x-pumlo-request-id", "7");
        var drawn = await (await DrawAsync(anna, 1, 150)).Content.ReadAsByteArrayAsync();

        // The stored answer is the same byte for byte. An unknown number and another user's number
        // both look like nothing is there.
        Assert.Equal(drawn, await anna.GetByteArrayAsync("gateway/api/v2/gacha/drawn/7"));
        Assert.Equal(HttpStatusCode.NotFound, (await anna.GetAsync("gateway/api/v2/gacha/drawn/8")).StatusCode);
        Assert.Equal(HttpStatusCode.NotFound, (await eve.GetAsync("gateway/api/v2/gacha/drawn/7")).StatusCode);
        // Fetching the result costs nothing; the 150 coins went on the one draw.
        Assert.Equal(0, Coins(servers));
    }

    [Fact]
    public async Task A_repeated_draw_is_charged_once_even_after_many_others_and_a_restart()
    {
        const int others = 101;
        // Pays for the repeated draw, the 101 others and one more. That last 2700 must be left, so
        // a second charge would be possible and would show.
        await using var servers = await StartAsync(2700 * (others + 2));
        var anna = await SignInAsync("7");
        // Five copies at the same time under one number, so the servers must also handle repeats
        // that overlap.
        var responses = await Task.WhenAll(Enumerable.Range(0, 5).Select(_ => DrawnAsync()));
        for (var i = 0; i < others; i++)
            await DrawAsync(await SignInAsync($"other {i}"), 10, 2700);
        await servers.RestartAsync();
        // The local function reads this variable when it is called, so the last repeat goes out
        // through the new client after the restart.
        anna = await SignInAsync("7");

        Assert.All([.. responses, await DrawnAsync()], response => Assert.Equal(responses[0], response));
        Assert.Equal(2700, Coins(servers));

        async Task<HttpClient> SignInAsync(string request)
        {
            var user = await servers.SignInAsync("anna");
            user.DefaultRequestHeaders.Add("x-pumlo-request-id", request);
            return user;
        }

        async Task<byte[]> DrawnAsync() => await (await DrawAsync(anna, 10, 2700)).EnsureSuccessStatusCode().Content.ReadAsByteArrayAsync();
    }

    /// <summary>
    /// The article costs 400 less 50 percent, so two colours cost 400: 500 leaves 100. With 300
    /// coins or an outdated price of 1 nothing is bought, not even one of the two.
    /// </summary>
    [Theory]
    [InlineData(500, 200, 100, 2)]
    [InlineData(300, 200, 300, 0)] // enough for one of the two
    [InlineData(500, 1, 500, 0)]
    public async Task A_cart_that_is_sent_twice_is_bought_once_and_completely_or_not_at_all(int coins, int seenPrice, int coinsLeft, int owned)
    {
        await using var servers = await StartAsync(coins);
        var anna = await servers.SignInAsync("anna");
        // Two colours of one article. ConsumeAmount is the full price, and the discounted price is
        // the one the client claims to have seen.
        var cart = new Api.ShopPurchaseRequest
        {
            Orders =
            {
                new[] { 101, 102 }.Select(item => new Api.ShopOrder
                {
                    ShopId = Id,
                    ItemId = item,
                    ConsumeAmount = 400,
                    Discount = new() { DiscountedAmount = seenPrice },
                }),
            },
        };

        // When the purchase is valid the repeat must succeed too, yet the coins and items below
        // show just one purchase.
        for (var time = 0; time < 2; time++)
            Assert.Equal(
                owned > 0,
                (await anna.PostAsync("gateway/api/v1/shop/checkout", new ByteArrayContent(cart.ToByteArray()))).IsSuccessStatusCode
            );

        Assert.Equal((coinsLeft, owned), (Coins(servers), Owned(servers).Count()));
    }

    [Fact]
    public async Task Whoever_owns_hair_can_dye_it_in_every_colour()
    {
        await using var servers = await StartAsync(0);
        // 9005 is the Hair part that StartAsync adds. Owning it counts as owning its ten colours,
        // 501 to 510.
        await servers.SendCommandAsync("item 9005", "anna");

        Assert.Equal(Enumerable.Range(501, 10).Select(color => (long)color), Owned(servers));
    }

    private static async Task<RunningServers> StartAsync(int coins)
    {
        // The tables are written in the prepare step, while the coins need servers that already
        // run.
        var servers = await RunningServers.StartAsync(prepare: folder =>
        {
            var master = Path.Combine(folder, "content", "master");
            foreach (var (table, rows) in Tables)
                File.WriteAllText(Path.Combine(master, table + ".json"), rows);
            var items = JsonNode.Parse(File.ReadAllText(Path.Combine(master, "avatar-master.json")))!;
            // The parts get the ids 9001 to 9005 in this order, so that code Aa is 9001 and Hair
            // 9005. Owned relies on this: 9003 in colour 2 becomes (9003 - 9000) * 100 + 2 = 302.
            foreach (var (index, code) in "Aa Bb Cc Dd Hair".Split(' ').Index())
                items["partsSets"]!
                    .AsArray()
                    .Add(
                        new JsonObject
                        {
                            ["id"] = 9001 + index,
                            ["codeName"] = code + "_Thing",
                            ["category"] = code,
                            ["type"] = "Reward",
                        }
                    );
            File.WriteAllText(Path.Combine(master, "avatar-master.json"), items.ToJsonString());
        });
        await servers.SendCommandAsync($"coins {coins}", "anna");
        return servers;
    }

    /// <summary>
    /// Each request also asks for a guarantee of its own, which the servers must not follow.
    /// </summary>
    private static Task<HttpResponseMessage> DrawAsync(HttpClient user, int times, int amount, int type = Coin) =>
        user.PostAsJsonAsync(
            "gateway/api/v2/gacha/draw",
            new
            {
                id = Id,
                type,
                amount,
                times,
                rarityGuaranteeRequests = new[] { new { times = 1, weightSetId = 3 } },
            }
        );

    /// <summary>
    /// Expects a JSON error body; one without a payload and an errorCode makes the test fail here.
    /// </summary>
    private static async Task<ErrorCode> ErrorOf(HttpResponseMessage response) =>
        (ErrorCode)(uint)(await response.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!["errorCode"]!;

    /// <summary>
    /// Finds the id by name and makes the user if needed, so it also works before anyone has signed
    /// in.
    /// </summary>
    private static string Anna(RunningServers servers) => servers.Get<Users>().FindOrMake("anna").Id;

    private static int Coins(RunningServers servers) => servers.Get<Wallet>().Balance(Anna(servers));

    /// <summary>What the closet would list, as ids of prizes.</summary>
    private static IEnumerable<long> Owned(RunningServers servers) =>
        servers.Get<Looks>().ItemsOf(Anna(servers)).Select(item => ((int)item!["id"]! - 9000) * 100L + int.Parse((string)item["color"]!));
}
