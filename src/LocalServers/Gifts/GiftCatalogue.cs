using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>All kinds of gift: the rows of the table "gifts".</summary>
internal sealed class GiftCatalogue(ServerOptions options)
{
    public IReadOnlyList<GiftKind> All { get; } = MasterTable.Read<GiftKind>(options, "gifts");

    public GiftKind? Find(int id) => All.FirstOrDefault(gift => gift.Id == id);
}

/// <param name="Name">In English and Japanese, for <see cref="Texts.Choose(User, string)"/>.</param>
/// <param name="Coins">0 for one that is not sold, such as the heart of a like.</param>
internal sealed record GiftKind(
    int Id,
    string Name,
    int Coins,
    string MobileType = "",
    int MobileExpireSecond = 0,
    int MobileMaxExists = 0,
    int MobileQueueLength = 0,
    string Picture = ""
)
{
    public bool IsWorn => MobileType.StartsWith("ACC_", StringComparison.Ordinal);

    public string IconUrl(ServerAddress address) => $"{address.Http}images/{Picture}";
}

/// <summary>What the chat is told about gifts that were sent together.</summary>
internal sealed record SentGift(GiftKind Kind, int Amount, string IconUrl)
{
    /// <summary>From this price on the banner is golden, stays longer and comes first.</summary>
    private const int HighTierCoins = 500;

    public JsonObject ToDetail(string name, string comment) =>
        new()
        {
            ["id"] = Kind.Id,
            ["name"] = name,
            ["consumption"] = Kind.Coins,
            ["comment"] = comment,
            ["gift_icon_url"] = IconUrl,
            ["amount"] = Amount,
            ["show_highlight"] = true,
            ["highlight_priority"] = Kind.Coins * Amount >= HighTierCoins ? 1 : 0,
        };
}
