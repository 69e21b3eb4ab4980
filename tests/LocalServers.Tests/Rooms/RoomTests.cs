/*
 * Tests of rooms, their furniture and the draws that yield furniture, on servers with a small
 * catalogue of its own. StartAsync writes Tables into the content folder before the servers read
 * it. Requests go out as protobuf through PostAsync, whose result is null for success and
 * otherwise the error code, so that a test can compare outcomes directly. InventoryAsync then
 * shows what was really stored: the rooms, the current one with its placements, and the items.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.LocalServers;

public class RoomTests
{
    /// <summary>
    /// These three numbers are the ids in the furniture table below and must change together with
    /// it.
    /// </summary>
    private const int Crate = 1;
    private const int Prize = 2;
    private const int Picture = 3;

    /// <summary>
    /// File names without extension, and their rows. The crate is free in plenty, so that the size
    /// of a room is what limits it. The prize is not free and can only be won or given. The two
    /// pieces of the Carpet category are there to be laid at the same time. The draw costs 200
    /// coins, once 100, or one ticket.
    /// </summary>
    private static readonly Dictionary<string, string> Tables = new()
    {
        ["furniture-categories"] =
            """[{"id":1,"name":"Things","group":"Floor"},{"id":2,"name":"Wall","group":"Wall"},{"id":3,"name":"Carpet","group":"Other"}]""",
        ["furniture"] = """
            [{"id":1,"name":"Crate","category":"Things","free":300,"limit":300},{"id":2,"name":"Prize","category":"Things","free":0,"limit":2},
             {"id":3,"name":"Picture","category":"Wall","free":1,"limit":5},{"id":4,"name":"A","category":"Carpet","free":1,"limit":1},{"id":5,"name":"B","category":"Carpet","free":1,"limit":1}]
            """,
        ["furniture-gachas"] = """[{"id":1,"name":"G","start":"2020-01-01","end":"2090-01-01","showrooms":"none"}]""",
        ["furniture-gacha-prices"] =
            """[{"gacha":1,"currency":"Coin","times":1,"amount":200,"sale":100,"limit":1},{"gacha":1,"currency":"Ticket","times":1,"amount":1}]""",
        ["furniture-gacha-prizes"] = """[{"gacha":1,"furniture":2,"rarity":2}]""",
    };

    [Fact]
    public async Task A_room_accepts_only_owned_furniture_at_valid_positions()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        // The prize has none for free, so Anna is given some; Eve below gets none.
        await servers.SendCommandAsync($"furniture {Prize} 3", "anna");
        // 200 crates and a carpet are accepted together, while 201 crates are refused below: the
        // carpet does not count towards the 200.
        Assert.Null(await SaveAsync(anna, [.. Pieces(Crate, 200), new() { FurnitureId = 4 }]));

        // In turn: one crate too many, more prizes than their limit of 2, an unknown id, a picture
        // for the wall placed like a crate, the same instance twice, a position far outside, and
        // two carpets.
        Api.RoomFurniturePlacement[][] refused =
        [
            Pieces(Crate, 201),
            Pieces(Prize, 3),
            Pieces(99, 1),
            Pieces(Picture, 1),
            [.. Pieces(Crate, 1), .. Pieces(Crate, 1)],
            [
                new()
                {
                    FurnitureId = Crate,
                    InstanceId = 1,
                    PositionX = 5000,
                },
            ],
            [new() { FurnitureId = 4 }, new() { FurnitureId = 5 }],
        ];
        foreach (var room in refused)
            Assert.Equal(ErrorCode.RoomRefused, await SaveAsync(anna, room));
        // Anna may place a prize but Eve owns none, so the same piece is refused for her.
        Assert.Equal(ErrorCode.RoomRefused, await SaveAsync(await servers.SignInAsync("eve"), Pieces(Prize, 1)));
        // The 200 crates and the carpet are still there, so no refused save has changed the room,
        // not even in part.
        Assert.Equal(201, (await InventoryAsync(anna)).Placements.Count);
    }

    [Fact]
    public async Task Only_its_owner_chooses_or_deletes_a_room_and_the_last_one_stays()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var eve = await servers.SignInAsync("eve");
        await SaveAsync(anna, Pieces(Crate, 2));
        var first = (await InventoryAsync(anna)).CurrentRoomId;
        // Anna has this one room so far, and the last one cannot be deleted.
        Assert.Equal(ErrorCode.RoomRefused, await PostAsync(anna, "room/delete", new Api.RoomDeleteRequest { RoomId = first }));
        // The first room counts, so MaxRooms - 1 further ones succeed and the last attempt of the
        // loop is refused.
        for (var made = 1; made <= RoomStore.MaxRooms; made++)
            Assert.Equal(made < RoomStore.MaxRooms ? null : ErrorCode.RoomRefused, await PostAsync(anna, "room/create", new Api.RoomCreateRequest()));
        // For somebody else's room Eve gets the code that is also used for rooms that no longer
        // exist, not RoomRefused.
        Assert.Equal(ErrorCode.RoomDeleted, await PostAsync(eve, "room/delete", new Api.RoomDeleteRequest { RoomId = first }));
        Assert.Equal(ErrorCode.RoomDeleted, await PostAsync(eve, "room/set_current", new Api.RoomSetCurrentRequest { RoomId = first }));

        // Creating a room also makes it the current one, so this deletes one of the new rooms. The
        // first then becomes current again, with its two crates, and 4 of the 5 rooms are left.
        Assert.Null(await PostAsync(anna, "room/delete", new Api.RoomDeleteRequest { RoomId = (await InventoryAsync(anna)).CurrentRoomId }));
        var left = await InventoryAsync(anna);
        Assert.Equal((first, 2, 4), (left.CurrentRoomId, left.Placements.Count, left.Rooms.Count));
    }

    [Fact]
    public async Task A_program_saves_the_room_that_it_shows_even_if_a_second_program_has_changed_rooms()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var shown = (await InventoryAsync(anna)).CurrentRoomId;
        await PostAsync(anna, "room/create", new Api.RoomCreateRequest());
        // Without a header a save goes to the current room, here the one just created.
        await SaveAsync(anna, Pieces(Crate, 1));

        // Stays on the client for its later requests. The save now reaches the room named here
        // although the other one is current: the first holds 2 pieces and the second keeps its 1.
        anna.DefaultRequestHeaders.Add("x-pumlo-room-id", shown);
        Assert.Null(await SaveAsync(anna, Pieces(Crate, 2)));
        Assert.Equal([2, 1], (await InventoryAsync(anna)).Rooms.Select(room => room.Placements.Count));

        // A basis that does not match the stored room means that it has changed since the program
        // loaded it, so the save is refused instead of overwriting it.
        anna.DefaultRequestHeaders.Add("x-pumlo-room-basis", "the room as it was before");
        Assert.Equal(ErrorCode.RoomOutdated, await SaveAsync(anna, []));
        await PostAsync(anna, "room/delete", new Api.RoomDeleteRequest { RoomId = shown });
        // The basis is still wrong, but the room is now gone, and that is what the answer says.
        // The save must not fall back to the current room either, which keeps its one piece.
        Assert.Equal(ErrorCode.RoomDeleted, await SaveAsync(anna, []));
        Assert.Single((await InventoryAsync(anna)).Placements);
    }

    [Fact]
    public async Task A_draw_is_charged_at_the_displayed_price_or_refused()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        // 350 coins pay for one draw at 100 and one at 200. The remaining 50 are too few for a
        // third.
        await servers.SendCommandAsync("coins 350", "anna");
        (int Currency, int Amount, ErrorCode? Error)[] draws =
        [
            (1, 1, ErrorCode.PriceChanged),
            (1, 100, null),
            (1, 100, ErrorCode.PriceChanged),
            (1, 200, null),
            (1, 200, ErrorCode.FurnitureGachaNoCoins),
            (2, 1, ErrorCode.FurnitureGachaNoTicket),
        ];
        foreach (var (currency, amount, error) in draws)
            Assert.Equal(
                error,
                await PostAsync(
                    anna,
                    "furniture_gacha/draw",
                    new Api.FurnitureGachaDrawRequest
                    {
                        FurnitureGachaId = 1,
                        ConsumeType = currency,
                        ConsumeAmount = amount,
                        GachaTimes = 1,
                    }
                )
            );
        // 350 - 100 - 200 = 50: the refused draws have cost nothing.
        Assert.Equal(50, servers.Get<Wallet>().Balance(servers.Get<Users>().FindOrMake("anna").Id));
        // The draw has a single prize, so both successful draws gave the same item, and its odds
        // are 100%.
        Assert.Equal(2, Assert.Single((await InventoryAsync(anna)).Items).Count);
        Assert.Contains("100%", await servers.Http.GetStringAsync("furniture_gacha_odds/1"));
    }

    /// <summary>
    /// The tables are written between the making of the content folder and the first start, as
    /// RunningServers does with prepare.
    /// </summary>
    private static Task<RunningServers> StartAsync() =>
        RunningServers.StartAsync(prepare: folder =>
        {
            foreach (var (table, rows) in Tables)
                File.WriteAllText(Path.Combine(folder, "content", "master", table + ".json"), rows);
        });

    /// <summary>
    /// Numbers the instances from 1, as two pieces of one kind must not share a number. The
    /// positions stay at their default.
    /// </summary>
    private static Api.RoomFurniturePlacement[] Pieces(int id, int count) =>
        [.. Enumerable.Range(1, count).Select(instance => new Api.RoomFurniturePlacement { FurnitureId = id, InstanceId = instance })];

    private static Task<ErrorCode?> SaveAsync(HttpClient user, Api.RoomFurniturePlacement[] room) =>
        PostAsync(user, "room/furniture/placements/update", new Api.RoomFurniturePlacementsUpdateRequest { Placements = { room } });

    private static async Task<Api.RoomFurnitureInventoryListResponse> InventoryAsync(HttpClient user) =>
        Api.RoomFurnitureInventoryListResponse.Parser.ParseFrom(await user.GetByteArrayAsync("gateway/api/v2/room/furniture/inventory/list"));

    private static async Task<ErrorCode?> PostAsync(HttpClient user, string path, IMessage message)
    {
        var response = await user.PostAsync("gateway/api/v2/" + path, new ByteArrayContent(message.ToByteArray()));
        // Errors come as JSON although the request was protobuf. The number is read as uint before
        // it becomes an ErrorCode.
        return response.IsSuccessStatusCode
            ? null
            : (ErrorCode)(uint)(await response.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!["errorCode"]!;
    }
}
