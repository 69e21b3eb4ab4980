/*
 * Sends the calls about invitations, bonuses and rankings through RequestWithErrorHandle and
 * adapts arguments or replies where the server's form differs from the caller's. GetRankingList
 * turns ranks into an offset and a count, so ranks 11 to 20 are requested as offset 10 and count
 * 10. A range such as 0 to 5 or 8 to 7 gets a new, unfilled response without a request.
 */
namespace Tesmira.Fishing;

// Invitations, the collab bonus and rankings.
public sealed partial class VodoAPIAdapter
{
    public Task<UserInvitationInvitedListResponse> GetUserInvitationInvitedList(CancellationToken token) =>
        RequestWithErrorHandle(new UserInvitationInvitedListApi { Request = new() }, token);

    /// <summary>
    /// The server gets the name of the enum member, such as Audience, so renaming a member changes
    /// the request.
    /// </summary>
    public Task<UserInvitationSendResponse> PostUserInvitationSend(string pumloId, InvitationTargetType type, CancellationToken token) =>
        RequestWithErrorHandle(new UserInvitationSendApi { Request = new(pumloId, type.ToString()) }, token);

    public Task<InvitationRewardListResponse> GetInvitationRewardList(CancellationToken token) =>
        RequestWithErrorHandle(new InvitationRewardListApi { Request = new() }, token);

    public Task<CollabBonusGetResponse> GetSelfCollabBonus(CancellationToken token) =>
        RequestWithErrorHandle(new CollabBonusGetApi { Request = new() }, token);

    public Task<CollabBonusResponse> GetCollabBonusList(CancellationToken token, int offset, int count) =>
        RequestWithErrorHandle(new CollabBonusApi { Request = new(offset, count) }, token);

    public Task<UserRankingResponse> GetSelfRankingData(string rankingType, CancellationToken token) =>
        RequestWithErrorHandle(new UserRankingApi { Request = new(rankingType) }, token);

    /// <summary>Null for an unknown type.</summary>
    public async Task<UserInvitationListResponse?> GetUserInvitationList(InvitationTargetType type, int offset, int count, CancellationToken token)
    {
        // An unknown type sends nothing and so misses the check in RequestWithErrorHandle. This
        // one makes a cancelled call throw in that case too, instead of returning null.
        token.ThrowIfCancellationRequested();
        // Count goes before offset, and the type decides which pair is filled: offset 20 and count
        // 10 give 10, 20, 0, 0 for the audience and 0, 0, 10, 20 for mutual followers.
        UserInvitationListRequest? request = type switch
        {
            InvitationTargetType.Audience => new(count, offset, 0, 0),
            InvitationTargetType.MutualFollowers => new(0, 0, count, offset),
            _ => null,
        };
        return request is null ? null : await RequestWithErrorHandle(new UserInvitationListApi { Request = request }, token);
    }

    /// <summary>Ranks count from 1, and both ends belong to the range. The server takes an offset and a count instead.</summary>
    public Task<RankingListResponse> GetRankingList(string rankingType, int start, int end, CancellationToken token) =>
        start < 1 || end < start
            ? Task.FromResult(new RankingListResponse())
            : RequestWithErrorHandle(new RankingListApi { Request = new(rankingType, start - 1, end - start + 1) }, token);

    public async Task<List<VodoRankingInfoEntity>> GetRankingInfoList(string rankingType, CancellationToken token)
    {
        var reply = await RequestWithErrorHandle(new RankingInfoListApi { Request = new(rankingType) }, token);
        // An empty list gives an empty result. A missing one throws, and is not retried because
        // the request itself has succeeded.
        return reply.RankingList?.ConvertAll(info => new VodoRankingInfoEntity(info))
            ?? throw new InvalidDataException("The reply lists no rankings.");
    }
}
