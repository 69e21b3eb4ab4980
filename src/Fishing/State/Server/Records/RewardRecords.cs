/*
 * Holds the data for rewards from levels, the season pass and the present box. RewardData is the
 * shared entry: the free and season pass lists of a level use it, and so do the two lists of a
 * season pass purchase. Lists and nested objects may be null.
 */
namespace Tesmira.Fishing;

public sealed class RewardData
{
    /// <summary>
    /// A name in the server's spelling, such as "SHIP_SKIN"; ServerNames.GetItemCategory turns it
    /// into the enumeration, and a name it doesn't know into None.
    /// </summary>
    public string? ItemCategory { get; set; }
    public long ItemId { get; set; }
    public long Amount { get; set; }
    public string? ItemNameLangKey { get; set; }
    public string? ItemFlavorTextLangKey { get; set; }
}

public sealed class LevelRewardListResponse : IResponse
{
    public List<LevelRewardList>? LevelRewardList { get; set; }
    public SeasonPassProductionData? SeasonPass { get; set; }
    public bool IsBoughtSeasonPass { get; set; }
}

/// <summary>The rewards of one level: those for everybody, and with Sp those of the season pass.</summary>
public sealed class LevelRewardList
{
    public int Level { get; set; }
    public long NeedExp { get; set; }
    public bool IsReceived { get; set; }
    public List<RewardData>? RewardList { get; set; }
    /// <summary>
    /// A number, unlike the bool flags beside it.
    /// </summary>
    public int IsFeature { get; set; }
    public bool IsSpReceived { get; set; }
    public List<RewardData>? SpRewardList { get; set; }
    public int IsSpFeature { get; set; }
    public int UnlockLocationId { get; set; }
}

public sealed class SeasonPassProductionData
{
    public int SeasonPassId { get; set; }
    public int SeasonId { get; set; }
    public string? NameLangKey { get; set; }
    public string? Type { get; set; }

    /// <summary>In coins.</summary>
    public long Price { get; set; }
    public long SellStartTime { get; set; }
    public long SellEndTime { get; set; }
}

/// <summary>
/// Check the inherited Success first: a refusal is an ordinary reply, and the lists may then be
/// null.
/// </summary>
public sealed class SeasonPassBuyResponse : SuccessResponse
{
    public List<RewardData>? ReceivedRewardList { get; set; }
    public List<RewardData>? FeatureRewardList { get; set; }
}

public sealed class UserLevelReward
{
    public BoatSkin? BoatSkin { get; set; }
    public LocationEntity? Location { get; set; }
}

public sealed class GetPresentBoxResponse : IResponse
{
    public List<PresentBox>? PresentBoxes { get; set; }
}

public sealed class PresentBox
{
    public int UserPresentBoxId { get; set; }
    public string? RouteCategory { get; set; }
    public int RouteId { get; set; }
    public string? ItemCategory { get; set; }
    /// <summary>
    /// An int here but a long in RewardData, as is Amount, so copying from there to here needs a
    /// narrowing cast.
    /// </summary>
    public int ItemId { get; set; }
    public string? Name { get; set; }
    public int Amount { get; set; }
    public bool Opened { get; set; }
    public string? OpenedTimestamp { get; set; }
    public string? Ctime { get; set; }
}
