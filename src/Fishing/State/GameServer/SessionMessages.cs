using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>The players who are connected.</summary>
public sealed class PlayerList : DGSSchema<PlayerList>
{
    [JsonPropertyName("player_list")]
    public List<string>? Players { get; set; }
}

public sealed class Signal : DGSSchema<Signal>
{
    [JsonPropertyName("signal")]
    public string? Name { get; set; }
}

/// <summary>The answer to an acknowledged event.</summary>
public sealed class EventPop : DGSSchema<EventPop>
{
    public int EventId { get; set; }
    public bool Success { get; set; }
}

/// <summary>The current state of a match, for players and viewers who join late or come back.</summary>
public sealed class SnapShot : DGSSchema<SnapShot>
{
    public BossGaugeInfo? NormalBossGauge { get; set; }
    public SnapShotBossBossGauge? BossBossGauge { get; set; }

    [JsonPropertyName("current_phase")]
    public string? PhaseName { get; set; }

    /// <summary>Whether a celebration is under way. If not, one that is still open is closed.</summary>
    public bool BellwickAllowed { get; set; }
    public List<SnapShotBossBoost>? BossBoosts { get; set; }

    [JsonIgnore]
    public PhaseCategory CurrentPhase
    {
        get =>
            PhaseName?.ToUpperInvariant() switch
            {
                "SECOND_HALF" => PhaseCategory.SecondHalf,
                "BOSS" => PhaseCategory.Boss,
                _ => PhaseCategory.FirstHalf,
            };
        set => PhaseName = value.PhaseCategoryName().ToLowerInvariant();
    }
}

public sealed class SnapShotBossBossGauge
{
    public double TotalPointPercent { get; set; }
    public double BossPhaseTimeMs { get; set; }
    public double RemainingTimeMs { get; set; }
    public bool IsStopTime { get; set; }
}

public sealed class SnapShotBossBoost
{
    public int BossBoost { get; set; }
    public int Diff { get; set; }
    public string? UserId { get; set; }
}

/// <summary>A cast or a reel, passed on to all players.</summary>
public sealed class DGSCustomProperty : DGSSchema<DGSCustomProperty>
{
    public string? UserId { get; set; }
    public int CommandId { get; set; }
    public JsonObject? Data { get; set; }
}

public sealed class MatchResult : DGSSchema<MatchResult>
{
    public List<MatchResultInfo>? ResultInfo { get; set; }
}

public sealed class MatchResultInfo
{
    public string? UserId { get; set; }
    public MatchTotals? Result { get; set; }
}

public sealed class MatchTotals
{
    public int TotalCast { get; set; }
    public int TotalBetMedal { get; set; }
    public int TotalGetMedal { get; set; }
    public int BalanceMedal { get; set; }
    public int TotalHit { get; set; }
    public int TotalCatch { get; set; }
    public int TotalWeight { get; set; }
    public int TotalCoopMission { get; set; }
    public int TotalCompMission { get; set; }
}
