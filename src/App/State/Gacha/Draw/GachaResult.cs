using Sarnet = Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>The result of a draw, and the state of its dialog. Only what viewers see of it is sent to them.</summary>
public sealed record GachaResult
{
    public IReadOnlyList<GachaItem> Items { get; init; } = [];

    /// <summary>The index of the item that is shown, or the number of items while all are shown.</summary>
    public int DisplayIndex { get; init; }
    public bool IsColorExchangeable { get; init; }
    public bool IsExchangeMode { get; init; }

    /// <summary>The colour that is picked but not yet taken.</summary>
    public int TemporarySelectedItemId { get; init; }
    public IReadOnlyList<GachaExchangeGroup> ExchangeGroups { get; init; } = [];
    public IReadOnlyList<GachaItemExchange> ItemExchanges { get; init; } = [];
    public IReadOnlyList<GachaBonusItem> BonusItems { get; init; } = [];
    public GachaNextReward? NextReward { get; init; }

    /// <summary>The <see cref="DrawReceipt"/> of the owner's own draw.</summary>
    public string RequestId { get; init; } = "";

    /// <summary>What the owner drew from.</summary>
    public Gacha? Gacha { get; init; }

    /// <summary>The price of drawing again. Null where that isn't offered.</summary>
    public GachaConsumeType? Price { get; init; }

    /// <summary>Whether nothing is left to reveal.</summary>
    public bool ShowsAll => Items.Count == 1 || DisplayIndex >= Items.Count;

    /// <summary>Ids that the gacha does not know are left out, and so are groups in which no target is left.</summary>
    public static GachaResult Setup(
        string original,
        IReadOnlyList<GachaItem> gachaItems,
        bool isColorExchangeable,
        IEnumerable<Api.GachaResultItem> gachaResultItemList,
        IEnumerable<Api.GachaExchangeGroup> exchangeGroups,
        IReadOnlyList<GachaBonus> bonuses,
        IEnumerable<Api.GachaAcquiredBonusItem> acquiredBonusItemList,
        GachaNextReward? nextReward
    )
    {
        return new()
        {
            Items = [.. gachaResultItemList.SelectMany(drawn => Find(drawn.ItemId, drawn.Duplicated, (int)drawn.GuaranteeType))],
            IsColorExchangeable = isColorExchangeable,
            ExchangeGroups =
            [
                .. exchangeGroups
                    .Select(group => new GachaExchangeGroup(
                        [.. group.ItemIds.Select(static id => (int)id)],
                        [.. group.ExchangeTargetItemIds.SelectMany(id => Find(id, group.DuplicatedItemIds.Contains(id), 0))]
                    ))
                    .Where(static group => group.ExchangeTargetItems.Count > 0),
            ],
            BonusItems =
            [
                .. acquiredBonusItemList.Select(acquired => GachaBonus.FindItemById(bonuses, (int)acquired.ItemId)).OfType<GachaBonusItem>(),
            ],
            NextReward = nextReward,
        };

        IEnumerable<GachaItem> Find(long id, bool duplicated, int guaranteeType) =>
            gachaItems
                .Where(item => item.ItemId == (int)id)
                .Take(1)
                .Select(item => item with { Original = original, Duplicated = duplicated, GuaranteeType = guaranteeType });
    }

    public static GachaResult From(Sarnet.GachaResult message)
    {
        List<GachaExchangeGroup> groups =
        [
            .. message.ExchangeGroups.Select(static group => new GachaExchangeGroup(
                [.. group.ItemIds],
                [.. group.ExchangeTargetItems.Select(GachaItem.From)]
            )),
        ];
        return new()
        {
            Items = [.. message.Items.Select(GachaItem.From)],
            DisplayIndex = message.DisplayIndex,
            IsColorExchangeable = message.IsColorExchangeable,
            IsExchangeMode = message.IsExchangeMode,
            TemporarySelectedItemId = message.TemporarySelectedItemId,
            ExchangeGroups = groups,
            ItemExchanges =
            [
                .. from exchange in message.ItemExchanges
                let target = groups
                    .SelectMany(static offered => offered.ExchangeTargetItems)
                    .LastOrDefault(item => item.ItemId == exchange.ExchangeItemId)
                where target is not null
                select new GachaItemExchange(exchange.ItemIndex, target),
            ],
        };
    }

    public Sarnet.GachaResult CreateResultForSendProtobuf() =>
        new()
        {
            Items = { Items.Select(static item => item.ToMessage()) },
            DisplayIndex = DisplayIndex,
            IsColorExchangeable = IsColorExchangeable,
            IsExchangeMode = IsExchangeMode,
            TemporarySelectedItemId = TemporarySelectedItemId,
            ExchangeGroups =
            {
                ExchangeGroups.Select(static group => new Sarnet.GachaExchangeGroup
                {
                    ItemIds = { group.ItemIds },
                    ExchangeTargetItems = { group.ExchangeTargetItems.Select(static item => item.ToMessage()) },
                }),
            },
            ItemExchanges =
            {
                ItemExchanges.Select(static exchange => new Sarnet.GachaItemExchange
                {
                    ItemIndex = exchange.ItemIndex,
                    ExchangeItemId = exchange.ExchangeItem.ItemId,
                }),
            },
        };

    public bool IsSameDraw(GachaResult other) => Items.SequenceEqual(other.Items) && ExchangeGroups.SequenceEqual(other.ExchangeGroups);
}

/// <summary>What a call has left of a draw: its result, with the index of the item to be revealed next.</summary>
public sealed record InterruptedDraw(GachaResult Result);

/// <summary>Drawn items, and what may be taken in their place.</summary>
public sealed record GachaExchangeGroup(IReadOnlyList<int> ItemIds, IReadOnlyList<GachaItem> ExchangeTargetItems)
{
    public bool Equals(GachaExchangeGroup? other) =>
        other is not null && ItemIds.SequenceEqual(other.ItemIds) && ExchangeTargetItems.SequenceEqual(other.ExchangeTargetItems);

    public override int GetHashCode() => ItemIds.Count;
}

public sealed record GachaItemExchange(int ItemIndex, GachaItem ExchangeItem);

/// <summary>The result of a draw from any kind of gacha, as it is passed to the stage. Two draws are never equal.</summary>
public sealed class GachaResultHolder
{
    public GachaResultHolder(GachaResult result)
    {
        AvatarGachaResult = result;
        RequestId = result.RequestId;
        RarityItems = result.Items;
    }

    public GachaResultHolder(FurnitureGachaResult result)
    {
        FurnitureGachaResult = result;
        RequestId = result.RequestId;
        RarityItems = result.Items;
    }

    public string RequestId { get; }
    public GachaResult? AvatarGachaResult { get; }
    public FurnitureGachaResult? FurnitureGachaResult { get; }
    public bool IsAvatarGacha => AvatarGachaResult is not null;
    public bool IsFurnitureGacha => FurnitureGachaResult is not null;
    public IReadOnlyList<IRarity> RarityItems { get; }
}
