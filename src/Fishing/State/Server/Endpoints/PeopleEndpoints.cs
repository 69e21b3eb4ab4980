/*
 * Pairs request records with API classes for invitations, collab bonuses and rankings. A request
 * record holds its parameters and hands its path to a base record: GetRequest for the reads,
 * IdempotentRequest for sending an invitation. The FishingApi subclass below it binds that request
 * type to its response type. Where the subclass overrides GetMockResponse, it supplies a canned
 * reply built from Samples or from literals.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>
/// The follower properties go out as mutualFollowCount and mutualFollowOffset, so renaming a
/// property here leaves the wire format alone, while editing an attribute changes it. Viewers and
/// followers are paged independently, each with its own count and offset.
/// </summary>
public sealed record UserInvitationListRequest(
    [property: JsonPropertyName("viewerCount")] int ViewerCount,
    [property: JsonPropertyName("viewerOffset")] int ViewerOffset,
    [property: JsonPropertyName("mutualFollowCount")] int FollowerCount,
    [property: JsonPropertyName("mutualFollowOffset")] int FollowerOffset
) : GetRequest("user/invitation/list");

public sealed class UserInvitationListApi : FishingApi<UserInvitationListRequest, UserInvitationListResponse>
{
    public override UserInvitationListResponse GetMockResponse() => Samples.Candidates();
}

public sealed record UserInvitationInvitedListRequest() : GetRequest("user/invitation/invited/list");

public sealed class UserInvitationInvitedListApi : FishingApi<UserInvitationInvitedListRequest, UserInvitationInvitedListResponse>
{
    /// <summary>
    /// Each id is built from its number, so n = 2 gives "invited_user_2".
    /// </summary>
    public override UserInvitationInvitedListResponse GetMockResponse() =>
        new() { InvitedUserIdList = Samples.Range(1, 3, n => $"invited_user_{n}") };
}

/// <summary>
/// InvitationTargetType is a string here, not the enum of that name below, so a caller must turn an
/// enum value into text before building the request.
/// </summary>
public sealed record UserInvitationSendRequest(string InvitationUserId, string InvitationTargetType) : IdempotentRequest("user/invitation/send");

public sealed class UserInvitationSendApi : FishingApi<UserInvitationSendRequest, UserInvitationSendResponse>;

public sealed record InvitationRewardListRequest() : GetRequest("user/invitation/reward/list");

public sealed class InvitationRewardListApi : FishingApi<InvitationRewardListRequest, InvitationRewardListResponse>
{
    public override InvitationRewardListResponse GetMockResponse() => Samples.InvitationRewards();
}

public sealed record CollabBonusGetRequest() : GetRequest("collab_bonus/get");

public sealed class CollabBonusGetApi : FishingApi<CollabBonusGetRequest, CollabBonusGetResponse>
{
    public override CollabBonusGetResponse GetMockResponse() =>
        new()
        {
            IconUrl = Samples.IconUrl,
            TotalCollabPoint = 123456,
            Ranking = 1234,
        };
}

public sealed record CollabBonusRequest(int Offset, int Count) : GetRequest("collab_bonus/list");

public sealed class CollabBonusApi : FishingApi<CollabBonusRequest, CollabBonusResponse>
{
    public override CollabBonusResponse GetMockResponse() => Samples.Collabs();
}

/// <summary>
/// RankingType is sent as "type", and the other two ranking requests do the same; the three must
/// stay in step with the server's name.
/// </summary>
public sealed record UserRankingRequest([property: JsonPropertyName("type")] string RankingType) : GetRequest("ranking/get");

public sealed class UserRankingApi : FishingApi<UserRankingRequest, UserRankingResponse>;

public sealed record RankingListRequest([property: JsonPropertyName("type")] string RankingType, int Offset, int Count) : GetRequest("ranking/list");

public sealed class RankingListApi : FishingApi<RankingListRequest, RankingListResponse>;

public sealed record RankingInfoListRequest([property: JsonPropertyName("type")] string RankingType) : GetRequest("ranking/info/list");

public sealed class RankingInfoListApi : FishingApi<RankingInfoListRequest, RankingInfoListResponse>;

public enum InvitationTargetType
{
    /// <summary>
    /// This member has the value 0, so it is also what an unset variable of the enum holds.
    /// </summary>
    MutualFollowers,
    Audience,
}
