/*
 * Tells which gifts exist, takes orders for them and reports what a live has received. Orders from
 * the gateway and the "gift" command both record the gift in ReceivedGifts first and then call
 * Announce, which tells the live's chat room. Only the gateway order requires a sold kind, a
 * bounded amount and a request id. Both reports read ReceivedGifts.After, and the one on givers
 * finds prices and icons by gift id in the catalogue.
 */
using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>What gifts there are, sending them, and what a live has received.</summary>
internal sealed class GiftRoutes(
    GiftCatalogue catalogue,
    ReceivedGifts gifts,
    Lives lives,
    Guests guests,
    ChatRooms rooms,
    Users users,
    Texts texts,
    ServerAddress address,
    TimeProvider clock
) : IFeature
{
    private const int MaxAmount = 99;
    private const int MaxRequestIdLength = 64;

    public void Map(Routes routes)
    {
        // The same list is offered twice: here as protobuf, through the IMessage overload of
        // Gateway.Answer, and below as JSON.
        routes.Gateway.MapCall<GiftsRequest>("v2/gift/master/list", (currentUser, _) => Gateway.Answer(Master(currentUser)));
        routes
            .Gateway.MapGet("v1/gift/master", (HttpContext context) => Answer(new { masterGifts = Master(Gateway.CurrentUser(context)).MasterGifts }))
            .DebugOnly();
        routes.Gateway.MapPost(
            "v1/gift/shop",
            (HttpContext context) =>
                Answer(
                    new
                    {
                        gifts = catalogue
                            .All.Where(gift => gift.Coins > 0)
                            .OrderBy(gift => gift.Coins)
                            .Select(gift => new
                            {
                                gift.Id,
                                name = texts.Choose(Gateway.CurrentUser(context), gift.Name),
                                gift.Coins,
                                iconUrl = gift.IconUrl(address),
                            }),
                    }
                )
        );
        routes.Gateway.MapCall<Order>("v1/gift/send", Send);
        routes.Gateway.MapCall<GiftsRequest>("v1/media_gifts/list", List);
        routes.Host.MapGet("lives/{id:int}/gifts", (int id) => Results.Json(GiversOf(id)));
        routes.Commands.Add(
            "gift",
            (User owner, string name, int id, int amount) =>
            {
                var live = lives.OnAirOf(owner);
                var sender = users.FindOrMake(name);
                // Unlike Send, this accepts kinds that cost 0 coins.
                var kind = catalogue.Find(id) ?? throw NoSuchGift();
                gifts.Give(live.Id, sender, kind, amount);
                Announce(live, sender, kind, amount);
            }
        );
    }

    /// <summary>
    /// The web options write names in camel case, so SenderName becomes "senderName". AsObject
    /// throws for anything that does not serialize to a JSON object, which is why callers wrap
    /// their lists in an anonymous object.
    /// </summary>
    private static IResult Answer(object payload) => Gateway.Answer(JsonSerializer.SerializeToNode(payload, JsonSerializerOptions.Web)!.AsObject());

    private static RefusedException NoSuchGift() => new(ErrorCode.NotUnderstood, "No such gift is sold.");

    /// <summary>
    /// Includes the kinds for 0 coins, which the shop leaves out. MasterGifts is a protobuf
    /// repeated field without a setter, so the nested initializer adds to the existing collection.
    /// </summary>
    private Api.GiftMasterListResponse Master(User currentUser) =>
        new()
        {
            MasterGifts =
            {
                catalogue.All.Select(gift => new Api.GiftMasterListResponse.Types.MasterGift
                {
                    GiftId = gift.Id,
                    Name = texts.Choose(currentUser, gift.Name),
                    ConsumptionType = Api.GiftConsumptionType.Coin,
                    MobileType = gift.MobileType,
                    MobileExpireSecond = gift.MobileExpireSecond,
                    MobileMaxExists = gift.MobileMaxExists,
                    MobileQueueLength = gift.MobileQueueLength,
                    IconUrl = gift.IconUrl(address),
                }),
            },
        };

    private IResult Send(User sender, Order order)
    {
        // A retry of an order whose response was lost is confirmed even if the live has ended meanwhile.
        var live = (gifts.HasOrdered(sender, order.RequestId) ? lives.Find(order.MediaId) : null) ?? lives.FindOnAir(order.MediaId, sender);
        // A kind for 0 coins is in the catalogue but is refused just like an unknown id.
        var kind = catalogue.Find(order.GiftId) is { Coins: > 0 } sold ? sold : throw NoSuchGift();
        if (order.Amount is < 1 or > MaxAmount || order.RequestId.Length is 0 or > MaxRequestIdLength)
            throw new RefusedException(ErrorCode.NotUnderstood, $"An order has an id, and 1 to {MaxAmount} gifts.");
        // The chat hears of the order only if Buy returns true. On false the sender still gets the
        // normal answer, so a retry can be confirmed without a second announcement.
        if (gifts.Buy(live.Id, sender, kind, order.Amount, order.RequestId))
            Announce(live, sender, kind, order.Amount);
        // With guests on stage, the owner has to choose who wears it.
        var hasGuests = guests.Of(live.Id).Any(static guest => guest.State == GuestState.Joined);
        // The owner's name is sent only if the kind is worn and at least one guest has joined; in
        // all other cases the text is empty.
        return Answer(new { chosenBy = kind.IsWorn && hasGuests ? live.OwnerName : "" });
    }

    /// <summary>
    /// One frame covers the whole order, and its highlight depends on the total price: 5 gifts of
    /// 100 coins reach the 500 of the high tier, 4 do not.
    /// </summary>
    private void Announce(Live live, User sender, GiftKind kind, int amount) =>
        rooms
            .Of(live)
            .Broadcast(new ChatFrame(live.Id, ChatKind.Gift, sender, clock.GetUtcNow()) { Gift = new(kind, amount, kind.IconUrl(address)) });

    /// <summary>Who gave something in a live, and what: the most generous first, and of each the most expensive gifts first.</summary>
    private object GiversOf(int live) =>
        gifts
            .After(live, 0, limit: 0)
            .Select(gift => (gift.Sender, Kind: catalogue.Find(gift.GiftId)!))
            .Where(static gift => gift.Kind is not null)
            .GroupBy(static gift => gift.Sender, static gift => gift.Kind)
            .OrderByDescending(static given => given.Sum(static kind => kind.Coins))
            .Select(given =>
            {
                // Rows whose kind is not in the catalogue are already dropped here, so they count
                // neither for the order nor for the gifts. A giver with rows of 100, 100 and 50
                // coins totals 250 and comes before one with a single 200; their list starts with
                // the 100-coin kind and a count of 2, if both rows are of one kind.
                var giver = users.Get(given.Key);
                return new
                {
                    giver.Id,
                    giver.Name,
                    giver.IconUrl,
                    Gifts = given
                        .GroupBy(static kind => kind)
                        .OrderByDescending(static kind => kind.Key.Coins)
                        .Select(kind => new { IconUrl = kind.Key.IconUrl(address), Count = kind.Count() }),
                };
            });

    /// <summary>
    /// FindOwn ties the request to a live of the asking user before anything is read. The
    /// mediaGiftId is the gift's number, which identifies it only together with its live.
    /// </summary>
    private IResult List(User owner, GiftsRequest request) =>
        Answer(
            new
            {
                mediaGifts = gifts
                    .After(lives.FindOwn(request.MediaId, owner.Id).Id, request.From, request.Limit)
                    .Select(gift => new
                    {
                        mediaGiftId = gift.Number,
                        sentByPumloId = gift.Sender,
                        gift.SenderName,
                        gift.GiftId,
                    }),
            }
        );

    /// <summary>
    /// The master list takes this type too but ignores its values. From and Limit are 0 where a
    /// request leaves them out.
    /// </summary>
    [CamelCase]
    private sealed record GiftsRequest(int MediaId, int From = 0, int Limit = 0);

    /// <param name="RequestId">The order's id, which a retry after a lost response repeats.</param>
    [CamelCase]
    private sealed record Order(int MediaId, int GiftId, int Amount, string RequestId);
}
