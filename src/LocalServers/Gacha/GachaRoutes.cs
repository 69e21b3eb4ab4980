/*
 * Serves the gateway's gacha calls, an odds page that needs no sign-in, and a command for ticket
 * balances. Map ties each address to a handler, which takes gachas from the catalogue, asks
 * GachaPayments for the user's current offers and shapes both into a reply. Drawing and settling
 * are left to GachaDraws, and the reply to a draw reads offers and tickets only afterwards, so it
 * shows what is left. That reply goes through IdempotentResponses as bytes, where a program can
 * ask for it again by its request id. The class keeps no changing state of its own.
 */
using System.Text.Json.Nodes;
using Google.Protobuf;
using Scene = Tesmira.Tesmira.Api.GachaGetSectionListRequest.Types.GachaSectionListScene;
using Section = Tesmira.Tesmira.Api.GachaGetSectionListResponse.Types.Section;

namespace Tesmira.LocalServers;

/// <summary>The gachas on offer, their odds, and drawing from them.</summary>
internal sealed class GachaRoutes(
    GachaCatalogue catalogue,
    GachaDraws draws,
    IdempotentResponses responses,
    GachaPayments payments,
    Shops shops,
    FurnitureGachaRoutes furniture,
    Wallet wallet,
    Texts texts,
    ServerAddress address,
    TimeProvider clock
) : IFeature
{
    /// <summary>Names all draws in <see cref="IdempotentResponses"/>, also those of furniture: programs ask for a lost one without its kind.</summary>
    public const string Feature = "gacha";

    /// <summary>
    /// English before the bar and Japanese after it, the form from which Texts.Choose picks.
    /// </summary>
    private const string TicketName = "Ticket|チケット";

    /// <summary>
    /// Evaluated anew by each caller, so a gacha appears or disappears as the clock passes its
    /// period, without a restart.
    /// </summary>
    private IEnumerable<Gacha> Open => catalogue.All.Where(gacha => gacha.Period.IsOpen(clock));

    public void Map(Routes routes)
    {
        routes.Gateway.MapGet("v2/gacha/list", (HttpContext context) => Gateway.Answer(List(Gateway.CurrentUser(context))));
        routes.Gateway.MapGet("v2/gacha/id_list", (HttpContext context) => Gateway.Answer(Ids(Gateway.CurrentUser(context))));
        // Without unsettled draws the result is null, and an empty message is sent in its place.
        routes.Gateway.MapGet(
            "v2/gacha/undetermined_item_list",
            (HttpContext context) => Gateway.Answer(draws.Unsettled(Gateway.CurrentUser(context)) ?? new())
        );
        // The reply is serialised inside the callback, because RunOnce deals in bytes. Feature
        // must be the same here and in the route below, or a lost draw could not be found again.
        routes.Gateway.MapCall<Order>(
            "v2/gacha/draw",
            (context, user, order) => Gateway.Answer(responses.RunOnce(context, Feature, () => Draw(user, order).ToByteArray()))
        );
        routes.Gateway.MapGet(
            "v2/gacha/drawn/{request}",
            (HttpContext context, string request) =>
                responses.Find(Gateway.CurrentUser(context), Feature, request) is { } drawn ? Gateway.Answer(drawn) : Results.NotFound()
        );
        routes.Gateway.MapCall<Choice>("v2/gacha/determine", Determine);
        routes.Gateway.MapMessage<Api.GachaGetSectionListRequest>("v2/gacha/get_section_list", Sections);
        routes.Gateway.MapPost("v1/user_gacha_ticket/get", (HttpContext context) => Tickets(Gateway.CurrentUser(context)));
        // Looks in the whole catalogue rather than in Open, so the odds of a gacha can also be
        // read outside its period. No user is known here, so the browser's header decides the
        // language.
        routes
            .Open.MapGet(
                "gacha_odds/{id}",
                (HttpRequest request, int id) =>
                    catalogue.Find(id) is { } gacha ? OddsOf(gacha, request.Headers.AcceptLanguage.ToString()) : Results.NotFound()
            )
            .AllowAnonymous();
        routes.Commands.Add("tickets", (User user, int amount) => wallet.Set(user.Id, amount, GachaPayments.Ticket));
    }

    /// <summary>
    /// The first column holds the usual odds, followed by one for each guaranteed draw in ascending
    /// order. A name gets its colour number only if several prizes share its Kind: "Hat|帽子" in
    /// colour 2 becomes "Hat (2)|帽子 (2)", while a prize that comes in one colour keeps its plain
    /// name.
    /// </summary>
    private static IResult OddsOf(Gacha gacha, string language) =>
        OddsPage.Of(
            language,
            gacha.Name,
            gacha.Prizes,
            prize => prize.Rarity,
            prize => gacha.Prizes.Count(other => other.Kind == prize.Kind) > 1 ? Numbered(prize.Name, prize.ColoredItem.Color) : prize.Name,
            [
                ("Usual draw|通常", Odds.For(default)),
                .. gacha.Guarantees.OrderBy(step => step.Key).Select(step => ($"Draw {step.Key}|{step.Key}回目", Odds.For(step.Value))),
            ]
        );

    /// <summary>Appends a number to the name in both languages, to tell an item's colours apart.</summary>
    private static string Numbered(string name, int number) => string.Join('|', name.Split('|').Select(one => $"{one} ({number})"));

    /// <summary>
    /// Choosing from "en|ja" yields the language's code itself, so the file name follows the same
    /// choice as the texts.
    /// </summary>
    private string BannerOf(User user, Gacha gacha) => $"{address.Http}origin/gacha/{gacha.Group}.{texts.Choose(user, "en|ja")}.png";

    /// <summary>
    /// The offers are computed while they are enumerated, and each pass reads the past sales again.
    /// Enumerate them after a payment to see its effect.
    /// </summary>
    private IEnumerable<Api.GachaConsumeType> Offers(User user, Gacha gacha) => payments.Offers(user.Id, gacha.Group, gacha.Prices);

    /// <summary>
    /// GachaPayments sets EndAt for daily prices only, so a discount without it is one of all time.
    /// With a Limit of 1 this is true until the user's first payment at that price, and false from
    /// then on.
    /// </summary>
    private bool IsWelcomeSale(User user, Gacha gacha) => Offers(user, gacha).Any(offer => offer is { IsDiscount: true, EndAt: null });

    private Api.GachaListResponse List(User user)
    {
        var list = new Api.GachaListResponse { HasUndetermined = draws.Unsettled(user) is not null };
        foreach (var gacha in Open)
        {
            // One entry for each id of the gacha, whereas the draw count, bonuses and guarantees
            // below are added once for all its ids.
            list.GachaList.AddRange(gacha.Ids.Select(id => Describe(user, gacha, id)));
            list.UserDrawCountByGroupList.Add(new Api.GachaDrawCountByGroup { GroupId = gacha.Group, Count = draws.Count(user.Id, gacha) });
            var bonuses = gacha.Bonuses.Select(bonus => new Api.GachaBonusItem
            {
                ItemId = bonus.Id,
                DrawCount = bonus.Draws,
                Type = bonus.Type,
                Amount = bonus.Amount,
                PartsSets = { bonus.ColoredItem.ForGacha },
            });
            var guarantees = gacha.Guarantees.Select(step => new Api.GachaRarityGuaranteeItem
            {
                DrawCount = step.Key,
                Type = step.Value,
                WeightSetId = (int)step.Value,
            });
            // Gacha.Number links these sets to the BonusSetId and RarityGuaranteeSetId from
            // Describe, so the numbers must differ between gachas. Empty sets are sent too, but no
            // entry refers to them.
            list.GachaBonusList.Add(new Api.GachaBonus { SetId = gacha.Number, BonusItems = { bonuses } });
            list.GachaRarityGuaranteeList.Add(new Api.GachaRarityGuarantee { SetId = gacha.Number, RarityGuarantees = { guarantees } });
        }
        return list;
    }

    /// <summary>
    /// A set id of 0 means that there is no such set: gacha number 3 with bonuses but no guarantees
    /// gets 3 and 0. Offers and items are the same for all ids of a gacha except where they depend
    /// on the user, while Original and the outfit to try on follow the body that belongs to the id.
    /// </summary>
    private Api.Gacha Describe(User user, Gacha gacha, int id) =>
        new()
        {
            Id = id,
            GroupId = gacha.Group,
            Name = texts.Choose(user, gacha.Name),
            Priority = gacha.Number,
            Original = GachaCatalogue.BodyOf(id),
            BonusSetId = gacha.Bonuses.Count > 0 ? gacha.Number : 0,
            RarityGuaranteeSetId = gacha.Guarantees.Count > 0 ? gacha.Number : 0,
            BannerUrl = BannerOf(user, gacha),
            StartAt = gacha.Period.ThisYear(clock).Start,
            EndAt = gacha.Period.ThisYear(clock).End,
            ConsumeTypes = { Offers(user, gacha) },
            Items = { gacha.ItemsFor(user, texts) },
            AutoTryOnPartsSets = { gacha.Outfit.SelectMany(item => item.For(GachaCatalogue.BodyOf(id)).ForGacha) },
            IsWelcomeSale = IsWelcomeSale(user, gacha),
            IsColorExchangeable = gacha.IsColorExchangeable,
        };

    private Api.GachaIdListResponse Ids(User user) =>
        new()
        {
            GachaIdList = { Open.SelectMany(gacha => gacha.Ids).Select(id => (long)id) },
            WelcomeSaleGachaIdList = { Open.Where(gacha => IsWelcomeSale(user, gacha)).SelectMany(gacha => gacha.Ids).Select(id => (long)id) },
            HasUndetermined = draws.Unsettled(user) is not null,
        };

    /// <summary>
    /// Only an open gacha can be drawn from, even if the program still shows one that has closed
    /// since.
    /// </summary>
    private Api.GachaDrawResponse Draw(User user, Order order)
    {
        var gacha =
            Open.FirstOrDefault(gacha => gacha.Ids.Contains(order.Id))
            ?? throw new RefusedException(ErrorCode.GachaNotOpen, "This gacha is not open.", "gacha_id_not_available_now");
        // Currency and number of draws select the price; the amount in the order does not, and is
        // only passed along. If nothing matches, the price stays null and is not refused here, as
        // GachaPayments.Pay treats a null price as a changed one.
        var price = gacha.Prices.FirstOrDefault(price => (int)price.Currency == order.Type && price.Times == order.Times);
        var reply = draws.Draw(user.Id, gacha, order.Id, price, order.Amount);
        // Must come after the draw: the offers are read again here, so a sale that this draw used
        // up is no longer shown. All ids get them, since they share one group and its sales.
        reply.GachaList.AddRange(
            gacha.Ids.Select(id => new Api.GachaDrawnDifference
            {
                Id = id,
                GroupId = gacha.Group,
                ConsumeTypes = { Offers(user, gacha) },
            })
        );
        reply.UserGachaTickets.Add(
            new Api.GachaTicket
            {
                Id = GachaPayments.TicketId,
                Name = texts.Choose(user, TicketName),
                Amount = wallet.Balance(user.Id, GachaPayments.Ticket),
            }
        );
        return reply;
    }

    /// <summary>
    /// Each pair becomes an exchange, in the order of the request. The empty answer is sent only
    /// once Settle has returned, so an exception from it reaches the program instead.
    /// </summary>
    private IResult Determine(User user, Choice choice)
    {
        draws.Settle(user.Id, [.. choice.DetermineItems.Select(pair => new Exchange(pair.FromItemId, pair.ToItemId))]);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    /// <summary>
    /// The same ticket entry as in the reply to a draw, but as JSON and with the balance alone.
    /// </summary>
    private IResult Tickets(User user) =>
        Gateway.Answer(
            new JsonObject
            {
                ["userGachaTickets"] = new JsonArray(
                    new JsonObject
                    {
                        ["id"] = GachaPayments.TicketId,
                        ["name"] = texts.Choose(user, TicketName),
                        ["amount"] = wallet.Balance(user.Id, GachaPayments.Ticket),
                    }
                ),
            }
        );

    /// <summary>A shop needs the closet's window, so a live lists none.</summary>
    private IResult Sections(User user, Api.GachaGetSectionListRequest request) =>
        Gateway.Answer(
            new Api.GachaGetSectionListResponse
            {
                Sections =
                {
                    request.Scene == Scene.StreamingRoomAvatar ? furniture.Sections(user) : [],
                    Open.Select(gacha => new Section
                    {
                        Header = new() { Title = texts.Choose(user, gacha.Name) },
                        AvatarGachaList = new() { AvatarGachaList_ = { Banner(user, gacha) } },
                    }),
                    request.Scene == Scene.Default ? furniture.Sections(user) : [],
                    shops
                        .Open(user, GachaCatalogue.Bodies[0])
                        .Where(_ => request.Scene == Scene.Default)
                        .Select(shop => new Section
                        {
                            Header = new() { Title = shop.ShopTitle },
                            AvatarShop = shop,
                        }),
                },
            }
        );

    private Section.Types.SectionAvatarGacha Banner(User user, Gacha gacha)
    {
        // Offers lists today's offer of a daily price before tomorrow's, and DistinctBy keeps the
        // first. Otherwise a sale used up today would still give a badge: with a Limit of 1 and
        // one payment, today's offer has no discount but tomorrow's has.
        var sale = Offers(user, gacha).DistinctBy(offer => (offer.Type, offer.Times)).FirstOrDefault(offer => offer.IsDiscount);
        // HasNext is true only for a daily sale, which has an end. It is false for a sale of all
        // time and when there is none.
        return new()
        {
            BannerUrl = BannerOf(user, gacha),
            StartAt = gacha.Period.Start,
            EndAt = gacha.Period.End,
            GachaGroupId = gacha.Group,
            GachaIds = { gacha.Ids.Select(id => (long)id) },
            Badge = new()
            {
                GachaConsumeType = sale,
                HasBonus = gacha.Bonuses.Count > 0,
                HasNext = sale?.EndAt is not null,
            },
        };
    }

    /// <summary>Requests also name the expected guarantees. These are ignored, since the servers count the draws themselves.</summary>
    [CamelCase]
    private sealed record Order(int Id, int Type, int Amount, int Times);

    [CamelCase]
    private sealed record Choice(IReadOnlyList<Pair> DetermineItems);

    [CamelCase]
    private sealed record Pair(int FromItemId, int ToItemId);
}
