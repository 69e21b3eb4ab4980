/*
 * Holds the ways to pay for furniture draws and turns their prices into text. From converts a
 * server message, GetConsumeAmount chooses between the discounted and the regular amount, and the
 * display methods format the outcome by payment type. The records can't be changed in place
 * through their public properties, so a new price comes as a new record.
 */
namespace Tesmira.Features;

/// <summary>
/// The numbers are shared with the server: From casts them from the message, and a draw request
/// casts them back. Coin has to stay 1 and Ticket 2.
/// </summary>
public enum FurnitureGachaConsumeType
{
    Unknown,
    Coin,
    Ticket,
}

public enum FurnitureGachaConsumeBonusType
{
    Unknown,
    AvatarPoint500,
}

/// <param name="RemainingCount">How many payments at this price are left.</param>
public sealed record FurnitureGachaDiscount(long DiscountedAmount, long DiscountPercent, long RemainingCount)
{
    /// <summary>
    /// Each part is left out when its number is 0 or less, so a discount with neither gives an
    /// empty text.
    /// </summary>
    public string Message =>
        (DiscountPercent > 0 ? Localizer.GetFormattedString(Label.GachaDrawDiscountPercent, DiscountPercent) : "")
        + (RemainingCount > 0 ? " " + Localizer.GetFormattedString(Label.GachaDrawRemainingCount, RemainingCount) : "");
}

/// <summary>One way to pay for draws.</summary>
public sealed record FurnitureGachaConsume(
    FurnitureGachaConsumeType ConsumeType,
    string Name,
    long ConsumeAmount,
    long GachaTimes,
    FurnitureGachaDiscount? Discount,
    FurnitureGachaConsumeBonusType? BonusType,
    long GachaTicketTypeId
)
{
    public const long Times10Ren = 10;

    /// <summary>
    /// Eleven draws count too, since this compares with at least 10.
    /// </summary>
    public bool Is10Ren => GachaTimes >= Times10Ren;

    /// <summary>
    /// A number that the message's own enum does not define becomes Unknown. A value added to that
    /// enum needs the same number in the enum here, since the cast does not check this side. A
    /// bonus type that was not sent stays null, which differs from one sent but unknown.
    /// </summary>
    public static FurnitureGachaConsume From(Api.FurnitureGachaConsume message) =>
        new(
            Enum.IsDefined(message.ConsumeType) ? (FurnitureGachaConsumeType)message.ConsumeType : default,
            message.Name,
            message.ConsumeAmount,
            message.GachaTimes,
            message.Discount is { } sale ? new(sale.DiscountedAmount, sale.DiscountPercent, sale.RemainingCount) : null,
            !message.HasConsumeBonusType
                ? null
                : (FurnitureGachaConsumeBonusType)(Enum.IsDefined(message.ConsumeBonusType) ? message.ConsumeBonusType : 0),
            message.GachaTicketTypeId
        );

    /// <summary>
    /// The discounted amount applies whenever there is a Discount, whatever its remaining count.
    /// The draw request carries this same amount.
    /// </summary>
    public long GetConsumeAmount() => Discount?.DiscountedAmount ?? ConsumeAmount;

    public string ToDisplayString() => ToDisplayString(GetConsumeAmount());

    public string ToRegularAmountDisplayString() => ToDisplayString(ConsumeAmount);

    /// <summary>
    /// Tickets get a label followed by the plain number, coins only the grouped number, and Unknown
    /// an empty text.
    /// </summary>
    public string ToDisplayString(long consumeAmount) =>
        ConsumeType switch
        {
            FurnitureGachaConsumeType.Ticket => Localizer.GetString(Label.GachaUseTicket) + consumeAmount,
            FurnitureGachaConsumeType.Coin => Format(consumeAmount),
            _ => "",
        };

    public string AmountToString() => Format(ConsumeAmount);

    public string? DiscountedAmountToString() => Discount is null ? null : Format(Discount.DiscountedAmount);

    public string ToDebugString() =>
        $"{Name} {ConsumeAmount}{(ConsumeType == FurnitureGachaConsumeType.Coin ? "C" : "")} x{GachaTimes}"
        + (Discount is null ? "" : $" {Discount.DiscountPercent}OFF x{Discount.RemainingCount}");

    /// <summary>
    /// Groups thousands by the user's culture, as in 1,500 for English, and still shows a zero as
    /// 0.
    /// </summary>
    private static string Format(long amount) => amount.ToString("#,0", Localizer.Culture);
}
