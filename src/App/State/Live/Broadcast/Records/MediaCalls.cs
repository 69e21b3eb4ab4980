using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>The settings for a live that is about to be created.</summary>
public sealed record MediaCreatePost(string Title)
{
    public string Description { get; init; } = "";
    public string Thumbnail { get; init; } = "";
    public StreamingType StreamingType { get; init; }
    public bool IsCollab { get; init; }

    /// <summary>What guests must know; empty for none.</summary>
    public string Password { get; init; } = "";
    public int GuestsLimit { get; init; }
    public bool IsCustomRtmp { get; init; }
    public int BroadcastingMethod { get; init; } = Media.BroadcastingMethodCr;
    public int CollabAcceptanceType { get; init; } = Media.CollabAcceptanceTypeDefault;
    public bool IsAgeRestricted { get; init; }
    public int LiveTopicId { get; init; }
}

/// <summary>The new settings for an existing live.</summary>
public sealed record MediaEditPost(int MediaId, string Title)
{
    public string Thumbnail { get; init; } = "";
    public StreamingType StreamingType { get; init; }
    public bool IsCollab { get; init; }

    /// <summary>Empty removes the password; null keeps it.</summary>
    public string? Password { get; init; }

    [JsonNumberHandling(JsonNumberHandling.WriteAsString)]
    public int GuestsLimit { get; init; }
    public int CollabAcceptanceType { get; init; } = Media.CollabAcceptanceTypeDefault;
    public bool IsCustomRtmp { get; init; }
    public int BroadcastingMethod { get; init; } = Media.BroadcastingMethodCr;
    public int LiveTopicId { get; init; }
}

public sealed record MediaSwitchPost(int MediaId, int GameId, int BroadcastingMethod);

public sealed record StartMediaResponsePayload(Media Media, bool IsAvailableLiveGame, bool IsFirstLive);

/// <param name="ResultPoseId">The avatar's pose in the image for the results.</param>
public sealed record FinishMediaResult(Media Media, int ResultPoseId);

/// <param name="IsAvailableCrRtmpSwitch">Whether a live may change between motion and video.</param>
public sealed record PrepareLiveResult(bool IsAvailableLiveGame, bool IsAvailableAprilFool, bool IsAvailableCrRtmpSwitch);

public sealed record LiveGameStartResult(LiveGamingMedia Media, LiveGame LiveGame);

public sealed record LiveGameStatus(Media Media, LiveGame LiveGame);
