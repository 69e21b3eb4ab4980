using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>How a fight ended, and all that came of it for the player who fought.</summary>
public sealed class FishCatch : DGSSchema<FishCatch>
{
    public string? UserId { get; set; }
    public int FishShadowId { get; set; }

    /// <summary>False when the fish was not this player's.</summary>
    public bool Success { get; set; }
    public long LatestMedalNum { get; set; }
    public long DiffMedal { get; set; }
    public long DiffScore { get; set; }
    public bool IsCatch { get; set; }
    public CaughtFish? FishInfo { get; set; }
    public CatchLevelInfo? LevelInfo { get; set; }
    public List<BossCollaboBonus>? BossCollaboBonus { get; set; }
    public BossGaugeInfo? BossGaugeInfo { get; set; }
    public BossBoostInfo? BossBoostInfo { get; set; }
    public List<Bet>? UnlockedBetInfo { get; set; }
    public PicturebookInfo? PicturebookInfo { get; set; }
    public List<Location>? UnlockLocationList { get; set; }
    public List<BoatSkin>? UnlockedShipInfo { get; set; }
    public List<PictureBookCompleteItemList>? CompleteItemList { get; set; }
    public List<CompleteEventMissionList>? CompleteEventMissionList { get; set; }
    public List<ProgressEventMissionList>? ProgressEventMissionList { get; set; }
    public FishShadowInfo? FishShadowInfo { get; set; }

    /// <summary>Null unless the fight has brought one.</summary>
    public CatchLevelInfo? NewLevel => LevelInfo is { } level && level.BeforeLevel < level.Level ? level : null;

    /// <summary>Without the reward of a new level, which is counted later, with its own cut scene.</summary>
    public long MedalsOfCatch => LatestMedalNum - (LevelInfo?.ReceivedRewardMedal ?? 0);

    /// <summary>The fight as this player's: whoever pulled at the same boss to the end has a result of their own, without a fish.</summary>
    public FishCatch? ResultOf(string pumloId) => UserId == pumloId ? this : BossCollaboBonus?.Find(share => share.UserId == pumloId)?.Result;
}

public sealed class CaughtFish
{
    public const int CelebrateMinRarity = 4;

    public int FishId { get; set; }
    public string? NameLangKey { get; set; }
    public int Rarity { get; set; }

    /// <summary>Whether everybody aboard sees the catch celebrated.</summary>
    [JsonIgnore]
    public bool IsCelebrated => Rarity >= CelebrateMinRarity;

    /// <summary>In grams.</summary>
    public int Weight { get; set; }

    /// <summary>In centimetres.</summary>
    public int Size { get; set; }
    public string? ShadowColor { get; set; }
    public long MedalNum { get; set; }
    public bool WeightUpdated { get; set; }
    public bool SizeUpdated { get; set; }
    public bool MedalUpdated { get; set; }
    public bool IsPicturebookNew { get; set; }
    public string? FlavorTextLangKey { get; set; }

    /// <summary>1 for a giant of its kind, 2 for a big one, else 0.</summary>
    public int WeightRank { get; set; }
    public int SizeRank { get; set; }
}

public sealed class FishShadowInfo
{
    public int LocationPhaseShadowId { get; set; }
    public int LocationPhaseId { get; set; }
    public string? ShadowSize { get; set; }
    public string? ShadowColor { get; set; }
    public float ShadowScale { get; set; }
    public string? ShadowShape { get; set; }
}

/// <summary>Another player's share of a boss.</summary>
public sealed class BossCollaboBonus
{
    public string? UserId { get; set; }
    public long LatestMedalNum { get; set; }
    public long DiffMedal { get; set; }

    /// <summary>Null for who didn't pull at the boss to the end.</summary>
    public FishCatch? Result { get; set; }
}

public sealed class PicturebookInfo
{
    public int CatchFishNum { get; set; }
    public int TotalFishNum { get; set; }
    public int LocationUnlockNum { get; set; }
}

public sealed class CatchLevelInfo
{
    public int BeforeLevel { get; set; }
    public long BeforeExp { get; set; }
    public int Level { get; set; }
    public long Exp { get; set; }
    public long MedalGeneratorMax { get; set; }
    public double ExchangeCoinRate { get; set; }
    public long SendInviteRewardMedal { get; set; }
    public long ReceivedRewardMedal { get; set; }
    public long NextLevelRewardMedal { get; set; }
    public int NextLevelRewardShipSkin { get; set; }
    public long NeedExp { get; set; }
    public List<RewardData>? FeatureRewardList { get; set; }
    public List<RewardData>? ReceivedRewardList { get; set; }
}

public class EventMission
{
    public int RewardId { get; set; }
    public string? RewardType { get; set; }
    public int Amount { get; set; }
    public int FishId { get; set; }
    public string? NameLangKey { get; set; }
    public int FishNum { get; set; }
}

public sealed class CompleteEventMissionList : EventMission
{
    public int EventMissionRewardId { get; set; }
}

public sealed class ProgressEventMissionList : EventMission
{
    public int ProgressMissionId { get; set; }
    public int NeedFishNum { get; set; }
}

/// <summary>The open missions for which the next boss counts, by user.</summary>
public sealed class ProgressEventMissionDictionary : DGSSchema<ProgressEventMissionDictionary>
{
    public Dictionary<string, List<ProgressEventMissionList>>? ProgressEventMissionList { get; set; }
}
