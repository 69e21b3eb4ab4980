/*
 * Holds the data of one fishing spot in a mutable object, which two factories fill from the
 * server's Location. FromListed copies a full entry of an area's list, while FromUnlocked copies
 * only the ids, name, open flag and times and leaves the rest at the defaults. PlayerManager's
 * StartFishing reads the ids and the index from it to send the players to the spot.
 */
namespace Tesmira.Fishing;

/// <summary>A fishing spot as the harbour and the session keep it.</summary>
public sealed class LocationEntity
{
    /// <summary>
    /// FromListed takes it from its argument, FromUnlocked from the location itself.
    /// </summary>
    public int AreaId { get; set; }
    public int LocationId { get; set; }

    /// <summary>Its position in the area's list, from 0.</summary>
    public int AreaLocationIndex { get; set; }
    /// <summary>
    /// Comes from a different field of the location in each factory: NameLangKey for a listed spot,
    /// LocationNameLangKey for an unlocked one.
    /// </summary>
    public string? NameLangKey { get; set; }
    /// <summary>
    /// FromListed replaces null with a fixed text but keeps an empty string. After FromUnlocked it
    /// is null.
    /// </summary>
    public string? FlavorTextLangKey { get; set; }
    public string? Type { get; set; }
    public int Sort { get; set; }
    public bool Locked { get; set; }
    public int TotalFishNum { get; set; }
    public int CatchFishNum { get; set; }
    public int FishedBossNum { get; set; }
    public int RequiredUnlockFishNum { get; set; }
    public int UnlockLevel { get; set; }
    public int IsNew { get; set; }
    public int StartTime { get; set; }
    public int EndTime { get; set; }
    public bool Limited { get; set; }
    /// <summary>
    /// Of the two factories only FromUnlocked fills it, so false on a listed spot says nothing
    /// about whether it is open.
    /// </summary>
    public bool IsOpen { get; set; }

    /// <summary>
    /// These five start as empty objects, so they can be read after FromUnlocked or
    /// GetDefaultEntity. FromListed overwrites them with what the location holds, even null, so
    /// check before use.
    /// </summary>
    public LocationBetInfo? LocationBetInfo { get; set; } = new();
    public BossFeatureInfo? BossFeatureInfo { get; set; } = new();
    public BossGaugeInfo? BossGaugeInfo { get; set; } = new();
    public BossBoostInfo? BossBoostInfo { get; set; } = new();
    public BossPhaseInfo? BossPhaseInfo { get; set; } = new();

    public static LocationEntity GetDefaultEntity() => new();

    /// <summary>A spot of an area's list.</summary>
    public static LocationEntity FromListed(Location location, int areaId, int index) =>
        new()
        {
            AreaId = areaId,
            LocationId = location.LocationId,
            AreaLocationIndex = index,
            NameLangKey = location.NameLangKey,
            FlavorTextLangKey = location.FlavorTextLangKey ?? "location_flavor_text is empty",
            Sort = location.Sort,
            Type = location.Type,
            Locked = location.Locked,
            LocationBetInfo = location.LocationBetInfo,
            TotalFishNum = location.TotalFishNum,
            CatchFishNum = location.CatchFishNum,
            FishedBossNum = location.FishedBossFishNum,
            RequiredUnlockFishNum = location.RequiredUnlockFishNum,
            UnlockLevel = location.UnlockLevel,
            IsNew = location.IsNew,
            BossFeatureInfo = location.BossFeatureInfo,
            BossGaugeInfo = location.BossGaugeInfo,
            BossBoostInfo = location.BossBoostInfo,
            BossPhaseInfo = location.BossPhaseInfo,
            StartTime = location.StartTime,
            EndTime = location.EndTime,
            Limited = location.Limited,
        };

    /// <summary>A spot that a result has unlocked.</summary>
    public static LocationEntity FromUnlocked(Location location) =>
        new()
        {
            AreaId = location.AreaId,
            LocationId = location.LocationId,
            AreaLocationIndex = location.AreaLocationId,
            NameLangKey = location.LocationNameLangKey,
            IsOpen = location.IsOpen,
            StartTime = location.StartTime,
            EndTime = location.EndTime,
        };
}
