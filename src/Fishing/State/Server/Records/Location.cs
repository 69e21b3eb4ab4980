/*
 * Describes areas, the fishing spots within them and the boss state of a spot. Area and spot lists
 * arrive as separate replies, linked by AreaId. A Location gathers its bet, phases and boss
 * records as nullable parts, so a reader checks each part before use. Phase names travel as text
 * and become enum values through LocationPhase.GetPhaseCategory.
 */
namespace Tesmira.Fishing;

/// <summary>A fishing spot as one user sees it. Its gauge is that of the live's owner; times are Unix seconds.</summary>
public sealed class Location
{
    public int AreaId { get; set; }
    public int LocationId { get; set; }
    public string? Type { get; set; }
    public string? NameLangKey { get; set; }
    public string? FlavorTextLangKey { get; set; }
    public int PositionX { get; set; }
    public int PositionY { get; set; }
    public int Sort { get; set; }
    public bool Locked { get; set; }
    public LocationBetInfo? LocationBetInfo { get; set; }
    public int TotalFishNum { get; set; }
    public int CatchFishNum { get; set; }
    public int FishedBossFishNum { get; set; }
    public int RequiredUnlockFishNum { get; set; }
    public int UnlockLevel { get; set; }
    /// <summary>
    /// Property and element type share a name, and this is a list despite the singular.
    /// </summary>
    public List<LocationPhase>? LocationPhase { get; set; }

    /// <summary>Above 0 means yes.</summary>
    public int IsNew { get; set; }
    /// <summary>
    /// The four boss parts are independent and each may be null, so the presence of one says
    /// nothing about the others.
    /// </summary>
    public BossFeatureInfo? BossFeatureInfo { get; set; }
    public BossGaugeInfo? BossGaugeInfo { get; set; }
    public BossBoostInfo? BossBoostInfo { get; set; }
    public BossPhaseInfo? BossPhaseInfo { get; set; }
    /// <summary>
    /// An int here, while banner and maintenance times are longs; widen it before doing arithmetic
    /// with them.
    /// </summary>
    public int StartTime { get; set; }
    public int EndTime { get; set; }
    public bool Limited { get; set; }

    /// <summary>Its index within the area.</summary>
    public int AreaLocationId { get; set; }

    /// <summary>The name in lists of unlocked spots.</summary>
    public string? LocationNameLangKey { get; set; }
    public bool IsOpen { get; set; }
}

public sealed class LocationBetInfo
{
    public int BetId { get; set; }
    public long Cost { get; set; }
}

public sealed class LocationPhase
{
    public int LocationPhaseId { get; set; }
    /// <summary>
    /// Text as the server sent it. GetPhaseCategory compares it with PhaseCategoryName() of each
    /// enum value, and the match is exact, including case. If nothing matches, or this is null,
    /// Array.Find returns the enum's default, 0. A new phase is therefore recognised only once the
    /// enum and its text both have it.
    /// </summary>
    public string? PhaseCategory { get; set; }

    /// <summary>0 when the text names no phase.</summary>
    public PhaseCategory GetPhaseCategory() => Array.Find(Enum.GetValues<PhaseCategory>(), phase => phase.PhaseCategoryName() == PhaseCategory);
}

public sealed class BossFeatureInfo
{
    public int FishId { get; set; }
    public long MedalNum { get; set; }
    public bool Fished { get; set; }
}

public sealed class BossGaugeInfo
{
    /// <summary>From 0 to 100.</summary>
    public float CurrentPercent { get; set; }
    /// <summary>
    /// Points are whole numbers beside the percentage above. DiffPoint is the part just added: at
    /// 30 points with a DiffPoint of 5, the gauge stood at 25 before the event.
    /// </summary>
    public int CurrentPoint { get; set; }
    public int MaxPoint { get; set; }

    /// <summary>How many points were added by the event that brought this record.</summary>
    public int DiffPoint { get; set; }
}

/// <summary>What a boss's medals are multiplied by.</summary>
public sealed class BossBoostInfo
{
    public long BossBoost { get; set; }
    public long Diff { get; set; }
}

public sealed class BossPhaseInfo
{
    public bool IsBossPhase { get; set; }
    /// <summary>
    /// An int here but a long in BossBoostInfo, so copying from that record to this one needs a
    /// cast.
    /// </summary>
    public int BossBoost { get; set; }
    public float RemainTimePercent { get; set; }
}

public sealed class AreaListResponse : IResponse
{
    /// <summary>
    /// A list in spite of its singular name; AreaLocationListResponse.Location is one too.
    /// </summary>
    public List<Area>? Area { get; set; }
}

public sealed class Area
{
    public int AreaId { get; set; }
    public string? NameLangKey { get; set; }
    public bool Limited { get; set; }
    public int CatchFishNum { get; set; }
    public int TotalFishNum { get; set; }
    /// <summary>
    /// An int and not a bool, as in Location, so it has to be compared with 0.
    /// </summary>
    public int IsNew { get; set; }
    public int Priority { get; set; }
    public bool Locked { get; set; }
    public int UnlockLevel { get; set; }
    public string? PeriodType { get; set; }
}

public sealed class AreaLocationListResponse : IResponse
{
    public List<Location>? Location { get; set; }
}

public sealed class LocationFishListResponse : IResponse
{
    /// <summary>
    /// The property name mentions the phase but the type does not; the entries themselves carry no
    /// phase id, so the caller must remember which phase it asked for.
    /// </summary>
    public List<LocationFishList>? LocationPhaseFishList { get; set; }
}

public sealed class LocationFishList
{
    public int FishId { get; set; }
    public int Rarity { get; set; }
    public bool Fished { get; set; }
}
