/*
 * Holds the replies for inviting people and for the rewards earned by it. The candidate list
 * arrives in two parts, mutual followers and viewers, which share one entry type. Invited ids come
 * in a reply of their own, and IsInvited on an entry is left out of the JSON, so client code has
 * to set it.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

public sealed class UserInvitationListResponse : IResponse
{
    /// <summary>
    /// The attributes in this class fix the JSON names, so the properties can be renamed without
    /// affecting the reply.
    /// </summary>
    [JsonPropertyName("invitationPossibleCount")]
    public int InvitationPossibleCount { get; set; }

    [JsonPropertyName("maxInvitationPossibleCount")]
    public int MaxInvitationPossibleCount { get; set; }

    [JsonPropertyName("mutualFollowList")]
    public List<UserInvitationListData>? MutualFollowList { get; set; }

    [JsonPropertyName("viewerList")]
    public List<UserInvitationListData>? ViewerList { get; set; }
}

public sealed class UserInvitationListData
{
    public string? Uid { get; set; }
    public string? Nickname { get; set; }
    public string? IconUrl { get; set; }
    public bool IsPlayed { get; set; }

    /// <summary>Known to this device only.</summary>
    [JsonIgnore]
    public bool IsInvited { get; set; }
}

public sealed class UserInvitationInvitedListResponse : IResponse
{
    /// <summary>
    /// Bare ids without names or icons, so showing a person requires an entry found elsewhere.
    /// </summary>
    public List<string>? InvitedUserIdList { get; set; }
}

public sealed class UserInvitationSendResponse : SuccessResponse;

/// <summary>
/// Not an IResponse, so it cannot stand as a reply by itself as InvitationRewardListResponse can.
/// </summary>
public sealed class InvitationRewardInfo
{
    public int RewardId { get; set; }

    /// <summary>Empty when there is nothing to show.</summary>
    public string? RewardType { get; set; }
    public string? Nickname { get; set; }
}

public sealed class InvitationRewardListResponse : IResponse
{
    public int EstablishedCount { get; set; }
    public int MaxCount { get; set; }
    public int RewardCount { get; set; }
    public List<InvitationRewardItem>? RewardList { get; set; }
}

public sealed class InvitationRewardItem
{
    public int RewardId { get; set; }
    public string? FlavorTextLangKey { get; set; }
    /// <summary>
    /// Each reward has its own threshold, and IsReceived is tracked per reward, so several can be
    /// in different states at once.
    /// </summary>
    public int NeededCount { get; set; }
    public bool IsReceived { get; set; }
}
