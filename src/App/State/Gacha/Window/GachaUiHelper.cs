/*
 * Determines how a gacha is viewed and what its draw buttons say. GetAmountWithConsumeType picks a
 * button's offer and sets IsResetAtEnd on it, which CreateWhenEndAtMessage reads to choose between
 * a reset and an end of the discount. The other methods derive colour, visibility and discount
 * text from the offer's time limit and remaining count. Nothing is stored between calls, and the
 * current time is passed in.
 */
namespace Tesmira.Features;

public enum GachaViewMode
{
    Normal,
    Live,
    ExchangeRecovery,
    LiveViewer,
}

public static class GachaViewModeUtil
{
    /// <summary>
    /// Off air the ids don't matter. On air, the check for an empty id keeps a user without one
    /// from being taken for the owner when the owner's id is empty too; such a user is a
    /// LiveViewer. ExchangeRecovery is never returned here.
    /// </summary>
    public static GachaViewMode GetMode(bool isOnAir, string? myPumloId, string? mediaOwnerPumloId) =>
        !isOnAir ? GachaViewMode.Normal
        : !string.IsNullOrEmpty(myPumloId) && myPumloId == mediaOwnerPumloId ? GachaViewMode.Live
        : GachaViewMode.LiveViewer;
}

/// <summary>What the buttons of a gacha say about prices and discounts.</summary>
public static class GachaUiHelper
{
    /// <summary>
    /// BlockHeight adds these up: a balloon of 40 gives 100 + 8 + 40 + 3 = 151, and no balloon
    /// gives 108, without the balloon's margin.
    /// </summary>
    public const int GachaAndTermDefaultPreferredHeight = 100;
    public const int GachaAndTermTopMarginHeight = 8;
    public const int GachaAndTermBalloonBottomMarginHeight = 3;

    public static readonly Color DiscountAvailableRed = new(247 / 255f, 61 / 255f, 73 / 255f);
    public static readonly Color DiscountUnavailableGray = new(128 / 255f, 128 / 255f, 128 / 255f);

    /// <summary>The height of the block of draw buttons together with its tallest balloon.</summary>
    public static int BlockHeight(int balloonHeight) =>
        GachaAndTermDefaultPreferredHeight
        + GachaAndTermTopMarginHeight
        + (balloonHeight < 1 ? 0 : balloonHeight + GachaAndTermBalloonBottomMarginHeight);

    /// <summary>The offer that a button shows. It counts as reset at its end if a second one of the same kind follows directly.</summary>
    public static GachaConsumeType? GetAmountWithConsumeType(Gacha gacha, bool is10Ren, int consumeTypeType) =>
        gacha.ConsumeTypes.Where(offer => offer.Type == consumeTypeType && offer.Times == (is10Ren ? GachaConsumeType.Times10Ren : 1)).ToList() switch
        {
            [var one, var next, ..] => one with { IsResetAtEnd = IsResetAtEnd(one, next) },
            [var only] => only,
            _ => null,
        };

    /// <summary>
    /// The times have to be equal: with a gap of even a second, the offer counts as ending. The
    /// caller passes the first two matching offers in list order, so that order decides which one
    /// is next.
    /// </summary>
    public static bool IsResetAtEnd(GachaConsumeType one, GachaConsumeType next) =>
        one.IsAvailableTimeLimited && next.IsAvailableTimeLimited && one.EndAt == next.StartAt;

    /// <summary>
    /// Gray marks a timed offer whose count is used up, which IsUsedUp keeps because it goes on at
    /// the regular price.
    /// </summary>
    public static Color BalloonColor(GachaConsumeType offer) =>
        offer is { IsAvailableTimeLimited: true, RemainingCount: 0 } ? DiscountUnavailableGray : DiscountAvailableRed;

    /// <summary>An offer whose count is used up is gone; a timed one goes on at the regular price.</summary>
    public static bool IsUsedUp(GachaConsumeType offer) => offer is { HasRemainingCount: true, RemainingCount: <= 0, IsAvailableTimeLimited: false };

    /// <summary>
    /// Gives the percentage, the remaining count, or both with a space between them; empty if the
    /// offer has neither.
    /// </summary>
    public static string CreateDiscountAndRemainingMessage(GachaConsumeType offer)
    {
        // A timed offer shows its percentage only above 0, while any other offer goes by
        // IsDiscount.
        var discount =
            (offer.IsAvailableTimeLimited ? offer.DiscountPercent > 0 : offer.IsDiscount)
                ? Localizer.GetFormattedString(Label.GachaDrawDiscountPercent, offer.DiscountPercent)
                : "";
        if (!offer.HasRemainingCount)
            return discount;
        // A timed offer with nothing left says that the discounts have ended, in place of a count
        // of 0.
        var left = offer is { IsAvailableTimeLimited: true, RemainingCount: 0 }
            ? Localizer.GetString(Label.GachaDrawDiscountsEnd)
            : Localizer.GetFormattedString(Label.GachaDrawRemainingCount, offer.RemainingCount);
        return discount == "" ? left : $"{discount} {left}";
    }

    public static string CreateWhenEndAtMessage(DateTimeOffset now, GachaConsumeType offer)
    {
        if (!offer.IsAvailableTimeLimited)
            return "";
        var left = offer.EndAt - now;
        // Picks the largest unit of which more than one is left, and the cast below drops the
        // fraction: 36 hours give 1 day, 90 minutes give 1 hour. The limits belong to the smaller
        // unit, so exactly 24 hours are shown as 24 hours and exactly one hour as 60 minutes. One
        // minute or less, or an end already past, gives 0 minutes.
        var (count, resets, ends) =
            left.TotalHours <= 1
                ? (left.TotalMinutes <= 1 ? 0 : left.TotalMinutes, Label.GachaClosetButtonResetMinute, Label.GachaClosetButtonDiscountEndsMinute)
            : left.TotalDays <= 1 ? (left.TotalHours, Label.GachaClosetButtonResetHour, Label.GachaClosetButtonDiscountEndsHour)
            : (left.TotalDays, Label.GachaClosetButtonResetDay, Label.GachaClosetButtonDiscountEndsDay);
        return Localizer.GetFormattedString(offer.IsResetAtEnd ? resets : ends, (int)count);
    }
}
