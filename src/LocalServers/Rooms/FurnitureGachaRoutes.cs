/*
 * Shows the furniture gachas that are open, sells draws from them and publishes their odds. The
 * tables are read once at construction, and a gacha's id leads from its row to its prices and
 * prizes. A draw finds the open gacha, takes the payment, picks pieces by rarity and hands them to
 * the room store, which also tells whether the user had them. What a draw costs comes from the
 * shared payments, both when a gacha is described and in the answer to a draw.
 */
using Google.Protobuf;
using Section = Tesmira.Tesmira.Api.GachaGetSectionListResponse.Types.Section;

namespace Tesmira.LocalServers;

/// <summary>The furniture gachas. Prices, sales and odds work as for every other gacha.</summary>
internal sealed class FurnitureGachaRoutes(
    ServerOptions options,
    FurnitureCatalogue catalogue,
    RoomStore rooms,
    GachaPayments payments,
    IdempotentResponses responses,
    Texts texts,
    Database database,
    Chance chance,
    ServerAddress address,
    TimeProvider clock
) : IFeature
{
    /// <summary>
    /// Shared by the odds page and the draw itself, so that the page shows the odds that are really
    /// used.
    /// </summary>
    private static readonly Odds UsualOdds = Odds.For(default);

    private readonly Row[] _gachas = MasterTable.Read<Row>(options, "furniture-gachas");
    /// <summary>
    /// A lookup gives an empty sequence for an id without rows, so a gacha that has no prices is
    /// described without any instead of failing.
    /// </summary>
    private readonly ILookup<int, GachaPrice> _prices = MasterTable
        .Read<GachaPrice>(options, "furniture-gacha-prices")
        .ToLookup(price => price.Gacha);
    private readonly ILookup<int, PrizeRow> _prizes = MasterTable.Read<PrizeRow>(options, "furniture-gacha-prizes").ToLookup(prize => prize.Gacha);

    private IEnumerable<Row> Open => _gachas.Where(gacha => gacha.Period.IsOpen(clock));

    public void Map(Routes routes)
    {
        routes.Gateway.MapGet(
            "v2/furniture_gacha/{id:long}",
            (HttpContext context, long id) =>
                Gateway.Answer(new Api.FurnitureGachaGetResponse { FurnitureGacha = Describe(Gateway.CurrentUser(context), FindOpen(id)) })
        );
        // Draw spends and gives, so it goes to RunOnce as a delegate and must not be called around
        // it. The message becomes bytes because that is the form in which RunOnce takes a
        // response.
        routes.Gateway.MapMessage<Api.FurnitureGachaDrawRequest>(
            "v2/furniture_gacha/draw",
            (context, user, order) => Gateway.Answer(responses.RunOnce(context, GachaRoutes.Feature, () => Draw(user, order).ToByteArray()))
        );
        // Searches all gachas and not just the open ones, so the odds can still be read before and
        // after the sale. An unknown id gives 404.
        routes
            .Open.MapGet(
                "furniture_gacha_odds/{id}",
                (HttpRequest request, int id) =>
                    Array.Find(_gachas, gacha => gacha.Id == id) is { } gacha
                        ? OddsPage.Of(
                            request.Headers.AcceptLanguage.ToString(),
                            gacha.Name,
                            [.. _prizes[id]],
                            prize => prize.Rarity,
                            NameOf,
                            ("Each draw|1回ごと", UsualOdds)
                        )
                        : Results.NotFound()
            )
            .AllowAnonymous();
    }

    /// <summary>For the host's list of gachas.</summary>
    public IEnumerable<Section> Sections(User user) =>
        Open.Select(gacha => new Section
        {
            Header = new() { Title = texts.Choose(user, gacha.Name) },
            FurnitureGachaList = new()
            {
                FurnitureGachaList_ =
                {
                    new Section.Types.SectionFurnitureGacha
                    {
                        FurnitureGachaId = gacha.Id,
                        BannerUrl = BannerOf(gacha),
                        StartAt = gacha.Period.Start,
                        EndAt = gacha.Period.End,
                    },
                },
            },
        });

    /// <summary>
    /// An unknown id and a gacha outside its period are refused alike. Both the description and the
    /// draw pass through here, so neither works on a closed gacha.
    /// </summary>
    private Row FindOpen(long id) =>
        Open.FirstOrDefault(gacha => gacha.Id == id)
        ?? throw new RefusedException(ErrorCode.FurnitureGachaNotOpen, "This gacha is not open.", "gacha_id_not_available_now");

    /// <summary>
    /// Needs a catalogue row for every prize: a prize whose furniture is missing there fails here,
    /// on the odds page as well as in the description.
    /// </summary>
    private string NameOf(PrizeRow prize) => catalogue.Find(prize.Furniture)!.Name;

    private string BannerOf(Row gacha) => $"{address.Http}origin/rooms/gacha/{gacha.Id}.png";

    /// <summary>
    /// Prizes are listed from the highest rarity down. The showroom files are read anew for each
    /// answer: a Showrooms value of "a b" sends a.json and then b.json. The value must name at
    /// least one file, because splitting an empty text still yields one empty name.
    /// </summary>
    private Api.FurnitureGacha Describe(User user, Row gacha) =>
        new()
        {
            FurnitureGachaId = gacha.Id,
            Name = texts.Choose(user, gacha.Name),
            Priority = gacha.Id,
            BannerUrl = BannerOf(gacha),
            StartAt = gacha.Period.ThisYear(clock).Start,
            EndAt = gacha.Period.ThisYear(clock).End,
            Consumes = { Consumes(user.Id, gacha) },
            Items =
            {
                _prizes[gacha.Id]
                    .OrderByDescending(prize => prize.Rarity)
                    .Select(prize => new Api.FurnitureGachaItem
                    {
                        ItemId = prize.Furniture,
                        FurnitureId = prize.Furniture,
                        Rarity = prize.Rarity,
                        Name = texts.Choose(user, NameOf(prize)),
                    }),
            },
            Showrooms =
            {
                gacha
                    .Showrooms.Split(' ')
                    .Select(name => new Api.FurnitureGachaShowroom
                    {
                        Json = File.ReadAllText(Path.Combine(options.ContentFolder, "master", "files", "rooms", "showrooms", name + ".json")),
                    }),
            },
        };

    /// <summary>
    /// Several offers may share a currency and a number of draws. DistinctBy keeps the first of
    /// them, so the order in which payments returns the offers decides which one the user sees.
    /// </summary>
    private IEnumerable<Api.FurnitureGachaConsume> Consumes(string user, Row gacha) =>
        payments
            .Offers(user, gacha.Group, _prices[gacha.Id])
            .DistinctBy(offer => (offer.Type, offer.Times))
            .Select(offer => new Api.FurnitureGachaConsume
            {
                ConsumeType = TypeOf(offer.Type),
                Name = offer.Name,
                ConsumeAmount = offer.Amount,
                GachaTimes = offer.Times,
                GachaTicketTypeId = offer.TicketTypeId,
                Discount = offer.IsDiscount
                    ? new()
                    {
                        DiscountedAmount = offer.DiscountAmount,
                        DiscountPercent = offer.DiscountPercent,
                        RemainingCount = offer.RemainingCount,
                    }
                    : null,
            });

    /// <summary>
    /// The furniture messages know fewer currencies than the price table: whatever is not a ticket
    /// counts as coins. Draw compares orders with this same mapping, so a change here affects both
    /// what is shown and what is accepted.
    /// </summary>
    private static Api.FurnitureGachaConsumeType TypeOf(Api.GachaConsumeTypeType currency) =>
        currency == Api.GachaConsumeTypeType.Ticket ? Api.FurnitureGachaConsumeType.Ticket : Api.FurnitureGachaConsumeType.Coin;

    /// <summary>
    /// The whole draw runs inside one Write, and the order matters: the gacha must be open before
    /// anything is paid, and the payment must be accepted before anything is given.
    /// </summary>
    private Api.FurnitureGachaDrawResponse Draw(User user, Api.FurnitureGachaDrawRequest order) =>
        database.Write(_ =>
        {
            var gacha = FindOpen(order.FurnitureGachaId);
            // Matches what the user chose, a currency and a number of draws, against the table.
            // The amount is not compared here but passed on to Pay. Without a match the price is
            // null.
            var price = _prices[gacha.Id]
                .FirstOrDefault(price => (long)TypeOf(price.Currency) == order.ConsumeType && price.Times == order.GachaTimes);
            // Gets the price even when it is null, and the lines below use it without a check, so
            // they count on Pay to throw in that case.
            payments.Pay(
                user.Id,
                gacha.Group,
                price,
                order.ConsumeAmount,
                price?.Currency == Api.GachaConsumeTypeType.Ticket ? ErrorCode.FurnitureGachaNoTicket : ErrorCode.FurnitureGachaNoCoins
            );
            var prizes = _prizes[gacha.Id].ToList();
            var random = chance.Next("furniture gacha");
            // Nothing is drawn yet, since the sequence is lazy. It runs while the result below is
            // filled, so each piece is given before the next is drawn. If a new piece comes up
            // twice among ten draws, the first is no duplicate and the second is. Going through
            // the sequence a second time would draw other pieces.
            var won = Enumerable.Range(0, price!.Times).Select(_ => UsualOdds.Draw(prizes, prize => prize.Rarity, random.NextDouble()).Furniture);
            return new Api.FurnitureGachaDrawResponse
            {
                GachaResult = { won.Select(id => new Api.FurnitureGachaResultItem { ItemId = id, Duplicated = rooms.Give(user.Id, id) }) },
                LatestConsumes = { Consumes(user.Id, gacha) },
            };
        });

    /// <param name="Showrooms">Names of files in "rooms/showrooms", separated by spaces.</param>
    private sealed record Row(int Id, string Name, DateOnly Start, DateOnly End, string Showrooms)
    {
        public Period Period => new(Start, End);
        /// <summary>
        /// Payments know gacha 3 as "furniture-3". Offers and Pay must get the same text, or a
        /// payment would not count for the offers shown.
        /// </summary>
        public string Group => $"furniture-{Id}";
    }

    private sealed record PrizeRow(int Gacha, int Furniture, int Rarity);
}
