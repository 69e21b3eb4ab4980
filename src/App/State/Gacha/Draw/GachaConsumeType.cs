/*
 * Holds one payment offer of a gacha as an immutable value that knows its price, its display text
 * and whether the user's tickets cover it. From builds it from the gateway's message and turns a
 * missing date into the Unix epoch, which the date properties read as "not set". GetConsumeAmount
 * chooses the price in force. The ticket check, the display text and the draw request in
 * GachaRepository all use it, so the user is shown the amount that is sent.
 */
namespace Tesmira.Features;

/// <summary>One way to pay for draws.</summary>
public sealed record GachaConsumeType
{
    public const int TypeCoin = 1;
    public const int TypeTicket = 2;
    public const int TypeFree = 3;
    public const int Times10Ren = 10;
    public const int ConsumeTypeBonusTypeAvatarPoint500 = 2;

    public int Type { get; init; }
    public string Name { get; init; } = "";

    /// <summary>The price without a discount.</summary>
    public int Amount { get; init; }
    public int TicketTypeId { get; init; }

    /// <summary>Draws for one payment.</summary>
    public int Times { get; init; }
    public int DiscountAmount { get; init; }
    public int DiscountPercent { get; init; }

    /// <summary>Discounted payments left, if it <see cref="HasRemainingCount"/>.</summary>
    public int RemainingCount { get; init; }
    public bool HasRemainingCount { get; init; }
    public bool IsDiscount { get; init; }
    public int ConsumeTypeBonusType { get; init; }
    public DateTimeOffset StartAt { get; init; } = DateTimeOffset.UnixEpoch;
    public DateTimeOffset EndAt { get; init; } = DateTimeOffset.UnixEpoch;

    /// <summary>Another offer begins when this one ends.</summary>
    public bool IsResetAtEnd { get; init; }

    /// <summary>
    /// A threshold, not an exact match: an offer of 11 draws counts too.
    /// </summary>
    public bool Is10Ren => Times >= Times10Ren;
    public bool CanConsumeTicket => Type == TypeTicket;
    /// <summary>
    /// Needs both ends. An offer with only a start or only an end is not treated as limited.
    /// </summary>
    public bool IsAvailableTimeLimited => StartAt > DateTimeOffset.UnixEpoch && EndAt > DateTimeOffset.UnixEpoch;
    public string StartAtIso8601String => Iso8601StringOrEmpty(StartAt);
    public string EndAtIso8601String => Iso8601StringOrEmpty(EndAt);

    public static GachaConsumeType From(Api.GachaConsumeType message) =>
        new()
        {
            Type = (int)message.Type,
            Name = message.Name,
            Amount = (int)message.Amount,
            TicketTypeId = (int)message.TicketTypeId,
            Times = (int)message.Times,
            DiscountAmount = (int)message.DiscountAmount,
            DiscountPercent = (int)message.DiscountPercent,
            RemainingCount = (int)message.RemainingCount,
            HasRemainingCount = message.HasRemainingCount,
            IsDiscount = message.IsDiscount,
            ConsumeTypeBonusType = (int)message.ConsumeTypeBonusType,
            StartAt = message.StartAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch,
            EndAt = message.EndAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch,
        };

    /// <summary>
    /// With Amount 300 and DiscountAmount 100 this gives 100 while IsDiscount is set, otherwise
    /// 300. DiscountPercent plays no part in it.
    /// </summary>
    public int GetConsumeAmount() => IsDiscount ? DiscountAmount : Amount;

    /// <summary>
    /// A single entry must cover the whole price, since amounts are not added up: two entries of 3
    /// don't pay for 5. A null list counts as no tickets.
    /// </summary>
    public bool IsEnoughTicket(IEnumerable<GachaTicket>? userTickets) =>
        CanConsumeTicket && userTickets?.Any(ticket => ticket.Id == TicketTypeId && ticket.Amount >= GetConsumeAmount()) == true;

    public string ToDisplayString() => ToDisplayString(GetConsumeAmount());

    public string ToRegularAmountDisplayString() => ToDisplayString(Amount);

    public string AmountToString() => Format(Amount);

    public string DiscountAmountToString() => Format(DiscountAmount);

    private static string Format(int amount) => amount.ToString("#,0", Localizer.Culture);

    private static string Iso8601StringOrEmpty(DateTimeOffset date) => date > DateTimeOffset.UnixEpoch ? DateUtil.ToIso8601String(date) : "";

    /// <summary>
    /// A ticket price is the label followed by the plain number, and a coin price is grouped by the
    /// culture's rules. Free and unknown types give an empty string.
    /// </summary>
    private string ToDisplayString(int amount) =>
        Type switch
        {
            TypeTicket => $"{Localizer.GetString(Label.GachaUseTicket)}{amount}",
            TypeCoin => Format(amount),
            _ => "",
        };
}
