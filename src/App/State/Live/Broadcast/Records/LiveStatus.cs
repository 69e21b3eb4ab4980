namespace Tesmira.Features;

/// <summary>The status of a live, from one response of the server or one push of the host.</summary>
public sealed record LiveStatus
{
    public Media Media { get; init; } = new();
    public LiveGame LiveGame { get; init; } = new();
    public BroadcasterEvent BroadcasterEvent { get; init; } = new();
    public BroadcasterEventResult BroadcasterEventResult { get; init; } = new();
    public Share Share { get; init; } = new();
    public bool IsAvailableLiveGame { get; init; }
    public bool IsUnavailableCollab { get; init; }

    /// <summary>Whether a live may have 99 guests.</summary>
    public bool IsAvailableAprilFool { get; init; }
    public MissionGroup? MissionGroup { get; init; } = new();

    /// <summary>Whether the user who made the request moderates this live.</summary>
    public bool IsModerator { get; init; }
    public UserRank UserRank { get; init; } = new();

    /// <summary>Throws when a part is missing that every status has.</summary>
    public static LiveStatus From(Api.LiveStatusGetResponse status)
    {
        ArgumentNullException.ThrowIfNull(status.Share);
        return new LiveStatus
        {
            Media = Media.ToMedia(status.Media),
            LiveGame = LiveGame.ToLiveGame(status.LiveGame),
            BroadcasterEvent = status.BroadcasterEvent is { } running ? new(running.IconUrl, running.PageUrl, (EventType)running.EventType) : new(),
            BroadcasterEventResult = status.BroadcasterEventResult is { } result ? new((int)result.Rank, result.ScoreDifference) : new(),
            Share = new(status.Share.ScreenshotBroadcasterShareURL, status.Share.ScreenshotViewerShareURL),
            IsAvailableLiveGame = status.IsAvailableLiveGame,
            IsUnavailableCollab = status.IsUnavailableCollab,
            IsAvailableAprilFool = status.IsAvailableAprilFool,
            MissionGroup = status.MissionGroup is { } group ? new((int)group.MissionGroupId, (int)group.RewardBadgeCount, group.MiniIconUrl) : null,
            IsModerator = status.IsModerator,
            UserRank = status.UserRank is { } rank ? new(rank.Score, rank.IsAggregating, rank.SnapshotTermKey) : new(IsEnabled: false),
        };
    }
}

/// <summary>A contest in which the live's owner takes part.</summary>
public sealed record BroadcasterEvent(string IconUrl = "", string PageUrl = "", EventType EventType = EventType.None);

public enum EventType
{
    None,
    Ranking,
    Achievement,
    AchievementRanking,
}

/// <param name="ScoreDifference">How far the score still is from the goal.</param>
public sealed record BroadcasterEventResult(int Rank = 0, long ScoreDifference = 0);

public sealed record Share(string ScreenshotBroadcasterShareURL = "", string ScreenshotViewerShareURL = "");

/// <param name="IsAggregating">The ranking is being totalled, so there is no score to show.</param>
public sealed record UserRank(long Score = 0, bool IsAggregating = false, string SnapshotTermKey = "", bool IsEnabled = true);

/// <param name="RewardBadgeCount">How many rewards wait to be taken.</param>
public sealed record MissionGroup(int MissionGroupId = MissionGroup.InvalidGroupId, int RewardBadgeCount = 0, string MiniIconUrl = "")
{
    public const int InvalidGroupId = 0;
}
