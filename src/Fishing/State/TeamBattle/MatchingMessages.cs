using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

public enum MatchingStatus
{
    NotStart,
    Failed,
    Finished,
    Timeout,
    InMatching,
    Cancel,
    MaintenanceIsScheduled,
    MemberChange,
    ErrorDialogClose,
}

/// <summary>One change of the status; the same status may come twice.</summary>
public sealed record MatchingStatusBridge([property: JsonPropertyName("Status")] MatchingStatus Status);

public sealed record MatchingBindData(int TimeoutInSecond = 0, List<MatchingUserInfo>? MyTeamUserInfoList = null);

public sealed record MatchingUserInfo([property: JsonPropertyName("user_id")] string UserId, int Level, string? Attribute);

/// <summary>The member list doesn't include the host.</summary>
public sealed record MatchingTeamInfo(string? UnitId, int Tier, int MemberNum, string HostUserId, List<string>? MemberList)
{
    [JsonIgnore]
    public List<string> AllUserIds => [HostUserId, .. MemberList ?? []];
}

public sealed record MatchingResult(
    [property: JsonPropertyName("TeamA")] MatchingTeamInfo TeamA,
    [property: JsonPropertyName("TeamB")] MatchingTeamInfo TeamB,
    List<MatchingUserInfo>? UserBattleList
)
{
    public (MatchingTeamInfo Own, MatchingTeamInfo Opposing) TeamsFor(string host) => TeamA.HostUserId == host ? (TeamA, TeamB) : (TeamB, TeamA);

    /// <summary>The opposing players that the server lists, their host first. If it lists none, only the host: a battle needs an opponent.</summary>
    public List<MatchingUserInfo> OpponentsOf(string host)
    {
        var opposing = TeamsFor(host).Opposing;
        List<MatchingUserInfo> listed =
        [
            .. opposing.AllUserIds.Distinct().Select(id => UserBattleList?.Find(user => user.UserId == id)).OfType<MatchingUserInfo>(),
        ];
        return listed is [] ? [new(opposing.HostUserId, 0, null)] : listed;
    }
}

/// <summary>A developer's own game server; none while the name is empty.</summary>
public readonly record struct DGSConnectParam(string? HostName, int Port);
