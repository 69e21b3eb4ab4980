using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>How much of the boss phase is left.</summary>
public sealed class CountDownGaugeInfo : DGSSchema<CountDownGaugeInfo>
{
    public float TotalPointPercent { get; set; }
    public int BossPhaseTimeMs { get; set; }
    public int RemainingTimeMs { get; set; }
}

public sealed class BossGaugeControlList : DGSSchema<BossGaugeControlList>
{
    [JsonPropertyName("boss_gauge_control_list")]
    public List<BossGaugeControl>? Controls { get; set; }
}

/// <summary>Whether a player can fill the gauge immediately, and for how many medals.</summary>
public sealed class BossGaugeControl
{
    public string? UserId { get; set; }
    public int Medal { get; set; }

    /// <summary>The button works only while this is 0.</summary>
    public int ButtonCount { get; set; }

    /// <summary>When the count is reset, in Unix seconds.</summary>
    public long SwitchingTime { get; set; }
}

public sealed class BossGaugeUpdateResponse : DGSSchema<BossGaugeUpdateResponse>
{
    public bool Success { get; set; }
    public BossGaugeInfo? BossGaugeInfo { get; set; }
    public string? UserId { get; set; }
}

/// <summary>The players who may use their collab bonus.</summary>
public sealed class CollabBonusButtonList : DGSSchema<CollabBonusButtonList>
{
    [JsonPropertyName("collab_bonus_button_list")]
    public List<CollabBonusPlayer>? Players { get; set; }
}

public sealed class CollabBonusPlayer
{
    public string? UserId { get; set; }
    public string? IconUrl { get; set; }
}

public sealed class CollabBonusUpdateResponse : DGSSchema<CollabBonusUpdateResponse>
{
    public bool Success { get; set; }
    public string? UserId { get; set; }

    /// <summary>The medals that the user holds afterwards.</summary>
    public long Medal { get; set; }
    public int DiffBossGaugePercent { get; set; }
    public BossGaugeInfo? BossGaugeInfo { get; set; }
}
