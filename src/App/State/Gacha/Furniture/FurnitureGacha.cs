/*
 * Wraps the server's message for one furniture gacha. Plain values are read from the message at
 * each access, while prizes, showrooms and prices are converted once, at construction. Only the
 * prices can be replaced afterwards, through UpdateConsumes. A price that a caller still holds
 * from before can then be matched to its current form with FindConsume.
 */
namespace Tesmira.Features;

/// <summary>A gacha of furniture, with the showrooms that present its prizes.</summary>
public sealed class FurnitureGacha(Api.FurnitureGacha message)
{
    public long FurnitureGachaId => message.FurnitureGachaId;
    public string Name => message.Name;
    public long Priority => message.Priority;
    public string BannerUrl => message.BannerUrl;
    /// <summary>
    /// A time that the message lacks becomes the start of 1970 in UTC, here and for the end, so
    /// callers get a date in the past and not null.
    /// </summary>
    public DateTimeOffset StartAt => message.StartAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch;
    public DateTimeOffset EndAt => message.EndAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch;
    public IReadOnlyList<FurnitureGachaConsume> Consumes { get; private set; } = [.. message.Consumes.Select(FurnitureGachaConsume.From)];
    public IReadOnlyList<FurnitureGachaItem> Items { get; } =
    [.. message.Items.Select(static item => new FurnitureGachaItem(item.ItemId, item.Rarity, item.Name, item.Priority, item.FurnitureId))];

    /// <summary>As JSON. Older servers send a single one in a field of its own.</summary>
    public IReadOnlyList<string> Showrooms { get; } =
        message is { Showrooms.Count: 0, ShowroomJson: not "" }
            ? [message.ShowroomJson]
            : [.. message.Showrooms.Select(static showroom => showroom.Json)];

    /// <summary>
    /// Copies the sequence, so later changes to it don't show here. Prices handed out earlier keep
    /// their old amounts.
    /// </summary>
    public void UpdateConsumes(IEnumerable<FurnitureGachaConsume> latestConsumes) => Consumes = [.. latestConsumes];

    public FurnitureGachaConsume? FindConsume(FurnitureGachaConsume consume) =>
        FindConsume(consume.ConsumeType, consume.GachaTimes, consume.GachaTicketTypeId);

    /// <summary>
    /// Amount and discount are not compared, so an offer is found again after its price has
    /// changed. The ticket type counts only for tickets: a coin offer for 10 draws matches whatever
    /// gachaTicketId is. The first match wins, and null means that the offer is gone.
    /// </summary>
    public FurnitureGachaConsume? FindConsume(FurnitureGachaConsumeType type, long times, long gachaTicketId) =>
        Consumes.FirstOrDefault(consume =>
            consume.ConsumeType == type
            && consume.GachaTimes == times
            && (type != FurnitureGachaConsumeType.Ticket || consume.GachaTicketTypeId == gachaTicketId)
        );

    /// <summary>An empty room where there is no such showroom, or it cannot be read.</summary>
    public RoomShowroomPlacements GetShowroomPlacements(int index) =>
        RoomShowroomPlacements.Parse(Showrooms.ElementAtOrDefault(index) ?? "") ?? RoomShowroomPlacements.CreateBlank();

    public string ToDebugString() =>
        $"id={FurnitureGachaId} na={Name} st={message.StartAt} en={message.EndAt} co={string.Join(',', Consumes.Select(static consume => consume.ToDebugString()))}\n"
        + string.Concat(Items.Select(static item => $" {item.ToDebugString()}\n"));
}
