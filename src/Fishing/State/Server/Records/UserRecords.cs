namespace Tesmira.Fishing;

public sealed class GetUserResponse : IResponse
{
    public string? UserId { get; set; }
    public int Level { get; set; }
    public int Exp { get; set; }
    public long Medal { get; set; }

    /// <summary>The medals in the bank.</summary>
    public long Generator { get; set; }
    public long MaxMedalNum { get; set; }
    public long MaxGeneratorNum { get; set; }
    public int CurrentLocationId { get; set; }
    public int CurrentLocationPhaseId { get; set; }
    public int CurrentRodSkinId { get; set; }
    public int CurrentShipSkinId { get; set; }

    /// <summary>Seconds between two steps of the bank's growth.</summary>
    public int GeneratorTimeSpacing { get; set; }
    public long GeneratorIncrease { get; set; }
    public long GeneratorMaxToTime { get; set; }

    /// <summary>Milliseconds until the bank is full.</summary>
    public long GeneratorMaxRemainTime { get; set; }
    public int OrbNum { get; set; }
    public bool AutoFish { get; set; }
    public int InviteStatus { get; set; }
    public LevelInfo? LevelInfo { get; set; }

    /// <summary>A user who holds more medals than this can't empty the bank.</summary>
    public long ReceivableMedalNum { get; set; }
}

public sealed class LevelInfo
{
    public int Level { get; set; }

    /// <summary>Experience within the level.</summary>
    public long Exp { get; set; }
    public long NeedExp { get; set; }
    public long NextLevelRewardMedal { get; set; }
    public int NextLevelRewardShipSkin { get; set; }
}

public sealed class UserLoginResponse : IResponse
{
    /// <summary>What the user got for having been invited.</summary>
    public long ReceivedMedalNum { get; set; }
    public long MedalRewardWhenInvite { get; set; }
    public int TeamBattleAreaId { get; set; }
    public InvitationRewardInfo? InvitationRewardInfo { get; set; }
    public SeasonInfo? SeasonInfo { get; set; }
    public List<LoginBonusReward>? LoginBonusReward { get; set; }
}

public sealed class SeasonInfo
{
    public int SeasonId { get; set; }
    public string? NameLangKey { get; set; }
    public long StartTime { get; set; }
    public long EndTime { get; set; }
}

public sealed class LoginBonusReward
{
    public int ItemId { get; set; }
    public int Amount { get; set; }
    public string? RewardType { get; set; }
    public string? RewardNameLangKey { get; set; }
    public string? RewardMessageLangKey { get; set; }
    public string? RewardCommonMessageLangKey { get; set; }
}

/// <summary>The token with which a player connects to the game server.</summary>
public sealed class UserTokenCreateResponse : IResponse
{
    public string? UserId { get; set; }
    public string? AuthToken { get; set; }
}

public sealed class UserGeneratorReceiveResponse : IResponse
{
    public long Medal { get; set; }
    public long DiffMedal { get; set; }
    public long GeneratorMaxToTime { get; set; }

    /// <summary>Milliseconds until the bank is full again.</summary>
    public long GeneratorMaxRemainTime { get; set; }
}

public sealed class GetUserBetListResponse : IResponse
{
    public List<Bet>? UserBetList { get; set; }
}

public sealed class Bet
{
    public int BetId { get; set; }
    public long Cost { get; set; }
    public float BossGaugeRatio { get; set; }
}
