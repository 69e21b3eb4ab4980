using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

public enum RoleType
{
    Owner,
    Member,
    Audience,
    Undefined,
}

public enum MatchStatus
{
    /// <summary>Fishing at a spot.</summary>
    Exist,

    /// <summary>In the harbour.</summary>
    None,

    /// <summary>The owner hasn't added the player to the list yet.</summary>
    Unset,

    /// <summary>No longer a guest of the live.</summary>
    InActive,
    Matching,
    TeamBattleExist,
}

public enum FishingPlayerState
{
    CanPlay,
    Waiting,
}

public enum BattleMode
{
    None,
    InMarina,
    Campaign,
    TeamBattle,
}

/// <summary>One participant, as the owner shares it with every device.</summary>
public sealed class VodoPlayer
{
    [JsonPropertyName("pumloId")]
    public string PumloId { get; set; } = "";

    [JsonPropertyName(nameof(RoleType))]
    public RoleType RoleType { get; set; }

    [JsonPropertyName(nameof(DGSHostname))]
    public string? DGSHostname { get; set; }

    [JsonPropertyName(nameof(DGSPort))]
    public int DGSPort { get; set; }

    [JsonPropertyName(nameof(AreaId))]
    public int AreaId { get; set; }

    [JsonPropertyName(nameof(LocationId))]
    public int LocationId { get; set; }

    [JsonPropertyName(nameof(LocationIndex))]
    public int LocationIndex { get; set; }

    [JsonPropertyName(nameof(PhaseCategory))]
    public PhaseCategory PhaseCategory { get; set; }

    [JsonPropertyName(nameof(MatchStatus))]
    public MatchStatus MatchStatus { get; set; } = MatchStatus.Unset;

    [JsonPropertyName(nameof(FishingPlayerState))]
    public FishingPlayerState FishingPlayerState { get; set; }

    public BattleMode GetBattleMode() =>
        MatchStatus switch
        {
            MatchStatus.TeamBattleExist => BattleMode.TeamBattle,
            MatchStatus.Exist => BattleMode.Campaign,
            _ => BattleMode.None,
        };
}

public static class BattleModeExtend
{
    /// <summary>The inline sprite for what is earned in this mode.</summary>
    public static string GetTextSpriteTag(this BattleMode mode) =>
        mode switch
        {
            BattleMode.TeamBattle => "<sprite name=\"battlepoint\">",
            BattleMode.Campaign => Defines.CoinTag,
            _ => "",
        };
}
