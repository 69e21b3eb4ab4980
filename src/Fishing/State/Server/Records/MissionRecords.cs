/*
 * Holds the reply to a mission check: a flag, and at most one mission with its status and reward
 * entries.
 */
namespace Tesmira.Fishing;

public sealed class MissionGameCheckResponse : IResponse
{
    public bool NewExists { get; set; }
    public GameMission? GameMission { get; set; }
}

public sealed class GameMission
{
    public int GameMissionId { get; set; }
    public string? MissionCategory { get; set; }
    public string? MissionType { get; set; }
    public string? MissionStartTime { get; set; }
    public string? MissionEndTime { get; set; }
    public string? OrderText { get; set; }
    public int RequiredCount { get; set; }
    /// <summary>
    /// Starts as an empty list, yet an explicit null can still replace it, so readers have to allow
    /// for both.
    /// </summary>
    public List<StatusList>? StatusList { get; set; } = [];
    public List<RewardList>? RewardList { get; set; } = [];
}

/// <summary>
/// One entry, not a list, despite the name.
/// </summary>
public sealed class StatusList
{
    public string? UserId { get; set; }
    public bool MissionComplete { get; set; }
    public int Progress { get; set; }
}

public sealed class RewardList
{
    public string? RewardCategory { get; set; }
    public int Amount { get; set; }
}
