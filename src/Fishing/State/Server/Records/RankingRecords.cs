/*
 * Holds the replies about rankings and about the points earned by fishing with others. RankingInfo
 * describes a ranking and its periods, while Ranking is one user's row in it. The lists have no
 * starting value and can be null.
 */
namespace Tesmira.Fishing;

public sealed class RankingInfoListResponse : IResponse
{
    public List<RankingInfo>? RankingList { get; set; }
}

public sealed class RankingInfo
{
    public string? RankingType { get; set; }
    public long DispStartTime { get; set; }
    public long DispEndTime { get; set; }
    public long StartTime { get; set; }
    public long EndTime { get; set; }
    /// <summary>
    /// Stored as received: this flag and the next aren't worked out from the times above, so they
    /// may disagree with the device's clock.
    /// </summary>
    public bool IsDisp { get; set; }
    public bool IsRegist { get; set; }
}

public sealed class RankingListResponse : IResponse
{
    public List<Ranking>? RankingList { get; set; }
}

public class Ranking
{
    public int Rank { get; set; }
    public string? UserId { get; set; }
    public long Score { get; set; }
    public string? Nickname { get; set; }
    public string? IconUrl { get; set; }
}

/// <summary>
/// Has the same fields as a row of the list, but is a reply in itself, which is why Ranking isn't
/// sealed.
/// </summary>
public sealed class UserRankingResponse : Ranking, IResponse;

public sealed class CollabBonusResponse : IResponse
{
    public List<CollabBonus>? CollabBonusList { get; set; }
}

/// <summary>Somebody whom the user fished with.</summary>
public sealed class CollabBonus
{
    public string? UserId { get; set; }
    public int CollabPoint { get; set; }
    public string? Nickname { get; set; }
    public string? IconUrl { get; set; }
    public long LastCollabTime { get; set; }
}

public sealed class CollabBonusGetResponse : IResponse
{
    public int TotalCollabPoint { get; set; }
    public int Ranking { get; set; }
    public string? IconUrl { get; set; }
}
