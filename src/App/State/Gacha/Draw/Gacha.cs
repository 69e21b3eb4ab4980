/*
 * Models the gachas that the server lists, the ways to pay for them and the user's tickets.
 * Gacha.From builds the objects; most of their data is fixed from then on, while the ways to pay
 * and the group's draw count are overwritten in place by UpdateGacha and
 * UpdateUserDrawCountByGroup. SelectConsumeType picks a payment for a draw, falling back to coins
 * whenever ten draws are asked for. UpdateAvailableForTryOn matches the closet's parts sets
 * against what the gacha's items contain.
 */
namespace Tesmira.Features;

/// <summary>One gacha for one body, as the server lists it.</summary>
public sealed class Gacha
{
    /// <summary>
    /// Maps a parts set's id to its winnable colours. Built on first use and then kept, which works
    /// because Items is only set at initialisation.
    /// </summary>
    private ILookup<int, (int ColorIndex, GachaItem Item)>? _colors;

    public int Id { get; init; }

    /// <summary>Gachas of a group share the count of draws.</summary>
    public string GroupId { get; init; } = "";
    public string Name { get; init; } = "";
    public int Priority { get; init; }

    /// <summary>"F001", "M001" or "All".</summary>
    public string Original { get; init; } = "";
    public int BonusSetId { get; init; }
    public int RarityGuaranteeSetId { get; init; }
    public bool IsUseRemainingTimes { get; init; }
    public int RemainingTimes { get; init; }
    public string BannerUrl { get; init; } = "";
    public DateTimeOffset StartAt { get; init; }
    public DateTimeOffset EndAt { get; init; }
    /// <summary>
    /// Settable because UpdateGacha replaces the whole list with the one that a draw returns.
    /// </summary>
    public IReadOnlyList<GachaConsumeType> ConsumeTypes { get; set; } = [];
    public IReadOnlyList<GachaItem> Items { get; init; } = [];
    public IReadOnlyList<AutoTryOnPartsSet> AutoTryOnPartsSets { get; init; } = [];
    public bool IsWelcomeSale { get; init; }
    public bool IsColorExchangeable { get; init; }
    /// <summary>
    /// From does not fill this in, so it stays 0 until UpdateUserDrawCountByGroup runs for the
    /// group.
    /// </summary>
    public int UserDrawCountByGroup { get; set; }

    /// <summary>
    /// Missing dates become 1970-01-01 UTC, so a gacha without an EndAt looks long over to code
    /// that compares it with the present.
    /// </summary>
    public static Gacha From(Api.Gacha gacha) =>
        new()
        {
            Id = (int)gacha.Id,
            GroupId = gacha.GroupId,
            Name = gacha.Name,
            Priority = (int)gacha.Priority,
            Original = gacha.Original,
            BonusSetId = (int)gacha.BonusSetId,
            RarityGuaranteeSetId = (int)gacha.RarityGuaranteeSetId,
            IsUseRemainingTimes = gacha.IsUseRemainingTimes,
            RemainingTimes = (int)gacha.RemainingTimes,
            BannerUrl = gacha.BannerUrl,
            StartAt = gacha.StartAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch,
            EndAt = gacha.EndAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch,
            ConsumeTypes = [.. gacha.ConsumeTypes.Select(GachaConsumeType.From)],
            Items = [.. gacha.Items.Select(GachaItem.From)],
            AutoTryOnPartsSets = [.. gacha.AutoTryOnPartsSets.Select(static set => new AutoTryOnPartsSet((int)set.Id, set.ColorId))],
            IsWelcomeSale = gacha.IsWelcomeSale,
            IsColorExchangeable = gacha.IsColorExchangeable,
        };

    /// <summary>Searches by group first, and by ids only if no gacha is of that group.</summary>
    public static Gacha? FindByGroupIdOrIds(IReadOnlyList<Gacha> gachas, string? groupId, IReadOnlyList<int>? ids) =>
        gachas.FirstOrDefault(gacha => !string.IsNullOrEmpty(groupId) && gacha.GroupId == groupId)
        ?? gachas.FirstOrDefault(gacha => ids?.Contains(gacha.Id) == true);

    /// <summary>
    /// For "F001" this keeps gachas marked "F001" or "All" and drops "M001". An empty body name
    /// gives an empty list, even if some gachas are for all, and so does a null list.
    /// </summary>
    public static List<Gacha> GetAvailableGachaListByOriginal(IEnumerable<Gacha>? gachas, string original) =>
        [.. (gachas ?? []).Where(gacha => original != "" && (gacha.Original == "All" || gacha.Original == original))];

    /// <summary>
    /// Writes to each gacha of the group, since they share one count. The number replaces the old
    /// one and is not added to it.
    /// </summary>
    public static void UpdateUserDrawCountByGroup(IEnumerable<Gacha>? gachas, string groupId, int userDrawCount)
    {
        foreach (var gacha in (gachas ?? []).Where(gacha => gacha.GroupId == groupId))
            gacha.UserDrawCountByGroup = userDrawCount;
    }

    /// <summary>
    /// Changes the listed objects themselves, so whoever holds them sees the new ways to pay.
    /// </summary>
    public static void UpdateGacha(IReadOnlyList<Gacha>? gachas, IEnumerable<DrawnGachaDifference> differences)
    {
        // Ids are expected to be unique: only the first match is updated. A difference for an
        // unlisted gacha, or a null list, is skipped.
        foreach (var difference in differences)
            gachas?.FirstOrDefault(gacha => gacha.Id == difference.Id)?.ConsumeTypes = difference.ConsumeTypes;
    }

    /// <summary>Ten draws are always paid with coins; of the ways to pay with tickets, the first that the user can afford counts.</summary>
    public GachaConsumeType? SelectConsumeType(IReadOnlyList<GachaTicket>? userTickets, bool is10Ren, int consumeTypeType) =>
        ConsumeTypes.FirstOrDefault(consumeType =>
            !is10Ren && consumeTypeType == GachaConsumeType.TypeTicket
                ? consumeType.IsEnoughTicket(userTickets)
                : consumeType.Type == GachaConsumeType.TypeCoin && consumeType.Is10Ren == is10Ren
        );

    /// <summary>
    /// All three values must match, and null means that no such way to pay exists. Unlike
    /// SelectConsumeType, it does not look at what the user can afford.
    /// </summary>
    public GachaConsumeType? FindConsumeType(int type, int ticketTypeId, int times) =>
        ConsumeTypes.FirstOrDefault(consumeType => (consumeType.Type, consumeType.TicketTypeId, consumeType.Times) == (type, ticketTypeId, times));

    /// <summary>Whether the closet offers this item for trying on, and its copy with the rarity and the colours that can be won.</summary>
    public bool UpdateAvailableForTryOn(PartsSet partsSet, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out PartsSet? copied)
    {
        // Flattens the items into one entry per contained parts set. Sets with a negative colour
        // index are left out, so a set that occurs only that way is not offered.
        _colors ??= (from item in Items from set in item.PartsSets where set.ColorIndex >= 0 select (set, item)).ToLookup(
            static won => won.set.Id,
            static won => (won.set.ColorIndex, won.item)
        );
        // A blank set is offered whatever the gacha contains; any other must be among the winnable
        // ones. The rarity and colours are then written to the clone rather than to the caller's
        // set.
        copied = partsSet.IsBlank || _colors.Contains(partsSet.Id) ? partsSet.Clone() : null;
        if (copied is { IsBlank: false })
        {
            // First cannot fail here, because a set that is not blank was cloned only if the
            // lookup has its id. If several items contain the set, the earliest in Items decides:
            // with set 12 in a first item as colour 0 and in a second as colour 2, the copy takes
            // the first item's rarity and gets the colours 0 and 2.
            copied.Rarity = _colors[partsSet.Id].First().Item.Rarity;
            copied.UpdateAvailableColors(_colors[partsSet.Id].Select(static color => color.ColorIndex));
        }
        return copied is not null;
    }
}

public sealed record AutoTryOnPartsSet(int PartsSetId, string ColorId) : IPartsSetIdAndColor;

/// <summary>A gacha's ways to pay after a draw.</summary>
public sealed record DrawnGachaDifference(int Id, string GroupId, IReadOnlyList<GachaConsumeType> ConsumeTypes)
{
    public static DrawnGachaDifference From(Api.GachaDrawnDifference difference) =>
        new((int)difference.Id, difference.GroupId, [.. difference.ConsumeTypes.Select(GachaConsumeType.From)]);
}

public sealed record GachaTicket(int Id, string Name, int Amount)
{
    public const int NormalId = 1;

    public static GachaTicket From(Api.GachaTicket ticket) => new((int)ticket.Id, ticket.Name, (int)ticket.Amount);

    /// <summary>
    /// Gives 0 for a null list, an unknown type or a negative amount. Amounts are not summed: if
    /// two entries share an id, the first one counts.
    /// </summary>
    public static int FindAmountByTypeId(IEnumerable<GachaTicket>? tickets, long gachaTicketTypeId) =>
        Math.Max(tickets?.FirstOrDefault(ticket => ticket.Id == gachaTicketTypeId)?.Amount ?? 0, 0);
}
