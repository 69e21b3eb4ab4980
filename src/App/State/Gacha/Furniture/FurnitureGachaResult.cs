using Sarnet = Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>A prize. A drawn one is a copy that also tells whether the user had it before.</summary>
public sealed record FurnitureGachaItem(long ItemId, long Rarity, string Name, long Priority, long FurnitureId, bool Duplicated = false) : IRarity
{
    public int RarityValue => (int)Rarity;
    public string NameValue => Name;
    public int GuaranteeTypeValue => 0;

    public string ToDebugString() => $"id={ItemId} ra={Rarity} na={Name} fi={FurnitureId}";
}

/// <param name="DisplayIndex">The index of the item that the dialog shows, or the number of items while it shows all.</param>
/// <param name="RequestId">The <see cref="DrawReceipt"/> of the owner's own draw; viewers have none.</param>
/// <param name="Gacha">The gacha from which the owner drew.</param>
/// <param name="Price">The price of drawing again.</param>
public sealed record FurnitureGachaResult(
    IReadOnlyList<FurnitureGachaItem> Items,
    int DisplayIndex = 0,
    string RequestId = "",
    FurnitureGacha? Gacha = null,
    FurnitureGachaConsume? Price = null
)
{
    /// <summary>Whether nothing is left to reveal.</summary>
    public bool ShowsAll => Items.Count == 1 || DisplayIndex >= Items.Count;

    /// <summary>Items that aren't among the gacha's prizes are left out.</summary>
    public static FurnitureGachaResult Setup(IReadOnlyList<FurnitureGachaItem> gachaItems, IEnumerable<Api.FurnitureGachaResultItem> resultItems) =>
        new([
            .. from resultItem in resultItems
            from item in gachaItems.Where(item => item.ItemId == resultItem.ItemId).Take(1)
            select item with
            {
                Duplicated = resultItem.Duplicated,
            },
        ]);

    public static FurnitureGachaResult From(Sarnet.FurnitureGachaResult message) =>
        new(
            [
                .. message.Items.Select(static item => new FurnitureGachaItem(
                    item.ItemId,
                    item.Rarity,
                    item.Name,
                    0,
                    item.FurnitureId,
                    item.Duplicated
                )),
            ],
            message.DisplayIndex
        );

    public Sarnet.FurnitureGachaResult CreateResultForSendProtobuf() =>
        new()
        {
            DisplayIndex = DisplayIndex,
            Items =
            {
                Items.Select(static item => new Sarnet.FurnitureGachaItem
                {
                    ItemId = item.ItemId,
                    Rarity = item.Rarity,
                    Name = item.Name,
                    FurnitureId = item.FurnitureId,
                    Duplicated = item.Duplicated,
                }),
            },
        };
}
