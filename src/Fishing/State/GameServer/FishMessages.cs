namespace Tesmira.Fishing;

/// <summary>Who got a fish to nibble.</summary>
public sealed class FishPick : DGSSchema<FishPick>
{
    public int FishShadowId { get; set; }
    public string? UserId { get; set; }
    public bool Success { get; set; }
}

/// <summary>Who hooked a fish, and how the fight will end.</summary>
public sealed class FishHit : DGSSchema<FishHit>
{
    public string? UserId { get; set; }
    public int FishShadowId { get; set; }
    public bool Success { get; set; }
    public long LatestMedalNum { get; set; }
    public long DiffMedal { get; set; }
    public bool IsCatch { get; set; }
    public bool IsChance { get; set; }
    public TeamBattleFishHitInfo? TeamBattleInfo { get; set; }
    public float DamageScoreRatio { get; set; }
    public float DisplayScoreRatio { get; set; }
    public float DamegeScore { get; set; }

    /// <summary>0 means that the fish's own fight times apply.</summary>
    public float FightMaxDuration { get; set; }
    public float FightRemainTime { get; set; }
    public float FightItemDuration { get; set; }
}

public sealed class TeamBattleFishHitInfo
{
    public float ScoreCoeff { get; set; }

    public void CopyFrom(TeamBattleFishHitInfo? update) => ScoreCoeff = update?.ScoreCoeff ?? 1;
}

public sealed class TeamBattleFishInfo
{
    public long MaxHp { get; set; }
    public long Hp { get; set; }
    public float FightMaxDuration { get; set; }
    public float FightRemainTime { get; set; }
    public float FightItemDuration { get; set; }
    public string? Attribute { get; set; }

    /// <summary>Copies an update, except for the time that items add.</summary>
    public void CopyFrom(TeamBattleFishInfo? update)
    {
        update ??= new();
        MaxHp = update.MaxHp;
        Hp = update.Hp;
        Attribute = update.Attribute;
        FightMaxDuration = update.FightMaxDuration;
        FightRemainTime = update.FightRemainTime;
    }
}
