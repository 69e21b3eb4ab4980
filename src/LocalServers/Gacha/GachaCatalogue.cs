using Google.Protobuf.WellKnownTypes;

namespace Tesmira.LocalServers;

/// <summary>All gachas, from the tables "gachas", "gacha-prizes", "gacha-prices" and "gacha-steps".</summary>
internal sealed class GachaCatalogue
{
    public GachaCatalogue(ServerOptions options, Catalogue items)
    {
        var prizes = MasterTable.Read<PrizeRow>(options, "gacha-prizes").ToLookup(row => row.Gacha);
        var prices = MasterTable.Read<GachaPrice>(options, "gacha-prices").ToLookup(row => row.Gacha);
        var steps = MasterTable.Read<StepRow>(options, "gacha-steps").ToLookup(row => row.Gacha);
        All =
        [
            .. MasterTable
                .Read<GachaRow>(options, "gachas")
                .Select(row => new Gacha(
                    row.Id,
                    row.Group,
                    row.Name,
                    row.Exchange,
                    new Period(row.Start, row.End),
                    [
                        .. row
                            .Outfit.Split(' ', StringSplitOptions.RemoveEmptyEntries)
                            .Select(item => item.Split(':'))
                            .Select(item => ColoredItem.Of(items, item[0], int.Parse(item[1]))),
                    ],
                    [
                        .. from prize in prizes[row.Id]
                        from color in prize.Colors.Split(' ').Select(int.Parse)
                        select new Prize(prize.Id * 100 + color, prize.Id, prize.Name, prize.Rarity, ColoredItem.Of(items, prize.Code, color)),
                    ],
                    [.. prices[row.Id]],
                    [
                        .. from step in steps[row.Id]
                        where !step.IsGuarantee
                        select new Bonus(
                            step.Id,
                            step.Draws,
                            System.Enum.Parse<Api.GachaBonusItemType>(step.Kind),
                            step.Amount,
                            ColoredItem.Of(items, step.Code ?? "", 1)
                        ),
                    ],
                    steps[row.Id]
                        .Where(step => step.IsGuarantee)
                        .ToDictionary(step => step.Draws, step => System.Enum.Parse<Api.GachaRarityGuaranteeType>(step.Kind))
                )),
        ];
    }

    public static IReadOnlyList<string> Bodies { get; } = ["F001", "M001"];

    public IReadOnlyList<Gacha> All { get; }

    /// <summary>Programs know a gacha or a shop by one id for each body.</summary>
    public static int IdFor(int number, string body) => number * 10 + (body == Bodies[0] ? 1 : 2);

    public static string BodyOf(int id) => Bodies[id % 10 - 1];

    public Gacha? Find(int id) => All.FirstOrDefault(gacha => gacha.Ids.Contains(id));

    private sealed record GachaRow(int Id, string Group, string Name, bool Exchange, DateOnly Start, DateOnly End, string Outfit = "");

    private sealed record PrizeRow(int Id, int Gacha, string Code, string Name, int Rarity, string Colors);

    private sealed record StepRow(int Id, int Gacha, int Draws, string Kind, int Amount, string? Code)
    {
        public bool IsGuarantee => Kind.StartsWith("Rare", StringComparison.Ordinal);
    }
}

/// <param name="Name">In English and Japanese, like those of the prizes, for <see cref="Texts.Choose(User, string)"/>.</param>
/// <param name="Guarantees">By the number of the draw.</param>
internal sealed record Gacha(
    int Number,
    string Group,
    string Name,
    bool IsColorExchangeable,
    Period Period,
    IReadOnlyList<ColoredItem> Outfit,
    IReadOnlyList<Prize> Prizes,
    IReadOnlyList<GachaPrice> Prices,
    IReadOnlyList<Bonus> Bonuses,
    IReadOnlyDictionary<int, Api.GachaRarityGuaranteeType> Guarantees
)
{
    public IEnumerable<int> Ids => GachaCatalogue.Bodies.Select(body => GachaCatalogue.IdFor(Number, body));

    public IEnumerable<Api.GachaItem> ItemsFor(User user, Texts texts) =>
        Prizes.Select(prize => new Api.GachaItem
        {
            ItemId = prize.Id,
            Rarity = prize.Rarity,
            Name = texts.Choose(user, prize.Name),
            PartsSets = { prize.ColoredItem.ForGacha },
        });

    /// <param name="number">Which of the user's draws it is, from 1.</param>
    public Prize Draw(int number, double roll) => Odds.For(Guarantees.GetValueOrDefault(number)).Draw(Prizes, prize => prize.Rarity, roll);

    /// <summary>One for each kind of the drawn items of which the user still lacks a colour. Of the others, a choice could only lose one.</summary>
    /// <param name="owns">Whether the user has the item now, with what was drawn.</param>
    public IEnumerable<Api.GachaExchangeGroup> ExchangeGroups(IReadOnlyList<Api.GachaResultItem> drawn, Func<ColoredItem, bool> owns)
    {
        var drawnIds = drawn.Select(item => item.ItemId);
        var newIds = drawn.Where(item => !item.Duplicated).Select(item => item.ItemId);
        return from kind in Prizes.GroupBy(prize => prize.Kind)
            let ids = kind.Select(prize => (long)prize.Id)
            where IsColorExchangeable && ids.Intersect(drawnIds).Any() && !kind.All(prize => owns(prize.ColoredItem))
            select new Api.GachaExchangeGroup
            {
                ItemIds = { ids.Intersect(drawnIds) },
                ExchangeTargetItemIds = { ids },
                DuplicatedItemIds = { kind.Where(prize => owns(prize.ColoredItem)).Select(prize => (long)prize.Id).Except(newIds) },
            };
    }
}

/// <param name="Kind">The same for all colours of an item.</param>
internal sealed record Prize(int Id, int Kind, string Name, int Rarity, ColoredItem ColoredItem);

internal sealed record Bonus(int Id, int Draws, Api.GachaBonusItemType Type, int Amount, ColoredItem ColoredItem);

/// <summary>From the beginning of one day to that of another, in UTC.</summary>
internal sealed record Period(DateOnly First, DateOnly Until)
{
    public Timestamp Start => At(First);
    public Timestamp End => At(Until);

    public static DateOnly Today(TimeProvider clock) => DateOnly.FromDateTime(clock.GetUtcNow().UtcDateTime);

    /// <summary>As it is announced: what stays for many years is offered year by year.</summary>
    public Period ThisYear(TimeProvider clock)
    {
        var newYear = new DateOnly(Today(clock).Year, 1, 1);
        return new(newYear > First ? newYear : First, newYear.AddYears(1) < Until ? newYear.AddYears(1) : Until);
    }

    public bool IsOpen(TimeProvider clock) => First <= Today(clock) && Today(clock) < Until;

    private static Timestamp At(DateOnly day) => day.ToDateTime(TimeOnly.MinValue, DateTimeKind.Utc).ToTimestamp();
}
