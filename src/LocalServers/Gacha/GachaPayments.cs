namespace Tesmira.LocalServers;

/// <summary>One way to pay for draws.</summary>
/// <param name="Sale">The price of a user's first <paramref name="Limit"/> payments: of each day, or of all time.</param>
internal sealed record GachaPrice(
    int Gacha,
    Api.GachaConsumeTypeType Currency,
    int Times,
    int Amount,
    int Sale = 0,
    int Limit = 0,
    bool Daily = false
);

/// <summary>Tells what draws currently cost a user, and takes the payment. It knows nothing of prizes, so it serves every kind of gacha.</summary>
[Schema("gacha-till-1", "CREATE TABLE gacha_sales (user TEXT NOT NULL REFERENCES users (id), offer TEXT NOT NULL) STRICT")]
internal sealed class GachaPayments(Database database, Wallet wallet, TimeProvider clock)
{
    public const string Ticket = "gacha-ticket";
    public const int TicketId = 1;

    /// <summary>A daily sale is followed by tomorrow's offer, from which programs know that the sale begins again.</summary>
    /// <param name="group">Identifies the gacha among those of all kinds.</param>
    public IEnumerable<Api.GachaConsumeType> Offers(string user, string group, IEnumerable<GachaPrice> prices)
    {
        var today = Period.Today(clock);
        return prices.SelectMany(price => Enumerable.Range(0, price.Daily ? 2 : 1).Select(days => Offer(user, group, price, today.AddDays(days))));
    }

    /// <summary>Refuses unless <paramref name="seenAmount"/> is what it costs. Call it inside the write that hands over the prizes.</summary>
    public void Pay(string user, string group, GachaPrice? price, long seenAmount, ErrorCode insufficientFundsCode) =>
        database.Write(connection =>
        {
            var today = Period.Today(clock);
            var offer = price is null ? null : Offer(user, group, price, today);
            if (offer is null || seenAmount != (offer.IsDiscount ? offer.DiscountAmount : offer.Amount))
                throw new RefusedException(ErrorCode.PriceChanged, "The price has changed.", "gacha_purchase_confirm__alert__title__discount_update");
            if (offer.Type == Api.GachaConsumeTypeType.Ticket)
                wallet.Pay(user, seenAmount, "gacha", Ticket, insufficientFundsCode, "gacha_tickets_not_enough");
            else
                wallet.Pay(user, seenAmount, "gacha", insufficientFundsCode: insufficientFundsCode);
            if (offer.IsDiscount)
                connection.Execute("INSERT INTO gacha_sales VALUES (?1, ?2)", user, SaleName(group, price!, today));
        });

    private static string SaleName(string group, GachaPrice price, DateOnly day) =>
        $"{group} {price.Currency} {price.Times} {(price.Daily ? day.DayNumber : 0)}";

    private Api.GachaConsumeType Offer(string user, string group, GachaPrice price, DateOnly day)
    {
        var offer = new Api.GachaConsumeType
        {
            Type = price.Currency,
            Name = $"{price.Currency}",
            Amount = price.Amount,
            Times = price.Times,
            TicketTypeId = price.Currency == Api.GachaConsumeTypeType.Ticket ? TicketId : 0,
            ConsumeTypeBonusType = Api.GachaConsumeTypeBonusType.None,
        };
        var used = database.Read(connection =>
            connection.Select("SELECT 1 FROM gacha_sales WHERE user = ?1 AND offer = ?2", _ => true, user, SaleName(group, price, day)).Count
        );
        if (used < price.Limit)
        {
            offer.IsDiscount = true;
            offer.DiscountAmount = price.Sale;
            offer.DiscountPercent = 100 - price.Sale * 100 / price.Amount;
            offer.RemainingCount = price.Limit - used;
        }
        offer.HasRemainingCount = offer.IsDiscount || price.Daily;
        if (price.Daily && new Period(day, day.AddDays(1)) is var period)
        {
            offer.StartAt = period.Start;
            offer.EndAt = period.End;
        }
        return offer;
    }
}
