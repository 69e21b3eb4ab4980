namespace Tesmira.Fishing;

/// <summary>
/// What the result screen of a team battle shows of one player. The list of spots is null when none was unlocked. Whoever has left early gains
/// nothing, but their score counts.
/// </summary>
public sealed record TeamBattleResultEntity(
    string? PumloId,
    string? IconUrl,
    VodoUserLevel UserLevel,
    TeamBattleResultInfo ResultInfo,
    List<RewardDataEntity> FeatureRewardList,
    List<RewardDataEntity> ReceivedRewardList,
    List<LocationEntity>? LocationEntityList,
    bool HasLeft = false
);

/// <summary>A player's figures. <c>BossAppearTime</c> is in milliseconds, and 0 or less when no boss came.</summary>
public sealed record TeamBattleResultInfo(
    bool IsWin,
    int WinNum,
    float BossGaugePoint,
    int BossAppearTime,
    int Score,
    int CatchNum,
    int BossCatchNum,
    float MemberNumExpRatio,
    bool HasRivalLeft = false
);

/// <summary>A change of level and experience.</summary>
public sealed class VodoUserLevel
{
    public long PrevExp { get; set; }
    public long CurrentExp { get; set; }
    public long NeedExp { get; set; }
    public int PrevLevel { get; set; }
    public int CurrentLevel { get; set; }
    public int EarnExp { get; set; }

    public float GetLevelGaugeValue() => NeedExp == 0 ? 0 : (float)CurrentExp / NeedExp;

    public long GetNeedLevelExp() => Math.Max(0, NeedExp - CurrentExp);
}
