/*
 * Holds the team battle's payloads as plain data for JSON. The types derived from TeamBattleSchema
 * are the messages, while TeamScore, TeamBattlePlayerInfo and UseItem occur only nested inside
 * them. Nothing here validates: a field absent from the JSON keeps its default, so a number reads
 * 0 and a string, list or nested object reads null.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

public sealed class DGSTeamBattleFishDamage : TeamBattleSchema<DGSTeamBattleFishDamage>
{
    public int FishShadowId { get; set; }
    public long MaxHp { get; set; }
    public long Hp { get; set; }
    public long DiffDamage { get; set; }
    public string? UserId { get; set; }
}

public sealed class DGSTeamBattleScore : TeamBattleSchema<DGSTeamBattleScore>
{
    /// <summary>By the keys of TeamBattleTeamType.</summary>
    public Dictionary<string, TeamScore>? Scores { get; set; }
}

public sealed class TeamScore
{
    public long Score { get; set; }
    public long DiffScore { get; set; }
}

/// <summary>All three are times on the server's clock, in milliseconds.</summary>
public sealed class DGSTeamBattleTime : TeamBattleSchema<DGSTeamBattleTime>
{
    public long StartTime { get; set; }
    public long EndTime { get; set; }
    /// <summary>
    /// Comes from the same clock as EndTime, so the time left needs no device clock: 90000 - 60000
    /// leaves 30 seconds.
    /// </summary>
    public long CurrentTime { get; set; }
}

public sealed class DGSTeamBattleUserInfo : TeamBattleSchema<DGSTeamBattleUserInfo>
{
    public string? UserId { get; set; }
    public TeamBattlePlayerInfo? UserInfo { get; set; }
}

public sealed class TeamBattlePlayerInfo
{
    public int MaxCastCount { get; set; }
    public int CurrentCastCount { get; set; }
    public float Str { get; set; }
    public float Dex { get; set; }
    public float Agi { get; set; }
    public float Luc { get; set; }
    public string? Attribute { get; set; }
    public List<UseItem>? UseItemList { get; set; }
    public long Score { get; set; }
    public int ZakoGetCount { get; set; }
    public int BossResultCount { get; set; }
    public int BossPhaseGetPercent { get; set; }
    public int BossPhaseReachTime { get; set; }
    public string? Team { get; set; }

    /// <summary>
    /// Fixes the JSON name whatever naming policy the serializer uses; renaming the property
    /// doesn't change the message.
    /// </summary>
    [JsonPropertyName("userId")]
    public string? UserId { get; set; }
}

public sealed class UseItem
{
    public string? ItemType { get; set; }
    public int Effect { get; set; }
}

public sealed class DGSVodoNotification : TeamBattleSchema<DGSVodoNotification>
{
    public string? MessageType { get; set; }
    public string? UserId { get; set; }
    public int FishId { get; set; }
    public string? NameLangKey { get; set; }
    public string? Team { get; set; }

    /// <summary>
    /// Leaves FishId at 0. Its Team, "B", is not a TeamBattleTeamType key, so it can't look up a
    /// score.
    /// </summary>
    public static DGSVodoNotification GetMockResponse(string userId) =>
        new()
        {
            MessageType = DGSVodoNotificationMessageType.TeamBattleFooter,
            UserId = userId,
            Team = "B",
            NameLangKey = "CATFISH",
        };
}

/// <summary>
/// The dictionary that JSON is read into compares keys by exact case, so "MyTeam" would find no
/// score.
/// </summary>
public static class TeamBattleTeamType
{
    public const string MyTeam = "MYTEAM";
    public const string OpponentTeam = "OPPONENTTEAM";
}

public static class DGSVodoNotificationMessageType
{
    public const string TeamBattleFooter = "TEAM_BATTLE_FOOTER";
}
