/*
 * Carries profile data as plain mutable objects without logic of their own. StreamerUser is the
 * core that the three response types wrap. StreamerProfileResponse extends StreamerUserResponse,
 * so it can be passed wherever the latter is accepted, while StreamerUserOwnerResponse stands
 * apart and has a Streamer of its own. Strings start empty and nested responses start as new
 * instances, so whatever a reader leaves unset is a default and not null.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>A user's public profile.</summary>
public sealed class StreamerUser
{
    public string PumloId { get; set; } = "";
    public string Nickname { get; set; } = "";
    public string Description { get; set; } = "";
    public string IconUrl { get; set; } = "";
    public bool HasAvatarIconUrl { get; set; }
    public string ProfileId { get; set; } = "";
    public string Region { get; set; } = "";
    public int FollowCount { get; set; }
    public int FollowerCount { get; set; }
    public int Likes { get; set; }
    public int Official { get; set; }
    /// <summary>
    /// Unlike the strings above, this starts as null, so check it before reading a link; each link
    /// in it can be null as well.
    /// </summary>
    public SnsProps? SnsProps { get; set; }
    public bool VisibleSnsTwitterUrl { get; set; }
}

public sealed class SnsProps
{
    /// <summary>
    /// The name is spelled out because no naming policy could derive the "sns_" part from the
    /// property: snake case would turn FacebookUrl into "facebook_url".
    /// </summary>
    [JsonPropertyName("sns_facebook_url")]
    public string? FacebookUrl { get; set; }

    [JsonPropertyName("sns_twitter_url")]
    public string? TwitterUrl { get; set; }

    /// <summary>
    /// Snake case would also split this name differently, as "you_tube_url".
    /// </summary>
    [JsonPropertyName("sns_youtube_url")]
    public string? YouTubeUrl { get; set; }
}

/// <summary>A user's profile, with their relation to the signed-in user.</summary>
public class StreamerUserResponse
{
    public StreamerUser Streamer { get; set; } = new();
    public bool EnableNotification { get; set; }
    public bool IsFollowed { get; set; }
    public bool IsFollowing { get; set; }
}

/// <summary>The signed-in user's profile after a change.</summary>
public sealed class StreamerProfileResponse : StreamerUserResponse
{
    public bool CanSendMessage { get; set; }
    public string ShareUrl { get; set; } = "";
}

/// <summary>What only the signed-in user sees of their own profile.</summary>
public sealed class StreamerUserOwnerResponse
{
    public StreamerUser Streamer { get; set; } = new();
    public string AvatarCameraShareUrl { get; set; } = "";
    public string QrCodeUrl { get; set; } = "";
    public string ShareUrl { get; set; } = "";
    /// <summary>
    /// A number, unlike the addresses around it, so its unset value is 0 and not empty text.
    /// </summary>
    public int IconShotShareUrl { get; set; }
    /// <summary>
    /// Streamer has counts of the same names. They are separate values, and setting one doesn't
    /// change the other.
    /// </summary>
    public int FollowCount { get; set; }
    public int FollowerCount { get; set; }
    public int InternalType { get; set; }
    public bool IsRtmpRevealed { get; set; }
    public bool IsUnavailableCollab { get; set; }
    public TotalBroadcastStatus TotalBroadcastStatus { get; set; } = new();
    public RankInfo RankInfo { get; set; } = new();
    public BirthDay BirthDay { get; set; } = new();
}

public sealed class TotalBroadcastStatus
{
    public bool Achieved { get; set; }
    public int Today { get; set; }
}

public sealed class RankInfo
{
    public string Rank { get; set; } = "";
    public string RankIconUrl { get; set; } = "";
    public string RankFrameImageUrl { get; set; } = "";
    public bool IsAggregating { get; set; }
    public bool IsEnabled { get; set; }
    public bool ShowRankUpMessage { get; set; }
}

public sealed class BirthDay
{
    public bool IsBirthday { get; set; }
}
