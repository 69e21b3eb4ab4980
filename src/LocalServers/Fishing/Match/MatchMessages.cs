using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>The connection to one player. Neither call blocks or throws.</summary>
internal interface IPlayerLink
{
    void Send(GameMessage message);

    void Close();
}

/// <summary>A message to players. It is serialised once, however many players receive it.</summary>
internal sealed record GameMessage(string Key, object? Value)
{
    public static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.SnakeCaseLower,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
    };

    /// <summary>Its JSON and the NUL that ends it.</summary>
    [JsonIgnore]
    public byte[] Frame => field ??= [.. JsonSerializer.SerializeToUtf8Bytes(this, Format), 0];
}

internal enum MatchPhase
{
    FirstHalf,
    SecondHalf,
    Boss,
}

internal enum MatchEventType
{
    FirstHalfChangeStart = 1,
    FirstHalfChangeEnd,
    FirstHalfStart,
    SecondHalfChangeStart,
    SecondHalfChangeEnd,
    SecondHalfStart,
    BossChangeStart,
    BossChangeEnd,
    BossStart,
    FishCatch = 16,
    CelebrationStart,
    CelebrationEnd,
    BattleResultStart,
}

/// <summary>Something that every player's program shows in order and acknowledges.</summary>
internal sealed record MatchEvent(int EventId, MatchEventType EventType, object? Payload = null);

internal enum ShadowState
{
    Move = 1,
    Pick,
    Hit,
    Escape,
    Delete = 6,
}

internal enum LeaveReason
{
    None,
    MoveTimeout,
    HitTimeout,
    CatchTimeout,
    CatchFailure,
    PhaseChange,
    EndFishing,
    DeleteFish,
    Celebration,
}

internal sealed record ShadowInfo(
    int FishShadowId,
    string ShadowSize,
    string ShadowColor,
    string ShadowShape,
    float ShadowScale,
    float StartX,
    float StartZ,
    float GoalX,
    float GoalZ,
    float HitDuration,
    float MovingSpeed,
    int ResistTimes,
    float StayingTime,
    ShadowState State,
    LeaveReason StateReason,
    string? LockedUserId,
    object? TeamBattleFishInfo
);

internal sealed record PickAnswer(int FishShadowId, string UserId, bool Success);

internal sealed record HitAnswer(
    int FishShadowId,
    string UserId,
    bool Success,
    long LatestMedalNum = 0,
    long DiffMedal = 0,
    bool IsCatch = false,
    bool IsChance = false
);

/// <summary>How a fight ended. All its figures are those of the player who fought.</summary>
internal sealed record CatchResult(string UserId, int FishShadowId, bool Success)
{
    public bool IsCatch => FishInfo is not null;
    public long LatestMedalNum { get; init; }

    /// <summary>The fish's medals less the stake.</summary>
    public long DiffMedal { get; init; }

    /// <summary>The points of a battle.</summary>
    public long DiffScore { get; init; }
    public CaughtFishInfo? FishInfo { get; init; }
    public object? FishShadowInfo { get; init; }
    public object? LevelInfo { get; init; }
    public GaugeInfo? BossGaugeInfo { get; init; }
    public object? BossBoostInfo { get; init; }
    public object? PicturebookInfo { get; init; }
    public List<BossShare>? BossCollaboBonus { get; init; }
    public List<object>? UnlockedBetInfo { get; init; }
    public List<object>? UnlockLocationList { get; init; }
    public List<object>? UnlockedShipInfo { get; init; }
    public List<object>? CompleteItemList { get; init; }
    public List<object>? CompleteEventMissionList { get; init; }
    public List<object>? ProgressEventMissionList { get; init; }

    /// <summary>Whether it holds this player's own result: whoever pulled at the same boss to the end has one, too.</summary>
    public bool HasResultOf(string user) => UserId == user || BossCollaboBonus?.Exists(share => share.Result?.UserId == user) == true;
}

internal sealed record CaughtFishInfo(
    int FishId,
    string NameLangKey,
    string FlavorTextLangKey,
    int Rarity,
    int Weight,
    int Size,
    int WeightRank,
    int SizeRank,
    string ShadowColor,
    long MedalNum,
    bool WeightUpdated,
    bool SizeUpdated,
    bool MedalUpdated,
    bool IsPicturebookNew
);

/// <param name="Result">What the fight has brought them besides medals, if they had the boss on their line, too.</param>
internal sealed record BossShare(string UserId, long LatestMedalNum, long DiffMedal, CatchResult? Result = null);

/// <summary>What one player did in a match.</summary>
internal sealed class MatchTotals
{
    public int TotalCast { get; set; }
    public int TotalHit { get; set; }
    public int TotalCatch { get; set; }
    public int TotalBetMedal { get; set; }
    public int TotalGetMedal { get; set; }
    public int BalanceMedal => TotalGetMedal - TotalBetMedal;
    public int TotalWeight { get; set; }
    public int TotalCompMission { get; set; }

    public void Add(CatchResult result, long stake)
    {
        TotalCatch += result.IsCatch ? 1 : 0;
        TotalBetMedal = int.CreateSaturating(TotalBetMedal + stake);
        TotalGetMedal = int.CreateSaturating(TotalGetMedal + (result.FishInfo?.MedalNum ?? 0));
        TotalWeight = int.CreateSaturating((long)TotalWeight + (result.FishInfo?.Weight ?? 0));
        TotalCompMission += result.CompleteEventMissionList?.Count ?? 0;
    }
}
